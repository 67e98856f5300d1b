// `npm run bench` prints every benchmark; `npm run bench canvas` those whose file name contains the word.
import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { buildAll } from './build.mjs'
import { findChromium } from './chromium.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
process.env.CHROMIUM_PATH = findChromium()
await buildAll()
const word = process.argv[2] ?? ''
for (const file of readdirSync(`${root}tests/bench`).sort()) {
  if (!file.endsWith('.bench.ts') || !file.includes(word)) continue
  const { module } = await runnerImport(`${root}tests/bench/${file}`, { root, logLevel: 'warn' })
  console.log(`\n${file}`)
  console.table(await module.default())
}
process.exit(0)
