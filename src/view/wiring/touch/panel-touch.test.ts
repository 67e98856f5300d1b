/*
 * Plays whole gestures on a panel with wires and devices and checks what they leave behind: wires
 * drawn or parted, devices moved, deleted or clicked onto a rail, and what is chosen. Gestures and
 * scene edits run asynchronously, so many tests let an undo, a load or a removal come in the
 * middle of a drag and then compare the exported scene with the one before. An empty `view.sky`
 * shows that nothing of a drag is left hanging. Where a test stubs the router, it does so to fix
 * which wire lies under a finger or to watch the searches.
 */
import { expect, test, vi } from 'vitest'
import { createDevice } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { middleOf, playground } from '#view/wiring/testing/playground.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'

/**
 * A device dropped here is deleted, and so is a chosen wire when this place is tapped, unless the
 * panel forbids it.
 */
const DELETE_BAR = { x: 400, y: 780 }

test('a finger draws a wire from pin to pin; drawn again, it is gone; dropped beside a pin, nothing happens', async () => {
  const { devices, drag, wires, view } = await playground('AirSwitchSprite', 'LampSprite')
  const [from, to] = [devices[0]!.pins[1]!, devices[1]!.pins[0]!]
  await drag(from.centre, { x: 300, y: 300 }, to.centre)
  expect(wires()).toEqual([[from, to]])
  // Drawn from the other end on purpose: the pair of pins counts, not the direction, so this joins
  // them a second time and parts them.
  await drag(to.centre, { x: 300, y: 300 }, from.centre)
  expect(wires()).toEqual([])
  await drag(to.centre, { x: 300, y: 300 }, { x: 700, y: 700 })
  expect(wires()).toEqual([])
  expect(view.sky.children).toEqual([])
})

test('a wire that comes back to its start is given up, and joined to no neighbour', async () => {
  const { app, devices, drag, wires, view } = await playground('AcContactorSprite')
  const [start, neighbour] = devices[0]!.pins as [Pin, Pin]
  // The end lies 3 units of the scene from the start on either axis, which is 3 px on the screen
  // at scale 1, 1.5 at 0.5 and 6 at 2. At none of them may the wire reach the neighbour.
  for (const scale of [1, 0.5, 2]) {
    app.scene.set({ scaleX: scale, scaleY: scale })
    const place = ({ x, y }: Point) => app.scene.fromLocal({ x, y })
    const { x, y } = start.centre
    await drag(place(start.centre), place({ x: 300, y: 300 }), place({ x: x + 3, y: y + 3 }))
    expect([wires(), view.sky.children]).toEqual([[], []])
  }
  await drag(app.scene.fromLocal(start.centre), { x: 300, y: 300 }, app.scene.fromLocal(neighbour.centre))
  expect(wires()).toEqual([[start, neighbour]])
})

test('in an exercise the first terminal may be missed by a little, but not where a finger operates something', async () => {
  const { panel, devices, tap, selection } = await playground('LampSprite', 'AirSwitchSprite')
  const [lamp, breaker] = devices as [Sprite, Sprite]
  const beside = ({ centre: { x, y } }: Pin) => ({ x, y: y + 13 })
  const [pin] = lamp.pins as [Pin]
  await tap(beside(pin))
  expect(selection.pin).toBeNull()
  panel.circuit.LockSprite = true
  await tap(beside(pin))
  expect(selection.pin).toBe(pin)
  // The pin is already chosen, so this second tap gives it up. The breaker is then tapped with no
  // first terminal chosen, the case in which the wider reach of a terminal must not swallow a tap
  // on the handle.
  await tap(pin.centre)
  const before = breaker.state
  await tap(middleOf(breaker))
  expect([selection.pin, breaker.state === before]).toEqual([null, false])
})

