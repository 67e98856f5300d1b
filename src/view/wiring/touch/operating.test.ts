/*
 * Sends pointer events to devices on a playground panel and checks what fingers operate: buttons
 * that are held, breakers and contactors that are tapped, keys and screen of a drive. A test reads
 * the state of a device, its place and what is selected after the down, move, up or cancel. Some
 * presses wait 120 ms and a push lasts 500 ms, so the tests advance the clock past these times on
 * purpose. Spies that look for late calls are set after the load that takes the device away.
 */
import { expect, test, vi } from 'vitest'
import { middleOf, playground } from '#view/wiring/testing/playground.ts'

test('two fingers hold two buttons; each lets go of its own, however it is lifted', async () => {
  const { app, devices, clock } = await playground('ComplexSwitchGreenSprite', 'ComplexSwitchRedSprite')
  const [start, stop] = devices as [(typeof devices)[0], (typeof devices)[0]]
  const states = () => {
    // These 200 ms outlast the 120 ms that a waiting press takes to begin, so presses of either
    // kind have had their effect when the states are read.
    clock.advance(200)
    return [start.state, stop.state]
  }
  const [released] = states()
  app.pointer('down', { ...middleOf(start), id: 1 })
  app.pointer('down', { ...middleOf(stop), id: 2 })
  const [pressed, alsoPressed] = states()
  expect(pressed).not.toBe(released)
  expect(alsoPressed).toBe(pressed)
  // The cancel comes at 0, 0 and not on the button: a press is found by the id of its finger, so
  // finger 2 ends the press on `stop` and leaves `start` pressed.
  app.pointer('cancel', { x: 0, y: 0, id: 2 })
  expect(states()).toEqual([pressed, released])
  // Carrying the button away lets go of it too.
  app.pointer('move', { x: 400, y: 400, id: 1 })
  expect(states()).toEqual([released, released])
  expect(app.scene.scale).toBe(1)
})

test('whoever operates a device has not chosen it; a long press chooses it, but where nothing can be arranged', async () => {
  const { devices, tap, hold, panel, selection } = await playground('AirSwitchSprite', 'Fuse2PSprite')
  const [breaker, fuse] = devices as [(typeof devices)[0], (typeof devices)[0]]
  // This holds the state itself, not a flag: a comparison below gives true while the breaker is in
  // its first state and false once it has been switched.
  const isOn = breaker.state
  await tap(middleOf(breaker))
  expect([breaker.state === isOn, selection.target]).toEqual([false, null])
  // There is nothing to operate in a fuse that is whole.
  await tap(middleOf(fuse))
  expect(selection.target).toBe(fuse)
  await tap(middleOf(breaker))
  expect([breaker.state === isOn, selection.target]).toEqual([true, null])
  await hold(middleOf(breaker))
  expect([breaker.state === isOn, selection.target, selection.canDelete]).toEqual([true, breaker, true])
  selection.clear()
  panel.circuit.LockSprite = true
  await hold(middleOf(breaker))
  expect([breaker.state === isOn, selection.target]).toEqual([false, null])
})

test('a contactor is pressed by hand, but not by fingers that carry it or zoom on it', async () => {
  const { app, panel, devices, drag, clock } = await playground('AcNoContactorSprite')
  const contactor = devices[0]!
  const states: string[] = []
  const setState = contactor.setState.bind(contactor)
  contactor.setState = (state) => {
    states.push(state)
    setState(state)
  }
  await drag(middleOf(contactor), { x: 300, y: 300 }, { x: 320, y: 300 })
  app.pointer('down', { ...middleOf(contactor), id: 1 })
  app.pointer('down', { x: 700, y: 700, id: 2 })
  clock.advance(500)
  app.pointer('up', { ...middleOf(contactor), id: 1 })
  app.pointer('up', { x: 700, y: 700, id: 2 })
  expect(states).toEqual([])
  // In an exercise, and on a locked panel, nothing can be chosen: there the finger holds it in.
  panel.circuit.LockSprite = true
  // The clock stands still between the two touches, so the second finger comes while the first is
  // still within its 120 ms. The wait is cancelled, and 500 ms later the contactor is still up.
  app.pointer('down', { ...middleOf(contactor), id: 1 })
  app.pointer('down', { x: 700, y: 700, id: 2 })
  clock.advance(500)
  expect(contactor.state).toBe('up')
  app.pointer('up', { ...middleOf(contactor), id: 1 })
  app.pointer('up', { x: 700, y: 700, id: 2 })
  app.pointer('down', middleOf(contactor))
  clock.advance(200)
  expect(contactor.state).toBe('down')
  app.pointer('up', middleOf(contactor))
  clock.advance(200)
  expect(contactor.state).toBe('up')
})

