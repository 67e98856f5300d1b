// Addresses of an engine program as the running PLC's users need them: keys for single devices, and the words that a
// program names, whose values people watch while it runs.
import { dialectProfile } from '#plc/dialects.ts'
import { engineRungs } from '#plc/engine-program.ts'
import type { DeviceRef, PlcEngineProgram } from '#plc/types.ts'
import type { DeviceValue } from './kernel-types.ts'

/** The key of a device in everything that a scan reports: "Q3", "Y8", "VW10". */
export const formatDeviceRef = ({ area, index }: DeviceRef) => `${area.toUpperCase()}${index}`

/** Fields that hold no addresses. */
const NAMES = new Set(['id', 'type', 'kind'])
const MAX_NIBBLES = 8

interface OperandNode {
  kind?: unknown
  area?: unknown
  index?: unknown
  ref?: Partial<DeviceRef>
  nibbleCount?: unknown
}

/** Adds every device of a condition, an action or a list of them, written "VW:10"; a group of bits adds each of them. */
export function collectOperandAddresses(node: unknown, addresses: Set<string>): void {
  if (typeof node !== 'object' || node === null) return
  if (Array.isArray(node)) {
    for (const item of node) collectOperandAddresses(item, addresses)
    return
  }
  const { kind, area, index, ref, nibbleCount } = node as OperandNode
  if (kind === 'const') return
  if (kind === 'bitGroup' && typeof ref?.area === 'string') {
    const nibbles = Math.min(MAX_NIBBLES, Math.max(1, Math.trunc(Number(nibbleCount)) || 1))
    for (let bit = 0; bit < 4 * nibbles; bit++) addresses.add(`${ref.area}:${Number(ref.index) + bit}`)
  } else if (typeof area === 'string' && typeof index === 'number') {
    addresses.add(`${area}:${index}`)
  } else {
    for (const [key, value] of Object.entries(node)) if (!NAMES.has(key)) collectOperandAddresses(value, addresses)
  }
}

function collectProgramDeviceRefs(program: PlcEngineProgram): Set<string> {
  const addresses = new Set<string>()
  for (const { condition, actions, outputBranches } of engineRungs(program)) {
    collectOperandAddresses([condition, actions], addresses)
    for (const branch of outputBranches ?? []) {
      collectOperandAddresses([branch.extraCondition, branch.actions], addresses)
    }
  }
  return addresses
}

/** The words that a program names, in the order first met. */
export function listWordDevices(program: PlcEngineProgram, dialect: string): DeviceRef[] {
  const { wordAreas } = dialectProfile(dialect)
  return [...collectProgramDeviceRefs(program)]
    .map((address) => address.split(':'))
    .filter(([area]) => wordAreas.includes(area!))
    .map(([area, index]) => ({ area: area!, index: Number(index) }))
}

export interface DeviceReader {
  getDevice?(ref: DeviceRef): DeviceValue | undefined
}

/** The present values of words; those that can't be read are left out. */
export function readWordDevices(engine: DeviceReader | undefined, refs: readonly DeviceRef[]): Record<string, number> {
  const values: Record<string, number> = {}
  if (!engine?.getDevice) return values
  for (const ref of refs) {
    try {
      values[`${ref.area}${ref.index}`] = Number(engine.getDevice(ref) ?? 0)
    } catch {
      // One address that the PLC doesn't have must not hide the others.
    }
  }
  return values
}
