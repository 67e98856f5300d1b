import type { Circuit } from '#view/wiring/run/circuit.ts'
import { DC_LOAD_24V_POSITIVE_FIRST } from '#view/wiring/run/dc-nets.ts'
import type { EarthFault } from '#view/wiring/run/device.ts'
import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'

const { neutral, live, none, earth, l1, l2, l3 } = POTENTIAL

const PHASES: ReadonlySet<number> = new Set([l1, l2, l3])
export const isPhase = (code: number) => PHASES.has(code)
/** The live conductor of a house or one of the three phases. */
export const isHot = (code: number) => code === live || isPhase(code)
const isOfMains = (code: number) => code === neutral || isHot(code)
/** Two conductors of the mains, or what a transformer hands on as such. */
export const isAcSupply = (a: number, b: number) => a !== b && isOfMains(a) && isOfMains(b)

/**
 * Plus of a DC supply at either end: whatever the potentials say, no AC coil pulls in on it. Wired to the neutral of the
 * mains it leaves that what it was.
 */
export const hasDcPlus = (...ends: Pin[]) =>
  ends.some(({ resolvedWireDcPolarity, reported }) => resolvedWireDcPolarity === 'positive' && reported !== neutral)

/** Of a transformer. */
const LOW_VOLTAGES: ReadonlySet<number> = new Set([VOLTAGE.ac36, VOLTAGE.ac24])
export const hasLowVoltage = (...ends: Pin[]) => ends.some(({ reportedVoltage }) => LOW_VOLTAGES.has(reportedVoltage))

/**
 * With 24 V nothing starts that is made for the mains alone: no supply and no fluorescent tube. And a transformer gives
 * nothing of direct current.
 */
export const isBelowMains = (...ends: Pin[]) => hasDcPlus(...ends) || hasLowVoltage(...ends)

/** 220 V: neutral on one end, live or a phase on the other. */
export const isMains = (a: number, b: number) => (a === neutral && isHot(b)) || (b === neutral && isHot(a))

/**
 * The same between two pins, whatever 24 V or a transformer make of the potentials. The minus of the one and the end of the
 * other, once joined to neutral, are terminals on the way there.
 */
export const isOnMains = (a: Pin, b: Pin) => isLiveAgainst(a, b) || isLiveAgainst(b, a)
const isLiveAgainst = (a: Pin, b: Pin) => isHot(a.reportedVoltage) && b.reported === neutral

/** L1, L2 and L3 in any order. */
export const isThreePhase = (codes: readonly number[]) =>
  codes.length === 3 && codes.every(isPhase) && new Set(codes).size === 3

/** One after the other, whichever comes first: they turn a motor one way, all other orders the other. */
const IN_ORDER: ReadonlySet<string> = new Set([`${l1},${l2},${l3}`, `${l2},${l3},${l1}`, `${l3},${l1},${l2}`])
export const arePhasesInOrder = (codes: readonly number[]) => IN_ORDER.has(codes.join())

const isDead = (code: number) => code === none || code === earth
/** Two different potentials, neither of them earth or nothing: a simple load works. */
export const isAcrossLoad = (a: number, b: number) => a !== b && !isDead(a) && !isDead(b)

const DRIVE_CLASSES: ReadonlySet<number> = new Set([VOLTAGE.driveSlow, VOLTAGE.driveMedium, VOLTAGE.driveFast])
/** At the output of a drive that turns a motor. In this model it carries one of the phases, and yet it is none. */
export const isDriven = ({ reportedVoltage }: Pin) => DRIVE_CLASSES.has(reportedVoltage)

/** Whether two pins differ, by this rule for their potentials: a drive's output differs from every phase. */
export const areApart = (a: Pin, b: Pin, rule = isAcrossLoad) =>
  rule(a.reported, b.reported) || (a.reported === b.reported && isDriven(a) !== isDriven(b))

/** What coils and lights are made for, and most of what there is: of several in series none gets as much. */
const isFullVoltage = (volts: number, shared: number) =>
  volts > 200 || (volts > shared / 2 && [24, 36, 127].some((full) => Math.abs(volts - full) < full / 10))

/** Other loads lie between one of the pins and its supply. What hangs on earth is another matter. */
export const isInSeries = (a: Pin, b: Pin) =>
  (a.isBehindLoad || b.isBehindLoad || a.reported === none || b.reported === none) &&
  a.reported !== earth &&
  b.reported !== earth

