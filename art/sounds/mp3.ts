import { Mp3Encoder } from '@breezystack/lamejs'
import { RATE } from './synth.ts'

const FRAME = 1152
const KBPS = 80

/** The encoder puts this much silence before the sound. */
export const LEAD_IN = 1105

/** An MP3 file that plays for as long as lead-in and samples last, rounded up to whole frames of 26 ms. */
export function toMp3(samples: Float32Array) {
  const encoder = new Mp3Encoder(1, RATE, KBPS)
  const pcm = Int16Array.from(samples, (x) => Math.round(x * 32767))
  const bytes = Buffer.concat([encoder.encodeBuffer(pcm), encoder.flush()].map((part) => new Uint8Array(part)))
  return bytes.subarray(0, frameStart(bytes, Math.ceil((LEAD_IN + samples.length) / FRAME)))
}

/** Where the frame of that number begins; a frame is one byte longer when its padding bit is set. */
function frameStart(bytes: Buffer, frame: number) {
  const size = Math.floor((FRAME / 8) * 1000 * (KBPS / RATE))
  let at = 0
  for (let i = 0; i < frame && at + 2 < bytes.length; i++) at += size + ((bytes[at + 2]! >> 1) & 1)
  return at
}
