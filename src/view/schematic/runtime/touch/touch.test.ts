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
