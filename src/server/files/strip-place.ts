import { Refusal } from '#records/parse.ts'
import { pictureType } from '#records/picture-type.ts'

/**
 * Phones write into a photo where, when and by whom it was taken. Only what a browser needs to draw the picture stays;
 * the picture itself isn't touched. From the first thing on that we can't read, all stays as it is.
 */
export function stripPlace(bytes: Uint8Array): Uint8Array {
  const strip = { 'image/jpeg': stripJpeg, 'image/png': stripPng, 'image/webp': stripWebp }[pictureType(bytes) ?? '']
  return strip ? Buffer.concat(strip(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length))) : bytes
}

/** Encoders make some thousands of the largest picture; everybody else waits while they are read. */
const MOST_PARTS = 20_000
const checkParts = (count: number) => {
  if (count > MOST_PARTS) throw new Refusal('图片无法读取，请换一张', 'TYPE_INVALID')
}

const SCAN = 0xda
const END = 0xd9
const EXIF = 0xe1
const COLOURS = 0xe2
const COMMENT = 0xfe
const isRestart = (marker: number) => marker >= 0xd0 && marker <= 0xd7
/** JFIF and Adobe's: how the colours are stored. */
const isDrawn = (marker: number) => marker === 0xe0 || marker === 0xee

function stripJpeg(file: Buffer): Buffer[] {
  const kept = [file.subarray(0, 2)]
  let at = 2
  for (let parts = 0; at + 4 <= file.length && file[at] === 0xff; parts++) {
    checkParts(parts)
    const marker = file[at + 1]!
    // Phones hang further pictures behind the end, with places of their own.
    if (marker === END) return [...kept, file.subarray(at, at + 2)]
    const end = at + 2 + file.readUInt16BE(at + 2)
    if (end > file.length) break
    const segment = file.subarray(at, end)
    const isNote = (marker >= 0xe0 && marker <= 0xef && !isDrawn(marker)) || marker === COMMENT
    if (marker === EXIF) kept.push(...turnOnly(segment))
    else if (!isNote || (marker === COLOURS && segment.includes('ICC_PROFILE'))) kept.push(segment)
    at = end
    if (marker !== SCAN) continue
    while (at < file.length && (file[at] !== 0xff || file[at + 1] === 0 || isRestart(file[at + 1]!))) at++
    kept.push(file.subarray(end, at))
  }
  return [...kept, file.subarray(at)]
}

/** Which way up the phone was held: tag 0x112 of the notes, in either byte order. */
function turnOnly(notes: Buffer): Buffer[] {
  const start = notes.indexOf('Exif\0\0') + 6
  if (start < 6) return []
  const isLittle = notes.toString('latin1', start, start + 2) === 'II'
  const tag = notes.indexOf(isLittle ? '1201030001000000' : '0112000300000001', start, 'hex')
  const turn = tag < 0 || tag + 10 > notes.length ? 1 : notes[tag + (isLittle ? 8 : 9)]!
  if (turn < 2 || turn > 8) return []
  return [
    Buffer.from(`ffe10022457869660000${'4d4d002a00000008'}0001${'011200030000000100'}0${turn}0000${'00000000'}`, 'hex'),
  ]
}

/** Chunks that begin with a small letter may be missing; of those, these change the look. */
const PNG_LOOK = /^([A-Z]|tRNS|gAMA|cHRM|sRGB|iCCP|sBIT|bKGD|pHYs|acTL|fcTL|fdAT)/

function stripPng(file: Buffer): Buffer[] {
  const kept = [file.subarray(0, 8)]
  let at = 8
  for (let parts = 0; at + 12 <= file.length; parts++) {
    checkParts(parts)
    const end = at + 12 + file.readUInt32BE(at)
    const name = file.toString('latin1', at + 4, at + 8)
    if (end > file.length || !/^[A-Za-z]{4}$/.test(name)) break
    if (PNG_LOOK.test(name)) kept.push(file.subarray(at, end))
    at = end
    if (name === 'IEND') return kept
  }
  return [...kept, file.subarray(at)]
}

/** In the first chunk these bits say that notes follow. */
const WEBP_NOTES = 0x0c

function stripWebp(file: Buffer): Buffer[] {
  const kept: Buffer[] = []
  let at = 12
  for (let parts = 0; at + 8 <= file.length; parts++) {
    checkParts(parts)
    const size = file.readUInt32LE(at + 4)
    const name = file.toString('latin1', at, at + 4)
    const chunk = Buffer.from(file.subarray(at, at + 8 + size + (size % 2)))
    if (name === 'VP8X' && size > 0) chunk[8]! &= ~WEBP_NOTES
    if (name !== 'EXIF' && name !== 'XMP ') kept.push(chunk)
    at += 8 + size + (size % 2)
  }
  const head = Buffer.from(file.subarray(0, 12))
  head.writeUInt32LE(4 + kept.reduce((sum, { length }) => sum + length, 0), 4)
  return [head, ...kept]
}
