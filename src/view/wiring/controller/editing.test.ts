/*
 * Runs a whole wiring view by the commands of its page and compares the panel, the selection and
 * the events that come back. Many tests begin with the lamp circuit, whose wires are named after
 * the two terminals they join: La, bc and Nd. Commands may be sent in a row without waiting, and
 * they take effect in that order; `wait` lets their work finish before anything is checked. The
 * checks count on `heard` handing out an event just once, so a second call tells what has come
 * since the first.
 */
import { expect, test, vi } from 'vitest'
import { intersects } from '#view/canvas/index.ts'
import { openPage, type TestPage } from './testing/test-page.ts'

/** A switch and a lamp between L and N. */
const LAMP_CIRCUIT = {
  name: 'frame',
  children: [
    { id: 'L', x: 0, y: 0, data: { meta: { type: 'Pin' }, isOrigin: true, pinType: 1 } },
    { id: 'N', x: 0, y: 50, data: { meta: { type: 'Pin' }, isOrigin: true, pinType: 0 } },
    { id: 'S1', x: 100, y: 0, children: [{ id: 'a' }, { id: 'b' }], data: { meta: { type: 'SpstSwitchSprite' } } },
    { id: 'H1', x: 300, y: 0, children: [{ id: 'c' }, { id: 'd' }], data: { meta: { type: 'LampSprite' } } },
    ...[
      ['L', 'a'],
      ['b', 'c'],
      ['N', 'd'],
    ].map(([start, end]) => ({ id: `${start}${end}`, data: { meta: { type: 'Line' }, start, end } })),
  ],
}

async function lampCircuit(): Promise<TestPage> {
  const page = await openPage()
  await page.send('scene.load', { sceneJson: JSON.stringify(LAMP_CIRCUIT) }).wait()
  // What the load itself told the page is dropped, so that a test can compare the complete list of
  // an event with its own steps alone.
  page.events.length = 0
  return page
}
const panelOf = (page: TestPage) => page.view.controller!.panel
const wiresOf = (page: TestPage) => [...panelOf(page).lines.lineMap.keys()]

test('a device lands where it is asked for, else in sight; too many or unknown ones are refused', async () => {
  const page = await openPage()
  // The cases build on one another. An `x` that is a string spoils the whole position, so `y` is
  // not used either. By the fourth case three lamps stand there, which a limit of 3 doesn't let
  // grow. 'toString' is a name that plain objects inherit, so a careless lookup in a table of
  // devices would find something.
  const cases = [
    [
      { symbolType: 'LampSprite', x: 12, y: 34 },
      { ok: true, x: 12, y: 34 },
    ],
    [
      { symbolType: 'LampSprite', x: '12' as unknown as number, y: 34 },
      { ok: true, x: 175, y: 60 },
    ],
    [
      { symbolType: 'LampSprite', popupSide: 'right', rotation: -90 },
      { ok: true, x: 50, y: 100 },
    ],
    [
      { symbolType: 'LampSprite', limit: 3 },
      { ok: false, message: '该元器件仅允许添加一个' },
    ],
    [{ symbolType: 'toString' }, { ok: false, message: '当前端暂不支持新增此元器件' }],
  ] as const
  for (const [wanted, answer] of cases) {
    await page.send('editor.symbol.add', wanted).wait()
    expect(page.heard('editor.symbol.added')).toMatchObject([answer])
  }
  // Three of the five cases added a device; a refused one must not mark the scene as changed.
  expect(page.heard('scene.dirty')).toHaveLength(3)
  expect(page.heard('selection.changed').at(-1)).toMatchObject({ type: 'symbol', canDuplicate: true, canEdit: false })
})

test('a panel holds one drive, whichever it is, and also when the app can not show it', async () => {
  const page = await openPage()
  // The drive that stands there is of another type than the one asked for below, so counting
  // devices of the same type would not be enough to refuse it.
  const drive = { id: 'U1', x: 0, y: 0, data: { meta: { type: 'V20Sprite' } } }
  page.send('scene.load', { sceneJson: JSON.stringify({ name: 'frame', children: [drive] }) })
  await page.send('editor.symbol.add', { symbolType: 'MD200Sprite' }).wait()
  expect(page.heard('editor.symbol.added')).toMatchObject([{ ok: false, message: '此类元器件暂时仅允许添加一个' }])
})

