/*
 * Opens the motors' page in a browser with the phone's settings and gives back three rows:
 * processor time at rest, processor time with one motor turning, and the frame rate with ten
 * turning on a slowed processor. The three states share one page and build on each other: the
 * motor switched on for the second row still turns in the third. Slowing comes after both readings
 * of processor time, which would otherwise no longer tell this machine's own cost.
 */
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'

const WATCHED_S = 4
/**
 * Has to match the number of motors on the page: a higher one would tap a switch that isn't there,
 * a lower one would leave motors standing.
 */
const MOTORS = 10

/** What turning motors cost: the first on this machine as it is, ten of them on a weak phone. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/motors-page.ts')
    await page.evaluate('bench.open()')
    const system = await browser.newBrowserCDPSession()
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
    /** ms: the page's own work, and that of all the browser's processes, which also put the picture together. */
    const spent = async () => {
      // Both sources give running totals in seconds, hence the factor 1000. A single reading means
      // little; only the difference between two does.
      const { metrics } = await devtools.send('Performance.getMetrics')
      const { processInfo } = await system.send('SystemInfo.getProcessInfo')
      const all = processInfo.reduce((sum, { cpuTime }) => sum + 1000 * cpuTime, 0)
      return { page: 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value, all }
    }
    // Divides the growth over the watched time: 200 ms of work within 4 s gives 50 ms a second.
    // The browser's figure adds up several processes, so it can pass 1000.
    const perSecond = async () => {
      await page.waitForTimeout(3000)
      const before = await spent()
      await page.waitForTimeout(1000 * WATCHED_S)
      const after = await spent()
      const [own, all] = [after.page - before.page, after.all - before.all]
      return `${Math.round(own / WATCHED_S)} ms a second, the whole browser ${Math.round(all / WATCHED_S)} ms`
    }
    await page.evaluate('bench.near()')
    const still = await perSecond()
    await page.evaluate('bench.tap(0)')
    const turning = await perSecond()
    await page.evaluate('bench.far()')
    // Starts at 1 because motor 0 already turns, and a second tap would switch it off.
    for (let motor = 1; motor < MOTORS; motor++) await page.evaluate(`bench.tap(${motor})`)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 6 })
    await page.waitForTimeout(3000)
    const { fps, longestMs } = await page.evaluate<{ fps: number; longestMs: number }>('bench.rest()')
    return [
      { what: "a panel at rest: processor's time", goal: 'nothing', result: still },
      { what: 'while one motor turns', goal: 'under 80 ms a second', result: turning },
      { what: 'ten motors, six times slower', goal: '55 frames/s', result: `${fps} frames/s, longest ${longestMs} ms` },
    ]
  } finally {
    await browser.close()
  }
}
