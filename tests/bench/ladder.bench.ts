/*
 * Drives the ladder page from outside and turns its answers into rows: loading, scrolling, taps,
 * edits and the script time of a simulated state. Timed rows are the middle of five rounds, each
 * measured within the page. Only loading gets a fresh page in each round; the last of these stays
 * open with its program, and everything after it runs there, so the loading must come first.
 */
import type { Browser, Page } from 'playwright-core'
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'
import { explorationRows } from './frame-rows.ts'

/** The middle one counts. */
const ROUNDS = 5

async function openPage(browser: Browser) {
  const page = await browser.newPage(PHONE)
  await openCanvasPage(page, 'tests/bench/ladder-page.ts')
  const devtools = await page.context().newCDPSession(page)
  // Slowed only once the page is open, so that opening it isn't held up.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return page
}

/** The ladder's own view with 200 rungs of five contacts, on a phone: a browser slowed four times. */
export default async () => {
  const browser = await openBrowser()
  try {
    const rows: Record<string, string>[] = []
    const time = async (what: string, goal: string, round: () => Promise<number>) => {
      const times: number[] = []
      while (times.length < ROUNDS) times.push(await round())
      // The third of five: 310, 280, 290, 350 and 300 ms give 300.
      const middle = times.sort((a, b) => a - b)[ROUNDS >> 1]!
      rows.push({ what, goal, result: `${Math.round(middle)} ms` })
    }

    let page: Page | null = null
    // Looks up the page at each call, so it reaches the newest one; the first must have been
    // opened before.
    const call = <Answer>(name: string) => page!.evaluate<Answer>(`bench.${name}()`)
    await time('from the load command to the first picture, on a fresh page', 'under 300 ms', async () => {
      // There is nothing to close in the first round. Closing and opening lie outside the time
      // that the page reports.
      await page?.close()
      page = await openPage(browser)
      return call('open')
    })
    const { fps, longestMs } = await call<{ fps: number; longestMs: number }>('scroll')
    rows.push({ what: 'scrolling', goal: '55', result: `${fps} frames/s, longest ${longestMs} ms` })
    rows.push(...explorationRows('scrolling to rungs not seen yet', await call('read')))
    await time('a tap until the selected rung is lit', 'under 50 ms', () => call('select'))
    await time('an edit until it is drawn', 'under 50 ms', () => call('edit'))
    await time('one that makes the first rung taller', 'under 50 ms', () => call('grow'))

    // The session that slows the page is local to its opening, so the metrics get one of their
    // own.
    const devtools = await page!.context().newCDPSession(page!)
    await devtools.send('Performance.enable')
    const scriptMs = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics')
      // A running total in seconds, made ms; only differences count.
      return 1000 * metrics.find(({ name }) => name === 'ScriptDuration')!.value
    }
    // This run only warms up the page: the total is read after it, and the second run is the one
    // measured.
    await call('run')
    const before = await scriptMs()
    const states = await call<number>('run')
    const each = (await scriptMs()) - before
    rows.push({
      what: 'a state of the running program: script',
      goal: 'under 8 ms',
      result: `${(each / states).toFixed(1)} ms`,
    })
    return rows
  } finally {
    await browser.close()
  }
}
