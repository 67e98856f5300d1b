import { expect, test } from 'vitest'
import { mapPoint } from '#view/canvas/index.ts'
import { openSheet } from '#view/schematic/runtime/testing/test-page.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { CIRCUITS } from '#view/schematic/testing/circuits.ts'
import { editableSegments } from '#view/schematic/wires/segment-handles.ts'

for (const scale of [0.3, 1, 2.5])
  test(`at zoom ${scale} a finger presses, moves, joins, picks and pans what it means to`, async () => {
    const page = await openSheet(buildScene({ SB1: 'button_no', HL1: 'lamp', SA1: 'spst_switch' }, 'L - SB1.1'))
    page.send('viewport.zoom', { scale })
    const { editor } = page
    const { sheet, selection, app } = editor
    const held = () => sheet.deviceRegistry.getState(page.symbol('SB1').deviceId)!.manualState
    const see = (name: string) => {
      const { x, y } = page.placeOf(name)
      app.scene.panBy(200 - x, 300 - y)
    }

    see('SB1')
    page.down('SB1')
    expect(held()).toBe(true)
    page.up('SB1').clock.advance(80)
    expect(held()).toBe(false)

    see('SA1')
    page.tap('SA1')
    expect(page.symbol('SA1').switchState).toBe('on')

    const before = { ...page.symbol('SA1') }
    const at = page.placeOf('SA1')
    page.drag(at, { x: at.x + 42 * scale + 1, y: at.y })
    expect(page.symbol('SA1').x).toBe(before.x + 42)

    see('SB1.2')
    page.drag('SB1.2', 'HL1.1')
    const line = sheet.lineManager.hasLineBetween('SB1.2', 'HL1.1')!
    expect(line).toBeDefined()

    const stretches = editableSegments(sheet.lineManager.anchorsOf(line)).sort((a, b) => b.length - a.length)
    page.tap(mapPoint(app.scene.matrix, stretches[0]!.middle))
    expect(selection.line).toBe(line)

    const { x } = app.scene
    page.drag({ x: 380, y: 690 }, { x: 300, y: 690 })
    expect(app.scene.x).toBeLessThan(x)
    expect(Object.fromEntries(sheet.symbols)).toMatchObject({ SB1: { x: 0 }, HL1: { x: 224 } })
  })

test('a self-holding starter, drawn and worked by hand', async () => {
  const page = await openSheet(CIRCUITS.selfHold())
  page.send('viewport.zoom', { scale: 0.3 })
  page.tap('QF1')
  page.tap('SB2')
  page.clock.advance(200)
  expect(page.isOn('M1')).toBe(true)
  page.tap('SB1')
  page.clock.advance(200)
  expect(page.isOn('M1')).toBe(false)
})

test('a frame is drawn larger by its handle, in one step that can be undone', async () => {
  const page = await openSheet(buildScene({ A: 'dashed_box', HL1: 'lamp' }, ''))
  page.send('viewport.zoom', { scale: 1 })
  const frame = () => [page.symbol('A').width, page.symbol('A').height]
  page.tap('A')
  const { x, y } = page.placeOf('A')
  const corner = { x: x + 42 - 11, y: y + 28 - 11 }
  const away = { x: corner.x + 30, y: corner.y + 30 }
  page.down(corner).move(away)
  page.editor.app.pointer('cancel', { ...away, id: 1 })
  expect(frame()).toEqual([84, 56])
  page.drag(corner, away)
  expect(frame()).toEqual([112, 84])
  expect(page.heard('scene.dirty')).toHaveLength(1)
  page.send('history.undo', undefined)
  expect(frame()).toEqual([84, 56])

  page.send('schema.learning.set', { enabled: true })
  page.tap('A').drag(corner, away)
  expect(frame()).toEqual([84, 56])
})