/** Whether a supply lies across two pins, by this rule for their potentials. */
export function isSupplied(a: Pin, b: Pin, circuit: Circuit, rule = isAcrossLoad): boolean {
  // A lamp or motor on either side leaves a coil or light nearly all, as to the light across an open switch.
  if (isInSeries(a, b)) return isFullVoltage(circuit.voltageAcross(a, b), circuit.sharedVoltage(a, b))
  if (areApart(a, b, rule)) return !circuit.isOpen(a, b)
  // An earthed minus of 24 V may be reached over the earth bar.
  return hasDcPlus(a, b) && circuit.has24V(a, b)
}

/** The mains or a control transformer. */
export const isAcAcross = (a: Pin, b: Pin, circuit: Circuit) =>
  !hasDcPlus(a, b) && isSupplied(a, b, circuit, isAcSupply)

/** The side of a 24 V DC supply that a voltage class stands for. */
type Side = 'plus' | 'minus'

/** A transformer's 24 V AC work what is made for DC too. */
const SIDES: ReadonlyMap<number, Side> = new Map([
  [VOLTAGE.plus24, 'plus'],
  [VOLTAGE.drivePlus24, 'plus'],
  [VOLTAGE.ac24, 'plus'],
  [VOLTAGE.minus24, 'minus'],
  [VOLTAGE.driveZero, 'minus'],
  [VOLTAGE.windingEnd, 'minus'],
])

/** None for a terminal without a wire that carries anything; `other` for whatever isn't 24 V. */
export const sideOf = (voltage: number): Side | 'other' | null =>
  voltage === none ? null : (SIDES.get(voltage) ?? 'other')

/** Whether 24 V feed what has a plus and a minus. A name is the bubble that says what is wrong with the supply. */
export function judgeDcSupply(plus: Pin, minus: Pin, circuit: Circuit): boolean | 'reversed' | 'wrongSupply' {
  if (circuit.has24V(plus, minus, DC_LOAD_24V_POSITIVE_FIRST)) return true
  if (circuit.has24V(minus, plus, DC_LOAD_24V_POSITIVE_FIRST)) return 'reversed'
  return isAcAcross(plus, minus, circuit) && 'wrongSupply'
}

/** For a load that hangs on earth. From neutral, earthed at its supply, nothing leaks, nor from a floating supply. */
export function earthFaultAcross(one: Pin, other: Pin, circuit: Circuit): EarthFault | null {
  if (one.reported !== earth && other.reported !== earth) return null
  const far = one.reported === earth ? other : one
  if (circuit.isFloating(far)) return null
  if (isHot(far.reported)) return 'leak'
  return far.reported === neutral ? 'misplaced' : null
}

/** For an earth terminal: the device's case is live, or its earth wire sits on a wrong terminal. */
export function earthFaultAt(pin: Pin, circuit: Circuit): EarthFault | null {
  const { isEarthed, reported, resolvedWireDcPolarity } = pin
  if (isEarthed || isDead(reported)) return null
  // In this model a drive's 0 V carries a phase.
  const isZeroVolts = resolvedWireDcPolarity === 'negative' && !circuit.isOnMains(pin)
  return isHot(reported) && !isZeroVolts && !circuit.isFloating(pin) ? 'leak' : 'misplaced'
}

/**
 * The terminal of a device's own 10 V, 24 V or 0 V to which a wire leads from the mains, if there is one. No real device
 * survives that. `mains`: the numbers of its mains terminals.
 */
export function findSpoiltSupply(pins: readonly Pin[], mains: readonly number[], lines: LineManager): Pin | undefined {
  const reached = new Set<Pin>()
  for (const supply of pins) {
    if (supply.wireDcPolarity === 'inherit') continue
    const net = [supply]
    for (const pin of net) {
      if (reached.has(pin)) continue
      reached.add(pin)
      if (pin.isOrigin ? isHot(pin.pinType) : pin.owner === supply.owner && mains.includes(pin.index)) return supply
      for (const id of pin.lines) {
        const far = lines.getShape(id)?.far(pin)
        if (far) net.push(far)
      }
      // What feeds a supply inside its device is kept apart from it. Those that are joined inside are looked at one by
      // one: the wrong wire hangs on one of them.
      if (pin.wireDcPolarity === 'inherit') net.push(...pin.getNeighbor())
    }
  }
}
