import { distance, type Point, subtract } from '#view/canvas/geometry.ts'
import type { Loop } from '#view/canvas/loop.ts'
import type { Layer } from '#view/canvas/tree/layer.ts'
import type { Hit, Node } from '#view/canvas/tree/node.ts'
import type { Viewport } from '#view/canvas/tree/viewport.ts'
import { Glide } from './glide.ts'
import { CanvasPointerEvent, type Gesture, type PointerEvents } from './pointer-event.ts'

/** px that a pointer may tremble before a press becomes a drag. */
const TREMBLE = { mouse: 3, touch: 8 }
const LONG_PRESS_MS = 500
/** A second tap within this time and distance makes a double tap. */
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PX = 24
/** px by which a pointer may miss a thin line. */
const LINE_SLACK = { mouse: 3, touch: 8 }

export interface PointerInput {
  /** px from the container's corner. */
  x: number
  y: number
  id?: number
  kind?: 'mouse' | 'touch'
  /** When it happened, ms; a busy page hears of it later. */
  time?: number
}

/** What the recogniser needs of its canvas. */
export interface Ground {
  /** From the top to the bottom. */
  layers: readonly Layer[]
  scene: Viewport
  loop: Loop
  emit(name: keyof PointerEvents, event: CanvasPointerEvent): void
  hears(name: keyof PointerEvents): boolean
  /** Fingers begin or cease to drag something (`busy`), or the view itself. */
  fingersMove(busy: boolean, view: boolean): void
}

interface Finger {
  id: number
  kind: 'mouse' | 'touch'
  hit: Hit | null
  start: Point
  at: Point
  previous: Point
  /** When it went down, and how long that lasted; NaN as long as nobody says. */
  since: number
  held: number
  /** `scroll`: a node uses the drag for itself. `spent`: whatever it did has ended, though it is still down. */
  state: 'press' | 'drag' | 'scroll' | 'pan' | 'pinch' | 'spent'
  claimed: boolean
  gesture: Gesture | null
  /** It did something else already: lifting it is no tap. */
  noTap: boolean
  cancelLongPress: () => void
  /** The node that the drag moves, and where it was. */
  moved: { node: Node; from: Point } | null
  /** What the finger drags, and what lies under that. */
  dragged: Node | null
  over: Hit | null
  /** The nodes that have been told `enter`, the innermost first. */
  inside: readonly Node[]
}

/** Tells taps, long presses, drags, pans and pinches apart, and sends them to the nodes. */
export class Fingers {
  private readonly ground: Ground
  private readonly fingers = new Map<number, Finger>()
  /** The mouse while no button is down. */
  private mouse: Finger | null = null
  private told = { busy: false, view: false }
  private lastTap: { at: Point; time: number; callOff: () => void } | null = null

  private readonly glide: Glide

  constructor(ground: Ground) {
    this.ground = ground
    const { loop, scene } = ground
    const panBy = (x: number, y: number): boolean => {
      const before = scene.matrix
      scene.panBy(x, y)
      return scene.matrix !== before
    }
    this.glide = new Glide(loop, panBy, () => this.tellMoves())
  }

  down(input: PointerInput): void {
    const { id = 1 } = input
    this.cancel(id)
    const finger = this.newFinger(input)
    // It only stops the view, or pushes it on: what happens to lie under it was never aimed at.
    if (this.glide.isFast) Object.assign(finger, { hit: null, noTap: true })
    this.glide.stop()
    if (this.mouse?.id === id) finger.inside = this.mouse.inside
    this.mouse = null
    this.fingers.set(id, finger)
    this.hover(finger, finger.hit)
    this.send('press', finger)
    const free = [...this.fingers.values()].filter(({ claimed, state }) => !claimed && state !== 'spent')
    if (!finger.claimed && free.length === 2) this.beginPinch(free)
    else if (!finger.claimed && free.length > 2) this.end(finger, true)
    else finger.cancelLongPress = this.ground.loop.after(LONG_PRESS_MS, () => this.longPress(finger))
    this.tellMoves()
  }

  move(input: PointerInput): void {
    const { x, y, id = 1, kind = 'touch' } = input
    const finger = this.fingers.get(id)
    if (!finger) {
      if (kind === 'mouse') this.hoverMouse(input)
      return
    }
    finger.previous = finger.at
    finger.at = { x, y }
    const { state, previous } = finger
    finger.gesture?.move?.(this.event(finger))
    if (state === 'press') this.press(finger)
    else if (state === 'drag') this.drag(finger)
    else if (state === 'pan') {
      this.ground.scene.panBy(x - previous.x, y - previous.y)
      this.glide.follow(finger.at)
    } else if (state === 'pinch') this.pinch(finger)
    this.tellMoves()
  }

