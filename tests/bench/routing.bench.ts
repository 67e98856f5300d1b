/*
 * Runs the steps one after the other on a single slowed page and gives back a row with the rounded
 * time for each. The page does the timing itself, so the way between this process and the browser
 * isn't counted.
 */
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'

/**
 * The order counts: `open` loads the scene whose wires the later steps route. Each name has to be
 * a key of the page's `bench`.
 */
const STEPS = [
  { what: 'opening a scene whose wires have no routes yet', goal: '', name: 'open' },
  { what: 'a new way for one wire, 19 of 20 times', goal: 'under 100 ms', name: 'wireAlone' },
  { what: 'the slowest of 300', goal: '', name: 'slowestWire' },
  { what: 'a new way for all 300', goal: 'under 5000 ms', name: 'routeAll' },
]

/** A panel of 100 devices, 1,000 pins and 300 wires on a phone: four times slower than this machine, the worker too. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/routing-page.ts')
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    const rows = []
    for (const { what, goal, name } of STEPS)
      rows.push({ what, goal, result: `${Math.round(await page.evaluate<number>(`bench.${name}()`))} ms` })
    return rows
  } finally {
    await browser.close()
  }
}
