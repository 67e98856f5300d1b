/*
 * Loads a seeded panel into the editor's page, then times commands on a slowed browser and reports
 * the middle of three rounds for each. A question is a list: the name of the awaited message, the
 * command and, if it has one, its payload. The rows build on one another: three lamps are added,
 * then undone in three rounds, before the snapshots are taken.
 */
import { openBrowser, PHONE } from '../browser.ts'
import { openCanvasPage } from '../bundle.ts'
import { seededPanel } from '../fixtures/seeded-panel.ts'

/** What the editor's page waits for, on a phone: a browser slowed four times. */
export default async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await openCanvasPage(page, 'tests/panel-page.ts')
    const run = (call: 'ask' | 'time', question: unknown[]) =>
      page.evaluate<number>(`panel.${call}(${question.map((part) => JSON.stringify(part)).join()})`)
    await page.evaluate('panel.ready')
    // The scene is text inside the payload, so it is turned into JSON twice.
    await run('ask', ['scene.loaded', 'scene.load', { sceneJson: JSON.stringify(seededPanel()) }])
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    const rows: Record<string, string>[] = []
    const time = async (what: string, goal: string, ...question: unknown[]) => {
      const times: number[] = []
      for (let round = 0; round < 3; round++) times.push(await run('time', question))
      // The sort is by number and in place: 40, 25 and 31 ms become 25, 31, 40, and 31 counts.
      rows.push({ what, goal, result: `${Math.round(times.sort((a, b) => a - b)[1]!)} ms` })
    }
    const lamp = { symbolType: 'LampSprite', x: 2500, y: 100 }
    await time(
      'an edit: device added, circuit run, step recorded',
      'under 30 ms',
      'scene.dirty',
      'editor.symbol.add',
      lamp,
    )
    await time('undoing it', '', 'scene.dirty', 'history.undo')
    const snapshot = ['scene.snapshot.result', 'scene.snapshot.request', { requestId: 's' }]
    await time('a snapshot for the draft', '', ...snapshot)
    // Loading the large panel is only preparation, so it runs at full speed and the brake returns
    // before the timing.
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
    const large = JSON.stringify(seededPanel({ devices: 800, wires: 2400 }))
    await run('ask', ['scene.loaded', 'scene.load', { sceneJson: large }])
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await time('one of eight times as much', 'eight times as long', ...snapshot)
    return rows
  } finally {
    await browser.close()
  }
}
