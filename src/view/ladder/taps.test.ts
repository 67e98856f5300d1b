/*
 * Puts a finger on the drawn ladder and checks what the page is told. A tap goes through the
 * canvas's pointer, either at a fixed point or in the middle of a target looked up in the rung's
 * picture, and comes back as selection, slot or title events. A first tap on a slot only selects
 * it, and a second one asks for something to insert, so several tests empty the list of events
 * between two steps.
 */
import { expect, test } from 'vitest'
import type { LadderRung } from '#plc/types.ts'
import type { GridSlot } from './commands.ts'
import type { Target } from './layout/condition.ts'
import { coil, contact, openLadder, program, rung, series } from './testing/test-page.ts'

/**
 * The events in their order, without the status lines, so that a test can list exactly what a tap
 * tells.
 */
const names = (page: Awaited<ReturnType<typeof openLadder>>) =>
  page.events.map(({ type }) => type).filter((type) => type !== 'runtime.status')

const start = contact('start')
const hold = contact('hold', 'M0')
/**
 * Both branches start behind p. b1 has no condition and b2 no action, and the rung has no action
 * of its own, so each of these offers a place to insert something.
 */
const busy: LadderRung = rung('busy', {
  condition: { id: 's', type: 'series', children: [{ id: 'p', type: 'parallel', children: [start, hold] }] },
  actions: [],
  outputBranches: [
    { id: 'b1', junctionNodeId: 'p', actions: [coil('lamp', 'Y1')] },
    { id: 'b2', junctionNodeId: 'p', actions: [], extraCondition: contact('extra', 'X5') },
  ],
})

/**
 * Slots with a nodeId are left out, because a parallel branch has the role front just like the end
 * of the condition. Without a branchId only a slot that belongs to no branch fits.
 */
const inserts = (role: GridSlot['role'], branchId?: string) => (target: Target) =>
  target.does === 'insert' &&
  target.slot.role === role &&
  !('nodeId' in target.slot) &&
  (target.slot as { branchId?: string }).branchId === branchId

/**
 * An insertIndex is the place behind what is there: the condition has the single child p, so its
 * end is 1, while the empty outputs start at 0.
 */
const slots: [name: string, fits: (target: Target) => boolean, slot: GridSlot][] = [
  ['the end of the condition', inserts('front'), { role: 'front', rungId: 'busy', insertIndex: 1 }],
  ["the rung's output", inserts('output'), { role: 'output', rungId: 'busy', insertIndex: 0 }],
  [
    "a branch's condition",
    inserts('branchCondition', 'b1'),
    { role: 'branchCondition', rungId: 'busy', branchId: 'b1' },
  ],
  ["a branch's output", inserts('output', 'b2'), { role: 'output', rungId: 'busy', branchId: 'b2', insertIndex: 0 }],
  [
    'a parallel branch',
    (target) => target.does === 'insert' && 'nodeId' in target.slot && target.slot.nodeId === 'hold',
    { role: 'front', rungId: 'busy', nodeId: 'hold' },
  ],
]

for (const [name, fits, slot] of slots) {
  test(`a tap on ${name} selects it, and then asks what shall come there`, async () => {
    const page = await openLadder(program([rung('first'), busy]))
    // On a tablet all of it is in sight.
    page.ladder.app.resize(1024, 768)
    page.events.length = 0
    page.tapTarget('busy', fits)
    expect(page.heard('plc.slot.clicked')).toEqual([])
    expect(page.heard('plc.selection.changed')).toMatchObject([{ kind: 'rung', rungId: 'busy' }])
    page.events.length = 0
    page.tapTarget('busy', fits)
    // The second tap tells of the selection once more before it asks for the slot.
    expect(names(page)).toEqual(['plc.selection.changed', 'selection.changed', 'plc.slot.clicked'])
    expect(page.heard('plc.slot.clicked')).toEqual([slot])
  })
}

test('a finger beside the small button still starts an output branch, and changes no selection', async () => {
  const page = await openLadder(program([rung('r')]))
  const { area } = page.placed('r').picture.inside.targets.find(({ does }) => does === 'branch')!
  const y = page.placed('r').place.y + area.y
  // Steps from the corner of the button's area. The first point is 8 to the left of it and so
  // outside, yet it has to count as a hit.
  for (const [x, down] of [
    [-8, 4],
    [20, 16],
    [7, 30],
  ])
    page.tap(area.x + x!, y + down!)
  expect(names(page)).toEqual(Array(3).fill('plc.slot.clicked'))
  expect(page.heard('plc.slot.clicked')[0]).toEqual({ role: 'branchFrom', rungId: 'r', nodeId: 'r-contact' })
})

