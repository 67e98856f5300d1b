import { pictureAddress } from '#catalogue/devices/pictures.ts'
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import { Box, type Group, ImageNode, mapPoint, TextNode } from '#view/canvas/index.ts'
import { shortId } from '#view/wiring/ids.ts'
import type { Circuit } from '#view/wiring/run/circuit.ts'
import type { CircuitDevice, Protection } from '#view/wiring/run/device.ts'
import type { DeviceNode } from '#view/wiring/scene/scene-json.ts'
import type { Pin, PinSettings, Point } from '#view/wiring/wires/pin.ts'
import type { PinManager } from '#view/wiring/wires/pin-manager.ts'
import { jointsOf } from './joints.ts'

/** What a device is built from: its type's record, its place and, when it was stored before, its scene node. */
export interface SpriteSetup {
  type: string
  record: DeviceRecord
  x: number
  y: number
  rotation?: number
  saved?: DeviceNode
}

export type SpriteClass = new (setup: SpriteSetup) => Sprite

export interface Message {
  text: string
  x?: number
  y?: number
  type?: 'warning' | 'error'
}

/** Drawing order inside a device. */
const LAYER = { picture: 1, label: 2, parts: 3, bubble: 4 } as const
const BUBBLE_COLOUR = { warning: '#F79B31', error: '#FF4B4B' }
/** Two of the same click within this time are one. */
const SAME_CLICK_MS = 50
const DC_CONDUCTORS = /Switch|Relay|Contactor|Fuse|CircuitBreaker|Rcd|Terminal|WireConnector|BusBar|NBar|P[Ee]Bar|OnOff/

/**
 * Every device on the panel. This class does the usual thing by the type's record: pins, joints by state, pictures,
 * messages, sounds. A device states only what is different, in the methods under "What a device may answer".
 */
export class Sprite implements CircuitDevice {
  readonly id: string
  readonly type: string
  readonly record: DeviceRecord
  /** All that the user sees of the device; drawn in its own box, turned as a whole. */
  readonly node: Group
  readonly pins: Pin[] = []
  /** What the scene stores for the device beyond its place: alias, texts, settings. Plain JSON. */
  readonly data: Record<string, unknown> = {}
  state: string

  /** Set while the device is on a panel. */
  protected circuit!: Circuit<Sprite>
  private readonly savedPins: readonly PinSettings[]
  private readonly picture: ImageNode
  private label: TextNode | null = null
  private readonly bubbles = new Map<string, Group>()
  private loops = new Set<string>()

  constructor({ type, record, x, y, rotation, saved }: SpriteSetup) {
    this.id = saved?.id || shortId()
    this.type = type
    this.record = record
    this.state = record.first
    Object.assign(this.data, saved?.data)
    this.savedPins = (saved?.children ?? []).filter((child) => child.id).map(({ id }) => ({ id }))
    const names = Object.keys(record.images)
    const frame = (name: string) => names.indexOf(name)
    this.picture = new ImageNode({
      width: record.width,
      height: record.height,
      order: LAYER.picture,
      hittable: false,
      frames: Object.values(record.images).map(pictureAddress),
      actions: Object.fromEntries(
        Object.entries(record.states).map(([state, look]) => [
          state,
          typeof look === 'string' ? frame(look) : look.map(frame),
        ]),
      ),
      fps: record.fps ?? 8,
      action: record.first,
    })
    this.node = new Box({
      id: this.id,
      name: type,
      x,
      y,
      width: record.width,
      height: record.height,
      rotation: rotation ?? saved?.rotation ?? 0,
      hitArea: 'box',
      children: [this.picture],
    })
    if (record.caption) this.setText(record.caption.text)
  }

  get x() {
    return this.node.x
  }

  get y() {
    return this.node.y
  }

  get width() {
    return this.record.width
  }

  get height() {
    return this.record.height
  }

  get rotation() {
    return this.node.rotation
  }

  moveTo({ x, y }: Point) {
    this.node.set({ x, y })
  }

  toScene(point: Point): Point {
    return mapPoint(this.node.matrix, point)
  }

  // ---- What a device may answer ------------------------------------------------------------------------------------

  /** It has its pins and stands on the panel: time for parts that move, and for timers. */
  protected onPlaced() {}

  /** It leaves the panel: whatever runs must stop. */
  protected onRemoved() {}

  /** Its stored fields changed: an edit, or a step of the history. */
  protected onData() {}

  /** A finger tapped it; the point is in the device's own box. */
  onTap?(at: Point): void

  /** A finger went down on it and owns it until `onRelease`, which always follows. */
  onPress?(at: Point): void
  onRelease?(): void

  /** The run reports what a pin carries. The answer is what the pin keeps and passes on. */
  protected onPinType(_pin: Pin, code: number): number {
    return code
  }

  protected onVoltageType(_pin: Pin, voltage: number): number {
    return voltage
  }

  protected onPulseSignal(_pin: Pin, pulse: number): number {
    return pulse
  }

  /** A pin reported a new value: most devices look at all of their pins again. */
  protected evaluate() {}

  onCircuitSettled() {}

  neighbours(pin: Pin): readonly Pin[] {
    const joined: Pin[] = []
    for (const { to, when } of jointsOf(this.record)[pin.index - 1] ?? [])
      if ((!when || when.has(this.state)) && this.pins[to]) joined.push(this.pins[to])
    return joined
  }

  readonly protection: Protection | null = null

  conductsShort(_from: Pin, _to: Pin): boolean {
    return true
  }

  isDcShortCircuitConductivePath(_from: Pin, _to: Pin): boolean {
    return DC_CONDUCTORS.test(this.type)
  }