test('the page hears when nothing but the supply stands there any more, as after an undo', async () => {
  const page = await openPage()
  // Just the pins L and N. They don't count as symbols, so the stats go from 0 to 1 with the lamp
  // and back to 0 with the undo.
  const supply = { ...LAMP_CIRCUIT, children: LAMP_CIRCUIT.children.slice(0, 2) }
  page.send('scene.load', { sceneJson: JSON.stringify(supply) }).send('editor.symbol.add', { symbolType: 'LampSprite' })
  await page.send('history.undo').wait()
  expect(page.heard('editor.line.stats').map(({ symbolCount }) => symbolCount)).toEqual([0, 1, 0])
})

test('what is selected can be removed, but not while the panel is read-only; undo brings it back', async () => {
  const page = await lampCircuit()
  const { selection } = page.view.controller!
  const remove = (what: 'bc' | 'H1') => {
    // An id may belong to a wire or to a device; wires are asked first.
    selection.select(panelOf(page).lines.getShape(what) ?? panelOf(page).device(what)!)
    return page.send('selection.remove').wait()
  }
  // A read-only panel still lets a wire be selected, but reports it with `canDelete: false`, and
  // the removal that follows does nothing. The same removal works once the mode is off.
  page.send('mode.readonly.set', { readonly: true })
  await remove('bc')
  expect(page.heard('selection.changed')).toMatchObject([{ type: 'line', id: 'bc', canDelete: false }])
  page.send('mode.readonly.set', { readonly: false })
  await remove('bc')
  expect(wiresOf(page)).toEqual(['La', 'Nd'])
  // The lamp takes Nd along, since that wire ends at its terminal d. La stays, as it touches only
  // the supply and the switch.
  await remove('H1')
  expect(wiresOf(page)).toEqual(['La'])
  // One undo for each removal: the first returns the lamp together with Nd, the second returns bc,
  // which takes its old place between the other two.
  await page.send('history.undo').send('history.undo').wait()
  expect(wiresOf(page)).toEqual(['La', 'bc', 'Nd'])
  expect(page.heard('editor.history.restored')).toMatchObject([
    { direction: 'undo', changed: true, ok: true },
    { direction: 'undo', changed: true, ok: true },
  ])
})

test('what is chosen stays marked when there is nothing to undo, and is let go when a replay begins', async () => {
  const page = await lampCircuit()
  const { selection, app } = page.view.controller!
  const lamp = panelOf(page).device('H1')!
  // The frame around what is selected is found in the overlay by its order, 900.
  const frame = () => app.overlay.children.find(({ order }) => order === 900)?.visible
  selection.select(lamp)
  // Nothing has been done since the load, so this undo has no step to take back and must leave
  // both the selection and its frame alone.
  await page.send('history.undo').wait()
  expect([selection.device, frame()]).toEqual([lamp, true])
  await page.send('editor.traceback.start').wait()
  expect([selection.target, frame()]).toEqual([null, false])
  selection.select(lamp)
  expect(frame()).toBe(true)
})

test('a device bears the name that it was given, in the words of the checker too', async () => {
  const page = await lampCircuit()
  const find = async () => {
    // No wire joins b and d in the lamp circuit, so the checker has something to complain of, and
    // its result names the owners of the terminals.
    const originalLines = [{ start: 'b', end: 'd' }]
    const owner = { name: '灯泡', thumb: '' }
    const asked = { requestId: 'v', originalLines, pinToComponentMap: { b: owner, c: owner, d: owner } }
    await page.send('editor.verify.run', asked).wait()
    return JSON.stringify(page.heard('editor.verify.result').at(-1)?.result)
  }
  expect(await find()).not.toContain('EL1')
  // The blanks around the name are dropped before it is kept. The checker then puts it in brackets
  // behind the name that the page gave for the owner.
  await page.send('editor.symbol.name', { id: 'H1', alias: ' EL1 ' }).wait()
  expect(panelOf(page).device('H1')?.data.alias).toBe('EL1')
  expect(await find()).toContain('灯泡(EL1)')
  // An empty alias takes the name away again, and the checker falls back to the owner's name
  // alone.
  await page.send('editor.symbol.name', { id: 'H1', alias: '' }).wait()
  expect(await find()).not.toContain('EL1')
})

test('a long name at the left edge of the screen is seen whole', async () => {
  const page = await lampCircuit()
  const { scene } = page.view.controller!.app
  const device = panelOf(page).device('S1')!
  // Puts the left edge of the switch on the left edge of the screen. The distance is measured in
  // the scene, and the scale turns it into the distance to pan. A name wider than the switch would
  // stick out there if it just kept to the middle.
  scene.panBy((scene.visibleArea().x - device.bounds.x) * scene.scale, 0)
  await page.send('editor.symbol.name', { id: 'S1', alias: '一号车间照明总开关' }).wait()
  expect(device.nameBox!.x).toBeGreaterThan(scene.visibleArea().x)
})