test('whoever begins to draw a wire has let go of what was chosen: the next tap only chooses', async () => {
  const { devices, drag, tap, wires, selection } = await playground('AirSwitchSprite', 'LampSprite')
  const [a, b] = [devices[0]!.pins[1]!, devices[1]!.pins[0]!]
  await tap(a.centre)
  await drag(a.centre, { x: 300, y: 300 }, b.centre)
  // Had the drag left `a` chosen, this tap would join `a` and `b` a second time and so remove the
  // wire that was just drawn. Instead `b` is chosen as a new first pin.
  await tap(b.centre)
  expect([wires(), selection.pin]).toEqual([[[a, b]], b])
})

test('a wire drawn by hand keeps its corners, also when it is stored from its other end', async () => {
  const { panel, devices, drag, selection } = await playground('LampSprite')
  const lamp = devices[0]!.pins[0]!
  selection.manualLineMode = true
  const { x, y } = lamp.centre
  await drag(
    lamp.centre,
    { x: x + 30, y },
    { x: x + 30, y: y + 20 },
    { x: x + 30, y: 300 },
    { x: 60, y: 300 },
    panel.pins.get('L')!.centre,
  )
  const [wire] = panel.lines.lineMap.values()
  // The finger began at the lamp, but the wire starts at the supply, so `joinPins` has turned the
  // corners round. The first corner drawn, 30 to the right of the lamp's pin, is therefore the
  // last one stored.
  expect(wire?.start.isOrigin).toBe(true)
  expect(wire?.manualPoints?.at(-1)).toEqual({ x: x + 30, y })
})

test('two taps join two pins, two more part them, and a pin tapped twice is left alone', async () => {
  const { devices, tap, wires, selection } = await playground('AirSwitchSprite', 'LampSprite')
  const [a, b] = [devices[0]!.pins[1]!, devices[1]!.pins[0]!]
  await tap(a.centre)
  expect(selection.pin).toBe(a)
  await tap(b.centre)
  expect([wires(), selection.pin]).toEqual([[[a, b]], null])
  await tap(a.centre)
  await tap(a.centre)
  expect(selection.pin).toBe(null)
  // With nothing chosen any more, `b` becomes the first pin and `a` the second. That joins the
  // pair in the other order, which parts it as well.
  await tap(b.centre)
  await tap(a.centre)
  expect(wires()).toEqual([])
})

test('the second tap may miss its pin a little: it neither switches the breaker nor loses the first', async () => {
  const { devices, tap, wires, selection } = await playground('LampSprite', 'AirSwitchSprite', 'AcContactorSprite')
  const [lamp, breaker, contactor] = devices as [Sprite, Sprite, Sprite]
  const beside = ({ centre: { x, y } }: Pin, by: number) => ({ x, y: y + by })
  const [end, second] = [breaker.pins[0]!, contactor.pins[2]!]
  await tap(lamp.pins[0]!.centre)
  // This lands 14 below the terminal of the breaker. As the lamp's pin is already chosen, the tap
  // counts as the second terminal and the breaker stays off.
  await tap(beside(end, 14))
  expect([wires(), breaker.state]).toEqual([[[lamp.pins[0], end]], 'off'])
  await tap(end.centre)
  await tap(beside(second, -14))
  expect([wires().length, selection.pin]).toEqual([2, null])
  // Nobody means a pin who hasn't chosen one, or taps the handle.
  await tap(beside(end, 14))
  // Now a first pin is chosen, and still the tap on the handle isn't taken for a near miss of a
  // terminal: the number of wires stays at 2.
  await tap(end.centre)
  await tap(middleOf(breaker))
  expect([wires().length, breaker.state]).toEqual([2, 'off'])
})

test('a device goes with the finger; until it is dropped, the scene knows its old place', async () => {
  const { devices, app, scenes, selection, settle } = await playground('AirSwitchSprite', 'LampSprite')
  const lamp = devices[1]!
  selection.select(devices[0]!)
  const before = { x: lamp.x, y: lamp.y }
  const text = scenes.export()
  app.pointer('down', middleOf(lamp))
  app.pointer('move', { x: 300, y: 300 })
  app.pointer('move', { x: 400, y: 350 })
  expect(scenes.export()).toBe(text)
  app.pointer('up', { x: 400, y: 350 })
  await settle()
  // The way counts from the first move, not from where the finger came down: from 300, 300 to 400,
  // 350 makes 100 and 50.
  expect([lamp.x, lamp.y]).toEqual([before.x + 100, before.y + 50])
  expect(selection.device).toBe(lamp)
  await scenes.undo()
  expect(scenes.export()).toBe(text)
})