  // ---- What a device can do ----------------------------------------------------------------------------------------

  /** The n-th pin, counted from 1 as in the record. */
  protected pin(number: number): Pin {
    return this.pins[number - 1]!
  }

  /** What the last run said of the n-th pin. */
  protected code(number: number): number {
    return this.pin(number).reported
  }

  setState(state: string) {
    this.state = state
    this.picture.action = state
  }

  setStateIfChanged(state: string): boolean {
    if (state === this.state) return false
    this.setState(state)
    return true
  }

  /** Changes over with all contacts open in between, so that nothing is joined that never is in the real device. */
  protected requestStateTransition(reason: string, state: string, after?: () => void) {
    this.circuit.requestTransition({
      reason,
      applyBreakState: () => this.setState('middle'),
      applyFinalState: () => {
        this.setState(state)
        after?.()
      },
    })
  }

  /** The text beside the device; it stays upright however the device is turned. */
  protected setText(text: string) {
    if (text === (this.label?.text ?? '')) return
    this.label?.remove()
    this.label = null
    if (!text) return
    const { caption } = this.record
    const upright = this.rotation === -90 ? { x: -5, y: this.width / 2 - 5, ...caption?.minus90 } : {}
    const { x = 0, y = 0, width, textAlign } = { ...caption, ...upright }
    this.label = new TextNode({
      text,
      x,
      y,
      width,
      align: textAlign,
      order: LAYER.label,
      upright: true,
      hittable: false,
    })
    this.node.add(this.label)
  }

  /** A bubble on the device. A second one can stand beside it under another name. */
  showMsg({ text, x, y, type = 'error' }: Message, name = 'message') {
    this.hideMsg(name)
    if (!text) return
    // Right after a trip the contactors of that circuit drop; that isn't chatter.
    if (text.includes('电路震荡') && this.circuit.isShortCircuitProtectionSettling()) return
    const words = new TextNode({ text, x: 8, y: 8, fill: '#fff', hittable: false })
    const { width, height } = words.box()
    const bubble = new Box({
      // Only the corner itself means that no place was given.
      x: x || y ? x : 25,
      y: x || y ? y : 100,
      width: width + 16,
      height: height + 16,
      fill: BUBBLE_COLOUR[type],
      cornerRadius: 6,
      order: LAYER.bubble,
      upright: true,
      hittable: false,
      children: [words],
    })
    this.bubbles.set(name, bubble)
    this.node.add(bubble)
  }

  hideMsg(name = 'message') {
    this.bubbles.get(name)?.remove()
    this.bubbles.delete(name)
  }

  /** What its bubble says, for those who can't see it. */
  message(name = 'message'): string {
    const [words] = this.bubbles.get(name)?.children ?? []
    return words instanceof TextNode ? words.text : ''
  }

  /** Plays a clip of the sound table; a loop sounds until `stopAudio`. */
  playAudio(clip: string, loop = false) {
    if (loop) this.loops.add(clip)
    else if (!this.circuit.isOpenAudio || !this.circuit.mayClick(clip, SAME_CLICK_MS)) return
    this.circuit.requestAudio(loop ? 'startLoop' : 'play', clip, loop ? { channelId: this.id } : {})
  }

  stopAudio() {
    for (const clip of this.loops) this.circuit.requestAudio('stopLoop', clip, { channelId: this.id })
    this.loops.clear()
  }

  // ---- For the panel -----------------------------------------------------------------------------------------------

  /** Makes its pins and joins the circuit. Pins come in the record's order: saved ones find their ids by it. */
  render(circuit: Circuit<Sprite>, pins: PinManager) {
    this.circuit = circuit
    for (const [at, { x, y, label, mark, extendWidth, wire }] of this.record.pins.entries()) {
      const settings = { text: mark ?? label, extendWidth, ...wire, ...this.savedPins[at] }
      this.pins.push(pins.newPin(this, at + 1, { x, y }, settings))
    }
    this.onPlaced()
  }

  takeData(data: Record<string, unknown> = {}) {
    for (const field of Object.keys(this.data)) delete this.data[field]
    Object.assign(this.data, data)
    this.onData()
  }

  leave(pins: PinManager) {
    this.stopAudio()
    this.onRemoved()
    for (const pin of this.pins) pins.removePin(pin.id)
  }

  pinTypeChanged(pin: Pin, code: number): number {
    const kept = this.onPinType(pin, code)
    this.evaluate()
    return kept
  }

  voltageTypeChanged(pin: Pin, voltage: number): number {
    return this.onVoltageType(pin, voltage)
  }

  pulseSignalChanged(pin: Pin, pulse: number): number {
    return this.onPulseSignal(pin, pulse)
  }

  get isObstacle() {
    return this.record.obstacle !== false
  }

  /** What wires run around, in scene coordinates. */
  obstacleBoxes() {
    const { obstacle } = this.record
    const boxes = Array.isArray(obstacle) ? obstacle : [{ x: 0, y: 0, width: this.width, height: this.height }]
    return boxes.map(({ x, y, width, height }) => {
      const corners = [
        { x, y },
        { x: x + width, y },
        { x, y: y + height },
        { x: x + width, y: y + height },
      ].map((corner) => this.toScene(corner))
      const left = Math.min(...corners.map((corner) => corner.x))
      const top = Math.min(...corners.map((corner) => corner.y))
      return {
        x: left,
        y: top,
        width: Math.max(...corners.map((corner) => corner.x)) - left,
        height: Math.max(...corners.map((corner) => corner.y)) - top,
      }
    })
  }
}
