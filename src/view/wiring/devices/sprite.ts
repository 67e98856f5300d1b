import { pictureAddress } from '#catalogue/devices/pictures.ts'
import type { DeviceRecord, PinPair as NumberPair } from '#catalogue/devices/record.ts'
import type { SoundId } from '#catalogue/sounds.ts'
import type { AnalogSignal } from '#drives/analog-signal.ts'
import {
  Box,
  type BoxProps,
  CENTRE,
  contains,
  Group,
  ImageNode,
  type ImageProps,
  invert,
  mapPoint,
  mapRect,
  type Rect,
  type Size,
  TextNode,
  type TextProps,
} from '#view/canvas/index.ts'
import { shortId } from '#view/frame/ids.ts'
import { findAnalogSignal } from '#view/wiring/run/analog-search.ts'
import type { Circuit } from '#view/wiring/run/circuit.ts'
import type { CircuitDevice, EarthFault, PinPair, Protection, Winding } from '#view/wiring/run/device.ts'
import type { Readings } from '#view/wiring/run/readings.ts'
import type { DeviceNode } from '#view/wiring/scene-json.ts'
import type { Pin, PinSettings, Point } from '#view/wiring/wires/pin.ts'
import type { PinManager } from '#view/wiring/wires/pin-manager.ts'
import { Bubbles, type Message } from './bubbles.ts'
import { type Joint, jointsOf } from './joints.ts'
import { namePlate } from './name-plate.ts'
import {
  areApart,
  earthFaultAcross,
  earthFaultAt,
  hasDcPlus,
  isAcrossLoad,
  isInSeries,
  isSupplied,
  judgeDcSupply,
} from './supply.ts'

/** What a device is built from: its type's record, its place and, when it was stored before, its scene node. */
export interface SpriteSetup {
  type: string
  record: DeviceRecord
  x: number
  y: number
  rotation?: number
  saved?: DeviceNode
}

/** A clip of the sound table. */
export type ClipId = `${SoundId}`

/** Above rails and pictures, below wires. */
const ORDER_ON_PANEL = 10
/** Above wires and their sleeves. */
const ORDER_OF_NAMES = 130
/** Drawing order inside a device. */
const LAYER = { picture: 1, label: 2, parts: 3, bubble: 4 } as const
/** Two of the same click within this time are one. */
const SAME_CLICK_MS = 50
/** A heater in series with an indicator light keeps next to nothing, and the light's current flows through it. */
const NO_VOLTS = 0.00001

/**
 * Every device on the panel. This class does the usual thing by the type's record: pins, joints by state, pictures,
 * messages, sounds. A device states only what is different, in the methods under "What a device may answer".
 */
export class Sprite implements CircuitDevice {
  readonly id: string
  readonly type: string
  readonly record: DeviceRecord
  /** All that the user sees of the device but its name; drawn in its own box, turned as a whole. */
  readonly node: Group
  /** In the same box, for the name that the user gave it: above the wires, which pass below it. */
  readonly plate: Group
  readonly pins: Pin[] = []
  /** What the scene stores for the device beyond its place: alias, texts, settings. Plain JSON. */
  readonly data: Record<string, unknown> = {}
  state: string

  /** Set while the device is on a panel. */
  protected circuit!: Circuit<Sprite>
  private readonly joints: ReturnType<typeof jointsOf>
  /** By pin, in the present state: every run asks each of them several times. */
  private joined: readonly (readonly Pin[])[] | null = null
  private readonly savedPins: readonly PinSettings[]
  private readonly picture: ImageNode
  private label: TextNode | null = null
  private nameTag: TextNode | null = null
  private readonly bubbles: Bubbles
  private readonly timers = new Set<() => void>()
  /** The clip that sounds until it is stopped. */
  private loop: ClipId | null = null