test('the name of a device lies above all wires, goes with the finger and leaves with the device', async () => {
  const { app, devices, panel, scenes, drag, tap, settle } = await playground('AirSwitchSprite', 'LampSprite')
  const lamp = devices[1]!
  lamp.takeData({ alias: 'EL' })
  await tap(devices[0]!.pins[1]!.centre)
  await tap(lamp.pins[0]!.centre)
  const isOnTop = () => app.scene.children.every((node) => node === lamp.plate || node.order <= lamp.plate.order)
  // Measured from the device and not from the scene, so the value stays the same as long as the
  // name goes along with it.
  const place = () => lamp.plate.bounds().x - lamp.node.bounds().x
  const before = place()
  expect(isOnTop()).toBe(true)
  app.pointer('down', middleOf(lamp))
  app.pointer('move', { x: 300, y: 300 })
  expect(place()).toBeCloseTo(before)
  app.pointer('up', { x: 300, y: 300 })
  await settle()
  await drag(middleOf(lamp), { x: 400, y: 350 })
  expect([isOnTop(), place()]).toEqual([true, expect.closeTo(before)])
  await scenes.edit('remove', () => panel.removeDevice(lamp))
  expect(app.scene.children).not.toContain(lamp.plate)
})

test.for(['undo', 'load', 'call', 'second finger'] as const)('a drag cut short by %s leaves no ghost', async (what) => {
  const { devices, app, panel, scenes, view, drag, settle } = await playground('LampSprite', 'LampSprite')
  const [other, lamp] = devices as [(typeof devices)[0], (typeof devices)[0]]
  // This leaves a step in the history that has nothing to do with the lamp, so that the undo below
  // has something to take back while the lamp is carried.
  await drag(middleOf(other), { x: 200, y: 500 }, { x: 250, y: 600 })
  const text = scenes.export()
  app.pointer('down', middleOf(lamp))
  app.pointer('move', { x: 300, y: 300 })
  if (what === 'undo') await scenes.undo()
  else if (what === 'load') await scenes.load(text)
  else if (what === 'call') app.pointer('cancel', { x: 0, y: 0 })
  else app.pointer('down', { x: 700, y: 300, id: 2 })
  // The finger goes on after its drag was cut short; neither this move nor the lift may pick the
  // lamp up again.
  app.pointer('move', { x: 500, y: 500 })
  app.pointer('up', { x: 500, y: 500 })
  await settle()
  // The undo took back the move of the other lamp, so a redo must give the exported text again. It
  // would differ if the lamp that was being carried had stayed anywhere but in its old place.
  if (what === 'undo') await scenes.redo()
  expect(scenes.export()).toBe(text)
  expect(view.sky.children).toEqual([])
  expect([...panel.devices()].map(({ node }) => node.parent)).toEqual([app.scene, app.scene])
})

test('a device that is dragged away while an undo is still at work keeps its name', async () => {
  const { devices, app, panel, scenes, view, drag, settle } = await playground('LampSprite', 'LampSprite')
  const [other, lamp] = devices as [Sprite, Sprite]
  lamp.takeData({ alias: 'EL' })
  for (let steps = 0; steps < 30; steps++) {
    await drag(middleOf(other), { x: 200, y: 500 }, { x: 250, y: 600 })
    const undone = scenes.undo()
    // Each turn lets one more microtask run, so over the rounds the finger comes down at 30
    // different moments of the undo, from 0 to 29 steps in. A failure names its number of steps.
    for (let step = 0; step < steps; step++) await Promise.resolve()
    app.pointer('down', middleOf(lamp))
    app.pointer('move', { x: 300, y: 300 })
    await undone
    app.pointer('up', { x: 400, y: 400 })
    await settle()
    // Asked for by its id, because the undo may have put another object in the place of the one
    // held in `lamp`.
    const [{ node, plate }] = [panel.device(lamp.id)!]
    expect([node.parent, plate.parent, view.sky.children], `${steps}`).toEqual([app.scene, app.scene, []])
  }
})

