// Everything that must hold, in the order in which it fails fastest; stops at the first failure.
import { spawnSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { findChromium } from './chromium.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const run = (command, args) => {
  const { status } = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? 1)
}

// Without a browser the build would be in vain.
findChromium()
run('node', ['scripts/build.mjs'])
run('npm', ['run', '--silent', 'check'])
run('npx', ['vitest', 'run'])
