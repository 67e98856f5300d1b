/*
 * Opens the wiring page in a phone-sized browser, plays gestures on it through the `wiring` object
 * that the page puts on `window`, and turns the timings into rows with a goal each. The scene is
 * loaded twice: once from the seeded panel to obtain a snapshot, then from that snapshot for the
 * measured opening.
 */
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'
import { seededPanel } from '../fixtures/seeded-panel.ts'
import { answerRow, explorationRows } from './frame-rows.ts'
import type { Wiring } from './wiring-page.ts'

type Row = Record<string, string | number>
declare const wiring: Wiring

/** A panel of 100 devices, 1,000 pins and 300 wires on a phone: a browser slowed four times. */
export default async (): Promise<Row[]> => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/wiring-page.ts')
    // The first load searches all routes; a stored scene brings them along.
    await page.evaluate((text) => wiring.load(text), JSON.stringify(seededPanel()))
    const stored = await page.evaluate(() => wiring.scenes.snapshot())
    const devtools = await page.context().newCDPSession(page)
    // Slowed only now, so the unmeasured first load runs at full speed.
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    // The name goes in as an argument because a function sent to the page can't reach variables
    // out here.
    const rate = async (what: string, name: 'pan' | 'pinch' | 'drag'): Promise<Row> => {
      const { fps, longestMs } = await page.evaluate((name) => wiring[name](), name)
      return { what, goal: '55 frames/s', result: `${fps} frames/s, longest ${longestMs} ms` }
    }
    const opened = Math.round(await page.evaluate((text) => wiring.load(text), stored))
    // The awaits inside this list run one after another, so no gesture disturbs the timing of the
    // next.
    return [
      { what: 'opening a stored scene, to its first picture', goal: 'under 3000 ms', result: `${opened} ms` },
      await rate('panning the whole panel', 'pan'),
      await rate('pinching it', 'pinch'),
      ...explorationRows(
        'zoomed in to read terminals, panning to new ground',
        await page.evaluate(() => wiring.panNear()),
      ),
      answerRow('picking up a device: first frame', 50, await page.evaluate(() => wiring.pickUp())),
      await rate('dragging a device with ten wires', 'drag'),
    ]
  } finally {
    await browser.close()
  }
}
