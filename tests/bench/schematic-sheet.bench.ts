/*
 * Plays on a large drawing in a slowed browser and gives back rows for opening, moving, drawing,
 * pressing and showing the current. The steps share one page, and what they change stays there, so
 * the stored drawing is loaded again before the current is shown.
 */
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'
import { largeSchematic } from '../fixtures/large-schematic.ts'
import { answerRow } from './frame-rows.ts'
import type { Schematic } from './schematic-page.ts'

type Row = Record<string, string | number>
/**
 * Exists for the type checker only. The functions given to `evaluate` run in the page, where this
 * global is set; they can't see variables from here, so values go in as arguments.
 */
declare const schematic: Schematic

/** A drawing of 100 symbols and 300 lines on a phone: a browser slowed four times. */
export default async (): Promise<Row[]> => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/schematic-page.ts')
    // The first load searches all courses; a stored drawing brings them along.
    await page.evaluate((text) => schematic.load(text), JSON.stringify(largeSchematic()))
    // `load` rests a while after the first picture before it returns, and only then is the drawing
    // taken out for the later loads.
    const stored = await page.evaluate(() => JSON.stringify(schematic.view.editor!.sheet.export()))
    const devtools = await page.context().newCDPSession(page)
    // Slowed only from here on, so that preparing the stored drawing doesn't take four times as
    // long.
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    const rate = async (what: string, name: 'pan' | 'pinch' | 'drag' | 'draw' | 'watch', goal = 55): Promise<Row> => {
      const { fps, longestMs } = await page.evaluate((name) => schematic[name](), name)
      return { what, goal: `${goal} frames/s`, result: `${fps} frames/s, longest ${longestMs} ms` }
    }
    const opened = Math.round(await page.evaluate((text) => schematic.load(text), stored))
    const { pickedUp, dropped, afterwards } = await page.evaluate(() => schematic.carry())
    // The entries are awaited in their order, so no two gestures overlap. The carrying is already
    // over by then, as three of the rows share its result.
    const rows = [
      { what: 'opening a stored drawing, to its first picture', goal: 'under 1000 ms', result: `${opened} ms` },
      await rate('panning all of it', 'pan'),
      await rate('pinching it', 'pinch'),
      answerRow('picking up a symbol: first frame', 30, pickedUp, 50),
      answerRow('dropping it, to its picture', 50, dropped, 100),
      answerRow('- the longest frame until its lines have their way', 100, afterwards),
      await rate('dragging a symbol with ten lines', 'drag'),
      await rate('drawing a line under the magnifier', 'draw'),
    ]
    for (const [what, stepping, goal] of [
      ['a press to the changed picture', false, 100],
      ['a press to its first step', true, 200],
    ] as const) {
      const times: number[] = []
      for (let i = 0; i < 5; i++) times.push(await page.evaluate((stepping) => schematic.press(stepping), stepping))
      // Sorting works in place, so the third of five is the median and the last the longest: 40,
      // 42, 45, 60 and 90 give 45 and 90.
      const [, , median] = times.sort((a, b) => a - b)
      rows.push({ what, goal: `${goal} ms`, result: `${median} ms, longest ${times.at(-1)} ms` })
    }
    await page.evaluate((text) => schematic.load(text), stored)
    // Throws if no motor runs, so the two rows below can't pass by drawing a panel without
    // current.
    await page.evaluate(() => schematic.flow())
    rows.push(await rate('300 running dashes', 'watch', 50))
    rows.push(await rate('panning them', 'pan', 50))
    return rows
  } finally {
    await browser.close()
  }
}