  up({ x, y, id = 1, time = Number.NaN }: PointerInput): void {
    const finger = this.fingers.get(id)
    if (!finger) return
    finger.held = time - finger.since
    if (finger.at.x !== x || finger.at.y !== y) this.move({ x, y, id })
    try {
      this.end(finger, false)
      if (finger.state === 'pan') this.glide.start()
    } finally {
      // Whatever a listener did wrong, the finger is gone.
      this.forget(finger)
    }
    // A finger that is lifted is nowhere; a mouse still lies on the node.
    if (finger.kind === 'mouse') this.mouse = finger
    else this.hover(finger, null)
  }

  /** The system has taken the finger away, e.g. for a call. */
  cancel(id: number): void {
    const finger = this.fingers.get(id)
    if (!finger) return
    try {
      this.end(finger, true)
    } finally {
      this.forget(finger)
    }
    this.hover(finger, null)
  }

  cancelAll(): void {
    this.glide.stop()
    for (const id of [...this.fingers.keys()]) this.cancel(id)
    this.lastTap?.callOff()
    this.lastTap = null
  }

  /** The topmost thing at a point. `slack` widens thin lines, px. */
  find(at: Point, slack: number, except?: Node): Hit | null {
    for (const layer of this.ground.layers) {
      const hit = layer.find(layer.toLocal(at), slack / layer.scaleX, except)
      if (hit) return hit
    }
    return null
  }

  private newFinger({ x, y, id = 1, kind = 'touch', time = Number.NaN }: PointerInput): Finger {
    const at = { x, y }
    return {
      id,
      kind,
      hit: this.find(at, LINE_SLACK[kind]),
      start: at,
      at,
      previous: at,
      since: time,
      held: Number.NaN,
      state: 'press',
      claimed: false,
      gesture: null,
      noTap: false,
      cancelLongPress: () => {},
      moved: null,
      dragged: null,
      over: null,
      inside: [],
    }
  }

  private forget(finger: Finger): void {
    this.fingers.delete(finger.id)
    // The finger that stays down after a pinch goes on moving the view.
    const other = [...this.fingers.values()].find(({ state }) => state === 'pinch')
    if (finger.state === 'pinch' && other) other.state = 'pan'
    this.tellMoves()
  }

  private tellMoves(): void {
    const states = [...this.fingers.values()].map(({ state }) => state)
    const view = this.glide.running || states.includes('pan') || states.includes('pinch')
    const busy = view || states.includes('drag') || states.includes('scroll')
    if (busy === this.told.busy && view === this.told.view) return
    this.told = { busy, view }
    this.ground.fingersMove(busy, view)
  }

  private press(finger: Finger): void {
    if (distance(finger.start, finger.at) <= TREMBLE[finger.kind]) return
    finger.cancelLongPress()
    finger.state = 'drag'
    finger.dragged = draggableAt(finger.hit) ?? finger.hit?.node ?? null
    const event = this.send('dragstart', finger)
    if (finger.gesture || event.stopped) this.drag(finger)
    else this.beginDrag(finger)
  }

  /** Nobody wanted the drag for something else: it moves a node, scrolls in one, or moves the view. */
  private beginDrag(finger: Finger): void {
    const { scene } = this.ground
    const total = subtract(finger.at, finger.start)
    // A finger that has stopped the view aimed at nothing, but may scroll sideways what it is on.
    for (let node = (finger.hit ?? this.find(finger.start, 0))?.node ?? null; node; node = node.parent) {
      if (node.draggable && finger.hit) {
        finger.dragged = node
        finger.moved = { node, from: { x: node.x, y: node.y } }
        this.drag(finger)
        return
      }
      const gesture = node.takeDrag(total)
      if (!gesture) continue
      this.end(finger, true)
      finger.state = 'scroll'
      finger.gesture = gesture
      gesture.move?.(this.event(finger))
      return
    }
    if (!scene.settings.fingerPan) {
      this.drag(finger)
      return
    }
    this.end(finger, true)
    this.hover(finger, null)
    finger.state = 'pan'
    scene.panBy(total.x, total.y)
  }

  private drag(finger: Finger): void {
    const { moved } = finger
    if (moved) {
      const { x, y } = this.event(finger).total(moved.node.parent ?? 'world')
      moved.node.set({ x: moved.from.x + x, y: moved.from.y + y })
    }
    this.send('drag', finger)
    if (!finger.gesture) this.dragOver(finger)
  }

