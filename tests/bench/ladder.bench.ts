import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'
import { explorationRows } from './frame-rows.ts'

/** The ladder's own view with 200 rungs of five contacts, on a phone: a browser slowed four times. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/bench/ladder-page.ts')
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await devtools.send('Performance.enable')

    const rows: Record<string, string>[] = []
    const call = <Answer>(name: string) => page.evaluate<Answer>(`bench.${name}()`)
    const time = async (what: string, goal: string, name: string, rounds = 5) => {
      const times: number[] = []
      for (let round = 0; round < rounds; round++) times.push(await call<number>(name))
      const middle = times.sort((a, b) => a - b)[Math.floor(rounds / 2)]!
      rows.push({ what, goal, result: `${Math.round(middle)} ms` })
    }
    await time('from the load command to the first picture', 'under 600 ms', 'open', 1)
    const { fps, longestMs } = await call<{ fps: number; longestMs: number }>('scroll')
    rows.push({ what: 'scrolling', goal: '55', result: `${fps} frames/s, longest ${longestMs} ms` })
    rows.push(...explorationRows('scrolling to rungs not seen yet', await call('read')))
    await time('a tap until the selected rung is lit', 'under 50 ms', 'select')
    await time('an edit until it is drawn', 'under 50 ms', 'edit')
    await time('one that makes the first rung taller', 'under 50 ms', 'grow')

    const scriptMs = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics')
      return 1000 * metrics.find(({ name }) => name === 'ScriptDuration')!.value
    }
    await call('run')
    const before = await scriptMs()
    const states = await call<number>('run')
    const each = (await scriptMs()) - before
    rows.push({
      what: 'a state of the running program: script',
      goal: 'under 8 ms',
      result: `${(each / states).toFixed(1)} ms`,
    })
    return rows
  } finally {
    await browser.close()
  }
}
