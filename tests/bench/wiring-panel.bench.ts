import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'
import { seededPanel } from '../fixtures/seeded-panel.ts'

type Row = Record<string, string | number>
type Frames = { fps: number; longestMs: number; wires?: number }

/** A panel of 100 devices, 1,000 pins and 300 wires on a phone: a browser slowed four times. */
export default async (): Promise<Row[]> => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/wiring-page.ts')
    const run = <T>(name: string, ...args: string[]): Promise<T> =>
      page.evaluate(
        ([name, args]) =>
          (window as unknown as { bench: Record<string, (...args: string[]) => T> }).bench[name as string]!(...args!),
        [name, args] as const,
      )
    // The first load searches all routes; a stored scene brings them along.
    await run('load', JSON.stringify(seededPanel()))
    const stored = await run<string>('exported')
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    const rate = async (what: string, name: string): Promise<Row> => {
      const { fps, longestMs } = await run<Frames>(name)
      return { what, goal: '55 frames/s', result: `${fps} frames/s, longest ${longestMs} ms` }
    }
    const opened = Math.round(await run<number>('load', stored))
    return [
      { what: 'opening a stored scene, to its first picture', goal: 'under 3000 ms', result: `${opened} ms` },
      await rate('panning the whole panel', 'pan'),
      await rate('pinching it', 'pinch'),
      await rate('dragging a device with ten wires', 'drag'),
    ]
  } finally {
    await browser.close()
  }
}
