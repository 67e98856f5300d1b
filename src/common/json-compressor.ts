/** Works travel and are stored as packed text: base64 of a zlib stream of the JSON's UTF-8 bytes. */
import { deflate, inflate } from 'pako'
import { base64ToBytes } from '#kit/files.ts'

/** Marks a text that could not be packed and stands as it is. */
const RAW = 'RAW:'
/** More arguments at once than this overflow the stack. */
const SLICE = 32_768

const stringToUint8Array = (text: string): Uint8Array => new TextEncoder().encode(text)
const uint8ArrayToString = (bytes: Uint8Array): string => new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes)

function arrayBufferToBase64(content: ArrayBuffer | Uint8Array): string {
  const bytes = new Uint8Array(content)
  let binary = ''
  for (let at = 0; at < bytes.length; at += SLICE) binary += String.fromCharCode(...bytes.subarray(at, at + SLICE))
  return btoa(binary)
}

/** Neither direction throws: what can't be packed or unpacked is given back readable. */
export const JsonCompressor = {
  stringToUint8Array,
  uint8ArrayToString,
  arrayBufferToBase64,
  base64ToUint8Array: base64ToBytes,

  compress(text: string): string {
    try {
      return arrayBufferToBase64(deflate(stringToUint8Array(text)))
    } catch (error) {
      console.error('压缩失败:', error)
      return RAW + text
    }
  },

  /** Also takes JSON that was stored unpacked. */
  decompress(config: string): string {
    if (config.startsWith(RAW)) return config.slice(RAW.length)
    try {
      return uint8ArrayToString(inflate(base64ToBytes(config)))
    } catch (error) {
      console.log('解压失败:', error)
      return config
    }
  },

  /** Sizes in characters; the ratio is what was saved, in percent. */
  getCompressionStats(original: string, compressed: string) {
    const originalSize = original.length
    const compressedSize = (compressed.startsWith(RAW) ? compressed.slice(RAW.length) : compressed).length
    const difference = originalSize - compressedSize
    return {
      originalSize,
      compressedSize,
      ratio: (difference / originalSize) * 100,
      saved: difference > 1024 ? `${(difference / 1024).toFixed(2)} KB` : `${difference} 字节`,
    }
  },
}