test('a tap pushes a contactor in so long that one sees it, a long press only chooses it', async () => {
  const { app, devices, tap, hold, clock, selection, scenes } = await playground('AcContactorSprite')
  const contactor = devices[0]!
  app.scene.set({ scaleX: 2, scaleY: 2 })
  const at = app.scene.fromLocal(middleOf(contactor))
  await hold(at)
  expect([contactor.state, selection.device]).toEqual(['up', contactor])
  await tap(at)
  expect([contactor.state, selection.device]).toEqual(['down', null])
  // Counted by these advances, the second tap comes 300 ms after the first and starts the 500 ms
  // anew. At 600 ms the contactor is therefore still down, since its time now runs to 800; at 1000
  // it is up.
  clock.advance(300)
  await tap(at)
  clock.advance(300)
  expect(contactor.state).toBe('down')
  clock.advance(400)
  expect(contactor.state).toBe('up')
  await tap(at)
  // The spy is set after the tap has pushed the contactor in, so it sees just what follows. A push
  // that outlived its device would let go within the 500 ms below.
  const changed = vi.spyOn(contactor, 'setState')
  await scenes.load('{"name":"frame","children":[]}')
  clock.advance(500)
  expect(changed).not.toHaveBeenCalled()
})

test('a button that is held is not chosen, and ends what was; whoever carries it chooses it', async () => {
  const { devices, drag, hold, selection } = await playground('ComplexSwitchGreenSprite', 'LampSprite')
  const [button, lamp] = devices as [(typeof devices)[0], (typeof devices)[0]]
  selection.select(lamp)
  await hold(middleOf(button))
  expect(selection.target).toBe(null)
  await drag(middleOf(button), { x: 400, y: 400 })
  expect(selection.device).toBe(button)
})

// The two types go different ways: the button is pressed as soon as it is touched, while the
// contactor still waits when the load comes. The first has a release to drop, the second a timer
// to stop.
test.each(['ComplexSwitchGreenSprite', 'AcContactorSprite'])(
  '%s that a load takes from under the finger is neither pressed nor let go afterwards',
  async (type) => {
    const { app, devices, scenes, clock, panel } = await playground(type)
    const [device] = devices
    panel.circuit.LockSprite = true
    app.pointer('down', middleOf(device!))
    await scenes.load('{"name":"frame","children":[]}')
    const changed = vi.spyOn(device!, 'setState')
    clock.advance(200)
    app.pointer('up', middleOf(device!))
    clock.advance(200)
    expect(changed).not.toHaveBeenCalled()
  },
)

test('locked devices stay where they are, and a locked button is still held', async () => {
  const { app, panel, devices, drag, clock } = await playground('ComplexSwitchGreenSprite')
  const button = devices[0]!
  const before = [button.x, button.y, button.state]
  panel.circuit.LockSprite = true
  app.pointer('down', middleOf(button))
  app.pointer('move', { x: 400, y: 400 })
  // With the devices locked the finger carries nothing away, so the button stays pressed although
  // the finger has left it; on an open panel such a move lets go.
  clock.advance(200)
  expect(button.state).not.toBe(before[2])
  await drag({ x: 400, y: 400 }, { x: 400, y: 400 })
  clock.advance(200)
  expect([button.x, button.y, button.state]).toEqual(before)
})