test('elements and outputs are selected by a tap, an empty place deselects, and a drag does nothing', async () => {
  const page = await openLadder(program([rung('r')]))
  // A second call tells only what has come since the first, which is why each list below has a
  // single entry.
  const chosen = () => page.heard('plc.selection.changed').map(({ kind, title, detail }) => [kind, title, detail])
  page.tapTarget('r', (target) => target.does === 'select' && target.element.id === 'r-contact')
  expect(chosen()).toEqual([['contact', '触点 X0', 'NO X0']])
  page.tapTarget('r', (target) => target.does === 'select' && target.element.id === 'r-coil')
  expect(chosen()).toEqual([['action', '动作 OUT', 'OUT Y0']])
  // Below the only rung nothing is left to hit. No selection is told as the document, with the
  // program's name and its dialect.
  page.tap(200, 600)
  expect(chosen()).toEqual([['document', '工程', '标准小型PLC(FX兼容) · X/Y/M/D/T/C']])

  const { app } = page.ladder
  app.pointer('down', { x: 60, y: 200 })
  // The finger moves 40 down before it lifts, so this must not count as a tap.
  app.pointer('move', { x: 60, y: 240 })
  app.pointer('up', { x: 60, y: 240 })
  expect(chosen()).toEqual([])
})

test('titles are tapped to be written anew', async () => {
  const page = await openLadder(program([rung('r')]))
  // Fixed points on the program's title, its description and the rung's title, in the order in
  // which the names are expected.
  page.tap(195, 30).tap(40, 58).tap(40, 124)
  expect(names(page)).toEqual([
    'plc.documentTitle.doubleClick',
    'plc.documentDescription.doubleClick',
    'plc.rungComment.doubleClick',
  ])

  // Beside their letters, where the description's line and the rung go on.
  page.events.length = 0
  page.tap(300, 58).tap(300, 124)
  expect(names(page).filter((name) => name.endsWith('doubleClick'))).toEqual([])
})

test('a title of wide letters is as long as they are', async () => {
  const page = await openLadder(program([rung('r', { title: 'W'.repeat(60) })]))
  // At this height a short title is already missed at x 300, as the test before shows. Sixty wide
  // letters have to reach to 380.
  page.tap(380, 124)
  expect(names(page)).toContain('plc.rungComment.doubleClick')
})

test('a running or previewed program takes no taps', async () => {
  const page = await openLadder(program([rung('a'), rung('b')]))
  // Even an empty state counts as a running program; only null means that there is none. The
  // selection gives way to the document at once.
  page.send('plc.simulation.state.set', {})
  expect(page.heard('plc.selection.changed')).toMatchObject([{ kind: 'document' }])
  page.tapRung('b').tap(195, 30)
  page.send('plc.simulation.clear')
  page.send('plc.preview.set', { requestId: 'p', enabled: true })
  page.events.length = 0
  page.tapRung('b').tap(195, 30)
  expect(names(page)).toEqual([])
  page.send('plc.preview.set', { enabled: false }).tapRung('b')
  expect(page.heard('plc.selection.changed').at(-1)).toMatchObject({ kind: 'rung', rungId: 'b' })
})

test('a condition that is too wide scrolls under a finger, until another rung is selected', async () => {
  const wide = series(...Array.from({ length: 9 }, (_, i) => contact(`c${i}`)))
  const page = await openLadder(program([rung('wide', { condition: wide }), rung('other')]))
  const { app } = page.ladder
  const last = (target: Target) => target.does === 'select' && target.element.id === 'c8'
  // The way is split into two moves at the same height, so the finger goes purely sideways.
  const drag = (by: number) => {
    app.pointer('down', { x: 200, y: 200 })
    app.pointer('move', { x: 200 + by / 2, y: 200 })
    app.pointer('move', { x: 200 + by, y: 200 })
    app.pointer('up', { x: 200 + by, y: 200 })
  }
  drag(-600)
  expect(page.heard('plc.selection.changed')).toEqual([])
  const { area } = page.placed('wide').picture.inside.targets.find(last)!
  const { range, edge } = page.placed('wide').picture
  // Areas are measured in the condition as it is before any scrolling. After the drag it stands at
  // its end, so range has to be taken off to get the place on the screen, and that must lie left
  // of the edge.
  expect(area.x + area.width - range).toBeLessThan(edge)
  page.tap(area.x + 20 - range, page.placed('wide').place.y + area.y + 18)
  expect(page.heard('plc.selection.changed')).toMatchObject([{ nodeId: 'c8' }])

  // Selecting the other rung puts the condition back to its start. The tap at 60 then finds c0,
  // the first contact, and no longer one from further along.
  page
    .tapRung('other')
    .tapRung('wide')
    .tap(60, page.placed('wide').place.y + area.y + 18)
  expect(page.heard('plc.selection.changed').at(-1)).toMatchObject({ nodeId: 'c0' })
})