  private dragOver(finger: Finger): void {
    const before = finger.over
    const now = this.find(finger.at, 0, finger.dragged ?? undefined)
    if (now?.node === before?.node && now?.pin === before?.pin) return
    finger.over = now
    if (before) this.send('dragleave', finger, { hit: before })
    if (now) this.send('dragenter', finger, { hit: now })
  }

  private beginPinch(halves: Finger[]): void {
    for (const finger of halves) {
      this.end(finger, true)
      this.hover(finger, null)
      finger.state = 'pinch'
    }
  }

  private pinch(finger: Finger): void {
    const other = [...this.fingers.values()].find((one) => one.state === 'pinch' && one !== finger)
    if (!other) return
    const { scene } = this.ground
    const before = distance(finger.previous, other.at)
    const now = distance(finger.at, other.at)
    scene.panBy((finger.at.x - finger.previous.x) / 2, (finger.at.y - finger.previous.y) / 2)
    const middle = { x: (finger.at.x + other.at.x) / 2, y: (finger.at.y + other.at.y) / 2 }
    if (before > 0 && now > 0) scene.zoomTo((scene.scale * now) / before, middle)
  }

  /** Every press and drag ends here, once. */
  private end(finger: Finger, cancelled: boolean): void {
    finger.cancelLongPress()
    const { state, gesture, moved, over } = finger
    if (state === 'spent' || state === 'pinch' || state === 'pan') return
    finger.state = 'spent'
    finger.gesture = null
    const event = this.event(finger, { cancelled })
    if (cancelled) gesture?.cancel?.(event)
    else gesture?.up?.(event)
    if (state === 'scroll') return
    if (state === 'drag') {
      if (cancelled && moved) moved.node.set(moved.from)
      if (over) this.send(cancelled ? 'dragleave' : 'drop', finger, { hit: over })
      this.send('dragend', finger, { cancelled })
    }
    this.send('release', finger, { cancelled })
    if (state === 'press' && !cancelled && !finger.noTap) this.tap(finger)
  }

  private longPress(finger: Finger): void {
    if (finger.state !== 'press' || !this.heard('longpress', finger.hit)) return
    finger.noTap = true
    this.send('longpress', finger)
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
    // Only where somebody waits for double taps does a tap have to wait for its second half.
    if (!this.heard('doubletap', finger.hit)) {
      this.send('tap', finger)
      return
    }
    const callOff = loop.after(DOUBLE_TAP_MS, () => this.send('tap', finger))
    this.lastTap = { at: finger.at, time: loop.now, callOff }
  }

  private hoverMouse(input: PointerInput): void {
    const mouse = this.newFinger(input)
    mouse.inside = this.mouse?.inside ?? []
    this.mouse = mouse
    this.hover(mouse, mouse.hit)
  }

  /** A node learns once that the pointer came to it or to a node in it, and once that it left them all. */
  private hover(finger: Finger, hit: Hit | null): void {
    const before = finger.inside
    const now: Node[] = []
    for (let node = hit?.node ?? null; node; node = node.parent) now.push(node)
    finger.inside = now
    for (const node of before) if (!now.includes(node)) node.emit('leave', this.event(finger))
    for (const node of now) if (!before.includes(node)) node.emit('enter', this.event(finger))
  }

  private heard(name: keyof PointerEvents, hit: Hit | null): boolean {
    if (this.ground.hears(name) || hit?.pin?.table.hears(name)) return true
    for (let node = hit?.node ?? null; node; node = node.parent) if (node.hears(name)) return true
    return false
  }

  private event(finger: Finger, more: { hit?: Hit; cancelled?: boolean } = {}): CanvasPointerEvent {
    const hit = more.hit ?? finger.hit
    return new CanvasPointerEvent({
      pointerId: finger.id,
      kind: finger.kind,
      target: hit?.node ?? null,
      pin: hit?.pin ?? null,
      world: finger.at,
      start: finger.start,
      previous: finger.previous,
      held: finger.held,
      ground: this.ground.scene,
      cancelled: more.cancelled ?? false,
      dragged: finger.dragged,
      claim: (gesture, alone) => {
        if (finger.state !== 'press' && finger.state !== 'drag') return
        finger.claimed = alone
        finger.gesture = gesture
      },
    })
  }

  /** From the pin or node up to the canvas, until somebody stops it. */
  private send(name: keyof PointerEvents, finger: Finger, more?: { hit?: Hit; cancelled?: boolean }) {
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
