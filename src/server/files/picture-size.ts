import { pictureType } from './picture-type.ts'

export interface Size {
  width: number
  height: number
}

/** The name of the first part of a PNG and of a WebP; decoders read the size there alone. */
const firstPart = (file: Buffer) => file.toString('latin1', 12, 16)

const sizeOfPng = (file: Buffer): Size | undefined =>
  firstPart(file) === 'IHDR' ? { width: file.readUInt32BE(16), height: file.readUInt32BE(20) } : undefined

/** Browsers make room for the first picture inside, also when the file says that it is smaller. */
function sizeOfGif(file: Buffer): Size {
  const colours = file[10]! & 0x80 ? 3 * 2 ** ((file[10]! & 7) + 1) : 0
  let at = 13 + colours
  for (; file[at] === 0x21; at++) for (at += 2; file[at]; at += file[at]! + 1);
  const inner = (edge: number) => file.readUInt16LE(at + edge) + file.readUInt16LE(at + edge + 4)
  return { width: Math.max(file.readUInt16LE(6), inner(1)), height: Math.max(file.readUInt16LE(8), inner(3)) }
}

/** These have no length, and none stands before the frame's head in a sound file. */
const isBare = (marker: number) => marker <= 0x01 || (marker >= 0xd0 && marker <= 0xd9)

function sizeOfJpeg(file: Buffer): Size | undefined {
  for (let at = 2; file[at] === 0xff; at += 2 + file.readUInt16BE(at + 2)) {
    // Any number of these may stand before a marker.
    while (file[at + 1] === 0xff) at++
    const marker = file[at + 1]!
    if (isBare(marker)) return undefined
    // The frame's head; C4, C8 and CC among these mean other things.
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)) {
      return { width: file.readUInt16BE(at + 7), height: file.readUInt16BE(at + 5) }
    }
  }
  return undefined
}

function sizeOfWebp(file: Buffer): Size | undefined {
  const kind = firstPart(file)
  if (kind === 'VP8X') return { width: file.readUIntLE(24, 3) + 1, height: file.readUIntLE(27, 3) + 1 }
  if (kind === 'VP8 ') return { width: file.readUInt16LE(26) & 0x3fff, height: file.readUInt16LE(28) & 0x3fff }
  if (kind !== 'VP8L') return undefined
  const bits = file.readUInt32LE(21)
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 }
}

const SIZES: Record<string, (file: Buffer) => Size | undefined> = {
  'image/png': sizeOfPng,
  'image/jpeg': sizeOfJpeg,
  'image/gif': sizeOfGif,
  'image/webp': sizeOfWebp,
}

/** Width and height as a picture's own head tells them; undefined where it can't be read. */
export function pictureSize(bytes: Uint8Array): Size | undefined {
  try {
    const size = SIZES[pictureType(bytes) ?? '']?.(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length))
    return size && size.width > 0 && size.height > 0 ? size : undefined
  } catch {
    // The file is shorter than it says.
    return undefined
  }
}
