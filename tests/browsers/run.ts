/*
 * Tells all stories in one browser after the other, each with an app started for it, or just in
 * the browser named on the command line. A story that fails leaves a picture of the screen and
 * turns isGood to false, but the next ones are still told.
 */
import { writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { startApp } from '../server.ts'
import type { OpenBrowser } from './browser.ts'
import { openChromium90 } from './chromium90.ts'
import { openFirefox } from './firefox.ts'
import { storiesOf } from './stories.ts'
import { openWebKit } from './webkit.ts'

const BROWSERS: Readonly<Record<string, OpenBrowser>> = {
  chromium90: openChromium90,
  firefox: openFirefox,
  webkit: openWebKit,
}

/** What only these browsers need lies here. */
const packages = resolve('build/browsers/node_modules')

/**
 * Words that name no browser are passed over; if none does, this is undefined and no browser is
 * skipped.
 */
const wanted = process.argv.slice(2).find((word) => word in BROWSERS)

/** Whether everything went well in the browser that was asked for, or else in each. */
export let isGood = true

for (const [name, open] of Object.entries(BROWSERS)) {
  if (wanted && wanted !== name) continue
  const app = await startApp()
  const browser = await open(packages)
  for (const [title, tell] of Object.entries(storiesOf(app, browser)))
    try {
      await tell()
      console.log(`${name}: ${title}: passed`)
    } catch (error) {
      isGood = false
      // Runs of other characters become one hyphen: "signing in" in Firefox gives
      // firefox-signing-in.png.
      const picture = join(tmpdir(), `${name}-${title.replace(/\W+/g, '-')}.png`)
      await writeFile(picture, await browser.look())
      console.error(`${name}: ${title}: FAILED, see ${picture}\n`, error)
    }
  await browser.close()
  await app.close()
}