test('a finger that rests on a device while that goes brings nothing back', async () => {
  const { devices, app, panel, scenes, settle, selection } = await playground('LampSprite')
  const lamp = devices[0]!
  const at = middleOf(lamp)
  app.pointer('down', at)
  await scenes.edit('test', () => panel.removeDevice(lamp))
  app.pointer('move', { x: 300, y: 300 })
  app.pointer('move', { x: 400, y: 400 })
  app.pointer('up', { x: 400, y: 400 })
  await settle()
  expect([lamp.node.parent, selection.target, [...panel.devices()]]).toEqual([null, null, []])
})

test('a device that goes before its drop has its turn is not chosen', async () => {
  const { devices, app, panel, scenes, settle, selection } = await playground('LampSprite')
  const lamp = devices[0]!
  app.pointer('down', middleOf(lamp))
  app.pointer('move', { x: 300, y: 300 })
  // Not awaited, so the finger is lifted while the removal is still under way and the drop has to
  // wait its turn behind it.
  void scenes.edit('test', () => panel.removeDevice(lamp))
  app.pointer('up', { x: 400, y: 400 })
  await settle()
  expect([lamp.node.parent, selection.target, [...panel.devices()]]).toEqual([null, null, []])
})

test('a device taken up while its scene still loads stays where the scene has it', async () => {
  const { app, panel, scenes, settle, view } = await playground('LampSprite')
  const scene = JSON.parse(scenes.export())
  const [pin] = scene.children.at(-1).children
  // The added wire makes the load ask the router for a route, and that is the point at which the
  // test can hold it up.
  scene.children.push({ id: 'w', data: { meta: { type: 'Line' }, start: 'L', end: pin.id } })
  const search = panel.router.getPathPoint
  let find = () => {}
  // Just the first search is held until `find` is called; later ones go straight through to the
  // real method. Without the second call below the load would never end.
  vi.spyOn(panel.router, 'getPathPoint').mockImplementationOnce(async (...asked) => {
    await new Promise<void>((resolve) => {
      find = resolve
    })
    return search(...asked)
  })
  const loading = scenes.load(JSON.stringify(scene))
  // Lets the load run until it hangs in the search. By then the lamp is on the panel and can be
  // touched, and `find` has become the function that ends the wait.
  await new Promise((resolve) => setImmediate(resolve))
  const [lamp] = panel.devices()
  const { x, y } = lamp!
  app.pointer('down', middleOf(lamp!))
  app.pointer('move', { x: 300, y: 300 })
  find()
  await loading
  app.pointer('up', { x: 400, y: 400 })
  await settle()
  // The drag began before the load was done, so it counts for nothing: the lamp keeps its place,
  // nothing is left in the sky and there is no step to undo.
  expect([lamp!.x, lamp!.y, view.sky.children.length, scenes.history.canUndo]).toEqual([x, y, 0, false])
})

test('after a drop the wire that is short now is routed first', async () => {
  const { devices, drag, panel } = await playground('LampSprite', 'LampSprite', 'LampSprite')
  const [left, middle, right] = devices as [(typeof devices)[0], (typeof devices)[0], (typeof devices)[0]]
  await drag(middle.pins[0]!.centre, { x: 300, y: 300 }, left.pins[0]!.centre)
  await drag(middle.pins[1]!.centre, { x: 300, y: 300 }, right.pins[1]!.centre)
  const routed: unknown[] = []
  const find = panel.router.getPathPoint
  panel.router.getPathPoint = (id, ...way) => {
    // The wire to the left lamp is the one whose far end, seen from the first pin of the middle
    // lamp, is `left.pins[0]`; the other wire gives something else.
    routed.push(panel.lines.getShape(id)!.far(middle.pins[0]!) === left.pins[0] ? 'left' : 'right')
    return find(id, ...way)
  }
  // The finger ends at 700 or at 20, and the first move is at 400, so the middle lamp goes 300 to
  // the right and then 380 to the left. The wire on the side it comes near is the short one and
  // has to be first.
  for (const [x, order] of [
    [700, ['right', 'left']],
    [20, ['left', 'right']],
  ] as const) {
    routed.length = 0
    await drag(middleOf(middle), { x: 400, y: 300 }, { x, y: 300 })
    expect(routed).toEqual(order)
  }
})

