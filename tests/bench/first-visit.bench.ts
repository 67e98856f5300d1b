import type { Page } from 'playwright-core'
import { openBrowser, PHONE } from '../browser.ts'
import { startServer } from './server.ts'
import { slowLine } from './slow-line.ts'

/** What else the machine does only adds time, so the best one counts. */
const VISITS = 5
/** 1.6 Mbit/s */
const BYTES_PER_SECOND = 200_000

/** The moment since the visit began, in ms, at which the panel's supplies are drawn: from now on it answers. */
async function usableAt(page: Page): Promise<number> {
  const answer = await page.waitForFunction(() => {
    const drawn = document.querySelectorAll('[data-page="pages/editor/index"] canvas')
    return Array.from(drawn).some((canvas) => canvas.getClientRects().length > 0) && performance.now()
  })
  return Number(await answer.jsonValue())
}

/** The panel is the first that somebody sees of the app, on a slow mobile line. */
export default async () => {
  const [app, browser] = await Promise.all([startServer(), openBrowser()])
  const visits: { ms: number; bytes: number }[] = []
  try {
    for (let at = 0; at < VISITS; at++) {
      const line = await slowLine(app.url, BYTES_PER_SECOND)
      const context = await browser.newContext(PHONE)
      const page = await context.newPage()
      await page.goto(`${line.url}/#/pages/editor/index?id=&sceneType=1`, { waitUntil: 'commit' })
      visits.push({ ms: await usableAt(page), bytes: line.carried() })
      await context.close()
      await line.close()
    }
  } finally {
    await browser.close()
    await app.close()
  }
  const best = visits.sort((a, b) => a.ms - b.ms)[0]!
  return [
    {
      what: 'first visit of the panel at 1.6 Mbit/s: it can be used',
      goal: 'after 2000 ms',
      result: `${Math.round(best.ms)} ms, ${Math.round(best.bytes / 1000)} kB`,
    },
  ]
}
