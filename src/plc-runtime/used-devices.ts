// The devices that a program names, sorted by how a debug run shows them.
import { parseOperandAddress } from '#plc/address.ts'
import { dialectProfile } from '#plc/dialects.ts'
import { findInstructionDefinition } from '#plc/instructions/index.ts'
import { collectDocumentRefs } from '#plc/references.ts'
import { allActions } from '#plc/rungs.ts'
import { counterNumber, effectiveTimeBase, timerNumber } from '#plc/timers-counters.ts'
import type { DeviceRef, LadderAction, LadderLogicNode, LadderOperand, PlcProgramDocument } from '#plc/types.ts'
import { collectBitGroupBits, collectBitIndex, collectBitRange, walkLogicTree } from '#plc/watch-addresses.ts'
import { formatDeviceRef } from './device-refs.ts'

interface UsedTimer {
  number: number
  /** What one count of its current value stands for. */
  baseMs: number
}

export interface UsedDevices {
  /** The flat numbers of the bits of an area, rising. */
  bits(area: string): number[]
  timers: UsedTimer[]
  counters: number[]
  /** Bytes, words and double words, in the order first met. */
  words: DeviceRef[]
}

const rising = (numbers: Iterable<number>) => [...numbers].sort((a, b) => a - b)

export function usedDevices(document: PlcProgramDocument): UsedDevices {
  const nodes: LadderLogicNode[] = []
  for (const { condition, outputBranches = [] } of document.rungs) {
    for (const tree of [condition, ...outputBranches.map(({ extraCondition }) => extraCondition)]) {
      if (tree) walkLogicTree(tree, (node) => nodes.push(node))
    }
  }
  const contacts = nodes.filter((node) => node.type === 'contact').map(({ ref }) => ref)
  const actions = document.rungs.flatMap(allActions)
  const counters = [...contacts, ...actions.map(({ counter }) => counter)].map(counterNumber)
  return {
    bits: (area) => usedBits(area, nodes, actions),
    timers: usedTimers(document.dialect, contacts, actions),
    counters: rising(new Set(counters.filter((number) => number !== undefined))),
    words: usedWords(document),
  }
}

function usedBits(area: string, nodes: readonly LadderLogicNode[], actions: readonly LadderAction[]): number[] {
  const bits = new Set<number>()
  for (const node of nodes) {
    if (node.type === 'contact') collectBitIndex(area, node.ref, bits)
    if (node.type !== 'compare') continue
    collectBitGroupBits(area, node.left, bits)
    collectBitGroupBits(area, node.right, bits)
  }
  for (const action of actions) {
    for (const { key, kind, areaKind } of findInstructionDefinition(action.type)?.getParams(action) ?? []) {
      const value = action[key]
      if (typeof value === 'object') collectBitGroupBits(area, value as LadderOperand, bits)
      else if (kind === 'deviceRef' && areaKind === 'bit') collectBitIndex(area, value as string | undefined, bits)
    }
    const { type, start, length = 0 } = action
    if (type === 'coilRange' || type === 'sft') collectBitRange(area, start, length, bits)
  }
  return rising(bits)
}

function usedTimers(dialect: string, contacts: readonly string[], actions: readonly LadderAction[]): UsedTimer[] {
  const numbers = [...contacts, ...actions.map(({ timer }) => timer)].map(timerNumber)
  return rising(new Set(numbers.filter((number) => number !== undefined))).map((number) => {
    const { type = 'ton', timeBaseMs } = actions.findLast(({ timer }) => timerNumber(timer) === number) ?? {}
    return { number, baseMs: effectiveTimeBase(`T${number}`, type, dialect, timeBaseMs) }
  })
}

function usedWords(document: PlcProgramDocument): DeviceRef[] {
  const { wordAreas } = dialectProfile(document.dialect)
  const words = new Map<string, DeviceRef>()
  for (const text of collectDocumentRefs(document)) {
    const ref = parseOperandAddress(text)
    if (ref && wordAreas.includes(ref.area) && !words.has(formatDeviceRef(ref))) words.set(formatDeviceRef(ref), ref)
  }
  return [...words.values()]
}