  constructor({ type, record, x, y, rotation, saved }: SpriteSetup) {
    this.id = saved?.id || shortId()
    this.type = type
    this.record = record
    this.joints = jointsOf(record)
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
      // What has no states draws itself; its only picture is the palette's.
      frames: Object.keys(record.states).length > 0 ? Object.values(record.images).map(pictureAddress) : [],
      actions: Object.fromEntries([
        ...names.map((name) => [name, frame(name)]),
        ...Object.entries(record.states).map(([state, look]) => [
          state,
          typeof look === 'string' ? frame(look) : look.map(frame),
        ]),
      ]),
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
      order: ORDER_ON_PANEL,
      children: [this.picture],
    })
    this.plate = new Group({ x, y, rotation: this.node.rotation, order: ORDER_OF_NAMES, hittable: false })
    this.bubbles = new Bubbles(this.node, LAYER.bubble)
    if (record.caption) this.setText(record.caption.text)
  }

  get x() {
    return this.node.x
  }

  get y() {
    return this.node.y
  }

  get width() {
    return this.node.width
  }

  get height() {
    return this.node.height
  }

  get rotation() {
    return this.node.rotation
  }

  moveTo({ x, y }: Point) {
    this.node.set({ x, y })
    this.plate.set({ x, y })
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

  /** A finger tapped it; the point is in the device's own box. False: there was nothing to operate. */
  onTap?(at: Point): unknown

  /** Whether a finger there meets something to operate. Where the record names that, the rest of the device holds nothing. */
  isOperatedAt(at: Point): boolean {
    const { taps } = this.record
    return !taps || Object.values(taps).some((box) => contains(box, at))
  }

  onDoubleTap?(): void

  /** In which directions a finger may draw it out; `resizeTo` then follows the finger. */
  readonly resizing: 'both' | 'x' | null = null
  resizeTo(_size: Size) {}

  /** The panel is an exercise now: devices can be operated and moved, texts and pictures not even touched. */
  freeze() {}

  /** A finger has lifted it off the panel, or put it down again. */
  onCarried?(isCarried: boolean): void

  /**
   * A finger went down on it and holds it. The answer lets go: it is called once, wherever and however that ends, and
   * learns whether the finger was lifted in its place or called off. Null: nothing is held there, a tap may do something.
   */
  onPress?(at: Point): ((calledOff?: boolean) => void) | null

  /** Whether the pressed part also wants drags, which else carry the device. */
  keepsFinger?(at: Point): boolean

  /**
   * No button, but a body that can be pressed as a whole. Fingers that only start to move it or to zoom on it don't
   * press it.
   */
  readonly isPressedAnywhere: boolean = false

  /**
   * The run reports a pin. A device that passes on something else writes it into the pin. Others judge their supply when
   * the circuit has settled: until then some of their pins still hold what the run before said.
   */
  protected evaluate(_pin: Pin) {}

  /** During a run, when every supply has reached all it can: time to feed what hangs on the device alone. */
  onSuppliesReached() {}

  /** The run is over and every pin holds its final potential: time to judge them. */
  onCircuitSettled() {}

  /** The same after all devices have done so, whatever the order in which they came: time to read a meter. */
  onLoadsSettled?(readings: Readings): void

  /** Whether current flows between two pins that its record lists as a load. */
  draws(one: Pin, other: Pin): boolean {
    if (isInSeries(one, other)) return this.circuit.voltageAcross(one, other) > NO_VOLTS
    const { kind } = this.circuit.resolveDcLoadSupply(one, other)
    if (kind !== 'not-dc') return kind === 'powered'
    return areApart(one, other) && !this.circuit.isOpen(one, other)
  }

  /** After each run the user is warned once of the worst one: of a live case, or a load that hangs on earth. */
  earthFault(): EarthFault | null {
    const faults = [
      ...this.earthTerminals.map((pin) => earthFaultAt(pin, this.circuit)),
      ...this.loads.map((load) => this.earthFaultBetween(...load)),
    ]
    return faults.includes('leak') ? 'leak' : (faults.find(Boolean) ?? null)
  }

  /** Those that mustn't be live. */
  protected get earthTerminals(): readonly Pin[] {
    return this.pins.filter((pin) => this.isForEarth(pin))
  }

  isForEarth({ label }: Pin): boolean {
    return label === 'PE'
  }

  readonly barOf: CircuitDevice['barOf'] = null

  /** A device that sends pulses answers how many have left this output so far. */
  pulsesSent?(pin: Pin): number | undefined

  /** Drives answer what they send to a motor at this pin, in Hz; nothing when it is no output. */
  motorOutputFrequencyHz?(pin: Pin): number | undefined

  /** Drives answer whether this output is live, though nothing may turn. */
  switchesOutput?(pin: Pin): boolean

  /** Drives answer what their direct-current link holds this pin at against earth, in V: no supply reaches it. */
  dcLinkVolts?(pin: Pin): number | undefined

  /** A transformer answers whether it gives this terminal less than the potential that it hands on there. */
  lowersVoltage?(pin: Pin): boolean

  /** What the device sends out at an analog output. A reading device finds it with `analogInput`. */
  getAnalogSignal?(pin: Pin, input?: Pin): AnalogSignal | null

  /** An analog output on its wires sends another value, and nothing else has changed. Without this it takes a run. */
  onSignal?(): void

  neighbours(pin: Pin): readonly Pin[] {
    this.joined ??= this.findJoined()
    return this.joined[pin.index - 1]!
  }

  private findJoined() {
    const isClosed = ({ when }: Joint) => !when || when.has(this.state)
    return this.joints.map((joints) => joints.filter(isClosed).map(({ to }) => this.pins[to]!))
  }

  /** A load that others hang behind in series hands on what this pin carries, if nothing else feeds the other end. */
  passesOn?(pin: Pin): Pin | null

  readonly protection: Protection | null = null

  get winding(): Winding | null {
    return null
  }

  conductsShort(_from: Pin, _to: Pin): boolean {
    return true
  }

  isDcShortCircuitConductivePath(_from: Pin, _to: Pin): boolean {
    return !this.record.resistsDc
  }

  loads: readonly PinPair[] = []
  get loadPower() {
    return this.record.loadPower ?? 0.01
  }

  coils: readonly PinPair[] = []
  induces: PinPair | null = null
  secondary: readonly Pin[] = []

  // ---- What a device can do ----------------------------------------------------------------------------------------

  /** A pin by its number, counted from 1 as in the record. */
  protected pin(number: number): Pin {
    return this.pins[number - 1]!
  }

  /** The first pin that bears this marking. */
  protected marked(label: string): Pin {
    return this.pins.find((pin) => pin.label === label)!
  }

  /** The potential that the run reported last at a pin. */
  protected code(number: number): number {
    return this.pin(number).reported
  }

  protected codes(...numbers: number[]): number[] {
    return numbers.map((number) => this.code(number))
  }

  /** The voltage class that came with it: the potential itself on the mains, others behind a supply or drive. */
  protected voltage(number: number): number {
    return this.pin(number).reportedVoltage
  }

  protected voltages(...numbers: number[]): number[] {
    return numbers.map((number) => this.voltage(number))
  }

  /** Whether a supply lies across two of its pins, by this rule for their potentials. */
  protected isAcross(one: number, other: number, rule = isAcrossLoad): boolean {
    return isSupplied(this.pin(one), this.pin(other), this.circuit, rule)
  }

  /** The same for 24 V, plus first. A bubble says what is wrong with the supply. */
  protected isFedDc(plus: number, minus: number): boolean {
    const verdict = judgeDcSupply(this.pin(plus), this.pin(minus), this.circuit)
    if (typeof verdict === 'string') this.say(verdict)
    else this.hideMsg()
    return verdict === true
  }

  /** Whether a load hangs between an output and the mains. No transistor survives that. */
  protected isLoadedByMains(output: Pin): boolean {
    const net = [...this.circuit.walk([output], ({ owner }) => owner !== this)]
    // What lies at a supply itself has all its loads in common with it.
    if (net.some(({ isOrigin }) => isOrigin)) return false
    const isOnMains = (pin: Pin) => this.circuit.isOnMains(pin)
    return net.some(({ id, owner }) =>
      (owner as Sprite).loads.some(([a, b]) => (a.id === id && isOnMains(b)) || (b.id === id && isOnMains(a))),
    )
  }

  /** A DC circuit may well be earthed; what the mains feed may not. */
  private earthFaultBetween(one: Pin, other: Pin): EarthFault | null {
    if (this.circuit.isOpen(one, other) && !this.circuit.isOpen(one, other, true)) return 'leak'
    if (hasDcPlus(one, other)) return null
    const fault = earthFaultAcross(one, other, this.circuit)
    return fault === 'leak' || this.circuit.resolveDcLoadSupply(one, other).kind === 'not-dc' ? fault : null
  }

  /** Whether wires and closed contacts lead from the first of these pins to the others. */
  protected areJoined(...numbers: number[]): boolean {
    const [first, ...others] = numbers.map((number) => this.pin(number))
    return this.circuit.checkVisiable([first!], others).isVisiable
  }

  /** The signal that reaches an analog input, if anything sends one. The pin's voltage class tells of other supplies. */
  protected analogInput(number: number): AnalogSignal | null {
    return findAnalogSignal(this.pin(number), this.circuit.lines)
  }

  /** A bubble that is called like a state stands for as long as that lasts, whoever has set it: an undo does too. */
  setState(state: string) {
    if (this.record.bubbles?.[state]) this.say(state)
    else if (this.record.bubbles?.[this.state]) this.hideMsg()
    this.state = state
    this.joined = null
    this.picture.action = state
  }

  /** One of the record's images, where the state doesn't tell all that there is to see. */
  protected showImage(name: string) {
    this.picture.action = name
  }

  setStateIfChanged(state: string): boolean {
    if (state === this.state) return false
    this.setState(state)
    return true
  }

  /** A run has changed the device's contacts: the run is repeated, until the circuit rests or is given up. */
  protected switchTo(state: string): boolean {
    const changed = this.setStateIfChanged(state)
    if (changed) this.switched()
    return changed
  }

  /** What the device joins has changed without its state: the run is repeated. */
  protected switched() {
    this.circuit.run(false, 'device_switched')
  }

  /**
   * The same for a coil's armature, which takes a moment: a relay behind its own contact chatters instead of upsetting
   * the run. Its guard has to end that.
   */
  protected pullTo(state: string): boolean {
    const changed = this.setStateIfChanged(state)
    if (changed) this.circuit.runSoon()
    return changed
  }

  /** Runs once after a while, unless the device has left the panel by then. The answer calls it off. */
  protected after(ms: number, work: () => void): () => void {
    const cancel = this.circuit.clock.after(ms, () => {
      this.timers.delete(cancel)
      work()
    })
    this.timers.add(cancel)
    return () => {
      this.timers.delete(cancel)
      cancel()
    }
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

  get caption(): string {
    return this.label?.text ?? ''
  }

  /** The text beside the device; it stays upright however the device is turned. */
  protected setText(text: string) {
    if (text === this.caption) return
    this.label?.remove()
    this.label = null
    if (!text) return
    this.label = new TextNode({
      text,
      ...this.captionPlace,
      order: LAYER.label,
      upright: true,
      hittable: false,
    })
    this.node.add(this.label)
  }

  private get captionPlace() {
    const { caption } = this.record
    const upright = this.rotation === -90 ? { x: -5, y: this.width / 2 - 5, ...caption?.minus90 } : {}
    const { x = 0, y = 0, width, textAlign } = { ...caption, ...upright }
    return { x, y, width, align: textAlign }
  }

  /** Which part of the device a finger touches, by the name in its record. */
  protected partAt({ x, y }: Point): string | undefined {
    for (const [name, box] of Object.entries(this.record.taps ?? {}))
      if (x <= box.x + box.width && y <= box.y + box.height) return name
  }

  /** Where a warning stands over the device's middle. */
  protected get middle(): Point {
    return { x: Math.max(0, this.width / 2 - 18), y: Math.max(0, this.height / 2 - 12) }
  }

  /** A lamp, hand or window at the place that the record gives it. */
  protected addScreen(name: string, look: BoxProps = {}): Box {
    const screen = new Box({ ...this.record.screens?.[name], order: LAYER.parts, hittable: false, ...look })
    this.node.add(screen)
    return screen
  }

  /** With width 0 it is as wide as its words and never breaks. */
  protected addScreenText(name: string, look: TextProps = {}): TextNode {
    const place = this.record.screens?.[name]
    const like = { verticalAlign: 'middle', order: LAYER.parts, busy: true, hittable: false } as const
    const text = new TextNode({ ...place, ...like, ...look })
    this.node.add(text)
    return text
  }

  /** A picture that the device moves on its body, as its record describes it. It turns about its middle. */
  protected partLook(name: string): ImageProps {
    const { image, x, y, width, height } = this.record.parts![name]!
    const url = pictureAddress(this.record.images[image] ?? image)
    const place = { x: x - width / 2, y: y - height / 2, width, height, pivot: CENTRE }
    return { url, ...place, order: LAYER.parts, hittable: false }
  }

  /** A bubble with the text and place that the type's record gives. */
  protected say(bubble: string) {
    const message = this.record.bubbles?.[bubble]
    // Right after a trip the contactors of that circuit drop; that isn't chatter.
    if (bubble === 'chatter' && this.circuit.isShortCircuitProtectionSettling()) this.hideMsg()
    else if (message) this.showMsg(message)
  }

  /** A bubble on the device. A second one can stand beside it under another name. */
  showMsg(message: Message, name = 'message') {
    this.bubbles.show(name, message)
  }

  hideMsg(name = 'message') {
    this.bubbles.hide(name)
  }

  /** What its bubble says, for those who can't see it. */
  message(name = 'message'): string {
    return this.bubbles.textOf(name)
  }

  /** Plays a clip of the sound table; a loop sounds until `stopAudio`. */
  playAudio(clip: ClipId, loop = false) {
    if (loop) {
      this.loop = clip
      this.resumeAudio()
    } else if (this.circuit.isOpenAudio && this.circuit.mayClick(clip, SAME_CLICK_MS))
      this.circuit.requestAudio('play', clip)
  }

  /** Sound was switched on again: a loop that should sound starts anew. */
  resumeAudio() {
    if (this.loop) this.circuit.requestAudio('startLoop', this.loop, { channelId: this.id })
  }

  stopAudio() {
    if (this.loop) this.circuit.requestAudio('stopLoop', this.loop, { channelId: this.id })
    this.loop = null
  }

  // ---- For the panel -----------------------------------------------------------------------------------------------

  /** Makes its pins and joins the circuit. Pins come in the record's order: saved ones find their ids by it. */
  render(circuit: Circuit<Sprite>, pins: PinManager) {
    this.circuit = circuit
    for (const [at, { x, y, label, mark, extendWidth, wire }] of this.record.pins.entries()) {
      const settings = { text: mark ?? label, extendWidth, ...wire, ...this.savedPins[at] }
      this.pins.push(pins.newPin(this, at + 1, { x, y }, settings))
    }
    const pair = ([one, other]: NumberPair): PinPair => [this.pin(one), this.pin(other)]
    const { loads = [], measures = [], induces, secondary = [] } = this.record
    this.loads = loads.map(pair)
    this.coils = measures.map(pair)
    this.induces = induces ? pair(induces) : null
    this.secondary = secondary.map((number) => this.pin(number))
    if (circuit.FreezeSprite) this.freeze()
    this.onPlaced()
    this.showAlias()
  }

  takeData(data: Record<string, unknown> = {}) {
    for (const field of Object.keys(this.data)) delete this.data[field]
    Object.assign(this.data, data)
    this.onData()
    this.showAlias()
  }

  /** The name that the user gave it, as KM1. */
  get alias(): string {
    const { alias } = this.data
    return typeof alias === 'string' ? alias.trim() : ''
  }

  /** On a small plate at the left of the device, clear of the wires that end there, however the device is turned. */
  private showAlias() {
    const { alias } = this
    if (alias === (this.nameTag?.text ?? '')) return
    this.nameTag?.remove()
    this.nameTag = null
    if (!alias) return
    const { x, y, height } = this.bounds
    const ends = this.record.pins.map((pin) => this.toScene({ x: pin.x + 5, y: pin.y + 5 }))
    const tag = namePlate(alias, { x, y: y + height / 2 }, ends)
    tag.set(mapPoint(invert(this.node.matrix), tag))
    this.nameTag = tag
    this.plate.add(tag)
  }

  leave(pins: PinManager) {
    this.stopAudio()
    for (const cancel of this.timers) cancel()
    this.timers.clear()
    this.onRemoved()
    for (const pin of this.pins) pins.removePin(pin.id)
  }

  pinReported(pin: Pin) {
    this.evaluate(pin)
  }

  get isObstacle() {
    return this.record.obstacle !== false
  }

  /** What wires run around, in scene coordinates. */
  obstacleBoxes() {
    const { obstacle } = this.record
    const boxes = Array.isArray(obstacle) ? obstacle : [{ x: 0, y: 0, width: this.width, height: this.height }]
    return boxes.map((box) => mapRect(this.node.matrix, box))
  }

  /** Where the name stands that the user gave it, in scene coordinates. */
  get nameBox(): Rect | null {
    return this.nameTag && { ...this.nameTag.box(), ...this.toScene(this.nameTag) }
  }

  /** Words that wires should leave readable, in scene coordinates; also where they come only once the device runs. */
  captionBoxes(): Rect[] {
    const { nameBox } = this
    const tag = nameBox ? [nameBox] : []
    if (!this.record.caption) return tag
    const { width = 0, align, ...place } = this.captionPlace
    const text = this.caption || '正转'
    const line = new TextNode({ text }).box()
    const words = width > 0 && line.width > width ? new TextNode({ text, width }).box() : line
    const corner = this.toScene(place)
    return [...tag, { ...words, x: corner.x + (align === 'center' ? (width - words.width) / 2 : 0), y: corner.y }]
  }

  /** All of it, in scene coordinates. */
  get bounds(): Rect {
    return mapRect(this.node.matrix, { x: 0, y: 0, width: this.width, height: this.height })
  }
}