test('a finger may tremble on an arrow key of a drive and slide off STOP; by another key it carries the drive', async () => {
  const { app, devices, drag, selection, clock } = await playground('ACS510Sprite')
  const [drive] = devices
  const key = (name: string) => {
    const { x, y, width, height } = drive!.record.taps![name]!
    return { x: drive!.x + x + width / 2, y: drive!.y + y + height / 2 }
  }
  const place = () => ({ x: drive!.x, y: drive!.y })
  const [before, up, stop, start] = [place(), key('up'), key('stop'), key('start')]
  app.pointer('down', up)
  app.advance(600)
  clock.advance(600)
  app.pointer('move', { x: up.x + 20, y: up.y })
  app.pointer('up', { x: up.x + 20, y: up.y })
  expect([place(), selection.device]).toEqual([before, null])
  await drag(stop, { x: stop.x + 20, y: stop.y }, { x: stop.x + 130, y: stop.y })
  expect(place()).toEqual(before)
  await drag(start, { x: start.x + 20, y: start.y }, { x: start.x + 30, y: start.y })
  expect(place()).not.toEqual(before)
})

test('an arrow key of a drive ends with the finger that slides off it, and does not begin again', async () => {
  const { app, devices } = await playground('MS300Sprite')
  const [drive] = devices
  const letGo = vi.fn()
  const onPress = vi.fn(() => letGo)
  drive!.onPress = onPress
  const { x, y, width, height } = drive!.record.taps!.up!
  app.scene.set({ scaleX: 3, scaleY: 3 })
  const right = (beyond: number) => {
    const edge = app.scene.fromLocal({ x: drive!.x + x + width, y: drive!.y + y + height / 2 })
    return { x: edge.x + beyond, y: edge.y }
  }
  const before = drive!.x
  app.pointer('down', right(-5))
  // At 7 px beyond the edge the finger is still within the 8 px that count as the key, at 100 px
  // it isn't. The argument `true` tells the release that the press was called off.
  app.pointer('move', right(7))
  expect(letGo).not.toHaveBeenCalled()
  app.pointer('move', right(100))
  expect(letGo.mock.calls).toEqual([[true]])
  // Sliding off took the release out of the press and emptied its `begin`. Coming back and lifting
  // the finger therefore call nothing more, and both counts stay at 1.
  app.pointer('move', right(-5))
  app.pointer('up', right(-5))
  expect([onPress.mock.calls.length, letGo.mock.calls.length, drive!.x]).toEqual([1, 1, before])
})

test('the screen of a drive opens its keypad by a tap, not when the drive is carried or zoomed on there', async () => {
  const { app, panel, devices, drag, tap, settle } = await playground('ACS510Sprite')
  const [drive] = devices
  const opened = vi.fn()
  panel.circuit.openDialog = opened
  // A function, since the drive is carried between the two gestures and its screen goes with it.
  const screen = () => {
    const { x, y } = middleOf(drive!.record.taps!.screen!)
    return { x: drive!.x + x, y: drive!.y + y }
  }
  const { x, y } = screen()
  const before = drive!.x
  await tap({ x, y })
  expect(opened).toHaveBeenCalledOnce()
  await drag({ x, y }, { x: x + 20, y }, { x: x + 30, y })
  expect(drive!.x).not.toBe(before)
  const { scale } = app.scene
  app.pointer('down', { ...screen(), id: 1 })
  app.pointer('down', { x: 20, y: 700, id: 2 })
  app.pointer('move', { x: 10, y: 790, id: 2 })
  app.pointer('up', { x: 10, y: 790, id: 2 })
  // Finger 1 is lifted where it came down, which by itself would be a tap; after the zoom it must
  // not open the keypad a second time.
  app.pointer('up', { ...screen(), id: 1 })
  await settle()
  expect(app.scene.scale).not.toBe(scale)
  expect(opened).toHaveBeenCalledOnce()
})
