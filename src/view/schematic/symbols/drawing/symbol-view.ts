/*
 * Gathers what is seen of one symbol under a single box: body, tag, terminals, badge and handle
 * are its parts, and its own stroke and fill serve as the frame. The parts that depend on the type
 * are made in the constructor, while badge and handle come and go later. Nothing here listens for
 * changes, so whoever alters the symbol or its device has to call `refresh`. A draft from a resize
 * is laid over the stored fields until `showDraft` is called with undefined.
 */
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { Box, CENTRE, type PinTable, type TextNode } from '#view/canvas/index.ts'
import { delayText } from '#view/schematic/circuit/delay-count.ts'
import type { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import { isFreeLine, symbolSize } from '#view/schematic/model/symbol-shape.ts'
import { isShape } from '#view/schematic/symbols/shapes.ts'
import { statusOf } from '#view/schematic/symbols/status.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { type Body, bodyOf } from './body.ts'
import { ShapeHandle } from './handle.ts'
import { centredText } from './marks.ts'
import { Tag } from './tag.ts'
import { Terminals } from './terminals.ts'

/** Why a symbol has a frame. Of several reasons the first one shows. */
export type FrameReason = 'step' | 'selected' | 'group' | 'linked'

const FRAMES: Record<FrameReason, { stroke: string; strokeWidth: number; fill: string }> = {
  step: { stroke: '#a855f7', strokeWidth: 2.5, fill: 'rgba(168,85,247,0.08)' },
  selected: { stroke: '#0176FF', strokeWidth: 2, fill: 'rgba(1,118,255,0.05)' },
  group: { stroke: '#60A5FA', strokeWidth: 2, fill: 'rgba(96,165,250,0.04)' },
  linked: { stroke: '#f59e0b', strokeWidth: 2, fill: 'rgba(245,158,11,0.06)' },
}
const NO_FRAME = { stroke: null, fill: null }

/** Boxes and lines lie below all wires and symbols, sources above them. */
const ORDERS: { readonly [Type in SchemaSymbol['symbolType']]?: number } = {
  dashed_box: 3,
  solid_box: 3,
  dashed_line: 3,
  solid_line: 3,
  ImageSprite: 4,
  TextSprite: 5,
  power: 40,
  pe_point: 40,
}
const USUAL_ORDER = 20

const SILENT = { text: '', colour: '' }

export interface Shown {
  /** The current is followed: each symbol says what it does. */
  learning?: boolean
  /** Left of a timer's delay. */
  seconds?: number
}

/** A symbol as drawn. It reads the symbol's fields and its device's state on each `refresh`. */
export class SymbolView {
  readonly node: Box
  private readonly symbol: SchemaSymbol
  private readonly record: SymbolRecord
  private readonly devices: DeviceRegistry
  private readonly body: Body
  private readonly terminals: Terminals
  private readonly tag: Tag | undefined
  private badge: TextNode | undefined
  private handle: ShapeHandle | undefined
  /** What the symbol will be when a finger lets go of its handle. */
  private draft: Partial<SymbolJson> | undefined

  constructor(symbol: SchemaSymbol, devices: DeviceRegistry, pins: PinTable) {
    const { id, symbolType } = symbol
    this.symbol = symbol
    this.record = SYMBOLS[symbolType]
    this.devices = devices
    // A free line turns about its left end, so that end stays in place when the angle or length
    // changes; other symbols turn about their centre. A `power` source that carries PE gets the
    // usual order 20 instead of 40, while `pe_point` keeps 40.
    this.node = new Box({
      id,
      pivot: isFreeLine(symbol) ? { x: 0, y: 0.5 } : CENTRE,
      cornerRadius: 8,
      order: (symbol.originPower === 'PE' && symbolType === 'power' ? undefined : ORDERS[symbolType]) ?? USUAL_ORDER,
      hitArea: 'box',
    })
    this.body = bodyOf(symbol)
    this.node.add(this.body.node)
    if (this.record.label) {
      this.tag = new Tag(this.record.label)
      this.node.add(...this.tag.nodes)
    }
    this.terminals = new Terminals(symbol, this.node, pins)
    // Has to come last, as it writes to the body, the tag and the terminals made above.
    this.refresh()
  }

  /** Brings the picture to what the symbol is now. */
  refresh({ learning = false, seconds = 0 }: Shown = {}) {
    const { node, devices, draft } = this
    // The draft goes over a copy, so the stored symbol stays as it was and dropping the draft
    // brings the old size back.
    const symbol = draft ? { ...this.symbol, ...draft } : this.symbol
    const { x, y, rotation = 0 } = symbol
    const size = symbolSize(symbol)
    const device = devices.getState(symbol.deviceId)
    node.set({ x, y, rotation, width: size.width, height: size.height })
    this.body.refresh(symbol, device)
    this.tag?.write(
      symbol.displayTag || symbol.tagName || '',
      learning ? statusOf(symbol, devices) : SILENT,
      rotation,
      size,
    )
    this.terminals.refresh()
    this.showBadge(this.badgeText(device, seconds))
    // Gets the symbol with the draft applied, so the handle keeps to the corner or line end while
    // the size is being changed.
    this.handle?.follow(symbol)
  }

  showDraft(draft: Partial<SymbolJson> | undefined) {
    this.draft = draft
    this.refresh()
  }

  /** A shape that may be changed gets its handle with the frame. */
  showFrame(reason: FrameReason | undefined, canChange = false) {
    const { symbol, node } = this
    node.set(reason ? FRAMES[reason] : NO_FRAME)
    const hasHandle = reason === 'selected' && canChange && isShape(symbol)
    // A handle that is already there stays the same node when the frame is shown again. Past this
    // point either an old handle goes or a new one comes, not both.
    if (hasHandle === !!this.handle) return
    this.handle?.remove()
    this.handle = hasHandle ? new ShapeHandle(symbol) : undefined
    if (!this.handle) return
    this.handle.follow(symbol)
    node.add(this.handle)
  }

  /**
   * An empty text means no badge. The overload role is decided before the load, so such a symbol
   * shows its trip or nothing; after that only coils get a text, with timers showing their delay.
   */
  private badgeText(device: DeviceState | undefined, seconds: number): string {
    const { role, deviceType, load } = this.record
    if (role === 'fr_control') return device?.tripped ? '过载' : ''
    if (load !== 'coil') return ''
    if (deviceType === 'timer' || deviceType === 'off_delay_timer')
      return delayText(deviceType === 'timer', device, seconds)
    // The symbol's own load result wins over the device whenever it has a value: `energized` false
    // hides the badge even if `coilEnergized` is true.
    return (this.symbol.loadResult?.energized ?? device?.coilEnergized) ? '通电' : ''
  }

  private showBadge(text: string) {
    const { badge } = this.record
    // Without a place in the catalogue there is no badge. An unchanged text keeps the present
    // node, so frequent refreshes do not rebuild it.
    if (!badge || text === (this.badge?.text ?? '')) return
    this.badge?.remove()
    this.badge = undefined
    if (!text) return
    // The last letter decides the look: a text like "3s" is red without a background, while "通电"
    // is white on red.
    const isCount = text.endsWith('s')
    const look = isCount ? { fontSize: 12, fill: '#dc2626' } : { fontSize: 11, fill: '#ffffff', background: '#dc2626' }
    const box = { width: 36, height: 18, cornerRadius: 9, align: 'center', verticalAlign: 'middle' } as const
    this.badge = centredText({ text, bold: true, ...box, ...look }, badge.x, badge.y)
    this.node.add(this.badge)
  }

  remove() {
    // The terminals are rows in a pin table that came from outside, so they are taken out by
    // themselves as well as the node.
    this.terminals.remove()
    this.node.remove()
  }
}