test('texts and pictures do not click onto rails', async () => {
  const { devices, drag } = await playground('DinRailSprite', 'ImageSprite')
  const [rail, picture] = devices as [(typeof devices)[0], (typeof devices)[0]]
  picture.resizeTo({ width: 100, height: 100 })
  const from = middleOf(picture)
  // The same gesture makes a breaker click onto its rail in a later test, so what differs here is
  // the kind of device alone.
  await drag(from, { x: from.x + 10, y: from.y }, { x: rail.x + 60, y: from.y })
  expect([middleOf(picture).y === middleOf(rail).y, picture.data.dinRailId]).toEqual([false, undefined])
})

test('wires search new ways while a mouse moves their device; a phone does that for a single wire only', async () => {
  const { devices, app, panel, clock, drag, scenes } = await playground('AirSwitchSprite', 'LampSprite')
  const [breaker, lamp] = devices as [(typeof devices)[0], (typeof devices)[0]]
  await drag(breaker.pins[1]!.centre, { x: 300, y: 300 }, lamp.pins[0]!.centre)
  await drag(breaker.pins[0]!.centre, { x: 300, y: 300 }, lamp.pins[1]!.centre)
  const searched = vi.spyOn(panel.router, 'getPathPoint')
  const taken = vi.spyOn(panel.router, 'removeObstacle')
  const given = vi.spyOn(panel.router, 'addObstacle')
  const searches = async (kind: 'mouse' | 'touch') => {
    searched.mockClear()
    app.pointer('down', { ...middleOf(lamp), kind })
    for (let x = 300; x < 400; x += 10) {
      app.pointer('move', { x, y: 300, kind })
      clock.advance(16)
      await Promise.resolve()
    }
    app.pointer('cancel', { x: 0, y: 0 })
    return searched.mock.calls.length
  }
  expect(await searches('touch')).toBe(0)
  // The lamp has two wires, more than the single one allowed for a touch, hence 0. With a mouse,
  // ten moves 16 ms apart run from 0 to 144 ms, and searches are at least 128 ms apart: one round
  // at 0 and one at 128, with two wires each, makes 4.
  expect(await searches('mouse')).toBe(4)
  // What is taken from the router when a drag begins is given back when it is cancelled, in the
  // same order. The touch adds nothing to either list, since it doesn't take part in the search at
  // all.
  expect(given.mock.calls).toEqual(taken.mock.calls)

  given.mockClear()
  app.pointer('down', { ...middleOf(lamp), kind: 'mouse' })
  app.pointer('move', { x: 300, y: 300, kind: 'mouse' })
  // The lamp is gone before the drag is cancelled. Giving its place back then would leave an
  // obstacle in the router for a device that no longer exists.
  await scenes.edit('test', () => panel.removeDevice(lamp))
  app.pointer('cancel', { x: 0, y: 0 })
  expect(given).not.toHaveBeenCalled()
})

test('what is dropped on the bar at the lower edge is gone, with its wires', async () => {
  const { devices, drag, panel, wires } = await playground('AirSwitchSprite', 'LampSprite')
  const [breaker, lamp] = devices as [(typeof devices)[0], (typeof devices)[0]]
  await drag(breaker.pins[1]!.centre, { x: 300, y: 300 }, lamp.pins[0]!.centre)
  await drag(middleOf(lamp), { x: 300, y: 300 }, DELETE_BAR)
  expect([[...panel.devices()], wires()]).toEqual([[breaker], []])
})

