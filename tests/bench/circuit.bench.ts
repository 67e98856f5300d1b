import type { Browser } from 'playwright-core'
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'

type Times = { median: number; longest: number }

const FRESH_PAGES = 5
/** Nobody presses a button before having seen it. */
const LOOK_MS = 2000

/** On a phone: four times slower than this machine. */
async function openStarters(browser: Browser) {
  const page = await browser.newPage(PHONE)
  await openCanvasPage(page, 'tests/bench/circuit-page.ts')
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return { page, counts: await page.evaluate<number[]>('bench.open()') }
}

/** Of the first press after opening, when much is done for the first time. */
async function firstStarts() {
  const times: number[] = []
  while (times.length < FRESH_PAGES) {
    // Of several pages in one browser, the later ones are slowed more.
    const browser = await openBrowser()
    const { page } = await openStarters(browser)
    await page.waitForTimeout(LOOK_MS)
    times.push(await page.evaluate<number>('bench.startOne()'))
    await browser.close()
  }
  return times.sort((a, b) => a - b)
}

export default async () => {
  const first = await firstStarts()
  const browser = await openBrowser()
  try {
    const { page, counts } = await openStarters(browser)
    const [devices, pins, wires] = counts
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
      {
        what: `the first press after opening, on ${FRESH_PAGES} fresh pages: from the start button to the running motor`,
        goal: 'under 50 ms',
        result: `${first[FRESH_PAGES >> 1]!.toFixed(1)} ms, longest ${first.at(-1)!.toFixed(1)}`,
      },
      await row('from the start button to the running motor', 'under 50 ms', 'start'),
      await row('one pass with all motors running', 'under 16 ms', 'pass'),
      await rate('their fans turn', '', 'rest'),
      await rate('panning over them', '55 frames/s', 'pan'),
    ]
  } finally {
    await browser.close()
  }
}