test('all devices start anew in one step, and an undo puts the switches back where they were', async () => {
  const page = await lampCircuit()
  const states = () => ['S1', 'H1'].map((id) => panelOf(page).device(id)?.state)
  // The tap closes the only path from L through switch and lamp to N, so after the wait the lamp
  // is on as well.
  panelOf(page).device('S1')!.onTap!({ x: 0, y: 0 })
  await page.wait()
  expect(states()).toEqual(['on', 'on'])
  const sceneJson = JSON.stringify(LAMP_CIRCUIT)
  // With `recordHistory` the load becomes a step that can be undone. The saved circuit says
  // nothing of the switch being on, so everything starts from 'off'; the undo has to bring back
  // the state of the switch too, not just devices and wires.
  await page.send('scene.load', { sceneJson, recordHistory: true }).wait()
  expect(states()).toEqual(['off', 'off'])
  await page.send('history.undo').wait()
  expect([...states(), wiresOf(page).length]).toEqual(['on', 'on', 3])
  await page.send('history.redo').wait()
  expect([...states(), wiresOf(page).length]).toEqual(['off', 'off', 3])
})

test('the page hears whether there is something to undo or redo', async () => {
  const page = await lampCircuit()
  const { selection } = page.view.controller!
  selection.select(panelOf(page).device('H1')!)
  await page.send('selection.remove').wait()
  await page.send('history.undo').wait()
  // Exactly two events: one after the removal, one after the undo. Selecting the lamp adds none,
  // as it is no step of the history.
  expect(page.heard('editor.history.state')).toEqual([
    { canUndo: true, canRedo: false },
    { canUndo: false, canRedo: true },
  ])
})

test('a new text reaches the label of the scene that was asked for before it; other devices take none', async () => {
  const page = await openPage()
  const label = { id: 'T1', x: 0, y: 0, data: { meta: { type: 'TextSprite' }, docText: '电源', docFontSize: 20 } }
  const load = { sceneJson: JSON.stringify({ name: 'frame', children: [label, LAMP_CIRCUIT.children[3]] }) }
  // Neither load is awaited. The new text must wait for both, or it would go to a label that the
  // second load replaces.
  page.send('scene.load', load).send('scene.load', load)
  await page.send('editor.symbol.update', { id: 'T1', data: { docText: '电机' } }).wait()
  // The new data is merged into the old: the font size, which the update doesn't mention, is still
  // 20.
  expect(panelOf(page).device('T1')?.data).toMatchObject({ docText: '电机', docFontSize: 20 })
  expect(page.heard('scene.dirty').at(-1)).toMatchObject({ dirty: true })
  // A lamp has no text to edit. The page is asked for a toast, and the scene doesn't count as
  // changed.
  await page.send('editor.symbol.update', { id: 'H1', data: { docText: '灯' } }).wait()
  expect(page.heard('host.toast.request')).toMatchObject([{ title: '当前元件暂不支持编辑' }])
  expect(page.heard('scene.dirty')).toEqual([])
})

test('a replay holds the panel still until it is closed; an edit ends it with all wires in place', async () => {
  const page = await lampCircuit()
  const { circuit, lines } = panelOf(page)
  await page.send('editor.traceback.start').wait()
  // Devices and terminals are both locked, and some wires are off the panel, since the replay puts
  // them back one after another.
  expect([circuit.LockSprite, lines.lockPin, wiresOf(page).length < 3]).toEqual([true, true, true])
  // Two rates are sent, but the list of states below has a single `rate.set`: a rate of 0 is not
  // taken.
  page.send('editor.traceback.rate.set', { rate: 0 }).send('editor.traceback.rate.set', { rate: 2 })
  page.send('editor.traceback.pause').send('editor.traceback.resume')
  // The edit doesn't wait for the replay to run out: it finishes it first, which gives
  // `replay.done` and all three wires. `stop` is what closes the replay, and the locks are checked
  // after it.
  await page.send('editor.symbol.add', { symbolType: 'LampSprite' }).wait()
  expect(wiresOf(page)).toEqual(['La', 'bc', 'Nd'])
  page.send('editor.traceback.stop')
  expect([circuit.LockSprite, lines.lockPin]).toEqual([false, false])
  expect(page.heard('editor.traceback.state').map(({ reason }) => reason)).toEqual([
    'start',
    'replay',
    'rate.set',
    'pause',
    'resume',
    'replay.done',
    'stop',
  ])
})

