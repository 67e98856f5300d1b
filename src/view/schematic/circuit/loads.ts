/*
 * Judges what a load does with the powers on its pins, and what a converter feeds back into the
 * circuit. `evaluateLoad` picks the rule by kind and sees the circuit only through `Terminals`;
 * motors go on to `evaluateMotor`. `converterOutputs` then turns a result into a kind or null for
 * each output pin. For a load between two pins, kinds that fit aren't enough: the rules also ask
 * whether both pins belong to one circuit.
 */
import type { LoadKind, PowerKind } from '#catalogue/symbols/record.ts'
import {
  isDcPower,
  isOppositeDcPair,
  isPhasePower,
  isSecondaryPower,
  preferredPower,
  secondaryPowerOf,
} from '#view/schematic/model/powers.ts'
import type { Judge, LoadResult, Terminals } from './load-result.ts'
import { evaluateMotor, phaseAt } from './motors.ts'

export function evaluateLoad(kind: LoadKind, at: Terminals, judge: Judge): LoadResult {
  switch (kind) {
    case 'coil':
      return { energized: isCoilBetweenPoles(at) || at.isInStar() }
    case 'lamp':
      return evaluateLamp(at, judge)
    case 'indicator':
    case 'voltmeter':
      return evaluateTwoTerminalLoad(kind, at)
    case 'current_transformer':
      return { inducedPower: inducedPower(at) }
    case 'three_phase_autotransformer':
      return evaluateAutotransformer(at)
    case 'single_phase_transformer': {
      const energized = isConverterFed(at) && !isDirect(at)
      const isEarthed = (pin: number) => at.earth(pin).includes('PE') || at.isNeutral(pin)
      // With earth on pin 2 alone the outputs change places, so that `converterOutputs` puts N on
      // the earthed end. Earth on both ends, or on pin 3 alone, leaves L on pin 2.
      return isEarthed(2) && !isEarthed(3) ? { energized, isTurned: true } : { energized }
    }
    case 'switching_power_supply':
      // The outputs of such a supply carry L and N just as the mains can, so by the kinds alone
      // one supply would start another.
      return { energized: isConverterFed(at) && !isDirect(at) }
    case 'rectifier_bridge':
      return { energized: isConverterFed(at) }
    default:
      return evaluateMotor(kind, at, judge)
  }
}

type Kinds = readonly PowerKind[]

const some = (a: Kinds, b: Kinds, fits: (a: PowerKind, b: PowerKind) => boolean) =>
  a.some((x) => b.some((y) => fits(x, y)))

const isWorking = (kind: PowerKind) => kind !== 'PE' && !isSecondaryPower(kind)

/** Two DC poles, or two different conductors of an AC supply. */
export const isCoilFed = (a: Kinds, b: Kinds) =>
  some(a.filter(isWorking), b.filter(isWorking), (x, y) =>
    isDcPower(x) || isDcPower(y) ? isOppositeDcPair(x, y) : x !== y,
  )

/**
 * The last test matters where L1 and N meet by right on a node that holds both ends: L1 at one end
 * against N at the other passes `isCoilFed`, though no voltage stands across the coil.
 */
const isCoilBetweenPoles = (at: Terminals) =>
  isCoilFed(at.powers(0), at.powers(1)) && at.isOneCircuit(0, 1) && !isBridged(at)

/** L is a supply of its own: between it and a numbered phase no known voltage stands. */
const canFeedConverter = (a: Kinds, b: Kinds) =>
  some(a, b, (x, y) => {
    // L1 feeds a converter with N or L2, and L does with N, but L with L1 doesn't.
    if (x === 'N' || y === 'N') return isPhasePower(x) || isPhasePower(y)
    return x !== y && isPhasePower(x) && isPhasePower(y) && x !== 'L' && y !== 'L'
  })

const isConverterFed = (at: Terminals) => canFeedConverter(at.powers(0), at.powers(1)) && at.isOneCircuit(0, 1)

/** A transformer gives nothing of direct current, and with 24 V no supply starts that is made for the mains. */
const isDirect = (at: Terminals) => at.isDirect(0) || at.isDirect(1)

/** Both ends lie on one node, on which several kinds stand by right. */
const isBridged = (at: Terminals) => at.isDivided(0) && at.areShorted(0, 1)

/** The kind that a load between the two shows; none when no voltage stands there. */
export function liveKind(a: PowerKind | undefined, b: PowerKind | undefined): PowerKind | null {
  if (!a || !b || a === b || a === 'PE' || b === 'PE') return null
  if (isOppositeDcPair(a, b)) return 'DC_POS'
  const works = a === 'N' ? isPhasePower(b) : isPhasePower(a) && (b === 'N' || isPhasePower(b))
  // Of two phases the first is shown: L1 against L2 gives L1, L2 against L1 gives L2. N against L3
  // gives L3.
  return works ? (isPhasePower(a) ? a : b) : null
}

