import { pictureType } from './picture-type.ts'

export interface Size {
  width: number
  height: number
}

/** The name of the first part of a PNG and of a WebP; decoders read the size there alone. */
const firstPart = (file: DataView) => [12, 13, 14, 15].map((at) => String.fromCharCode(file.getUint8(at))).join('')

const sizeOfPng = (file: DataView): Size | undefined =>
  firstPart(file) === 'IHDR' ? { width: file.getUint32(16), height: file.getUint32(20) } : undefined

/** Browsers make room for the first picture inside, also when the file says that it is smaller. */
function sizeOfGif(file: DataView): Size {
  const flags = file.getUint8(10)
  let at = 13 + (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0)
  for (; file.getUint8(at) === 0x21; at++) for (at += 2; file.getUint8(at); at += file.getUint8(at) + 1);
  const edge = (place: number) => file.getUint16(place, true)
  const inner = (place: number) => edge(at + place) + edge(at + place + 4)
  return { width: Math.max(edge(6), inner(1)), height: Math.max(edge(8), inner(3)) }
}

/** These have no length, and none stands before the frame's head in a sound file. */
const isBare = (marker: number) => marker <= 0x01 || (marker >= 0xd0 && marker <= 0xd9)

function sizeOfJpeg(file: DataView): Size | undefined {
  for (let at = 2; file.getUint8(at) === 0xff; at += 2 + file.getUint16(at + 2)) {
    // Any number of these may stand before a marker.
    while (file.getUint8(at + 1) === 0xff) at++
    const marker = file.getUint8(at + 1)
    if (isBare(marker)) return undefined
    // The frame's head; C4, C8 and CC among these mean other things.
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)) {
      return { width: file.getUint16(at + 7), height: file.getUint16(at + 5) }
    }
  }
  return undefined
}

function sizeOfWebp(file: DataView): Size | undefined {
  const kind = firstPart(file)
  if (kind === 'VP8X')
    return { width: (file.getUint32(23, true) >>> 8) + 1, height: (file.getUint32(26, true) >>> 8) + 1 }
  if (kind === 'VP8 ') return { width: file.getUint16(26, true) & 0x3fff, height: file.getUint16(28, true) & 0x3fff }
  if (kind !== 'VP8L') return undefined
  const bits = file.getUint32(21, true)
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 }
}

const SIZES: Record<string, (file: DataView) => Size | undefined> = {
  'image/png': sizeOfPng,
  'image/jpeg': sizeOfJpeg,
  'image/gif': sizeOfGif,
  'image/webp': sizeOfWebp,
}

/** Width and height as a picture's own head tells them; undefined where it can't be read. */
export function pictureSize(bytes: Uint8Array): Size | undefined {
  try {
    const size = SIZES[pictureType(bytes) ?? '']?.(new DataView(bytes.buffer, bytes.byteOffset, bytes.length))
    return size && size.width > 0 && size.height > 0 ? size : undefined
  } catch {
    // The file is shorter than it says.
    return undefined
  }
}
