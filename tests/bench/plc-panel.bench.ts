/*
 * Counts how many scans a second a PLC gets through on a slowed page, and takes the median time of
 * one scan together with the circuit's run. Three rows come from one page, each adding to the
 * state before: pulses off, pulses on, then the program watched as well.
 */
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'

/** A phone: four times slower than this machine. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/plc-panel-page.ts')
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await page.evaluate('bench.open()')
    const row = async (what: string) => {
      // The two run one after the other: the 500 scans that `cost` forces would otherwise take
      // time from those being counted.
      const [rate, cost] = [await page.evaluate<number>('bench.rate()'), await page.evaluate<number>('bench.cost()')]
      return { what, goal: '50 scans/s', result: `${rate.toFixed(1)} scans/s`, 'scan and run': `${cost.toFixed(2)} ms` }
    }
    const rows = [await row('a PLC beside ten running motors')]
    await page.evaluate('bench.tapSwitch()')
    rows.push(await row('during a pulse train'))
    await page.evaluate('bench.watch()')
    rows.push(await row('and with its program watched'))
    return rows
  } finally {
    await browser.close()
  }
}
