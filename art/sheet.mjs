// The contact sheet: every picture with its name, or those whose name holds one of the given words.
// node art/sheet.mjs [--zoom 1] [word ...]   writes build/sheet.png
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const words = process.argv.slice(2)
const at = words.indexOf('--zoom')
const zoom = at < 0 ? 2 : Number(words.splice(at, 2)[1])
const { module } = await runnerImport(`${root}art/sheet.ts`, { root, logLevel: 'warn' })
console.log(await module.writeSheet(`${root}build/sheet.png`, words, zoom))
