/*
 * Feeds pointer input into a CanvasApp and checks the log of events, the place of the nodes and
 * the view. Before each test there is a fresh canvas whose one node, `device`, covers 100 to 150
 * px both ways. Input without `id` and `kind` is finger 1 by touch. `app.advance` moves the clock
 * on which long presses, double taps and glides depend, so its place between two inputs matters.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  Box,
  CanvasApp,
  type CanvasPointerEvent,
  CENTRE,
  PinTable,
  type PointerEvents,
  ScrollBox,
  SelectionFrame,
} from '#view/canvas/index.ts'

/**
 * `as const` keeps the literal names, from which `listen` takes its parameter type. `enter` and
 * `leave` aren't among them, so tests register those with `device.on`.
 */
const NAMES = ['press', 'release', 'tap', 'doubletap', 'longpress', 'dragstart', 'drag', 'dragend', 'drop'] as const

let app: CanvasApp
let device: Box
let log: string[]

const note = (who: string) => (name: keyof PointerEvents) => (event: CanvasPointerEvent) => {
  log.push(`${who} ${name}${event.cancelled ? ' cancelled' : ''}`)
}

beforeEach(() => {
  app = new CanvasApp({ width: 400, height: 400, view: { minScale: 0.5, maxScale: 4 } })
  device = new Box({ x: 100, y: 100, width: 50, height: 50, fill: 'white' })
  app.scene.add(device)
  log = []
})

/**
 * Listening changes what is sent: with a `doubletap` listener a single tap waits 300 ms, and with
 * a `longpress` listener a hold of 500 ms is no tap any more.
 */
const listen = (...names: (typeof NAMES)[number][]) => {
  for (const name of names) device.on(name, note('device')(name))
}
const tap = (x: number, y: number) => {
  app.pointer('down', { x, y })
  app.pointer('up', { x, y })
}

test('a tap climbs from the node to the canvas, unless stopped, and also happens on nothing', () => {
  const targets: unknown[] = []
  app.on('tap', (event) => targets.push(event.target))
  tap(120, 120)
  tap(10, 10)
  // `send` climbs no further once an event is stopped, so the third tap adds nothing to `targets`.
  device.on('tap', (event) => event.stop())
  tap(120, 120)
  expect(targets).toEqual([device, null])
})

test('an event can go on at another node', () => {
  const other = new Box({ name: 'other' })
  app.scene.add(other)
  other.on('tap', note('other')('tap'))
  // `other` has no place under the finger and needs none: `send` goes on at `handedTo` instead of
  // the parent.
  device.on('tap', (event) => event.handTo(other))
  tap(120, 120)
  expect(log).toEqual(['other tap'])
})

test('a double tap is no tap where somebody waits for it, and a single one comes late', () => {
  listen('tap', 'doubletap')
  tap(120, 120)
  app.advance(100)
  // 100 ms and 1 px after the first tap, within the 300 ms and 24 px allowed, so the waiting `tap`
  // is called off. The 400 ms that follow would bring it to light if it weren't.
  tap(121, 120)
  app.advance(400)
  expect(log).toEqual(['device doubletap'])
  tap(120, 120)
  app.advance(400)
  expect(log).toEqual(['device doubletap', 'device tap'])
})

test('a long press is no tap', () => {
  listen('tap', 'longpress')
  app.pointer('down', { x: 120, y: 120 })
  app.advance(600)
  app.pointer('up', { x: 120, y: 120 })
  expect(log).toEqual(['device longpress'])
})

test('a drag moves a draggable node by as much as the finger, at any zoom', () => {
  device.draggable = true
  app.scene.set({ scaleX: 2, scaleY: 2 })
  app.pointer('down', { x: 220, y: 220 })
  app.pointer('move', { x: 240, y: 230 })
  // The finger has gone 40 and 20 px in all, which at scale 2 is 20 and 10 in the scene: 100 + 20
  // and 100 + 10. The node is set from where it started, not step by step.
  app.pointer('up', { x: 260, y: 240 })
  expect([device.x, device.y]).toEqual([120, 110])
})

test('a call that cuts a drag short puts the node back and ends press and drag', () => {
  device.draggable = true
  listen('press', 'release', 'tap', 'dragstart', 'dragend')
  app.pointer('down', { x: 120, y: 120 })
  app.pointer('move', { x: 160, y: 120 })
  app.pointer('cancel', { x: 0, y: 0 })
  expect(device.x).toBe(100)
  expect(log).toEqual(['device press', 'device dragstart', 'device dragend cancelled', 'device release cancelled'])
})