test('a tap on a wire offers to delete it, unless the panel is only to be read', async () => {
  const { panel, devices, drag, tap, wires, selection } = await playground('AirSwitchSprite', 'LampSprite')
  await drag(devices[0]!.pins[1]!.centre, { x: 300, y: 300 }, devices[1]!.pins[0]!.centre)
  const [wire] = panel.lines.lineMap.values()
  // The router is made to name this wire wherever it is asked, and the wire gets a straight run at
  // y 600. The tap at 650, 608 thus lies 8 beside it, without depending on the route found.
  panel.router.wiresAt = () => [wire!.id]
  wire!.points = [
    { x: 600, y: 600 },
    { x: 700, y: 600 },
  ]
  const beside = { x: 650, y: 608 }
  selection.readonlyMode = true
  await tap(beside)
  expect(selection.wire).toBe(wire)
  await tap(DELETE_BAR)
  expect(wires()).toHaveLength(1)
  selection.readonlyMode = false
  await tap(beside)
  await tap(DELETE_BAR)
  expect([wires(), selection.target]).toEqual([[], null])
})

test.each(['wire', 'device'] as const)('a %s deleted while another scene comes costs that nothing', async (what) => {
  const { panel, devices, drag, scenes, selection, touch, wires } = await playground('AirSwitchSprite', 'LampSprite')
  const [from, to] = [devices[0]!.pins[1]!.centre, devices[1]!.pins[0]!.centre]
  await drag(from, { x: 300, y: 300 }, to)
  const text = scenes.export()
  selection.select(what === 'wire' ? [...panel.lines.lineMap.values()][0]! : devices[1]!)
  // Both start at once, so what was chosen belongs to the scene that the load replaces. The
  // deletion must not reach over to the new scene, whose export has to equal the old text.
  await Promise.all([scenes.load(text), touch.removeSelected()])
  expect(scenes.export()).toBe(text)
  // Its terminals still take wires.
  await drag(from, { x: 300, y: 300 }, to)
  // The loaded scene has this wire already, so drawing it once more parts it. The empty list shows
  // that both terminals answered the finger.
  expect(wires()).toEqual([])
})

test('what an undo takes off the panel is no longer chosen', async () => {
  const { panel, devices, drag, scenes, selection } = await playground('AirSwitchSprite', 'LampSprite')
  await drag(devices[0]!.pins[1]!.centre, { x: 300, y: 300 }, devices[1]!.pins[0]!.centre)
  await scenes.edit('test', () => panel.addDevice(createDevice({ type: 'LampSprite', x: 400, y: 400 })!))
  // Both are looked up before the first undo and stand in the reverse order of their making: the
  // first undo takes back the added lamp, the second the wire.
  for (const chosen of [[...panel.devices()].at(-1)!, [...panel.lines.lineMap.values()][0]!]) {
    selection.select(chosen)
    await scenes.undo()
    expect(selection.target).toBeNull()
  }
})

test('while a replay holds the terminals, no finger joins them', async () => {
  const { panel, devices, drag, tap, wires, selection } = await playground('AirSwitchSprite', 'LampSprite')
  const [from, to] = [devices[0]!.pins[1]!.centre, devices[1]!.pins[0]!.centre]
  panel.lines.lockPin = true
  await drag(from, { x: 300, y: 300 }, to)
  await tap(from)
  expect([wires(), selection.pin]).toEqual([[], null])
})

test('a wire across a picture or rail takes the first tap, what lies below it the second', async () => {
  const { panel, devices, tap, wires, selection } = await playground('DinRailSprite', 'LampSprite')
  const [rail, lamp] = devices as [(typeof devices)[0], (typeof devices)[0]]
  await tap(panel.pins.get('L')!.centre)
  await tap(lamp.pins[0]!.centre)
  expect(wires()).toHaveLength(1)
  const [wire] = panel.lines.lineMap.values()
  panel.router.wiresAt = () => [wire!.id]
  wire!.points = [rail, lamp].map(middleOf)
  const chosen: unknown[] = []
  // The first tap chooses the wire, the second the rail below it, and the third goes back to the
  // wire. The last one, on the lamp, finds the wire chosen and so gets to the lamp.
  for (const at of [rail, rail, rail, lamp]) {
    await tap(middleOf(at))
    chosen.push(selection.target)
  }
  expect(chosen).toEqual([wire, rail, wire, lamp])
})

