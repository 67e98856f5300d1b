// What others may read off a PLC on the panel.
import type { OutputChange } from '#plc-runtime/io-coordinator.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { PlcModel } from './models.ts'
import { AREAS, type Role, type Terminal } from './terminals.ts'

export interface RuntimeStatus {
  running: boolean
  /** Of the last scan; 0 when a program has just been loaded. */
  cycle: number
  scanMs: number
  /** By their marking. */
  outputs: { address: string; enabled: boolean }[]
  /** Of the last scan. */
  outputChanges: OutputChange[]
}

export interface PulseOutputSnapshot {
  address: string
  count: number
  active: boolean
  level: boolean
  /** Of the larger make, once its program has used the output. */
  frequency?: number
}

export interface PinEntry {
  role: 'input' | 'output' | 'inputCom' | 'outputCom' | 'power'
  /** -1 for what is neither input nor output. */
  flatIndex: number
  group: number
  /** As a scan names it: "Q5", "X8"; empty for what is neither input nor output. */
  address: string
  /** As it is marked. */
  displayAddr: string
  pin: Pin
}

const ROLES: Readonly<Partial<Record<Role, PinEntry['role']>>> = {
  input: 'input',
  output: 'output',
  inputCommon: 'inputCom',
  outputCommon: 'outputCom',
  outputReturn: 'outputCom',
}

export function pinEntry({ mark, role, index, group, pin }: Terminal & { pin: Pin }, { dialect }: PlcModel): PinEntry {
  const address = role === 'input' || role === 'output' ? AREAS[dialect][role] + index : ''
  return { role: ROLES[role] ?? 'power', flatIndex: index, group, address, displayAddr: mark, pin }
}

/** The channel of an output that can send pulses, by its address: "Q0.3" and "Q3" are the same; Y counts in octal. */
export function pulseChannel(address: string, { dialect, pulseOutputs }: PlcModel): number {
  const [, byte = 0, bit] = (dialect === 'fx' ? /^Y()([0-7]+)$/ : /^Q(?:(\d+)\.)?(\d+)$/).exec(address) ?? []
  if (bit === undefined) return -1
  return pulseOutputs.indexOf(dialect === 'fx' ? Number.parseInt(bit, 8) : 8 * Number(byte) + Number(bit))
}
