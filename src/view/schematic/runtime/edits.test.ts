import { expect, test } from 'vitest'
import { catalogueItem } from '#catalogue/symbols/palette.ts'
import { openSheet, type SchematicPage } from '#view/schematic/runtime/testing/test-page.ts'
import { CIRCUITS } from '#view/schematic/testing/circuits.ts'
import { dice } from '#view/schematic/testing/dice.ts'
import { beautifyAll, straighten, toggleRouteMode } from './editing/lines.ts'
import { moveSelectedSymbolByGrid } from './editing/move-symbols.ts'

/** Does something at random that a hand could do to the drawing. */
function editAtRandom(page: SchematicPage, roll: (sides: number) => number) {
  const { editor } = page
  const { sheet, selection } = editor
  const symbols = [...sheet.symbols.values()]
  const lines = [...sheet.lineManager.getAll()]
  const any = <Item>(items: readonly Item[]) => items[roll(items.length)]!
  const withSymbol = (type: 'rotate' | 'duplicate' | 'remove') => () => {
    selection.select({ kind: 'symbol', id: any(symbols).id })
    page.send(`selection.${type}`, undefined)
  }
  const pins = sheet.pinManager.getAll()
  const edits = [
    () =>
      page.send('schema.symbol.add', {
        item: catalogueItem(any(['coil', 'contact_no', 'fuse', 'dashed_box'])),
        point: { x: roll(900), y: roll(900) },
      }),
    () => editor.edits.edit('line', () => void sheet.lineManager.createLine(any(pins).id, any(pins).id)),
    () => page.drag(any(symbols).id, { x: roll(390), y: roll(700) }),
    () => page.drag(page.placeOf(any(symbols).id), { x: roll(390), y: roll(700) }),
    withSymbol('rotate'),
    withSymbol('duplicate'),
    () => {
      selection.select({ kind: 'symbol', id: any(symbols).id })
      page.send('schema.selection.duplicateDeviceGroup', undefined)
    },
    withSymbol('remove'),
    () => {
      selection.select({ kind: 'symbol', id: any(symbols).id })
      page.send('schema.selection.rename', { tag: any(['KM1', 'KM7 自锁', 'X5', 'SB1', 'FR1']) })
    },
    () => {
      if (lines.length === 0) return
      selection.pick([any(lines)])
      page.send(any(['selection.remove', 'schema.line.bend'] as const), undefined)
    },
    () => {
      if (lines.length === 0) return
      const waypoints = [{ x: 14 * roll(60), y: 14 * roll(60) }]
      editor.edits.edit('bend', () => Object.assign(any(lines), { waypoints }))
    },
    () => {
      if (lines.length > 0) selection.pick([any(lines)])
      any([toggleRouteMode, straighten, beautifyAll])(editor)
    },
    () => {
      selection.select({ kind: 'symbol', id: any(symbols).id })
      moveSelectedSymbolByGrid(editor, roll(5) - 2, roll(5) - 2)
    },
    () => {
      selection.select({ kind: 'group', ids: new Set([any(symbols).id, any(symbols).id, any(symbols).id]) })
      if (roll(3) === 0) page.send('selection.remove', undefined)
    },
  ]
  any(edits)()
}

for (const seed of [1, 2, 3])
  test(`random edits can be undone to the start and redone (${seed})`, async () => {
    const page = await openSheet(CIRCUITS.selfHold())
    page.send('viewport.zoom', { scale: 0.3 })
    const roll = dice(seed)
    // Without the states of the devices: what runs isn't undone.
    const text = () => JSON.stringify(page.editor.sheet.export({ withState: false }))
    const texts = [text()]
    while (texts.length <= 30) {
      editAtRandom(page, roll)
      if (page.heard('scene.dirty').length > 0) texts.push(text())
      else expect(text()).toBe(texts.at(-1))
    }
    for (const before of texts.slice(0, -1).reverse()) {
      page.send('history.undo', undefined)
      expect(text()).toBe(before)
    }
    page.heard('host.toast.request')
    page.send('history.undo', undefined)
    expect(page.heard('host.toast.request')).toMatchObject([{ title: '没有可后退操作' }])
    for (const after of texts.slice(1)) {
      page.send('history.redo', undefined)
      expect(text()).toBe(after)
    }
  })

test('an undo leaves switches and coils as they are now', async () => {
  const page = await openSheet(CIRCUITS.selfHold())
  page.send('viewport.zoom', { scale: 0.3 })
  page.tap('QF1').tap('SB2').clock.advance(200)
  expect(page.isOn('M1')).toBe(true)
  page.drag('HL1', { x: 300, y: 600 })
  page.tap('SB1').clock.advance(200)
  expect(page.isOn('M1')).toBe(false)
  page.send('history.undo', undefined)
  expect(page.isOn('M1')).toBe(false)
  expect(page.isOn('KM1')).toBe(false)
})

test('a button that is taken away while a finger holds it comes back released', async () => {
  const page = await openSheet(CIRCUITS.selfHold())
  page.send('viewport.zoom', { scale: 0.3 })
  const finger = page.placeOf('SB2')
  page.down(finger).clock.advance(100)
  page.send('selection.remove', undefined).up(finger).clock.advance(100)
  page.send('history.undo', undefined)
  expect(page.export().devices.find(({ tagName }) => tagName === 'SB2')!.state.manualState).toBe(false)
})
