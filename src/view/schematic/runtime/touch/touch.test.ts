/*
 * Drives an opened sheet with fingers and messages, and checks what the scene, the selection and
 * the sent messages say afterwards. Fingers work in px on the screen while symbols and lines are
 * stored in sheet units, so distances are multiplied by the zoom and shifted by any pan. Expected
 * places lie on a grid of 14 units. Time moves on by hand, which lets a test stop just before or
 * after a button lets go.
 */
import { expect, test } from 'vitest'
import { mapPoint } from '#view/canvas/index.ts'
import { openSheet } from '#view/schematic/runtime/testing/test-page.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { CIRCUITS } from '#view/schematic/testing/circuits.ts'
import { runsThrough } from '#view/schematic/wires/obstacles.ts'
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
      // Brings the named thing to (200, 300) at each zoom, so that the next touch finds it in the
      // same spot.
      app.scene.panBy(200 - x, 300 - y)
    }

    see('SB1')
    page.down('SB1')
    expect(held()).toBe(true)
    // No time passes between down and up, so the button still has its full 80 ms to stay visible.
    page.up('SB1').clock.advance(80)
    expect(held()).toBe(false)

    see('SA1')
    page.tap('SA1')
    expect(page.symbol('SA1').switchState).toBe('on')

    // A copy, since the symbol's own place changes with the drag.
    const before = { ...page.symbol('SA1') }
    const at = page.placeOf('SA1')
    // Three grid steps and one px more. At zoom 0.3 that px is 3.3 units, and 45.3 still snaps to
    // 42.
    page.drag(at, { x: at.x + 42 * scale + 1, y: at.y })
    expect(page.symbol('SA1').x).toBe(before.x + 42)

    see('SB1.2')
    page.drag('SB1.2', 'HL1.1')
    const line = sheet.lineManager.hasLineBetween('SB1.2', 'HL1.1')!
    expect(line).toBeDefined()

    const stretches = editableSegments(sheet.lineManager.anchorsOf(line)).sort((a, b) => b.length - a.length)
    // The middle of the longest stretch is well away from the terminals, which would take the tap
    // before the line does.
    page.tap(mapPoint(app.scene.matrix, stretches[0]!.middle))
    expect(selection.line).toBe(line)

    const { x } = app.scene
    // Empty ground: no gesture begins here, so the view follows the finger to the left.
    page.drag({ x: 380, y: 690 }, { x: 300, y: 690 })
    expect(app.scene.x).toBeLessThan(x)
    expect(Object.fromEntries(sheet.symbols)).toMatchObject({ SB1: { x: 0 }, HL1: { x: 224 } })
  })

test('a line follows the finger, but never through a symbol', async () => {
  const page = await openSheet(buildScene({ HL1: 'lamp', KM1: 'coil' }, ''))
  const { lineManager, symbols } = page.editor.sheet
  // The finger crosses the lamp itself on its way. Such a course is dropped and the line finds its
  // own way round.
  page.drag('HL1.1', 'HL1.2', 'KM1.1')
  const around = lineManager.hasLineBetween('HL1.1', 'KM1.1')!
  expect(runsThrough(symbols.values(), lineManager.courseOf(around))).toBe(false)

  const [from, to] = [page.placeOf('HL1.2'), page.placeOf('KM1.2')]
  const below = from.y + 70
  page.drag(from, { x: from.x, y: below }, { x: to.x, y: below }, to)
  const led = lineManager.courseOf(lineManager.hasLineBetween('HL1.2', 'KM1.2')!)
  // This way is clear of symbols, so it is kept, and its lowest point is exactly where the finger
  // ran.
  expect(Math.max(...led.map(({ y }) => y))).toBe(below)
})

test('a self-holding starter, drawn and worked by hand', async () => {
  const page = await openSheet(CIRCUITS.selfHold())
  page.send('viewport.zoom', { scale: 0.3 })
  page.tap('QF1')
  page.tap('SB2')
  // Long enough for the button to come up again after its 80 ms; the motor must keep running
  // without it.
  page.clock.advance(200)
  expect(page.isOn('M1')).toBe(true)
  page.tap('SB1')
  page.clock.advance(200)
  expect(page.isOn('M1')).toBe(false)
})

