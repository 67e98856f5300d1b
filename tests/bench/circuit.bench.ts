import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'

type Times = { median: number; longest: number }

/** A phone: four times slower than this machine. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/circuit-page.ts')
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    const [devices, pins, wires] = await page.evaluate<number[]>('bench.open()')
    const row = async (what: string, goal: string, name: string) => {
      const { median, longest } = await page.evaluate<Times>(`bench.${name}()`)
      return { what, goal, result: `${median.toFixed(1)} ms, longest ${longest.toFixed(1)}` }
    }
    const rate = async (what: string, goal: string, name: string) => {
      const { fps, longestMs } = await page.evaluate<{ fps: number; longestMs: number }>(`bench.${name}()`)
      return { what, goal, result: `${fps} frames/s, longest ${longestMs} ms` }
    }
    return [
      { what: `ten motor starters: ${devices} devices, ${pins} pins, ${wires} wires`, goal: '', result: '' },
      await row('one pass of the circuit', 'under 16 ms', 'pass'),
      await row('from the start button to the running motor', 'under 50 ms', 'start'),
      await row('one pass with all motors running', 'under 16 ms', 'pass'),
      await rate('their fans turn', '', 'rest'),
      await rate('panning over them', '55 frames/s', 'pan'),
    ]
  } finally {
    await browser.close()
  }
}
