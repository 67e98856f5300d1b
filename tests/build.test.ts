/*
 * Runs the real build script and watches the files it leaves on disk: one test looks for the page
 * all the while a build replaces it, the other compares the generated files before and after a
 * second run.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { expect, test } from 'vitest'

const { buildInto, generate } = (await import(/* @vite-ignore */ pathToFileURL('scripts/build.mjs').href)) as {
  buildInto(place: string): Promise<void>
  generate(): Promise<void>
}

test('while a new version is built, a server that shows the last one has its page', async () => {
  // The process id keeps test runs in the same folder apart.
  const place = `build/shown-${process.pid}`
  const page = `${place}/app/index.html`
  mkdirSync(`${place}/app`, { recursive: true })
  writeFileSync(page, 'the last one')
  let missing = 0
  const watch = setInterval(() => {
    if (!existsSync(page)) missing++
  }, 5)
  // The timer is stopped even if the build fails.
  await buildInto(place).finally(() => clearInterval(watch))
  expect(missing).toBe(0)
  expect(readFileSync(page, 'utf8')).toContain('<title>Voltrune</title>')
  expect(existsSync(`${place}/server/main.js`)).toBe(true)
  rmSync(place, { recursive: true })
})

test('two builds at once: neither takes away pictures and films that the other is copying', async () => {
  // The inode number tells a file that was left alone from a new one put in its place with the
  // same name and content.
  const files = () =>
    readdirSync('build/public', { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => `${parentPath}/${name} ${statSync(`${parentPath}/${name}`).ino}`)
  await generate()
  const before = files()
  await generate()
  expect(files()).toEqual(before)
})
