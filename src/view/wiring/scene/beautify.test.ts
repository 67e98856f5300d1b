import { expect, test } from 'vitest'
import { TestPage } from '#view/wiring/controller/testing/test-page.ts'
import { inThreadRouter } from '#view/wiring/testing/in-thread-router.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'

const lamp = (id: string, y: number) => ({ id, x: 300, y, data: { meta: { type: 'LampSprite' } } })
const wire = (id: string, start: string, end: string) => ({ id, data: { meta: { type: 'Line' }, start, end } })

/** Two lamps far apart, one below the other. */
const SCENE = {
  name: 'frame',
  children: [
    { ...lamp('H1', 0), children: [{ id: 'a' }, { id: 'b' }] },
    { ...lamp('H2', 600), children: [{ id: 'c' }, { id: 'd' }] },
    wire('found', 'a', 'c'),
    wire('drawn', 'b', 'd'),
  ],
}

test('the wires under a new device make room in the same step; what a hand drew stays until all is tidied', async () => {
  const page = new TestPage('desktop', inThreadRouter)
  await page.wait()
  await page.send('scene.load', { sceneJson: JSON.stringify(SCENE) }).wait()
  const { panel, scenes } = page.view.controller!
  await scenes.edit('draw', () => {
    const drawn = panel.lines.getShape('drawn')!
    drawn.manualPoints = [{ x: 320, y: 400 }]
    return panel.lines.route(drawn)
  })
  const ways = async () => {
    await scenes.snapshot()
    return Array.from(panel.lines.lineMap.values(), ({ gridPoints }) => JSON.stringify(gridPoints))
  }
  const [found, drawn] = await ways()
  page.send('editor.symbol.add', { symbolType: 'AcContactorSprite', x: 270, y: 300 })
  const [around, still] = await ways()
  expect([around === found, still === drawn]).toEqual([false, true])
  page.send('history.undo')
  expect([await ways(), [...panel.devices()].length]).toEqual([[found, drawn], 2])
  page.send('history.redo')
  expect(await ways()).toEqual([around, drawn])
  page.send('line.beautify')
  expect((await ways())[1]).not.toBe(drawn)
})

test('a wire that runs where a device gets its name goes around it', async () => {
  const page = new TestPage('desktop', inThreadRouter)
  await page.wait()
  const children = [...SCENE.children.slice(0, 3), lamp('H3', 900)]
  await page.send('scene.load', { sceneJson: JSON.stringify({ name: 'frame', children }) }).wait()
  const { panel, scenes } = page.view.controller!
  const [wire] = panel.lines.lineMap.values()
  const before = wire!.fullPoints
  const beside = before.find(
    ({ x }, at) => before[at + 1]?.x === x && Math.abs(before[at + 1]!.y - before[at]!.y) > 200,
  )!
  await scenes.edit('move', () => panel.moveDevice(panel.device('H3')!, { x: beside.x + 15, y: 300 }))
  const { canUndo } = scenes.history
  await page.send('editor.symbol.name', { id: 'H3', alias: 'EL3' }).wait()
  await scenes.snapshot()
  expect([flawsOf(panel).captions, wire!.fullPoints === before]).toEqual([0, false])
  // The one step is still the move.
  page.send('history.undo')
  await scenes.snapshot()
  expect([canUndo, scenes.history.canUndo, panel.device('H3')!.alias]).toEqual([true, false, 'EL3'])
})