function evaluateLamp(at: Terminals, judge: Judge): LoadResult {
  const [a, b] = at.isOneCircuit(0, 1) ? [0, 1].map((pin) => preferredPower(at.powers(pin))) : []
  let phase = liveKind(a, b)
  // The sheet also lights a lamp between unlike kinds that `liveKind` rejects: L1 against DC_POS
  // shows L1, while N against DC_POS has no phase to show.
  if (!phase && judge === 'sheet' && a && b && a !== b && a !== 'PE' && b !== 'PE')
    phase = [a, b].find(isPhasePower) ?? null
  if (!phase && !at.areShorted(0, 1)) for (const ends of at.endsOfRow()) phase ??= seriesKind(...ends)
  return { lit: phase !== null, status: phase ? 'on' : 'off', phase }
}

function seriesKind(left: Kinds, right: Kinds): PowerKind | null {
  for (const a of left)
    for (const b of right) {
      const phase = liveKind(a, b)
      if (phase) return phase
    }
  return null
}

function evaluateTwoTerminalLoad(kind: 'indicator' | 'voltmeter', at: Terminals): LoadResult {
  const [left, right] = [preferredPower(at.powers(0)), preferredPower(at.powers(1))]
  const isDivided = (at.isDivided(0) || at.isDivided(1)) && !isBridged(at)
  const isFed = at.isOneCircuit(0, 1)
  // On a divided pin one preferred kind would hide the others, so the pairs are tried in turn: L1
  // and N against N gives nothing as N with N, but L1 as L1 with N.
  const phase = !isFed ? null : isDivided ? seriesKind(at.powers(0), at.powers(1)) : liveKind(left, right)
  const works = phase !== null
  return kind === 'indicator'
    ? { lit: works, status: works ? '工作' : '停止', phase }
    : { energized: works, voltagePresent: works, left: left ?? null, right: right ?? null, phase }
}

/** A primary that leads nowhere carries no current. */
function inducedPower(at: Terminals): PowerKind | null {
  if (!at.isWired(0) || !at.isWired(1)) return null
  const carried = [...at.powers(0), ...at.powers(1)]
  const phase = (['L', 'L1', 'L2', 'L3'] as const).find((kind) => carried.includes(kind))
  return (phase && secondaryPowerOf(phase)) ?? null
}

/** Each winding's supply end, and the ends that the star point joins. */
const WINDINGS = [0, 2, 4]
const STAR = [1, 3, 5]

function evaluateAutotransformer(at: Terminals): LoadResult {
  const star = at.node(STAR[0]!)
  // A supply end on the star's node would short its winding, so it spoils the star just as an open
  // end does.
  const isStarClosed = STAR.every((pin) => at.node(pin) === star) && WINDINGS.every((pin) => at.node(pin) !== star)
  const phases = WINDINGS.map((pin) => phaseAt(at, pin))
  const energized =
    isStarClosed && phases.every((phase) => phase && phase !== 'conflict') && new Set(phases).size === WINDINGS.length
  // Each phase stands on two neighbouring taps: L1, L2, L3 become L1, L1, L2, L2, L3, L3 on pins 6
  // to 11.
  return {
    energized,
    outputPowers: phases.flatMap((phase) => (energized ? [phase as PowerKind, phase as PowerKind] : [null, null])),
  }
}

type Outputs = readonly (readonly [pin: number, kind: PowerKind])[]

const CONVERTER_OUTPUTS: { [Kind in LoadKind]?: Outputs } = {
  single_phase_transformer: [
    [2, 'L'],
    [3, 'N'],
  ],
  switching_power_supply: [
    [2, 'N'],
    [3, 'L'],
  ],
  rectifier_bridge: [
    [2, 'DC_POS'],
    [3, 'DC_NEG'],
  ],
}

/** What the outputs of a converter feed after this result; null for an output that is dead. */
export function converterOutputs(
  kind: LoadKind | undefined,
  result: LoadResult | null | undefined,
): readonly (readonly [pin: number, kind: PowerKind | null])[] {
  if (kind === 'current_transformer') return [2, 3].map((pin) => [pin, result?.inducedPower ?? null])
  if (kind === 'three_phase_autotransformer')
    return [0, 1, 2, 3, 4, 5].map((tap) => [6 + tap, result?.outputPowers?.[tap] ?? null])
  const outputs = kind && CONVERTER_OUTPUTS[kind]
  if (!outputs) return []
  // Dead outputs are still listed, with null, which tells them from a load that has no outputs at
  // all.
  if (!result?.energized) return outputs.map(([pin]) => [pin, null])
  return result.isTurned ? outputs.map(([pin], at) => [pin, outputs[1 - at]![1]]) : outputs
}
