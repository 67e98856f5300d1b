// The devices that a program names, sorted by how a debug run shows them.
import { parseOperandAddress } from '#plc/address.ts'
import { byteAreaWidth } from '#plc/data-types.ts'
import { dialectProfile } from '#plc/dialects.ts'
import { actionDevices, type DeviceUse, visitConditionDevices } from '#plc/references.ts'
import { allActions } from '#plc/rungs.ts'
import { counterNumber, effectiveTimeBase, timerNumber } from '#plc/timers-counters.ts'
import type { DeviceRef, LadderAction, LadderLogicNode, PlcProgramDocument } from '#plc/types.ts'
import { collectBits, walkLogicTree } from '#plc/watch-addresses.ts'
import { formatDeviceRef } from './device-refs.ts'

interface UsedTimer {
  number: number
  /** What one count of its current value stands for. */
  baseMs: number
}

/** A word that a program names, or fills. */
export interface UsedWord extends DeviceRef {
  /** The next register holds the upper half of the value. */
  long?: true
}
/** Blocks may be longer than anybody reads. */
const MOST_WORDS = 512

export interface UsedDevices {
  /** The flat numbers of the bits of an area, rising. */
  bits(area: string): number[]
  timers: UsedTimer[]
  counters: number[]
  /** Bytes, words and double words, in the order first met. */
  words: UsedWord[]
}

/** The registers whose values a run must report. */
export const watchedRegisters = (words: readonly UsedWord[]): DeviceRef[] =>
  words.flatMap(({ area, index, long }) => (long ? [0, 1] : [0]).map((offset) => ({ area, index: index + offset })))

const rising = (numbers: Iterable<number>) => [...numbers].sort((a, b) => a - b)

export function usedDevices(document: PlcProgramDocument): UsedDevices {
  const { dialect } = document
  const contacts: string[] = []
  const uses: DeviceUse<string>[] = []
  const addCondition = (condition: LadderLogicNode | undefined) => {
    if (!condition) return
    visitConditionDevices(condition, (ref, count) => uses.push({ ref, count, perValue: 1, written: false }))
    walkLogicTree(condition, (node) => {
      if (node.type === 'contact') contacts.push(node.ref)
    })
  }
  const addActions = (actions: readonly LadderAction[]) => {
    for (const action of actions) uses.push(...actionDevices(action, dialect))
  }
  for (const { condition, actions, outputBranches = [] } of document.rungs) {
    addCondition(condition)
    addActions(actions)
    for (const branch of outputBranches) {
      addCondition(branch.extraCondition)
      addActions(branch.actions)
    }
  }
  const actions = document.rungs.flatMap(allActions)
  const counters = [...contacts, ...actions.map(({ counter }) => counter)].map(counterNumber)
  return {
    bits: (area) => usedBits(area, uses),
    timers: usedTimers(dialect, contacts, actions),
    counters: rising(new Set(counters.filter((number) => number !== undefined))),
    words: usedWords(dialect, uses),
  }
}

function usedBits(area: string, uses: readonly DeviceUse<string>[]): number[] {
  const bits = new Set<number>()
  for (const { ref, count } of uses) collectBits(area, ref, count, bits)
  return rising(bits)
}

function usedTimers(dialect: string, contacts: readonly string[], actions: readonly LadderAction[]): UsedTimer[] {
  const numbers = [...contacts, ...actions.map(({ timer }) => timer)].map(timerNumber)
  return rising(new Set(numbers.filter((number) => number !== undefined))).map((number) => {
    const { type = 'ton', timeBaseMs } = actions.findLast(({ timer }) => timerNumber(timer) === number) ?? {}
    return { number, baseMs: effectiveTimeBase(`T${number}`, type, dialect, timeBaseMs) }
  })
}

function usedWords(dialect: string, uses: readonly DeviceUse<string>[]): UsedWord[] {
  const { wordAreas } = dialectProfile(dialect)
  const words = new Map<string, UsedWord>()
  for (const { ref: text, count, perValue } of uses) {
    const ref = parseOperandAddress(text)
    if (!ref || !wordAreas.includes(ref.area)) continue
    const step = dialect === 'siemens' ? (byteAreaWidth(ref.area) ?? 1) : 1
    for (let offset = 0; offset < Math.min(count, MOST_WORDS); offset += perValue) {
      const word = { area: ref.area, index: ref.index + offset * step }
      const key = formatDeviceRef(word)
      // Where one instruction takes two registers together, the value is theirs.
      if (perValue === 2 || !words.has(key)) words.set(key, { ...word, ...(perValue === 2 && { long: true }) })
    }
  }
  return [...words.values()]
}