test('a second finger ends the drag of the first and zooms about the middle of both', () => {
  device.draggable = true
  app.pointer('down', { x: 120, y: 120, id: 1 })
  app.pointer('move', { x: 150, y: 120, id: 1 })
  // Two free fingers make a pinch, which first cancels the drag and so puts the node back to 100.
  app.pointer('down', { x: 250, y: 120, id: 2 })
  expect(device.x).toBe(100)
  // The distance grows from 100 to 200 px, hence scale 2. The view also pans by half the step, 50
  // px, and zooms about the middle at 250, which keeps 150 under the first finger.
  app.pointer('move', { x: 350, y: 120, id: 2 })
  expect(app.scene.scale).toBeCloseTo(2)
  // What was under the first finger still is.
  expect(app.scene.toLocal({ x: 150, y: 120 }).x).toBeCloseTo(150)
})

test('a claimed finger holds its button while another one moves the view, and is never half of a pinch', () => {
  // The claim is made during `press`, before `down` counts the free fingers. The second finger
  // therefore counts as the only one and pans.
  device.on('press', (event) =>
    event.claim({ up: () => log.push('let go'), cancel: () => log.push('cancelled'), move: () => log.push('move') }),
  )
  app.pointer('down', { x: 120, y: 120, id: 1 })
  app.pointer('down', { x: 300, y: 300, id: 2 })
  app.pointer('move', { x: 320, y: 300, id: 2 })
  expect([app.scene.x, app.scene.scale]).toEqual([20, 1])
  app.pointer('up', { x: 120, y: 120, id: 1 })
  expect(log).toEqual(['let go'])
})

test('one finger on the ground pans, and the one left after a pinch goes on', () => {
  app.pointer('down', { x: 300, y: 300, id: 1 })
  app.pointer('down', { x: 200, y: 300, id: 2 })
  // Lifting one half of the pinch turns the other into a pan, which goes on from its own last
  // point: 30 and 10 px.
  app.pointer('up', { x: 200, y: 300, id: 2 })
  app.pointer('move', { x: 330, y: 310, id: 1 })
  expect([app.scene.x, app.scene.y]).toEqual([30, 10])
})

test('what is let go over a node is dropped there', () => {
  const bin = new Box({ x: 200, y: 100, width: 50, height: 50, fill: 'red' })
  app.scene.add(bin)
  device.draggable = true
  const dropped: unknown[] = []
  bin.on('drop', (event) => dropped.push(event.dragged))
  app.pointer('down', { x: 120, y: 120 })
  // The bin is found here, with the dragged node left out of the search, and kept in `over` until
  // `up` sends it the `drop`.
  app.pointer('move', { x: 220, y: 120 })
  app.pointer('up', { x: 220, y: 120 })
  expect(dropped).toEqual([device])
})

test('the nearest pin takes the finger before its device', () => {
  const pins = new PinTable()
  pins.add(device, { id: 'A1', x: 10, y: 0 })
  pins.add(device, { id: 'A2', x: 26, y: 0 })
  listen('tap')
  pins.on('tap', (event) => {
    log.push(event.pin!.id)
    event.stop()
  })
  // The pins lie at 110 and 126, so 117 is nearer to the first (7 against 9 px) and 119 to the
  // second.
  tap(117, 96)
  tap(119, 96)
  expect(log).toEqual(['A1', 'A2'])
  // From afar a fingertip covers more than the pins' own reach.
  app.scene.set({ scaleX: 0.25, scaleY: 0.25 })
  // At this scale A1 lies at 27.5 and A2 at 31.5, 6 and 10 px from the finger.
  tap(110 / 4 - 6, 100 / 4)
  expect(log.at(-1)).toBe('A1')
  expect(log).toHaveLength(3)
})

/** To the left by 80 px, at 1 px a millisecond. */
function push() {
  app.pointer('down', { x: 300, y: 300 })
  for (let i = 1; i <= 5; i++) {
    // The clock must move between moves, since a glide takes its speed from their times. The first
    // move only begins the pan; the other four give 48 px in 48 ms.
    app.advance(16)
    app.pointer('move', { x: 300 - 16 * i, y: 300 })
  }
  app.pointer('up', { x: 220, y: 300 })
}

test('a pushed view glides on, and the finger that stops it touches nothing else', () => {
  app.on('tap', note('canvas')('tap'))
  push()
  expect(app.scene.x).toBe(-80)
  app.advance(100)
  const { x } = app.scene
  expect(x).toBeLessThan(-150)
  // Neither a button that reacts as soon as it is pressed, nor one that waits for a long press.
  listen('press', 'release', 'tap', 'longpress')
  device.on('enter', note('device')('enter'))
  // `120 + x` is where the device lies now that the view has moved. The glide is still faster than
  // 0.1 px a millisecond, so the finger gets no hit and its lifting is no tap.
  app.pointer('down', { x: 120 + x, y: 120 })
  app.advance(1000)
  app.pointer('up', { x: 120 + x, y: 120 })
  expect([app.scene.x, log]).toEqual([x, []])
})

