// Before and after the tests in tests/: finds their browser, and says when they don't run what the sources say now.
import { readdirSync, statSync } from 'node:fs'
import { join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import { findChromium } from './chromium.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const SOURCES = ['src', 'art', 'kernel', 'scripts', 'index.html', 'vite.config.ts', 'package-lock.json']
/** Tests aren't built, and what is generated follows from the rest. */
const NOT_BUILT = /\.test\.ts$|[\\/](testing|generated)[\\/]/

function* filesOf(path) {
  if (statSync(path).isFile()) yield path
  else for (const entry of readdirSync(path, { withFileTypes: true })) yield* filesOf(join(path, entry.name))
}

/** A source that has changed since the app was built. */
function changedSource() {
  const built = statSync(`${root}dist`).mtimeMs
  for (const source of SOURCES)
    for (const file of filesOf(join(root, source)))
      if (!NOT_BUILT.test(file) && statSync(file).mtimeMs > built) return relative(root, file)
}

export default function prepare() {
  process.env.CHROMIUM_PATH = findChromium()
  for (const part of ['app/index.html', 'server/main.js'])
    if (!statSync(`${root}dist/${part}`, { throwIfNoEntry: false }))
      throw new Error('These tests run the built app, and there is none: build it with "node scripts/build.mjs"')
  const warn = () => {
    const changed = changedSource()
    if (changed)
      console.warn(`\nThe build is old: ${changed} has changed since. "node scripts/build.mjs" makes a new one.`)
  }
  warn()
  // Whoever reads why a test has failed should read this too.
  return warn
}