test('seen from afar a finger that moves an overload relay by one step of the grid does not trip it', async () => {
  const page = await openSheet(CIRCUITS.selfHold())
  page.send('viewport.zoom', { scale: 0.4 })
  const isTripped = () => page.editor.sheet.deviceRegistry.getState(page.symbol('FR1').deviceId)!.tripped
  const { x: before } = page.symbol('FR1')
  const { x, y } = page.placeOf('FR1')
  // At zoom 0.4 one step of 14 units is just 5.6 px.
  page.drag({ x, y }, { x: x + 14 * 0.4, y })
  expect([page.symbol('FR1').x, isTripped()]).toEqual([before + 14, false])
  // 2 px each way are 5 units, about 7 along the slant. That is less than 0.9 of a step, 12.6, so
  // it counts as a tap and trips the relay.
  page.drag('FR1', { x: x + 14 * 0.4 + 2, y: y + 2 })
  expect([page.symbol('FR1').x, isTripped()]).toEqual([before + 14, true])
  page.send('schema.mode.learning.set', { enabled: true })
  // The same movement can carry nothing now, so it counts as a tap and sets the relay back.
  page.drag({ x, y }, { x: x + 14 * 0.4, y })
  expect([page.symbol('FR1').x, isTripped()]).toEqual([before + 14, false])
})

test('seen from afar a quick tap works a switch, though the thumb rolls by more than a step of the grid', async () => {
  const page = await openSheet(CIRCUITS.selfHold())
  page.send('viewport.zoom', { scale: 0.3 })
  const { x: before } = page.symbol('QF1')
  const { x, y } = page.placeOf('QF1')
  const { app } = page.editor
  const tap = (start: number, ms: number) => {
    app.pointer('down', { x, y, time: start })
    // 7 px at zoom 0.3 are 23.3 units: more than a step, and 28 once snapped to the grid. Only the
    // time tells a tap from a drag.
    app.pointer('up', { x: x + 7, y, time: start + ms })
  }
  const isOn = () => page.editor.sheet.deviceRegistry.getState(page.symbol('QF1').deviceId)!.manualState
  tap(1000, 120)
  expect([isOn(), page.symbol('QF1').x]).toEqual([true, before])
  // 600 ms is past the 200 ms of a tap, so the switch is carried and stays on.
  tap(5000, 600)
  expect([isOn(), page.symbol('QF1').x]).toEqual([true, before + 28])
})

test('a frame is drawn larger by its handle, in one step that can be undone', async () => {
  const page = await openSheet(buildScene({ A: 'dashed_box', HL1: 'lamp' }, ''))
  page.send('viewport.zoom', { scale: 1 })
  const frame = () => [page.symbol('A').width, page.symbol('A').height]
  // The handle only works on the chosen symbol.
  page.tap('A')
  const { x, y } = page.placeOf('A')
  // Half of 84 by 56 leads from the middle to the corner, and 11 back from there lies on the
  // handle.
  const corner = { x: x + 42 - 11, y: y + 28 - 11 }
  const away = { x: corner.x + 30, y: corner.y + 30 }
  page.down(corner).move(away)
  page.editor.app.pointer('cancel', { ...away, id: 1 })
  expect(frame()).toEqual([84, 56])
  page.drag(corner, away)
  // 84 + 30 and 56 + 30 give 114 and 86, which snap to 112 and 84.
  expect(frame()).toEqual([112, 84])
  // Neither the cancelled drag nor the moves before lifting may report a change.
  expect(page.heard('scene.dirty')).toHaveLength(1)
  page.send('history.undo', undefined)
  expect(frame()).toEqual([84, 56])

  page.send('schema.learning.set', { enabled: true })
  page.tap('A').drag(corner, away)
  expect(frame()).toEqual([84, 56])
})

test('two taps on a text ask for its words, but not while fingers frame symbols', async () => {
  const page = await openSheet(buildScene({ A: 'TextSprite' }, ''))
  const asked = [false, true].map((enabled) => {
    page.send('mode.marquee.set', { enabled }).tap('A').tap('A')
    return page.heard('host.textInput.request').map(({ targetId }) => targetId)
  })
  expect(asked).toEqual([['A'], []])
})

const twoLamps = () => openSheet(buildScene({ HL1: 'lamp', HL2: 'lamp' }, ''))

