/*
 * Opens a drive page on a slowed phone, presses its start and stop keys from outside and works out
 * how much main-thread time one simulation step costs. Each measurement sets the busy time, read
 * over the DevTools protocol before and after, against the steps, runs and readings that the page
 * counts in between. The order counts: a first run-up, a steady stretch, a stop, a second run-up,
 * and only then a meter is wired in, so that the earlier figures are without it.
 */
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'

const WATCHED_S = 5

/** A phone: four times slower than this machine. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/drive-page.ts')
    const devtools = await page.context().newCDPSession(page)
    // The page's own work, whatever else the machine does.
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    const [devices, pins, wires] = await page.evaluate<number[]>('bench.open()')
    await page.evaluate('bench.count()')
    const busyMs = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics')
      // TaskDuration is a running total in seconds, so only the difference of two readings tells
      // anything.
      return 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value
    }
    const watch = async () => {
      const began = await busyMs()
      const seen = await page.evaluate<{ steps: number; runs: number; readings: number }>(`bench.watch(${WATCHED_S})`)
      return { ...seen, busy: (await busyMs()) - began }
    }
    const speedUp = async () => {
      await page.evaluate(`bench.press('start')`)
      // The key, the run that it asks for and all that the motor shows are a press, not a step.
      await page.waitForTimeout(1000)
      return watch()
    }
    // 300 ms of work over 50 steps gives "6.0 ms"; the page must have made at least one step.
    const perStep = ({ busy, steps }: { busy: number; steps: number }) => `${(busy / steps).toFixed(1)} ms`
    const stop = async () => {
      await page.evaluate(`bench.press('stop')`)
      await page.waitForTimeout(10_000)
    }
    // Kept apart from the later run-up because it also pays for whatever the page does for the
    // first time.
    const first = await speedUp()
    await page.waitForTimeout(6000)
    const steady = await watch()
    await stop()
    const ramp = await speedUp()
    await page.waitForTimeout(6000)
    await stop()
    await page.evaluate('bench.wireMeter()')
    const metered = await speedUp()
    return [
      {
        what: `a drive and ten motor starters: ${devices} devices, ${pins} pins, ${wires} wires`,
        goal: '',
        result: '',
      },
      {
        what: 'a step while it speeds up, with its picture',
        goal: 'under 8 ms',
        result: `${perStep(ramp)}, the first time ${perStep(first)}`,
      },
      {
        what: 'with a meter at its output',
        goal: 'under 8 ms, five readings a second',
        result: `${perStep(metered)}, ${(metered.readings / WATCHED_S).toFixed(1)} readings a second`,
      },
      { what: 'runs at a steady speed', goal: 'none', result: `${steady.runs}` },
    ]
  } finally {
    await browser.close()
  }
}
