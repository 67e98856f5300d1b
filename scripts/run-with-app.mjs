import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { buildAll } from './build.mjs'
import { findChromium } from './chromium.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Runs a module of ours that needs the built app and a browser. With "--built" the app is taken as it was built last. */
export async function runWithApp(file) {
  process.env.CHROMIUM_PATH = findChromium()
  if (!process.argv.includes('--built')) await buildAll()
  await runnerImport(`${root}${file}`, { root, logLevel: 'warn' })
  process.exit(0)
}
