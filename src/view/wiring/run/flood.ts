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
  /** The start pins send out what they hold, as supplies do; an instrument transformer feeds its secondary so. */
  asSources?: boolean
}

interface Entry {
  pin: Pin
  code: number
  voltage: number
  pulse: number
  width: number
  polarity: DcPolarity
  sourceId: string | null
  dcVoltage: number | null
}

const EARTH_COLOUR = potentialColour(POTENTIAL.earth)!
const WIDTH_BY_CIRCUIT = { control: 1.5, power: 3, inherit: null } as const

/** Spreads the potential of the start pins over wires and through what devices join in their present state. */
export function flood(
  starts: Iterable<Pin>,
  lines: LineManager,
  styles: Map<Wire, WireStyle>,
  { colour, width = 1.5, forceColour = false, visualType = 'normal', asSources = false }: FloodOptions,
) {
  const visited = new Set<Pin>()
  const noted = new Map<Wire, WireStyle>()
  const stack: Entry[] = []
  const { none } = POTENTIAL
  const sources = new Set(asSources ? starts : [])
  for (const pin of starts)
    stack.push({
      pin,
      code: none,
      voltage: none,
      pulse: 0,
      width,
      polarity: 'inherit',
      sourceId: null,
      dcVoltage: null,
    })

  while (stack.length > 0) {
    const entry = stack.pop()!
    const { pin } = entry
    if (visited.has(pin)) continue
    visited.add(pin)
    if (pin.isOrigin || sources.has(pin)) {
      entry.code = pin.pinType
      entry.voltage = pin.voltageType
      entry.pulse = pin.pulseSignal
    }
    entry.width = WIDTH_BY_CIRCUIT[pin.wireCircuitType] ?? entry.width
    if (pin.wireDcPolarity !== 'inherit') entry.polarity = pin.wireDcPolarity
    entry.sourceId = pin.wireDcSourceId ?? entry.sourceId
    entry.dcVoltage = pin.wireDcVoltage ?? entry.dcVoltage
    pin.resolvedWireDcPolarity = entry.polarity
    pin.resolvedWireDcSourceId = entry.sourceId
    pin.resolvedWireDcVoltage = entry.dcVoltage

    const code = pin.setPinType(entry.code)
    const voltage = pin.setVoltageType(entry.voltage)
    const pulse = pin.setPulseSignal(entry.pulse)
    const carried = { ...entry, code, voltage, pulse }
    for (const next of pin.getNeighbor()) stack.push({ ...carried, pin: next })

    const plain = forceColour ? colour : (potentialColour(code) ?? colour)
    for (const id of pin.lines) {
      const wire = lines.getShape(id)
      const far = wire?.far(pin)
      if (!wire || !far) continue
      const dc = entry.polarity === 'inherit' ? null : DC_COLOUR[entry.polarity]
      noted.set(wire, {
        // An earthed DC circuit still has yellow-green earth wires.
        colour: dc && (isEarth(pin) || isEarth(far)) ? EARTH_COLOUR : (dc ?? plain),
        width: wire.selected ? wire.width : entry.width,
        visualType,
      })
      stack.push({ ...carried, pin: far })
    }
  }
  for (const [wire, style] of noted) styles.set(wire, style)
}

const isEarth = (pin: Pin) => pin.pinType === POTENTIAL.earth