test('a replay that stood still does so too when it goes on over a panel that has come anew', async () => {
  const page = await lampCircuit()
  // In the exported scene the two pins and two devices come first, so what follows from index 4 on
  // is the wires.
  const sourceLines = JSON.parse(page.view.controller!.scenes.export()).children.slice(4)
  const unwired = JSON.stringify({ ...LAMP_CIRCUIT, children: LAMP_CIRCUIT.children.slice(0, 4) })
  await page.send('editor.traceback.start', { sourceLines }).wait(200)
  page.send('editor.traceback.pause').send('scene.load', { sceneJson: unwired })
  // The replay was paused before the panel came anew without wires. With `goesOn` it keeps that
  // pause, so even after this long wait no wire is drawn; the first, La, comes only after the
  // resume.
  await page.send('editor.traceback.replay', { sourceLines, goesOn: true }).wait(9000)
  expect(wiresOf(page)).toEqual([])
  expect(page.heard('editor.traceback.state').at(-1)).toMatchObject({ running: true, paused: true })
  await page.send('editor.traceback.resume').wait()
  expect(wiresOf(page)).toEqual(['La'])
})

test('the checker names the wire that is missing, and shows between which terminals', async () => {
  const page = await lampCircuit()
  // Each pair of letters is taken apart into its two terminals. Three of the four wires are drawn;
  // a to d is not, which makes one issue.
  const originalLines = ['La', 'bc', 'Nd', 'ad'].map(([start, end]) => ({ start: start!, end: end! }))
  await page.send('editor.verify.run', { requestId: 'v', originalLines, pinToComponentMap: {} }).wait()
  const [answer] = page.heard('editor.verify.result')
  expect(answer).toMatchObject({ requestId: 'v', issueCount: 1, result: { missing: 1 } })
  const marked = () => [...panelOf(page).pins.pinList].filter(({ selected }) => selected).map(({ id }) => id)
  page.send('editor.verify.focus', answer!.result!.details[0]!)
  expect(marked()).toEqual(['a', 'd'])
  // An issue may name a single terminal. It alone is marked then, and the marks of the issue
  // before are gone.
  page.send('editor.verify.focus', { type: 'overload', typeStr: '', actionStr: '', startPinId: 'b' })
  expect(marked()).toEqual(['b'])
  page.send('editor.verify.clearHighlight')
  expect(marked()).toEqual([])
})

test('zooming keeps within its limits', async () => {
  const page = await openPage()
  // Each case starts from the scale that the one before has left. 5 is held down to 2, and 1 less
  // 0.8 would be 0.2, which is raised to 0.3. A delta of -1 would leave a scale of 0: that is
  // ignored, not raised to 0.3, and so is a payload without any number.
  const cases = [
    [{ scale: 5 }, 2],
    [{ scale: 1 }, 1],
    [{ delta: -0.8 }, 0.3],
    [{ scale: 1 }, 1],
    [{ delta: -1 }, 1],
    [{}, 1],
  ] as const
  for (const [payload, scale] of cases) {
    page.send('viewport.zoom', payload)
    expect(page.view.controller!.app.scene.scale).toBe(scale)
  }
})

test('a hidden view keeps its size; an unknown command changes nothing', async () => {
  const page = await openPage()
  // A view that is hidden measures 0 by 0. Resuming is reported all the same, but no new size is,
  // or the canvas would shrink to nothing.
  page.room = { width: 0, height: 0 }
  page.send('runtime.resume')
  await page.wait(120)
  expect(page.heard('runtime.status')).toEqual([{ key: 'lifecycle', value: '已恢复', ok: true }])
  page.room = { width: 800, height: 600 }
  await page.send('viewport.resize', { bottomSafeAreaHeight: 120 }).wait(120)
  // Handed straight to the view, with `as never` because no such command exists in the types.
  // Objects inherit 'toString', so it is known as a command only if the lookup doesn't stop at own
  // names.
  page.view.onCommand({ id: '', type: 'toString', payload: {} } as never)
  expect(page.heard('runtime.status').map(({ value }) => value)).toEqual([
    '画布尺寸已同步：800x600，safe=0',
    '未知命令：toString',
  ])
})

