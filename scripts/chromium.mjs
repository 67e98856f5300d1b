// Finds the browser for tests and benchmarks; on a Debian machine where we may install packages, brings it.
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome']

function onPath() {
  // Names go before folders: a chromium in the last folder of PATH is taken before a google-chrome
  // in the first.
  for (const name of NAMES)
    for (const folder of (process.env.PATH ?? '').split(delimiter)) {
      const file = join(folder, name)
      try {
        accessSync(file, constants.X_OK)
        return file
      } catch {}
    }
}

export function findChromium() {
  // A path that is already set is taken as it is, without a look at whether the file exists.
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH
  const found = onPath()
  if (found) return found
  // Windows has no getuid, so the call gives undefined there and nothing is installed.
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium for the browser tests …')
    const apt = (...args) =>
      spawnSync('apt-get', ['-o', 'DPkg::Lock::Timeout=300', '-qq', ...args], {
        stdio: ['ignore', 'ignore', 'inherit'],
        env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      })
    apt('update')
    apt('install', '-y', '--no-install-recommends', 'chromium', 'fonts-noto-cjk')
    // Neither apt call's exit status is read: whether the browser can be found now decides.
    const installed = onPath()
    if (installed) return installed
  }
  console.error('The browser tests need Chromium: install it, or set CHROMIUM_PATH to the browser to use.')
  process.exit(1)
}