test('two taps join two terminals, two more part them; a terminal tapped twice is nothing', async () => {
  const page = await twoLamps()
  const lines = () => page.export().lines.map(({ startPinId, endPinId }) => [startPinId, endPinId])
  page.tap('HL1.1')
  expect(page.heard('selection.changed').at(-1)!.kind).toBe('pending-pin')
  page.tap('HL2.1')
  expect(lines()).toEqual([['HL1.1', 'HL2.1']])
  // The order of the terminals doesn't matter: the line is taken away from its other end too.
  page.tap('HL2.1').tap('HL1.1')
  expect(lines()).toEqual([])
  page.tap('HL1.1').tap('HL1.1')
  expect(page.editor.selection.target.kind).toBe('none')
})

test('a line keeps the corner where the finger turned', async () => {
  const page = await twoLamps()
  const [from, to] = [page.placeOf('HL1.2'), page.placeOf('HL2.2')]
  page.drag(from, { x: from.x, y: 150 }, { x: to.x, y: 150 }, to)
  // The finger turned at 150; the corners snap to 154, eleven steps of the grid.
  expect(page.export().lines).toMatchObject([{ autoRoute: false, waypoints: [{ y: 154 }, { y: 154 }] }])
})

test('a finger that goes slantwise draws no stairs', async () => {
  const page = await openSheet(buildScene({ HL1: 'lamp', HL2: 'lamp' }, ''))
  const lamp = page.symbol('HL2')
  // Twenty grid steps lower, so that the straight sweep between the terminals runs slantwise.
  page.editor.edits.edit('move', () => {
    lamp.y += 280
  })
  page.drag('HL1.2', 'HL2.1')
  const [line] = page.export().lines
  expect(line).toMatchObject({ autoRoute: true })
  expect(line!.displayWaypoints!.length).toBeLessThan(3)
})

test('no line is left half drawn', async () => {
  const page = await twoLamps()
  const { view, selection } = page.editor
  // The last one interrupts nothing: there the finger simply lifts where no terminal is.
  const interruptions = [
    () => page.down({ x: 200, y: 500 }, 2).up({ x: 200, y: 500 }, 2),
    () => page.editor.app.pointer('cancel', { x: 0, y: 0 }),
    () => page.send('schema.mode.learning.set', { enabled: true }).send('schema.mode.learning.set', { enabled: false }),
    () => page.send('history.undo', undefined),
    () => page.move({ x: 200, y: 500 }),
  ]
  const drawn = view.sky.children.length
  for (const interrupt of interruptions) {
    page.down('HL1.1').move({ x: 150, y: 200 })
    expect(selection.target.kind).toBe('wire')
    interrupt()
    // After an interruption the gesture has ended, and lifting the finger must not bring it back.
    page.up({ x: 200, y: 500 })
    expect([selection.target.kind, view.sky.children.length]).toEqual(['none', drawn])
  }
  expect(page.export().lines).toEqual([])
})

test('lines under one finger are chosen one after the other', async () => {
  const page = await twoLamps()
  const { sheet, selection } = page.editor
  // Both lines get the same corners and lie exactly on each other.
  for (const id of ['a', 'b']) {
    const waypoints = [
      { x: 35, y: -42 },
      { x: 259, y: -42 },
    ]
    sheet.lineManager.addLine({ id, startPinId: 'HL1.1', endPinId: 'HL2.1', waypoints })
  }
  page.editor.app.scene.panBy(0, 100)
  const chosen = [0, 1, 2].map((tremble) => {
    // The stretch at -42 is at 58 after the pan by 100. A px of tremble still counts as the same
    // spot, and the third tap starts over.
    page.tap({ x: 140 + tremble, y: 58 })
    return selection.line?.id
  })
  expect(chosen).toEqual(['a', 'b', 'a'])
  page.send('schema.line.switchPicked', undefined)
  expect(selection.line?.id).toBe('b')
})

test('a text that is tapped twice is the one that is written anew, also where a line runs across it', async () => {
  const text = (docText: string) => ({ symbolType: 'TextSprite', docText }) as const
  const page = await openSheet(buildScene({ A: text('照明'), B: text('电机'), HL1: 'lamp', HL2: 'lamp' }, ''))
  const { x, y } = page.symbol('B')
  const waypoints = [x - 56, x + 112].map((x) => ({ x, y: y + 14 }))
  page.editor.sheet.lineManager.addLine({ id: 'a', startPinId: 'HL1.1', endPinId: 'HL2.1', waypoints })
  page.tap('A')
  // Keeps the tap on A apart from the two that follow.
  page.editor.app.advance(1000)
  // This point lies on the text and on the line across it.
  page.tap({ x: x + 28, y: y + 14 }).tap({ x: x + 28, y: y + 14 })
  expect(page.heard('host.textInput.request')).toMatchObject([{ targetId: 'B' }])
  page.send('schema.selection.text.options.request', { requestId: 'a' })
  expect(page.heard('schema.selection.text.options.result')[0]!.options?.text).toBe('电机')
})