test('a picture of the scene shows a device that a finger holds, at its place', async () => {
  const page = await lampCircuit()
  const { app, panel } = page.view.controller!
  const { node } = panel.device('H1')!
  // The middle of the lamp, turned from its own coordinates into those that the pointer uses.
  const at = node.fromLocal({ x: node.box().width / 2, y: node.box().height / 2 })
  app.pointer('down', at)
  app.pointer('move', { x: at.x + 40, y: at.y + 40 })
  expect(node.layer).toBe(app.overlay)
  vi.spyOn(app, 'exportPng').mockImplementation(async () => {
    expect(node.layer).toBe(app.scene)
    return { dataUrl: 'data:image/png;base64,', width: 1, height: 1, scale: 1 }
  })
  await page.send('export.png', { requestId: 'r-1' }).wait()
  expect(page.heard('export.png.result')).toEqual([
    { requestId: 'r-1', dataUrl: 'data:image/png;base64,', dataLength: 22, width: 1, height: 1 },
  ])
})

test('the page learns where devices stand, so that it covers none: once when the view moves, again when it rests', async () => {
  const page = await lampCircuit()
  const { app, selection, panel } = page.view.controller!
  selection.select(panel.device('H1')!)
  await page.wait(200)
  const boxes = () => page.heard('selection.changed').map(({ devices }) => devices?.map(({ x }) => x))
  expect(boxes().at(-1)).toEqual([100, 300])
  // Five frames of 30 to the left make 150, so the devices go from 100 and 300 to -50 and 150.
  // During the move the page hears once, without any boxes, that the old ones no longer hold; the
  // new ones follow when the view has rested.
  for (let frame = 0; frame < 5; frame++) {
    app.scene.panBy(-30, 0)
    app.advance(16)
    await page.wait(16)
  }
  expect(boxes()).toEqual([undefined])
  await page.wait(200)
  expect(boxes()).toEqual([[-50, 150]])
})

test('a device below the screen is not offered for deletion until a person has chosen it', async () => {
  const page = await openPage()
  const { selection, panel } = page.view.controller!
  const chosen = () => page.heard('selection.changed').at(-1)
  await page.send('editor.symbol.add', { symbolType: 'LampSprite', x: 100, y: 100 }).wait(200)
  expect(chosen()).toMatchObject({ type: 'symbol', devices: [{ x: 100 }] })
  // A new device is otherwise selected at once, as the first lamp was. This one lands far below
  // the screen, so the selection ends up empty.
  await page.send('editor.symbol.add', { symbolType: 'LampSprite', x: 100, y: 5000 }).wait(200)
  expect([chosen()?.type, selection.target]).toEqual(['empty', null])
  const [near, far] = panel.devices()
  // Chosen directly, the far lamp is reported without `devices`, as it is out of sight, and the
  // near one with them.
  for (const [device, inSight] of [
    [far!, false],
    [near!, true],
  ] as const) {
    selection.select(device)
    expect(chosen()?.devices !== undefined).toBe(inSight)
  }
})

test('however far a finger flings the panel, a part of it stays in sight', async () => {
  const { app } = (await lampCircuit()).view.controller!
  // Far more than the circuit is wide or high, once to each side; the second push starts from
  // where the first was stopped.
  for (const by of [9000, -9000]) {
    app.scene.panBy(by, by)
    expect(intersects(app.scene.box(), app.scene.visibleArea())).toBe(true)
  }
})

test('clearing the wires of an exercise leaves just those it began with, also removed or redrawn ones; undo takes it back', async () => {
  const page = await lampCircuit()
  const wires = () => JSON.parse(page.view.controller!.scenes.export()).children.filter(isWire)
  const isWire = ({ data }: { data: { meta: { type: string } } }) => data.meta.type === 'Line'
  // La and bc in their exported form, which is also how the page hands them over in `given`.
  const given = wires().slice(0, 2)
  const { lines, pins } = panelOf(page)
  // One of them is drawn anew by the trainee, one is gone, and one more is there.
  await page.view.controller!.scenes.edit('test', async () => {
    // Both given wires go, and only La is connected and routed again. With Nd, which was there
    // before, that makes two.
    for (const { id } of given) lines.removeLine(id)
    await lines.route(lines.connect(pins.get('L')!, pins.get('a')!))
  })
  const drawn = wires()
  expect(drawn).toHaveLength(2)
  // The second time there is nothing left to clear, and it must not become a step of the history:
  // the single undo below has to lead back to the trainee's wires.
  for (let twice = 0; twice < 2; twice++) await page.send('line.clear', { given }).wait()
  expect(wires()).toEqual(given)
  await page.send('history.undo').wait()
  expect(wires()).toEqual(drawn)
})
