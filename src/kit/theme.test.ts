import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const read = (file: string) => readFileSync(new URL(file, import.meta.url), 'utf8')
const theme = Object.fromEntries([...read('./theme.css').matchAll(/--([\w-]+): (#\w+);/g)].map(([, ...pair]) => pair))

/** How bright a colour is to the eye, from 0 to 1. */
function luminance(colour: string): number {
  const digits = colour.length === 4 ? [...colour.slice(1)].map((digit) => digit + digit) : colour.match(/\w\w/g)!
  const [r, g, b] = digits.map((pair) => {
    const part = Number.parseInt(pair, 16) / 255
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * r! + 0.7152 * g! + 0.0722 * b!
}

function contrast(one: string, other: string): number {
  const [dark, bright] = [luminance(theme[one]!), luminance(theme[other]!)].sort((a, b) => a - b)
  return (bright! + 0.05) / (dark! + 0.05)
}

const READABLE: [words: string, ground: string][] = [
  ['card', 'blue'],
  ['card', 'blue-pressed'],
  ['blue-text', 'page'],
  ['blue-text', 'blue-soft'],
  ['red-text', 'page'],
  ['text-soft', 'page'],
  ['text-faint', 'page'],
]
for (const [words, ground] of READABLE)
  test(`words in ${words} can be read on ${ground}, in sunlight too`, () =>
    expect(contrast(words, ground)).toBeGreaterThanOrEqual(4.5))

test('the app begins in the blue that it goes on in', () => {
  for (const file of ['../../index.html', '../app/manifest.webmanifest']) expect(read(file)).toContain(theme.blue)
})
