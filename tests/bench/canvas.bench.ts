import type { Page } from 'playwright-core'
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'
import { explorationRows } from './frame-rows.ts'

type Row = Record<string, string | number>
type Frames = { fps: number; longestMs: number }

const run = <T>(page: Page, name: string, ...args: unknown[]): Promise<T> =>
  page.evaluate(
    ([name, args]) =>
      (window as unknown as { bench: Record<string, (...args: unknown[]) => T> }).bench[name as string]!(
        ...(args as unknown[]),
      ),
    [name, args],
  )

/** A phone: four times slower than this machine, three device pixels to each px. */
export default async (): Promise<Row[]> => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/canvas-page.ts')
    const pictures: string[] = []
    for (const hue of [0, 90, 180, 270]) pictures.push(await run<string>(page, 'devicePicture', hue))
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    const rows: Row[] = []
    /** What else the machine does only makes things slower, so the best of three runs is the nearest to the truth. */
    const runs = async <T>(name: string): Promise<T[]> => {
      const results: T[] = []
      for (let i = 0; i < 3; i++) results.push(await run<T>(page, name))
      return results
    }
    const time = (what: string, goal: string, results: number[]): void => {
      rows.push({ what, goal, result: `${Math.round(Math.min(...results))} ms` })
    }
    const rate = async (what: string, goal: string, name: string): Promise<void> => {
      const { fps, longestMs } = (await runs<Frames>(name)).sort((a, b) => b.fps - a.fps)[0]!
      rows.push({ what, goal, result: `${fps} frames/s, longest ${longestMs} ms` })
    }
    // A first picture is drawn once, by a browser that has never seen the code.
    const firstPanel = await run<number>(page, 'panel', pictures)
    time('panel of 150 devices, 3000 pins, 400 wires: first picture', 'under 800 ms', [firstPanel])
    await rate('panning the whole panel', '60', 'pan')
    await rate('pinching it', '60', 'pinch')
    const near = (await runs<Parameters<typeof explorationRows>[1]>('panNear')).sort((a, b) => b.fps - a.fps)[0]!
    rows.push(...explorationRows('panning to new ground at its real size', near))
    await rate('dragging a device with ten wires', '55', 'dragDevice')
    time('recolouring all wires', 'under 50 ms', await runs('recolour'))
    time('300 running dashes: first picture', '', [await run<number>(page, 'dashes')])
    await rate('while they run', '', 'rest')
    await rate('panning them', '', 'pan')
    return rows
  } finally {
    await browser.close()
  }
}
