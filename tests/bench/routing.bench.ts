import { openBrowser, PHONE } from '../browser.ts'
import { bundlePage, CANVAS_HTML } from '../bundle.ts'

const STEPS = [
  { what: 'opening it for the first time, no wire with a route', goal: '', name: 'openWithoutRoutes' },
  { what: 'opening it as it was stored', goal: 'under 3000 ms', name: 'openStored' },
  { what: 'the slowest wire alone', goal: 'under 100 ms', name: 'slowestWire' },
  { what: 'a new way for all wires', goal: 'under 5000 ms', name: 'routeAll' },
]

/** A phone: four times slower than this machine, the worker too. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await page.setContent(CANVAS_HTML)
    await page.addScriptTag({ content: await bundlePage('tests/bench/routing-page.ts') })
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    const rows = []
    for (const { what, goal, name } of STEPS)
      rows.push({ what, goal, result: `${Math.round(await page.evaluate<number>(`bench.${name}()`))} ms` })
    const [devices, pins, wires] = await page.evaluate<number[]>('bench.size()')
    return [{ what: `a panel of ${devices} devices, ${pins} pins, ${wires} wires`, goal: '', result: '' }, ...rows]
  } finally {
    await browser.close()
  }
}
