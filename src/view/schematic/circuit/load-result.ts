import type { PowerKind } from '#catalogue/symbols/record.ts'

/** What a load makes of the powers on its pins. Each kind fills the fields that it has. */
export interface LoadResult {
  /** Coils, converters, voltmeters. */
  energized?: boolean
  /** Transformers: the upper end of the secondary is on the earth or the neutral, and so is its own neutral. */
  isTurned?: boolean
  /** Lamps, alarms, bells and buzzers. */
  lit?: boolean
  status?: string
  /** The kind in whose colour a lamp shines. */
  phase?: PowerKind | null
  voltagePresent?: boolean
  left?: PowerKind | null
  right?: PowerKind | null
  /** Current transformers. */
  inducedPower?: PowerKind | null
  /** The six taps of an autotransformer. */
  outputPowers?: (PowerKind | null)[]
  motorState?: MotorState
  /** The motor's earth terminal carries earth. */
  grounded?: boolean
  /** What it carries that doesn't belong there. */
  peFaultPowers?: PowerKind[]
}

export interface MotorState {
  state: string
  text: string
  running: boolean
}

/** By the id of the symbol. */
export type LoadResults = ReadonlyMap<string, LoadResult>

/** Results hold plain values, short lists and a motor's state, always in the same order. */
export const isSameResult = (a: LoadResult | null | undefined, b: LoadResult | null | undefined) =>
  JSON.stringify(a ?? null) === JSON.stringify(b ?? null)

/** What a load sees of the circuit. Pins are counted from 0 within its symbol. */
export interface Terminals {
  /** Of the earthed end of a secondary the conductor, not its earth; beside a source nothing that resistors let through. */
  powers(pin: number): readonly PowerKind[]
  /** What an earth terminal gets: of such an end only the earth. */
  earth(pin: number): readonly PowerKind[]
  isWired(pin: number): boolean
  /** Equal for pins that wires and closed contacts join outside the symbol. */
  node(pin: number): number
  /** The neutral of the mains is there. */
  isNeutral(pin: number): boolean
  /** What it carries gets there through diodes only. */
  isRectified(pin: number): boolean
  /** It lies between resistors that lead to different kinds, or between two supplies in series. */
  isDivided(pin: number): boolean
  /** A power supply feeds it with direct current. */
  isDirect(pin: number): boolean
  /** Current that a load takes from one pin comes back at the other. */
  isOneCircuit(a: number, b: number): boolean
  /** Joined by nothing that resists. */
  areShorted(a: number, b: number): boolean
  /** Of a lamp: what stands at both ends of the rows that it makes with others, or at its own. */
  endsOfRow(): Iterable<readonly [readonly PowerKind[], readonly PowerKind[]]>
  /** Of a coil: it makes a star with two others. */
  isInStar(): boolean
}

/** Two evaluators run these rules; the sheet's own one judges a few faults more loosely. */
export type Judge = 'solver' | 'sheet'
