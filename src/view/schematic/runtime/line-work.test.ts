/*
 * Checks that lines can be led in turns without a save, an undo or a listener noticing. The tests
 * slow the clock so that `LineWork` runs out of time early, and look at the unfinished sheet. Then
 * they either ask for something that needs complete lines, or give the clock its pace back and
 * advance it.
 */
import { expect, test, vi } from 'vitest'
import { Polyline } from '#view/canvas/index.ts'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import { findFalseJoints } from '#view/schematic/wires/keep-apart.ts'
import { openSheet, type SchematicPage } from './testing/test-page.ts'

/** Lamps in rows, each joined to the next but one: no line is straight. */
function manyLamps(count: number) {
  const names = Array.from({ length: count }, (_, i) => `HL${i + 1}`)
  const parts: Parts = Object.fromEntries(names.map((name) => [name, 'lamp']))
  // `i` counts from the start of the sliced list, so `names[i]` stands two before `name`: HL1 goes
  // with HL3. 30 lamps give 28 pairs and 56 wires.
  const wires = names.slice(2).flatMap((name, i) => [`${names[i]}.1 - ${name}.1`, `${names[i]}.2 - ${name}.2`])
  return buildScene(parts, wires.join('\n'))
}

/** Every look at the clock costs time, as on a phone that has much to do. */
function slow({ clock }: SchematicPage) {
  // Bound before the spy takes its place; a later look-up would make the mock call itself.
  const now = clock.now.bind(clock)
  let spent = 0
  // The looks add 0, 40, 80 and so on. An edit's 8 ms are over at the first check, before any
  // step; the 600 ms of an opening allow fifteen steps at most.
  return vi.spyOn(clock, 'now').mockImplementation(() => now() + 40 * spent++)
}

const stateOf = ({ editor: { sheet } }: SchematicPage) => ({
  waiting: [...sheet.lineManager.getAll()].filter(sheet.lineManager.isWaiting).length,
  joints: findFalseJoints(sheet).length,
})

test('a drawing whose lines have no way opens before they have; nothing waits for them, and no edit comes of it', async () => {
  const scene = manyLamps(30)
  const page = await openSheet(buildScene({}, 'L - N'))
  const slowness = slow(page)
  page.send('scene.load', { requestId: 'a', sceneJson: JSON.stringify(scene), resetHistory: true })
  const { waiting } = stateOf(page)
  expect(waiting).toBeGreaterThan(20)
  const wayless = () => page.export().lines.filter(({ displayStart }) => !displayStart).length
  // A line without a way is exported without `displayStart`, so the export has to show as many as
  // are waiting.
  expect(wayless()).toBe(waiting)

  page.send('schema.symbol.add', { symbolType: 'fuse', point: { x: 0, y: 2000 } })
  page.send('history.undo', undefined)
  expect(page.export().symbols).toHaveLength(scene.symbols.length)
  // Neither the edit nor its undo may have waited for the remaining lines.
  expect(wayless()).toBeGreaterThan(10)

  // Drops what the edit and its undo reported, so that the check below sees only what the leading
  // causes.
  page.heard('scene.dirty')
  slowness.mockRestore()
  page.clock.advance(1000)
  expect([stateOf(page), wayless()]).toEqual([{ waiting: 0, joints: 0 }, 0])
  expect(page.heard('scene.dirty')).toEqual([])
  // The added symbol was the only step and is undone already. Had the led lines become a step,
  // this undo would find it and no toast would come.
  page.send('history.undo', undefined)
  expect(page.heard('host.toast.request').map(({ title }) => title)).toEqual(['没有可后退操作'])
})

test('lines that an edit leaves on others are led aside after its picture, before a save and within its step', async () => {
  const page = await openSheet(manyLamps(20))
  const before = page.export()
  const slowness = slow(page)
  const { edits, sheet } = page.editor
  const lamp = page.symbol('HL8')
  edits.edit('move', () => {
    lamp.y += 70
    sheet.lineManager.reroute(lamp)
  })
  const atOnce = page.export().lines
  page.send('scene.snapshot.request', { requestId: 'a' })
  const saved = JSON.parse(page.heard('scene.snapshot.result')[0]!.sceneJson)
  // The save has finished the edit's lines first, so it differs from the picture taken at once.
  expect(saved.lines).not.toEqual(atOnce)
  expect(stateOf(page).joints).toBe(0)
  slowness.mockRestore()
  page.send('history.undo', undefined)
  // One undo goes back past both the move and the lines led aside after it.
  expect(page.export().lines).toEqual(before.lines)
  page.send('history.redo', undefined)
  expect(page.export().lines).toEqual(saved.lines)
})

test('lines of a dropped symbol look for their way after its picture; a save, an undo and a redo find them led', async () => {
  const page = await openSheet(manyLamps(20))
  const before = page.export()
  const { x, y } = page.placeOf('HL8')
  const away = { x: x + 98, y: y + 42 }
  page.drag('HL8', away)
  // Dragged at the clock's normal pace, this gives the lines that the slowed drags have to end
  // with.
  const led = page.export().lines
  page.send('history.undo', undefined)
  expect(page.export().lines).toEqual(before.lines)

  const slowness = slow(page)
  page.drag('HL8', away)
  const wayless = () => page.export().lines.filter(({ displayStart }) => !displayStart).length
  expect(wayless()).toBeGreaterThan(0)
  page.send('scene.snapshot.request', { requestId: 'a' })
  expect(JSON.parse(page.heard('scene.snapshot.result')[0]!.sceneJson).lines).toEqual(led)
  page.send('history.undo', undefined)
  page.drag('HL8', away)
  expect(wayless()).toBeGreaterThan(0)
  // No save comes between this time: the undo itself has to complete the lines, or the redo would
  // bring back wayless ones.
  page.send('history.undo', undefined)
  expect(page.export().lines).toEqual(before.lines)
  page.send('history.redo', undefined)
  expect(page.export().lines).toEqual(led)

  page.heard('scene.dirty')
  // The lamp stands at `away` after the redo, so going out and back there is no edit and may leave
  // no line without a way.
  page.drag('HL8', { x, y }, away)
  expect([wayless(), page.heard('scene.dirty')]).toEqual([0, []])
  slowness.mockRestore()
})

test('current is shown to run in a dropped line only when that has its way', async () => {
  const page = await openSheet(buildScene({ HL1: 'lamp' }, 'L - HL1.1\nHL1.2 - N'))
  const ways = () => {
    page.editor.app.advance(50)
    const lines = page.editor.app.scene.children.filter(
      (node) => node instanceof Polyline && node.visible,
    ) as Polyline[]
    const flows = lines.filter(({ dash }) => dash)
    // Compared as text, since equal points needn't be the same array.
    const isOnLine = (flow: Polyline) => lines.some((line) => !line.dash && String(line.points) === String(flow.points))
    return [flows.length, flows.filter(isOnLine).length]
  }
  const slowness = slow(page)
  const { x, y } = page.placeOf('HL1')
  page.drag('HL1', { x: x + 98, y: y + 42 })
  page.send('schema.learning.set', { enabled: true })
  expect(ways()).toEqual([0, 0])
  slowness.mockRestore()
  page.clock.advance(1000)
  // Both wires now have a way, and each flow runs exactly on a solid line.
  expect(ways()).toEqual([2, 2])
})
