import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { DC_COLOUR, type DcPolarity, POTENTIAL, potentialColour } from '#view/wiring/wires/potentials.ts'
import type { Wire, WireVisualType } from '#view/wiring/wires/wire.ts'

/** How a wire will look when the run is over. */
export interface WireStyle {
  colour: string
  width: number
  visualType: WireVisualType
}

export interface FloodOptions {
  /** For codes that have no colour of their own; for all of them with `forceColour`. */
  colour: string
  width?: number
  forceColour?: boolean
  visualType?: WireVisualType
  /** Earth isn't flooded: an instrument transformer feeds meters so. */
  isSecondary?: boolean
  /** Links that carry nothing, from either side. */
  isParted?(one: Pin, other: Pin): boolean
  /** For earth: what neutral reaches by itself, though they are joined. Earth passes through it and leaves it alone. */
  spares?: ReadonlySet<Pin> | null
  /** For earth: pins at which a winding's current returns over it, and what they carry for their devices. */
  returns?: { readonly pins: ReadonlySet<Pin>; readonly code: number; readonly voltage: number } | null
}

/** Where a load passes its potential on: to an end that nothing else may feed. */
export interface Onward {
  readonly pin: Pin
  readonly load: Carried
  readonly options: FloodOptions
}

/** What one pin hands on to all that hang on it. */
interface Carried {
  readonly code: number
  readonly voltage: number
  readonly pulse: number
  readonly width: number
  readonly polarity: DcPolarity
  readonly sourceId: string | null
  readonly dcVoltage: number | null
}

const { none, pending, earth } = POTENTIAL
const EARTH_COLOUR = potentialColour(earth)!
const WIDTH_BY_CIRCUIT = { control: 1.5, power: 3, inherit: null } as const

/**
 * Spreads what the start pins hold over wires and through what devices join in their present state. What loads
 * pass on is only noted in `onward`.
 */
export function flood(
  starts: Iterable<Pin>,
  lines: LineManager,
  styles: Map<Wire, WireStyle>,
  options: FloodOptions,
  onward: Onward[] = [],
) {
  const nothing: Carried = {
    code: none,
    voltage: none,
    pulse: 0,
    width: options.width ?? 1.5,
    polarity: 'inherit',
    sourceId: null,
    dcVoltage: null,
  }
  spread([...starts], nothing, lines, styles, options, onward)
}

/** The supplies have reached all they can: what is still dead hangs on the loads before it, one behind the other. */
export function floodOnward(onward: Onward[], lines: LineManager, styles: Map<Wire, WireStyle>) {
  for (const { pin, load, options } of onward) spread([pin], load, lines, styles, options, onward, true)
}

/** Depth first, the last link of a pin first: devices see potentials come in this order, and chatter depends on it. */
function spread(
  pins: Pin[],
  first: Carried,
  lines: LineManager,
  styles: Map<Wire, WireStyle>,
  options: FloodOptions,
  onward: Onward[],
  isBehindLoad = false,
) {
  const { colour, forceColour = false, visualType = 'normal', isSecondary = false, spares, returns, isParted } = options
  const visited = new Set<Pin>()
  const noted = new Map<Wire, WireStyle>()
  const sources = new Set(isBehindLoad ? [] : pins)
  const loads = pins.map(() => first)
  /**
   * Those of DC sources have their turn last: what the mains reach without them carries no DC. The first one goes first,
   * before any that lies behind it.
   */
  const terminals: [Pin, Carried][] = []
  const push = (pin: Pin, load: Carried) => {
    if (pin.wireDcPolarity !== 'inherit') terminals.push([pin, load])
    else {
      pins.push(pin)
      loads.push(load)
    }
  }

  while (pins.length > 0 || terminals.length > 0) {
    const terminal = pins.length === 0 ? terminals.shift() : undefined
    const pin = terminal?.[0] ?? pins.pop()!
    const load = terminal?.[1] ?? loads.pop()!
    if (visited.has(pin) || (isBehindLoad && pin.pinType !== pending)) continue
    visited.add(pin)
    pin.isBehindLoad = isBehindLoad
    if (isSecondary && pin.isEarthed) continue
    const isSpared = spares?.has(pin) === true
    // Beyond the supply itself lies what neutral alone reaches.
    if (isSpared && pin.isOrigin) continue
    const sourceId = pin.wireDcSourceId ?? load.sourceId
    const dcVoltage = pin.wireDcVoltage ?? load.dcVoltage
    pin.resolvedWireDcPolarity = pin.wireDcPolarity === 'inherit' ? load.polarity : pin.wireDcPolarity
    pin.resolvedWireDcSourceId = sourceId
    pin.resolvedWireDcVoltage = dcVoltage
    if (!isSpared && returns?.pins.has(pin)) {
      pin.isEarthed = true
      pin.report(returns.code, returns.voltage, 0)
    } else if (!isSpared && !pin.isOrigin && !pin.isEarthed && !sources.has(pin))
      pin.report(load.code, load.voltage, load.pulse)

    // An earthed control circuit passes through earth, and leaves earth what it is.
    const { pinType: code, voltageType: voltage, pulseSignal: pulse, resolvedWireDcPolarity: polarity } = pin
    const width = WIDTH_BY_CIRCUIT[pin.wireCircuitType] ?? load.width
    const carried: Carried =
      pin.isEarthed || isSpared
        ? { ...load, width, polarity, sourceId, dcVoltage }
        : { code, voltage, pulse, width, polarity, sourceId, dcVoltage }
    if (code === earth && polarity === 'inherit') pin.isEarthed = true
    for (const next of pin.getNeighbor()) {
      if (!isParted?.(pin, next)) push(next, carried)
    }
    const behind = pin.owner?.passesOn?.(pin)
    if (behind) onward.push({ pin: behind, load: carried, options })
    if (pin.lines.length === 0) continue
    const plain = forceColour ? colour : (potentialColour(carried.code) ?? colour)
    const dc = polarity === 'inherit' ? null : DC_COLOUR[polarity]
    for (const id of pin.lines) {
      const wire = lines.getShape(id)
      const far = wire?.far(pin)
      if (!wire || !far || isParted?.(pin, far)) continue
      noted.set(wire, {
        colour: pin.isEarthed || far.isEarthed ? EARTH_COLOUR : (dc ?? plain),
        width: carried.width,
        visualType,
      })
      push(far, carried)
    }
  }
  for (const [wire, style] of noted) styles.set(wire, style)
}
