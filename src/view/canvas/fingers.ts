import { distance, type Point } from './geometry.ts'
import type { Layer } from './layer.ts'
import type { Loop } from './loop.ts'
import type { Hit, Node } from './node.ts'
import { CanvasPointerEvent, type Gesture, type PointerEvents, type PointerFacts } from './pointer-event.ts'
import type { Viewport } from './viewport.ts'

/** px that a pointer may tremble before a press becomes a drag. */
const TREMBLE = { mouse: 3, touch: 8 }
const LONG_PRESS_MS = 500
/** A second tap within this time and distance makes a double tap. */
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PX = 24
/** px by which a finger may miss a thin line. */
const LINE_SLACK = { mouse: 3, touch: 8 }

export interface PointerInput {
  /** px from the container's corner. */
  x: number
  y: number
  id?: number
  kind?: 'mouse' | 'touch'
}

interface Finger {
  id: number
  kind: 'mouse' | 'touch'
  hit: Hit | null
  start: Point
  at: Point
  previous: Point
  /** What the finger does now. */
  state: 'press' | 'drag' | 'pan' | 'pinch' | 'claimed' | 'spent'
  gesture: Gesture | null
  longPressed: boolean
  cancelLongPress: () => void
  /** The node that the drag moves, and where it was. */
  moved: { node: Node; from: Point } | null
  /** What the finger drags, and what lies under that. */
  dragged: Node | null
  over: Hit | null
}

/** What the recogniser needs of its canvas. */
export interface Ground {
  /** From the top to the bottom. */
  layers: readonly Layer[]
  scene: Viewport
  loop: Loop
  emit<Name extends keyof PointerEvents>(name: Name, event: CanvasPointerEvent): void
  hears(name: keyof PointerEvents): boolean
  /** Fingers begin or cease to move the view. */
  holdView(held: boolean): void
  /** The first finger went down, or the last one up. */
  setBusy(busy: boolean): void
}

/** Tells taps, long presses, drags, pans and pinches apart, and sends them to the nodes. */
export class Fingers {
  private readonly ground: Ground
  private readonly fingers = new Map<number, Finger>()
  private lastTap: { at: Point; time: number; send: () => void; callOff: () => void } | null = null

  constructor(ground: Ground) {
    this.ground = ground
  }

  down({ x, y, id = 1, kind = 'touch' }: PointerInput): void {
    if (this.fingers.has(id)) this.cancel(id)
    const at = { x, y }
    const finger: Finger = {
      id,
      kind,
      hit: this.find(at, LINE_SLACK[kind]),
      start: at,
      at,
      previous: at,
      state: 'press',
      gesture: null,
      longPressed: false,
      cancelLongPress: () => {},
      moved: null,
      dragged: null,
      over: null,
    }
    if (!this.fingers.size) this.ground.setBusy(true)
    this.fingers.set(id, finger)
    this.send('press', finger)
    const free = [...this.fingers.values()].filter(({ state }) => state !== 'claimed' && state !== 'spent')
    if (finger.state === 'press' && free.length === 2) {
      for (const half of free) this.end(half, true)
      for (const half of free) half.state = 'pinch'
      this.ground.holdView(true)
      return
    }
    finger.cancelLongPress = this.ground.loop.after(LONG_PRESS_MS, () => {
      if (finger.state !== 'press' || !this.heard('longpress', finger.hit)) return
      finger.longPressed = true
      this.send('longpress', finger)
    })
  }

  move({ x, y, id = 1 }: PointerInput): void {
    const finger = this.fingers.get(id)
    if (!finger) return
    finger.previous = finger.at
    finger.at = { x, y }
    if (finger.state === 'claimed') finger.gesture?.move?.(this.event(finger))
    else if (finger.state === 'press') this.maybeDrag(finger)
    else if (finger.state === 'drag') this.drag(finger)
    else if (finger.state === 'pan') this.ground.scene.panBy(x - finger.previous.x, y - finger.previous.y)
    else if (finger.state === 'pinch') this.pinch(finger)
  }

  up({ x, y, id = 1 }: PointerInput): void {
    const finger = this.fingers.get(id)
    if (!finger) return
    if (finger.at.x !== x || finger.at.y !== y) this.move({ x, y, id })
    this.end(finger, false)
    this.forget(finger)
  }

  cancel(id: number): void {
    const finger = this.fingers.get(id)
    if (!finger) return
    this.end(finger, true)
    this.forget(finger)
  }

  /** Ends whatever fingers do, e.g. before the canvas goes. */
  cancelAll(): void {
    for (const id of [...this.fingers.keys()]) this.cancel(id)
    this.lastTap?.callOff()
    this.lastTap = null
  }

  private forget(finger: Finger): void {
    this.fingers.delete(finger.id)
    if (!this.fingers.size) this.ground.setBusy(false)
    if (finger.state !== 'pinch' && finger.state !== 'pan') return
    // The finger that stays down after a pinch goes on moving the view.
    const other = [...this.fingers.values()].find(({ state }) => state === 'pinch')
    if (other) other.state = 'pan'
    else this.ground.holdView(false)
  }

