import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/** Chromium 90 drops these without a word: what they move lies in a corner, what they colour has no colour. */
const UNKNOWN = /(?<![\w-])(translate|rotate|scale):|color-mix\(|\d[dsl]v[hw]\b|:has\(|@(layer|container)\b/

test('no style needs what the oldest browsers lack', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((name) => /\.(vue|css)$/.test(name))
  expect(files.length).toBeGreaterThan(100)
  expect(files.filter((name) => UNKNOWN.test(readFileSync(`src/${name}`, 'utf8')))).toEqual([])
})
