/** What an MP4 file with one H.264 picture track says of itself. */
export function readFilmHead(file: Buffer) {
  const boxes = [...boxesIn(file)]
  const head = boxes.find(({ type }) => type === 'moov')!.body
  const track = within(head, 'trak')
  // The first 8 bytes of stsd are version, flags and the entry count.
  const entry = within(track, 'mdia', 'minf', 'stbl', 'stsd').subarray(8)
  const sample = [...boxesIn(entry)][0]!
  // A picture entry has 78 bytes of fixed fields before its inner boxes.
  const setup = [...boxesIn(sample.body.subarray(78))].find(({ type }) => type === 'avcC')!.body
  // In the 32-bit form the time scale stands at byte 12 and the duration at 16: 5000 over 1000 is
  // 5 seconds.
  const times = within(head, 'mvhd')
  return {
    /** Of the file's parts, in order. */
    parts: boxes.map(({ type }) => type),
    codec: sample.type,
    level: setup[3]!,
    seconds: times.readUInt32BE(16) / times.readUInt32BE(12),
    width: sample.body.readUInt16BE(24),
    height: sample.body.readUInt16BE(26),
  }
}

function* boxesIn(bytes: Buffer) {
  for (let at = 0; at + 8 <= bytes.length; ) {
    // A size of 0 means the box runs to the end.
    const size = bytes.readUInt32BE(at) || bytes.length - at
    yield { type: bytes.toString('latin1', at + 4, at + 8), body: bytes.subarray(at + 8, at + size) }
    // A step of at least 8 keeps a too small size from stalling the loop.
    at += Math.max(8, size)
  }
}

/**
 * Throws if a box on the path is absent.
 */
const within = (bytes: Buffer, ...path: string[]): Buffer =>
  path.reduce((body, wanted) => [...boxesIn(body)].find(({ type }) => type === wanted)!.body, bytes)
