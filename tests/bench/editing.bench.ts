import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'
import { seededPanel } from '../fixtures/seeded-panel.ts'

/** What the editor's page waits for, on a phone: a browser slowed four times. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/panel-page.ts')
    const run = <Answer>(call: string) => page.evaluate<Answer>(`panel.${call}`)
    await run(`load(${JSON.stringify(JSON.stringify(seededPanel()))})`)
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    const rows: Record<string, string>[] = []
    const time = async (what: string, goal: string, call: string) => {
      const times: number[] = []
      for (let round = 0; round < 3; round++) times.push(await run<number>(call))
      rows.push({ what, goal, result: `${Math.round(times.sort((a, b) => a - b)[1]!)} ms` })
    }
    await time('an edit: device added, circuit run, step recorded', 'under 30 ms', "add('LampSprite', 2500, 100)")
    await time('undoing it', '', 'undo()')
    await time('a snapshot for the draft', '', 'timedSnapshot()')
    return rows
  } finally {
    await browser.close()
  }
}
