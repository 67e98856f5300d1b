// Draws the works that every square begins with anew: after a change of their texts, or of how the editors draw.
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { buildAll } from './build.mjs'
import { findChromium } from './chromium.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
process.env.CHROMIUM_PATH = findChromium()
if (!process.argv.includes('--built')) await buildAll()
await runnerImport(`${root}tests/starter-works.ts`, { root, logLevel: 'warn' })
process.exit(0)
