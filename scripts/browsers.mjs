// Tells what must work in browsers that `npm test` doesn't use: `node scripts/browsers.mjs [chromium90|firefox|webkit]`.
// With "--built" the app is taken as it was built last.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { buildAll } from './build.mjs'

/** The Debian packages that bring the programs. */
const PROGRAMS = {
  chromium90: {},
  firefox: { '/usr/bin/firefox-esr': 'firefox-esr' },
  webkit: {
    '/usr/bin/WebKitWebDriver': 'webkit2gtk-driver',
    '/usr/bin/Xvfb': 'xvfb',
    // Without it films don't play.
    '/usr/lib/x86_64-linux-gnu/gstreamer-1.0/libgstlibav.so': 'gstreamer1.0-libav',
  },
}

const root = fileURLToPath(new URL('..', import.meta.url))
const wanted = process.argv.slice(2).find((word) => !word.startsWith('--'))
if (wanted && !(wanted in PROGRAMS)) {
  console.error(`Choose one of ${Object.keys(PROGRAMS).join(', ')}.`)
  process.exit(1)
}
const programs = Object.assign({}, ...(wanted ? [PROGRAMS[wanted]] : Object.values(PROGRAMS)))
const missing = Object.keys(programs).filter((file) => !existsSync(file))
if (missing.length > 0) {
  console.error(`Missing: apt-get install ${missing.map((file) => programs[file]).join(' ')}`)
  process.exit(1)
}

// Old packages that the project itself must not depend on.
const folder = `${root}build/browsers`
const packages = ['chrome-aws-lambda@8.0.2', 'playwright-core@1.10.0', 'ws@7.4.6']
if (!existsSync(`${folder}/node_modules/chrome-aws-lambda`)) {
  const options = ['--no-save', '--ignore-scripts', '--legacy-peer-deps', '--no-audit', '--no-fund']
  const { status } = spawnSync('npm', ['install', '--prefix', folder, ...options, ...packages], { stdio: 'inherit' })
  if (status !== 0) process.exit(1)
}

if (!process.argv.includes('--built')) await buildAll()
const { module } = await runnerImport(`${root}tests/browsers/run.ts`, { root, logLevel: 'warn' })
process.exit(module.isGood ? 0 : 1)
