// What the PLC kernel takes and gives.
import type { DeviceRef } from '#plc/types.ts'

export type DeviceValue = boolean | number

/** A node of a condition as it was in the last scan: `result` is the power at its right end. */
export interface LogicTrace {
  id: string
  result: boolean
  children: LogicTrace[]
}

export interface PulseState {
  /** "Q0.0" or "Y0". */
  output: string
  mode: 'PTO' | 'PWM'
  active: boolean
  done: boolean
  /** Pulses of the present train, which starts at 0. */
  count: number
  /** Pulses of all trains since the PLC started. */
  total: number
  /** Pulses asked for; 0 for a train without end. */
  target: number
  frequency: number
  /** Of a PWM output, in the unit of its channel. */
  period: number
  pulseWidth: number
  level: boolean
}

/** Entries for all timers and counters that the program names, and for the pulse channels ("PLS0") it has started. */
export interface RuntimeSnapshot {
  timers: Record<string, { elapsedMs: number }>
  counters: Record<string, { count: number }>
  pulses: Record<string, PulseState>
}

export interface StepTransition {
  current: string
  next: string
}

export interface SequenceSnapshot {
  knownSteps: string[]
  activeSteps: string[]
  initSteps: string[]
  endSteps: string[]
  transitions: StepTransition[]
}

export const noSequence = (): SequenceSnapshot => ({
  knownSteps: [],
  activeSteps: [],
  initSteps: [],
  endSteps: [],
  transitions: [],
})

export interface RuntimeScan {
  cycle: number
  stepTransitions: StepTransition[]
}

export interface ScanResult extends RuntimeScan {
  rungStates: Record<string, boolean>
  outputBranchStates: Record<string, Record<string, boolean>>
  /** One tree for every condition, under the id of its root node. */
  logicTraces: Record<string, LogicTrace>
  /** Outputs with more than one OUT coil: "Q0", "Y8". */
  doubleCoilKeys: string[]
  runtimeSnapshot: RuntimeSnapshot
  sequenceSnapshot: SequenceSnapshot
  /** The watched word devices: "VW10". */
  watchedValues: Record<string, number>
}

/**
 * Area → index → value. Inputs stand under X and outputs under Y in every dialect. Bits that are off are left out. D
 * holds only the pulse totals 8140, 8142 and 8144.
 */
export type StateSnapshot = Record<string, Record<string, DeviceValue>>

export interface FastInput {
  ref: DeviceRef
  value: DeviceValue
}

export interface FastStep {
  cycle: number
  /** Area letter and index ("Y8") → value; 0 and 1 come as false and true. */
  outputValues: Record<string, DeviceValue>
}

export interface ProgramVerdict {
  ok: boolean
  errors: string[]
}
