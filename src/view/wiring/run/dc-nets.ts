import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import type { CircuitDevice } from './device.ts'

/** Which DC source feeds which net, after the flood of one run. */
export interface DcCircuitSnapshot {
  /** Negative pin to the net it belongs to, and neutral pin too: a minus may be joined to the neutral of the mains. */
  readonly referenceRootByPinId: ReadonlyMap<string, string>
  /** Net to the sources whose own negative terminal lies in it. */
  readonly sourceIdsByReferenceRoot: ReadonlyMap<string, ReadonlySet<string>>
  /** Source to all whose plus is joined to its own, itself included. */
  readonly joinedSourceIds: ReadonlyMap<string, ReadonlySet<string>>
  /** Sources whose two terminals are joined conductively. */
  readonly shortCircuitedSourceIds: ReadonlySet<string>
}

export interface DcLoadRating {
  /** In volts. */
  ratedVoltage: number
  /** As a fraction of the rated voltage. */
  voltageTolerance?: number
  positiveTerminal?: 'either' | 'first'
}

export const DC_LOAD_24V_EITHER: DcLoadRating = { ratedVoltage: 24, voltageTolerance: 0.1, positiveTerminal: 'either' }
export const DC_LOAD_24V_POSITIVE_FIRST: DcLoadRating = { ...DC_LOAD_24V_EITHER, positiveTerminal: 'first' }

/**
 * By their voltage classes, the 24 V tap of a control transformer and the end of its winding. Its AC works inputs for
 * 24 V DC too.
 */
export const isTransformer24V = (tap: Pin, end: Pin) =>
  tap.reportedVoltage === VOLTAGE.ac24 && end.reportedVoltage === VOLTAGE.windingEnd

export type DcLoadSupply =
  | { kind: 'not-dc' }
  | { kind: 'pending' }
  | { kind: 'open'; reason: 'polarity' | 'source' | 'short-circuit' | 'reference' }
  | { kind: 'open'; reason: 'voltage'; actualVoltage: number; ratedVoltage: number }
  | { kind: 'powered'; sourceId: string; voltage: number }

const EMPTY: DcCircuitSnapshot = {
  referenceRootByPinId: new Map(),
  sourceIdsByReferenceRoot: new Map(),
  joinedSourceIds: new Map(),
  shortCircuitedSourceIds: new Set(),
}

const isPositive = (pin: Pin) => pin.resolvedWireDcPolarity === 'positive'
const isNegative = (pin: Pin) => pin.resolvedWireDcPolarity === 'negative'
const isGround = ({ reported }: Pin) => reported === POTENTIAL.neutral || reported === POTENTIAL.earth
/** Also neutral and earth, which no DC supply feeds: current returns over them to a minus that is joined to them. */
const isReturn = (pin: Pin) => isNegative(pin) || (pin.resolvedWireDcPolarity === 'inherit' && isGround(pin))

/** A source's terminal counts only when this run's flood reached it. */
const isReachedTerminal = (pin: Pin) =>
  pin.wireDcSourceId !== null &&
  pin.wireDcPolarity !== 'inherit' &&
  pin.resolvedWireDcPolarity === pin.wireDcPolarity &&
  pin.resolvedWireDcSourceId === pin.wireDcSourceId