test('a finger that pushes a gliding view on moves no node, wherever it lands', () => {
  device.draggable = true
  push()
  app.advance(100)
  const { x } = app.scene
  app.pointer('down', { x: 120 + x, y: 120 })
  app.pointer('move', { x: 90 + x, y: 120 })
  app.pointer('up', { x: 90 + x, y: 120 })
  expect([app.scene.x, device.x]).toEqual([x - 30, 100])
})

test('a view that has all but stopped is tapped like one that rests', () => {
  listen('tap')
  push()
  // The speed has fallen to about 0.06 px a millisecond: still gliding, above 0.03, but below the
  // 0.1 up to which a finger meets what it aimed at.
  app.advance(900)
  const { x } = app.scene
  tap(120 + x, 120)
  app.advance(1000)
  expect([app.scene.x, log]).toEqual([x, ['device tap']])
})

test('a finger that rests before it is lifted leaves the view where it is', () => {
  app.pointer('down', { x: 300, y: 300 })
  app.advance(16)
  app.pointer('move', { x: 200, y: 300 })
  app.advance(200)
  app.pointer('up', { x: 200, y: 300 })
  app.advance(500)
  expect(app.scene.x).toBe(-100)
})

test('a mouse enters and leaves nodes, a finger leaves when it slides off or is lifted', () => {
  device.on('enter', note('device')('enter'))
  device.on('leave', note('device')('leave'))
  app.pointer('move', { x: 120, y: 120, kind: 'mouse' })
  app.pointer('move', { x: 125, y: 120, kind: 'mouse' })
  app.pointer('move', { x: 10, y: 120, kind: 'mouse' })
  expect(log).toEqual(['device enter', 'device leave'])
  // A finger with the mouse's id takes over the nodes the mouse was in. It had left the device, so
  // `enter` is sent again.
  app.pointer('down', { x: 120, y: 120 })
  app.pointer('up', { x: 120, y: 120 })
  expect(log.slice(2)).toEqual(['device enter', 'device leave'])
})

test('a drag sideways scrolls the box, one upwards moves the view', () => {
  const box = new ScrollBox({ x: 0, y: 200, width: 100, height: 50, fill: 'white' })
  box.content.add(new Box({ width: 250, height: 50, fill: 'red' }))
  app.scene.add(box)
  const drag = (x: number, y: number) => {
    app.pointer('down', { x: 50, y: 220 })
    app.pointer('move', { x, y })
    app.pointer('up', { x, y })
  }
  drag(10, 225)
  expect([box.scrollX, app.scene.y]).toEqual([40, 0])
  // The content is 150 px wider than the box, and the scroll stops there.
  drag(-500, 220)
  expect(box.scrollX).toBe(150)
  drag(55, 180)
  expect([box.scrollX, app.scene.y]).toEqual([150, -40])
  // Also a drag that stops the view.
  app.scene.configure({ pan: 'y' })
  app.pointer('down', { x: 300, y: 300 })
  for (const y of [310, 320, 330]) {
    app.advance(16)
    app.pointer('move', { x: 300, y })
  }
  app.pointer('up', { x: 300, y: 330 })
  // The pan takes the view from -40 to -10, and the glide at about 0.6 px a millisecond adds
  // almost 20. That brings the box back under y = 220 for the next drag.
  app.advance(32)
  const { y } = app.scene
  expect(y).toBeGreaterThan(0)
  drag(90, 220)
  expect([box.scrollX, app.scene.y]).toEqual([110, y])
})

test('a handle of the selection frame resizes the node; a call puts its size back', () => {
  const changes: string[] = []
  const frame = new SelectionFrame(app)
  device.set({ rotation: 90, pivot: CENTRE })
  frame.select(device, { onChange: (what) => changes.push(what) })
  const corner = device.fromLocal({ x: 50, y: 50 })
  const drag = (end: 'up' | 'cancel') => {
    app.pointer('down', corner)
    // Turned by 90 degrees, 10 px down make the node wider by 10 and 20 px to the left make it
    // higher by 20.
    app.pointer('move', { x: corner.x - 20, y: corner.y + 10 })
    app.pointer(end, { x: corner.x - 20, y: corner.y + 10 })
  }
  const first = device.fromLocal({ x: 0, y: 0 })
  drag('cancel')
  expect([device.width, device.height, changes]).toEqual([50, 50, []])
  drag('up')
  expect([Math.round(device.width), Math.round(device.height), changes]).toEqual([60, 70, ['resize']])
  expect(device.fromLocal({ x: 0, y: 0 }).x).toBeCloseTo(first.x)
})
