import { SYMBOLS } from '#catalogue/symbols/index.ts'
import { Box, CENTRE, type Pin as PinRow, type PinTable, TextNode } from '#view/canvas/index.ts'
import { isInConflict } from '#view/schematic/circuit/live-circuit.ts'
import type { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import { CONFLICT_COLOR, isSecondaryPower, POWER_COLORS, preferredPower } from '#view/schematic/model/powers.ts'
import { symbolPins, symbolSize } from '#view/schematic/model/symbol-shape.ts'
import { displayTagOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** Why a symbol has a frame. Of several reasons the first one shows. */
export type FrameReason = 'step' | 'selected' | 'group' | 'linked'

const FRAMES: Record<FrameReason, { stroke: string; strokeWidth: number; fill: string }> = {
  step: { stroke: '#a855f7', strokeWidth: 2.5, fill: 'rgba(168,85,247,0.08)' },
  selected: { stroke: '#0176FF', strokeWidth: 2, fill: 'rgba(1,118,255,0.05)' },
  group: { stroke: '#60A5FA', strokeWidth: 2, fill: 'rgba(96,165,250,0.04)' },
  linked: { stroke: '#f59e0b', strokeWidth: 2, fill: 'rgba(245,158,11,0.06)' },
}
/** The whole box catches fingers, so it needs a fill that nobody sees. */
const NO_FRAME = { stroke: null, strokeWidth: 2, fill: 'rgba(255,255,255,0.001)' }

const DEAD_COLOUR = '#333333'
const SYMBOL_ORDER = 20

/** A symbol as drawn. It reads the symbol's fields and its device's state on each `refresh`. */
export class SymbolView {
  readonly node: Box
  private readonly symbol: SchemaSymbol
  private readonly rows: PinRow[]
  private readonly label: TextNode

  constructor(symbol: SchemaSymbol, _devices: DeviceRegistry, pins: PinTable) {
    this.symbol = symbol
    const size = symbolSize(symbol)
    this.node = new Box({ id: symbol.id, ...size, pivot: CENTRE, cornerRadius: 8, order: SYMBOL_ORDER })
    this.label = new TextNode({ width: size.width, height: size.height, align: 'center', verticalAlign: 'middle' })
    this.label.set({ fontSize: 12, fill: '#1f2937', upright: true, pivot: CENTRE, hittable: false })
    this.node.add(new Box({ ...size, stroke: '#333333', hittable: false }), this.label)
    const places = symbolPins(symbol)
    this.rows = symbol.pinList.map(({ id }, i) => {
      const { x, y, hitSize = 24 } = places[i]!
      return pins.add(this.node, { id, x, y, radius: 2, reach: hitSize / 2 })
    })
    this.refresh()
    this.showFrame(undefined)
  }

  /** Brings the picture to what the symbol is now. */
  refresh() {
    const { symbol, node, label, rows } = this
    node.set({ x: symbol.x, y: symbol.y, rotation: symbol.rotation ?? 0 })
    label.text = displayTagOf(symbol) || SYMBOLS[symbol.symbolType].name
    symbol.pinList.forEach((pin, i) => {
      const fill = pinColour(pin)
      if (rows[i]!.fill !== fill) rows[i]!.set({ fill })
    })
  }

  showFrame(reason: FrameReason | undefined) {
    this.node.set(reason ? FRAMES[reason] : NO_FRAME)
  }

  remove() {
    for (const row of this.rows) row.remove()
    this.node.remove()
  }
}

function pinColour(pin: SchemPin): string {
  const { originPower, powerSet, powers } = pin
  if (originPower) return POWER_COLORS[originPower]
  if (powerSet.size === 0) return DEAD_COLOUR
  if (isInConflict(pin)) return CONFLICT_COLOR
  const kind = preferredPower(powerSet) ?? powers.find((power) => !isSecondaryPower(power))
  return kind ? POWER_COLORS[kind] : CONFLICT_COLOR
}
