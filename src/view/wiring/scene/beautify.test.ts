import { expect, test } from 'vitest'
import type { Rect } from '#view/canvas/index.ts'
import { TestPage } from '#view/wiring/controller/testing/test-page.ts'
import { buildPanel, SCREENS } from '#view/wiring/testing/build-panel.ts'
import { inThreadRouter } from '#view/wiring/testing/in-thread-router.ts'
import { CIRCUITS } from '#view/wiring/testing/practice-panels.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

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

test('when all devices of a panel get their names, only wires that a new name lies on look for another way', async () => {
  const { page, panel, scenes } = await buildPanel(CIRCUITS.starDelta, SCREENS.phone)
  const wires = [...panel.lines.lineMap.values()]
  const isUnder = ({ fullPoints }: Wire, { x, y, width, height }: Rect) =>
    fullPoints.some((to, at) => {
      const from = fullPoints[at - 1] ?? to
      const isBeside = Math.max(from.x, to.x) < x || Math.min(from.x, to.x) > x + width
      return !isBeside && Math.max(from.y, to.y) >= y && Math.min(from.y, to.y) <= y + height
    })
  for (const [at, device] of [...panel.devices()].entries()) {
    const ways = new Map(wires.map((wire) => [wire, { ...wire }]))
    await page.send('editor.symbol.name', { id: device.id, alias: `KM${at}` }).wait()
    await scenes.snapshot()
    const moved = wires.filter((wire) => wire.fullPoints !== ways.get(wire)!.fullPoints)
    expect(moved.filter((wire) => !isUnder(ways.get(wire)! as Wire, device.nameBox!))).toEqual([])
  }
  expect(flawsOf(panel)).toMatchObject({ cells: 0, corners: 0, screws: 0, devices: 0 })
})

test('words that an undo takes back are in no way any more', async () => {
  const page = new TestPage('desktop', inThreadRouter)
  await page.wait()
  const label = { id: 'T1', x: 200, y: 300, data: { meta: { type: 'TextSprite' }, docText: '灯' } }
  const children = [...SCENE.children.slice(0, 3), label]
  await page.send('scene.load', { sceneJson: JSON.stringify({ name: 'frame', children }) }).wait()
  const { panel, scenes } = page.view.controller!
  const way = async () => {
    const wire = panel.lines.getShape('found')!
    await panel.lines.route(wire)
    return JSON.stringify(wire.gridPoints)
  }
  const straight = await way()
  page.send('editor.symbol.update', { id: 'T1', data: { docText: '很长的说明文字'.repeat(3) } })
  await scenes.snapshot()
  expect(await way()).not.toBe(straight)
  page.send('history.undo')
  await scenes.snapshot()
  expect(await way()).toBe(straight)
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