test('a wire that bridges two terminals side by side takes the first tap, the device below it the second', async () => {
  const { panel, devices, tap, selection } = await playground('ThermalRelaySprite')
  const [relay] = devices as [(typeof devices)[0]]
  panel.router.wiresAt = () => [...panel.lines.lineMap.keys()]
  const [left, right] = ['2/T1', '4/T2'].map((mark) => relay.pins.find(({ label }) => label === mark)!.centre)
  await tap(left!)
  await tap(right!)
  const between = { x: (left!.x + right!.x) / 2, y: left!.y }
  await tap(between)
  expect([selection.wire?.selected, relay.state]).toEqual([true, 'normal'])
  await tap(between)
  expect(selection.target).toBe(relay)
})

// px on the screen; the panel is as small there as on a phone. Marks are terminals, the others places on the relay.
test.each([
  ['ThermalRelaySprite', { test: [35.5, 39], reset: [54.5, 39], word: [54.5, 51] }],
  ['ThermalRelay1Sprite', { test: [52.5, 35], reset: [71.5, 35], word: [71.5, 35] }],
])('thumbs that wire a healthy %s, or press its reset, do not trip it', async (type, { test, reset, word }) => {
  const { app, devices, tap, selection, panel } = await playground(type, 'LampSprite')
  const [relay, lamp] = devices as [(typeof devices)[0], (typeof devices)[0]]
  app.scene.set({ scaleX: 0.6, scaleY: 0.6 })
  const touch = async (at: { x: number; y: number }, [right, down]: readonly number[] = [0, 0]) => {
    const { x, y } = app.scene.fromLocal(at)
    // The miss is added after the change to screen coordinates, so it stays in px of the screen: 6
    // px at scale 0.6 are 10 units of the scene.
    await tap({ x: x + right!, y: y + down! })
    return relay.state
  }
  const on = ([x, y]: readonly number[]) => ({ x: relay.x + x!, y: relay.y + y! })
  // Eight misses on a circle of 6 px, 45 degrees apart: turn 0 gives 6, 0, turn 1 about 4.2, 4.2
  // and turn 2 0, 6.
  const misses = [0, 1, 2, 3, 4, 5, 6, 7].map((turn) => [
    6 * Math.cos((turn * Math.PI) / 4),
    6 * Math.sin((turn * Math.PI) / 4),
  ])
  for (const isExercise of [false, true]) {
    if (isExercise) panel.circuit.freezeAllSprite()
    for (const miss of misses)
      for (const { centre, label } of relay.pins) {
        selection.clear()
        expect(await touch(centre, miss), `${label} first`).toBe('normal')
        // With a pin of the lamp chosen, the same place is now tapped as the second terminal,
        // which is looked for in another way than the first.
        selection.select(lamp.pins[0]!)
        expect(await touch(centre, miss), `${label} second`).toBe('normal')
      }
    selection.clear()
    for (const place of [reset, word]) expect(await touch(on(place))).toBe('normal')
    expect([await touch(on(test)), await touch(on(reset))]).toEqual(['overload', 'normal'])
    // After it has tripped again, a tap at 5, 33 from the corner of the relay, away from the
    // reset, brings it back too. The next round needs that, as it expects a healthy relay from the
    // start.
    expect([await touch(on(test)), await touch(on([5, 33]))]).toEqual(['overload', 'normal'])
  }
})

