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
      return 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value
    }
    const watch = async () => {
      const began = await busyMs()
      const seen = await page.evaluate<{ steps: number; runs: number }>(`bench.watch(${WATCHED_S})`)
      return { ...seen, busy: (await busyMs()) - began }
    }
    await page.evaluate(`bench.press('start')`)
    const ramp = await watch()
    await page.waitForTimeout(6000)
    const steady = await watch()
    const perStep = (ramp.busy - steady.busy) / ramp.steps
    return [
      {
        what: `a drive and ten motor starters: ${devices} devices, ${pins} pins, ${wires} wires`,
        goal: '',
        result: '',
      },
      {
        what: 'a step of the ramp, with its run and its picture',
        goal: 'under 8 ms',
        result: `${perStep.toFixed(1)} ms`,
      },
      {
        what: 'runs while it speeds up',
        goal: 'ten a second',
        result: `${(ramp.runs / WATCHED_S).toFixed(1)} a second`,
      },
      { what: 'runs at a steady speed', goal: 'none', result: `${steady.runs}` },
    ]
  } finally {
    await browser.close()
  }
}
