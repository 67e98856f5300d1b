import { Mp3Encoder } from '@breezystack/lamejs'
import { RATE } from './synth.ts'

const FRAME = 1152
const KBPS = 128

/** Samples of silence that the encoder puts before the sound. */
const ENCODER_DELAY = 576

/** An MP3 file; players that read its first frame play the samples and nothing before or after them. */
export function toMp3(samples: Float32Array) {
  const encoder = new Mp3Encoder(1, RATE, KBPS)
  const pcm = Int16Array.from(samples, (x) => Math.round(x * 32767))
  const bytes = Buffer.concat([encoder.encodeBuffer(pcm), encoder.flush()].map((part) => new Uint8Array(part)))
  const frames = countFrames(bytes)
  return Buffer.concat([infoFrame(bytes, frames, frames * FRAME - ENCODER_DELAY - samples.length), bytes])
}

/** A frame is one byte longer when its padding bit is set. */
function countFrames(bytes: Buffer) {
  const size = Math.floor((FRAME / 8) * 1000 * (KBPS / RATE))
  let frames = 0
  for (let at = 0; at + 4 <= bytes.length; frames++) at += size + ((bytes[at + 2]! >> 1) & 1)
  return frames
}

/** A silent frame that tells how much the encoder added: the customary tag of gapless files. */
function infoFrame(stream: Buffer, frames: number, padding: number) {
  const frame = Buffer.alloc(Math.floor((FRAME / 8) * 1000 * (KBPS / RATE)))
  stream.copy(frame, 0, 0, 4)
  frame[2]! &= ~2
  // After the header and 17 bytes of side information.
  let at = frame.write('Info', 21) + 21
  at = frame.writeUInt32BE(0b11, at)
  at = frame.writeUInt32BE(frames, at)
  at = frame.writeUInt32BE(stream.length + frame.length, at)
  at += frame.write('LAME3.100', at)
  frame.writeUIntBE(ENCODER_DELAY * 4096 + padding, at + 12, 3)
  return frame
}