test('in an exercise devices can be moved, not deleted; its texts and pictures take no finger', async () => {
  const { devices, drag, panel, selection, touch } = await playground('LampSprite', 'ImageSprite')
  const [lamp, picture] = devices as [(typeof devices)[0], (typeof devices)[0]]
  picture.resizeTo({ width: 300, height: 300 })
  panel.circuit.freezeAllSprite()
  const places = [lamp.x, lamp.y, picture.x, picture.y]
  const at = middleOf(lamp)
  // Of the 50 px to the right the first 20 go to beginning the drag, so the lamp moves by 30, as
  // expected below.
  await drag(at, { x: at.x + 20, y: at.y }, { x: at.x + 50, y: at.y })
  const corner = { x: picture.x + 280, y: picture.y + 280 }
  await drag(corner, { x: 500, y: 500 }, { x: 520, y: 500 })
  expect([lamp.x, lamp.y, picture.x, picture.y]).toEqual([places[0]! + 30, ...places.slice(1)])
  selection.select(lamp)
  await touch.removeSelected()
  await drag(middleOf(lamp), { x: 300, y: 300 }, DELETE_BAR)
  expect([...panel.devices()]).toHaveLength(2)
})

test.each(['ImageSprite', 'TextSprite'])('%s that comes onto an exercise takes no finger either', async (type) => {
  const { drag, panel, scenes, devices } = await playground(type)
  devices[0]!.takeData({ docText: '控制回路' })
  devices[0]!.resizeTo({ width: 300, height: 300 })
  panel.circuit.freezeAllSprite()
  // The panel was frozen before this load, so the device that now comes was not there when that
  // happened and has to be kept from the finger all the same.
  await scenes.load(scenes.export())
  const [label] = panel.devices()
  const { x, y } = label!
  await drag(middleOf(label!), { x: 500, y: 500 }, { x: 520, y: 500 })
  expect([label!.x, label!.y]).toEqual([x, y])
})

test('a text that a load takes from under a tap is not chosen afterwards', async () => {
  const { devices, panel, app, scenes, selection } = await playground('TextSprite')
  await scenes.edit('write', () => devices[0]!.takeData({ docText: '电源' }))
  const text = scenes.export()
  const at = middleOf(devices[0]!)
  app.pointer('down', at)
  app.pointer('up', at)
  await scenes.load(text)
  // Time goes on after the load, so that whatever the tap left waiting for up to 400 ms comes due.
  // It must not choose the text of the scene that is gone.
  app.advance(400)
  expect([selection.target, [...panel.devices()].length]).toEqual([null, 1])
})

test('a device dropped near a rail clicks onto it; a chosen rail is drawn out by its handle', async () => {
  const { devices, drag, tap, scenes, selection } = await playground('DinRailSprite', 'AirSwitchSprite')
  const [rail, breaker] = devices as [(typeof devices)[0], (typeof devices)[0]]
  const from = middleOf(breaker)
  await drag(from, { x: from.x + 10, y: from.y }, { x: rail.x + 60, y: from.y })
  expect(middleOf(breaker).y).toBe(middleOf(rail).y)
  expect(breaker.data.dinRailId).toBe(rail.id)
  await scenes.undo()
  expect(breaker.data).not.toHaveProperty('dinRailId')
  await scenes.redo()
  expect(breaker.data.dinRailId).toBe(rail.id)
  // From the first move to the end the finger goes 100 down, which takes the breaker off the rail;
  // the undo after the check puts it back for the last part.
  await drag(middleOf(breaker), { x: 500, y: 500 }, { x: 500, y: 600 })
  expect(breaker.data).not.toHaveProperty('dinRailId')
  await scenes.undo()

  const { width } = rail
  await tap({ x: rail.x + width - 20, y: middleOf(rail).y })
  const toldOfChange = vi.fn()
  scenes.onChange = toldOfChange
  // The finger ends 80 beyond the old edge, so the rail grows by 80; the detour over 600 and the
  // change in height add nothing. The two moves make a single change, told once.
  await drag({ x: rail.x + width, y: middleOf(rail).y }, { x: 600, y: 300 }, { x: rail.x + width + 80, y: 300 })
  expect([rail.width, toldOfChange.mock.calls]).toEqual([width + 80, [['command:update']]])
  await tap({ x: rail.x + rail.width, y: middleOf(rail).y })
  expect(selection.device).toBe(rail)
  // This undo takes back the stretching alone: the breaker was put on the rail in an earlier step
  // and must still name it.
  await scenes.undo()
  expect([rail.width, breaker.data.dinRailId]).toEqual([width, rail.id])
})
