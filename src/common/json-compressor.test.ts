/*
 * Packs a long text with Chinese characters and emoji and reads it back, then feeds `decompress`
 * stored texts of other kinds and checks how savings are worded.
 */
import { deflateSync } from 'node:zlib'
import { expect, test, vi } from 'vitest'
import { JsonCompressor } from './json-compressor.ts'

const TEXT = JSON.stringify({
  title: '星三角启动 ⚡👷',
  wires: Array.from({ length: 20_000 }, (_, at) => [at, at * 7]),
})

test('a work is packed into the bytes that any zlib gives, and comes back as it was', () => {
  const packed = JsonCompressor.compress(TEXT)
  expect(packed).toBe(deflateSync(TEXT).toString('base64'))
  expect(JsonCompressor.decompress(packed)).toBe(TEXT)
})

/**
 * `abcd` is valid base64, but its first byte, 0x69, names method 9 where zlib needs 8, so it comes
 * back untouched.
 */
const readable: [name: string, config: string, text: string][] = [
  ['what could not be packed', 'RAW:{"a":1}', '{"a":1}'],
  ['plain JSON', '{"a":1}', '{"a":1}'],
  ['packed at another level', deflateSync('\uFEFF接触器', { level: 1 }).toString('base64'), '\uFEFF接触器'],
  ['text that only looks packed', 'abcd', 'abcd'],
]
for (const [name, config, text] of readable)
  test(`${name} can be read`, () => {
    vi.spyOn(console, 'log').mockReturnValue()
    expect(JsonCompressor.decompress(config)).toBe(text)
  })

test('what packing saved', () => {
  expect(JsonCompressor.getCompressionStats('abcd', 'RAW:abcd')).toMatchObject({ ratio: 0, saved: '0 字节' })
  // 4096 - 1024 = 3072 is above 1024, so it reads as KB.
  expect(JsonCompressor.getCompressionStats('a'.repeat(4096), 'a'.repeat(1024)).saved).toBe('3.00 KB')
})