test('a stretch of a line is pushed aside by its handle', async () => {
  const page = await twoLamps()
  page.editor.app.scene.panBy(0, 100)
  page.tap('HL1.2').tap('HL2.2').tap({ x: 140, y: 184 })
  const [before] = page.export().lines
  page.send('schema.line.bend', undefined)
  // The handles have to be drawn before a finger can catch one.
  page.editor.view.draw()
  page.drag({ x: 140, y: 184 }, { x: 140, y: 226 })
  // 226 on the screen less the pan of 100 is 126. The id stays, as the line is changed and not
  // replaced.
  expect(page.export().lines[0]).toMatchObject({
    id: before!.id,
    autoRoute: false,
    waypoints: [{ y: 126 }, { y: 126 }],
  })
})

test('a group moves as one, with the lines between its symbols', async () => {
  const page = await openSheet(buildScene({ HL1: 'lamp', HL2: 'lamp', HL3: 'lamp' }, 'HL1.1 - HL2.1\nHL2.2 - HL3.2'))
  page.send('viewport.zoom', { scale: 0.5 })
  page.editor.app.scene.panBy(50, 100)
  page.send('mode.marquee.set', { enabled: true })
  const { x, y } = page.placeOf('HL2')
  const [inner, outer] = page.export().lines
  // Drawn from the lower right to the upper left, round the first two lamps only.
  page.drag({ x: x + 10, y: y + 10 }, { x: 20, y: 60 })
  expect(page.heard('selection.changed').at(-1)).toMatchObject({ kind: 'multi', multiCount: 2 })
  // 42 px at zoom 0.5 are 84 units.
  page.drag({ x, y }, { x, y: y + 42 })
  const after = page.export()
  expect(after.symbols.map((symbol) => symbol.y)).toEqual([84, 84, 0])
  const lower = (points: { x: number; y: number }[]) => points.map((point) => ({ ...point, y: point.y + 84 }))
  expect(after.lines[0]!.displayWaypoints).toEqual(lower(inner!.displayWaypoints!))
  // Its other end hangs on HL3, which stays, so this line has to change its shape.
  expect(after.lines[1]!.displayWaypoints).not.toEqual(outer!.displayWaypoints)
  // The frame has moved along with its symbols, so the second drag begins inside it.
  page.drag({ x, y: y + 42 }, { x, y: y + 84 })
  expect(page.export().symbols.map((symbol) => symbol.y)).toEqual([168, 168, 0])
  page.tap({ x: 350, y: 600 })
  expect(page.editor.selection.target.kind).toBe('none')
  // One undo for each of the two moves; choosing the group needs none.
  page.send('history.undo', undefined).send('history.undo', undefined)
  expect(page.export().lines).toEqual([inner, outer])
})

test('while the current is shown nothing can be drawn or moved, and switches work', async () => {
  const page = await openSheet(buildScene({ SA1: 'spst_switch', HL1: 'lamp' }, 'L - SA1.1\nSA1.2 - HL1.1\nHL1.2 - N'))
  page.send('schema.mode.learning.set', { enabled: true })
  const before = page.export()
  page.drag('SA1.1', 'HL1.1').drag('HL1', { x: 300, y: 500 })
  expect(page.export()).toEqual(before)
  // The drags moved the view instead of the sheet.
  page.editor.app.scene.x = 0
  page.tap('SA1')
  expect(page.isOn('HL1')).toBe(true)
})

test('a terminal shows that a line goes out from it, and at which other one it would end', async () => {
  const page = await twoLamps()
  const states = () => {
    page.editor.view.draw()
    return page.editor.sheet.pinManager.getAll().map(({ interactionState }) => interactionState)
  }
  page.tap('HL1.1')
  expect(states()).toEqual(['pending', 'normal', 'normal', 'normal'])
  // The second tap on HL1.1 drops the choice, so only the drawn line marks terminals from here.
  page.tap('HL1.1').down('HL1.2').move('HL2.2')
  expect(states()).toEqual(['normal', 'pending', 'normal', 'hover'])
  page.up('HL2.2')
  expect(new Set(states())).toEqual(new Set(['normal']))
})