  private maybeDrag(finger: Finger): void {
    if (distance(finger.start, finger.at) <= TREMBLE[finger.kind]) return
    finger.cancelLongPress()
    finger.state = 'drag'
    finger.dragged = draggableAt(finger.hit) ?? finger.hit?.node ?? null
    const event = this.send('dragstart', finger)
    if ((finger.state as Finger['state']) !== 'drag') return
    if (event.stopped) return
    const node = draggableAt(finger.hit)
    if (node) finger.moved = { node, from: { x: node.x, y: node.y } }
    else if (this.ground.scene.settings.pan !== 'none') {
      this.end(finger, true)
      finger.state = 'pan'
      this.ground.holdView(true)
      this.ground.scene.panBy(finger.at.x - finger.start.x, finger.at.y - finger.start.y)
      return
    }
    this.drag(finger)
  }

  private drag(finger: Finger): void {
    const { moved } = finger
    const event = this.event(finger)
    if (moved) {
      const { x, y } = event.total(moved.node.parent ?? undefined)
      moved.node.set({ x: moved.from.x + x, y: moved.from.y + y })
    }
    this.send('drag', finger)
    this.dragOver(finger)
  }

  private dragOver(finger: Finger): void {
    const names: (keyof PointerEvents)[] = ['dragenter', 'dragleave', 'drop']
    const over = this.find(finger.at, 0, finger.dragged ?? undefined)
    if (names.every((name) => !this.heard(name, over) && !this.heard(name, finger.over))) return
    if (over?.node === finger.over?.node && over?.pin === finger.over?.pin) return
    if (finger.over) this.send('dragleave', finger, { hit: finger.over })
    finger.over = over
    if (over) this.send('dragenter', finger, { hit: over })
  }

  /** Every press and drag ends here, once. */
  private end(finger: Finger, cancelled: boolean): void {
    finger.cancelLongPress()
    const { state, gesture, moved, over } = finger
    if (state === 'spent' || state === 'pinch' || state === 'pan') return
    finger.state = 'spent'
    if (state === 'claimed') {
      const event = this.event(finger, { cancelled })
      if (cancelled) gesture?.cancel?.(event)
      else gesture?.up?.(event)
    }
    if (state === 'drag') {
      if (cancelled && moved) moved.node.set(moved.from)
      if (over) this.send(cancelled ? 'dragleave' : 'drop', finger, { hit: over })
      this.send('dragend', finger, { cancelled })
    }
    this.send('release', finger, { cancelled })
    if (state === 'press' && !cancelled && !finger.longPressed) this.tap(finger)
  }

  private tap(finger: Finger): void {
    const { loop } = this.ground
    const last = this.lastTap
    this.lastTap = null
    if (last && loop.now - last.time <= DOUBLE_TAP_MS && distance(last.at, finger.at) <= DOUBLE_TAP_PX) {
      last.callOff()
      this.send('doubletap', finger)
      return
    }
    const send = (): void => {
      this.send('tap', finger)
    }
    // Only where somebody waits for double taps does a tap have to wait for its second half.
    if (!this.heard('doubletap', finger.hit)) {
      send()
      return
    }
    const callOff = loop.after(DOUBLE_TAP_MS, () => {
      this.lastTap = null
      send()
    })
    this.lastTap = { at: finger.at, time: loop.now, send, callOff }
  }

  private pinch(finger: Finger): void {
    const other = [...this.fingers.values()].find((one) => one.state === 'pinch' && one !== finger)
    if (!other) return
    const { scene } = this.ground
    const before = distance(finger.previous, other.at)
    const now = distance(finger.at, other.at)
    const middle = { x: (finger.at.x + other.at.x) / 2, y: (finger.at.y + other.at.y) / 2 }
    scene.panBy((finger.at.x - finger.previous.x) / 2, (finger.at.y - finger.previous.y) / 2)
    if (before > 0 && now > 0) scene.zoomTo((scene.scale * now) / before, middle)
  }

  find(at: Point, slack: number, except?: Node): Hit | null {
    for (const layer of this.ground.layers) {
      const hit = layer.find(layer.toLocal(at), slack / layer.scaleX, except)
      if (hit) return hit
    }
    return null
  }

  private heard(name: keyof PointerEvents, hit: Hit | null): boolean {
    if (this.ground.hears(name) || hit?.pin?.table.hears(name)) return true
    for (let node = hit?.node ?? null; node; node = node.parent) if (node.hears(name)) return true
    return false
  }

  private event(finger: Finger, more: { hit?: Hit; cancelled?: boolean } = {}): CanvasPointerEvent {
    const hit = more.hit ?? finger.hit
    const facts: PointerFacts = {
      pointerId: finger.id,
      kind: finger.kind,
      target: hit?.node ?? null,
      pin: hit?.pin ?? null,
      world: finger.at,
      start: finger.start,
      previous: finger.previous,
      ground: this.ground.scene,
      cancelled: more.cancelled ?? false,
      dragged: finger.dragged,
      claim: (gesture) => {
        if (finger.state !== 'press' && finger.state !== 'drag') return
        finger.cancelLongPress()
        finger.state = 'claimed'
        finger.gesture = gesture
      },
    }
    return new CanvasPointerEvent(facts)
  }

  /** From the pin or node up to the canvas, until somebody stops it. */
  private send(name: keyof PointerEvents, finger: Finger, more: { hit?: Hit; cancelled?: boolean } = {}) {
    const event = this.event(finger, more)
    event.pin?.table.emit(name, event)
    let node = event.handedTo ?? event.target
    while (node && !event.stopped) {
      event.handedTo = null
      node.emit(name, event)
      node = event.handedTo ?? node.parent
    }
    if (!event.stopped) this.ground.emit(name, event)
    return event
  }
}

const draggableAt = (hit: Hit | null): Node | null => {
  for (let node = hit?.node ?? null; node; node = node.parent) if (node.draggable) return node
  return null
}