export function buildDcCircuitSnapshot(
  allPins: Iterable<Pin>,
  wires: Iterable<Wire>,
  isShortCircuitConductiveNeighbor: (from: Pin, to: Pin) => boolean,
): DcCircuitSnapshot {
  const pins = [...allPins]
  const terminals = pins.filter(isReachedTerminal)
  if (!pins.some((pin) => isNegative(pin) && pin.wireDcPolarity === 'negative' && pin.wireDcSourceId)) return EMPTY

  const nets = disjointSets<string>()
  const conduction = disjointSets<string>()
  const joinNets = (a: Pin, b: Pin) => {
    if (isReturn(a) && isReturn(b)) nets.join(a.id, b.id)
  }
  for (const { start, end } of wires) {
    if (!end) continue
    conduction.join(start.id, end.id)
    joinNets(start, end)
  }
  for (const pin of pins)
    for (const next of pin.getNeighbor()) {
      // Supplies and transformers hand their minus or end the neutral's potential, one way: nothing joins the two.
      const isHanded = next.wireDcSourceId || !(pin.owner as CircuitDevice).conductsShort(pin, next)
      if (!isHanded || next.getNeighbor().includes(pin)) joinNets(pin, next)
      if (isShortCircuitConductiveNeighbor(pin, next)) conduction.join(pin.id, next.id)
    }

  // Neutral is earthed at the supply.
  const [ground, ...grounds] = pins.filter((pin) => pin.isOrigin && isGround(pin))
  for (const other of grounds) joinNets(ground!, other)

  // A source may offer each of its two poles at several terminals.
  const poles = new Map<string, Pin>()
  for (const pin of terminals) {
    const pole = `${pin.wireDcSourceId} ${pin.wireDcPolarity}`
    const first = poles.get(pole) ?? pin
    poles.set(pole, first)
    joinNets(first, pin)
    conduction.join(first.id, pin.id)
  }

  const referenceRootByPinId = new Map<string, string>()
  const sourceIdsByReferenceRoot = new Map<string, Set<string>>()
  for (const pin of pins) {
    if (!isReturn(pin)) continue
    const root = nets.find(pin.id)
    referenceRootByPinId.set(pin.id, root)
    if (pin.wireDcPolarity === 'negative' && pin.wireDcSourceId)
      groupOf(sourceIdsByReferenceRoot, root).add(pin.wireDcSourceId)
  }

  const sourceIdsByPlusRoot = new Map<string, Set<string>>()
  const joinedSourceIds = new Map<string, ReadonlySet<string>>()
  for (const { id, wireDcPolarity, wireDcSourceId } of terminals) {
    if (wireDcPolarity !== 'positive') continue
    const joined = groupOf(sourceIdsByPlusRoot, conduction.find(id))
    joinedSourceIds.set(wireDcSourceId!, joined.add(wireDcSourceId!))
  }
  const shortCircuitedSourceIds = new Set<string>()
  for (const { id, wireDcPolarity, wireDcSourceId } of terminals)
    if (wireDcPolarity === 'negative' && sourceIdsByPlusRoot.get(conduction.find(id))?.has(wireDcSourceId!))
      shortCircuitedSourceIds.add(wireDcSourceId!)
  return { referenceRootByPinId, sourceIdsByReferenceRoot, joinedSourceIds, shortCircuitedSourceIds }
}

function groupOf(groups: Map<string, Set<string>>, key: string) {
  const group = groups.get(key) ?? new Set<string>()
  groups.set(key, group)
  return group
}

/**
 * Plus and minus between which no current flows, whatever their potentials say: of two sources that nothing joins, or of
 * one that is shorted.
 */
export function isDeadDc(first: Pin, second: Pin, snapshot: DcCircuitSnapshot): boolean {
  const supply = evaluateDcLoadSupply(first, second, snapshot)
  return supply.kind === 'open' && supply.reason !== 'polarity'
}

/** Whether a DC load between two pins is fed: by one source, the right way round, at its voltage. */
export function evaluateDcLoadSupply(
  first: Pin,
  second: Pin,
  snapshot: DcCircuitSnapshot,
  rating?: DcLoadRating,
): DcLoadSupply {
  if (!first.resolvedWireDcSourceId && !second.resolvedWireDcSourceId) return { kind: 'not-dc' }
  const positive = isPositive(first) ? first : isPositive(second) && second
  const negative = [first, second].find(isNegative) ?? [first, second].find(isReturn)
  const turned = rating?.positiveTerminal === 'first' && !(positive === first && negative === second)
  if (turned || !positive || !negative) return { kind: 'open', reason: 'polarity' }
  const feeding = positive.resolvedWireDcSourceId
  if (!feeding) return { kind: 'open', reason: 'source' }
  if (snapshot.shortCircuitedSourceIds.has(feeding)) return { kind: 'open', reason: 'short-circuit' }
  const returning = snapshot.sourceIdsByReferenceRoot.get(snapshot.referenceRootByPinId.get(negative.id) ?? '')
  const isReturning = (id: string) => returning?.has(id)
  const sourceId = isReturning(feeding) ? feeding : [...(snapshot.joinedSourceIds.get(feeding) ?? [])].find(isReturning)
  if (!sourceId) return { kind: 'open', reason: 'reference' }
  const voltage = positive.resolvedWireDcVoltage
  if (voltage === null || !(voltage > 0)) return { kind: 'open', reason: 'source' }
  if (rating) {
    const { ratedVoltage } = rating
    const margin = ratedVoltage * Math.max(0, rating.voltageTolerance ?? 0)
    // 26.4 V belongs to 24 V ± 10 %, whatever binary fractions make of it.
    if (Math.abs(voltage - ratedVoltage) > margin + 1e-9)
      return { kind: 'open', reason: 'voltage', actualVoltage: voltage, ratedVoltage }
  }
  return { kind: 'powered', sourceId, voltage }
}
