// What a debug run shows of the devices: one row for each that the program names, with its value after the drawn scan.
import { defaultWordArea, dialectAddressProfile, dialectProfile } from '#plc/dialects.ts'
import type { PlcProgramDocument } from '#plc/types.ts'
import { formatWatchKey, listWordBits } from '#plc/watch-addresses.ts'
import { formatDeviceRef } from './device-refs.ts'
import type { PulseState } from './kernel-types.ts'
import { type RungTreeItem, rungTree } from './rung-tree.ts'
import type { SessionSnapshot } from './simulation-session.ts'
import { type UsedWord, usedDevices } from './used-devices.ts'

export interface BitDevice {
  /** Area and flat number: "I3". */
  key: string
  value: boolean
  /**
   * True as soon as the snapshot's forced values have the key, so a bit that is forced off counts
   * as well.
   */
  forced: boolean
  /** The address as people read it: "I0.3". */
  displayKey: string
}

export interface CountingDevice {
  key: string
  /** Its contact. */
  value: boolean
  /**
   * Fixed: the forced values aren't looked up for timers and counters.
   */
  forced: false
  /** The current value; absent until the PLC reports one. */
  label?: string
}

/**
 * `mode` is widened to a string because it is put in capitals; `level` is left out of the row.
 */
export type PulseDevice = Omit<PulseState, 'mode' | 'level'> & { key: string; mode: string }

export interface WordDevice {
  key: string
  /**
   * Signed; for a value of two registers it is the full 32 bits, under the key of the lower one.
   */
  numValue: number
  forced: boolean
  /** Of words that lie over bits, highest first. */
  bits?: { label: string; on: boolean }[]
  /** The bits show at once. */
  autoExpand: boolean
}

interface DeviceGroup<Device> {
  /** The area. */
  key: string
  title: string
  devices: Device[]
}

interface DeviceLists {
  simXDevices: BitDevice[]
  simYDevices: BitDevice[]
  simMDevices: BitDevice[]
  simTDevices: CountingDevice[]
  simCDevices: CountingDevice[]
  simPulseDevices: PulseDevice[]
  simDDevices: WordDevice[]
  simExtraBitGroups: DeviceGroup<BitDevice>[]
  simExtraWordGroups: DeviceGroup<WordDevice>[]
}

/**
 * The fields added here depend on the program alone, and each result carries the same tree array,
 * so a consumer must not change it in place.
 */
export interface WatchLists extends DeviceLists {
  simRungTreeList: RungTreeItem[]
  simInputLabel: string
  simOutputLabel: string
  simWordLabel: string
}

/**
 * Shared by all calls without a snapshot; changing one of these arrays would show in every later
 * empty result.
 */
const NO_DEVICES: DeviceLists = {
  simXDevices: [],
  simYDevices: [],
  simMDevices: [],
  simTDevices: [],
  simCDevices: [],
  simPulseDevices: [],
  simDDevices: [],
  simExtraBitGroups: [],
  simExtraWordGroups: [],
}

/**
 * The order here is the order of the groups on display. A dialect without an entry has no extra
 * groups.
 */
const EXTRA_BIT_AREAS: Readonly<Record<string, readonly (readonly [area: string, title: string])[]>> = {
  fx: [['S', '状态继电器 S']],
  'inovance-h': [
    ['S', '步进继电器 S'],
    ['B', '链路继电器 B'],
  ],
  siemens: [
    ['SM', '特殊存储器 SM'],
    ['S', '顺序控制继电器 S'],
  ],
}

/**
 * Looked up by the whole area before it is split: D and W are also width letters.
 */
const REGISTERS = new Map([
  ['D', '数据寄存器 D'],
  ['R', '文件寄存器 R'],
  ['W', '字寄存器 W'],
])
/**
 * The space after S is part of the title and keeps the letter apart from the width that follows.
 */
const MEMORIES = new Map([
  ['V', '数据'],
  ['I', '输入'],
  ['Q', '输出'],
  ['M', '标志'],
  ['SM', '特殊'],
  ['S', 'S '],
])
const WIDTHS = new Map([
  ['B', '字节'],
  ['W', '字'],
  ['D', '双字'],
])

/**
 * The last letter is the width and the rest the memory: SMD is SM and D. An area that fits neither
 * way is titled by its own name.
 */
export function wordAreaLabel(area: string): string {
  const memory = MEMORIES.get(area.slice(0, -1))
  const width = WIDTHS.get(area.slice(-1))
  return `${REGISTERS.get(area) ?? (memory && width ? `${memory}${width} ${area}` : area)}（当前值）`
}

/** Where the kernel reports the bits of an area: inputs and outputs under the same names in every dialect. */
const STATE_AREAS = new Map([
  ['I', 'X'],
  ['Q', 'Y'],
])
/**
 * An area without reported states gives an empty record, so its bits read as off.
 */
const statesOf = ({ stateSnapshot }: SessionSnapshot, area: string) =>
  stateSnapshot[STATE_AREAS.get(area) ?? area] ?? {}

const isForced = ({ forcedValues }: SessionSnapshot, key: string) => Object.hasOwn(forcedValues, key)

/**
 * `index` serves to find the state and isn't passed on to the row.
 */
type NamedBit = Pick<BitDevice, 'key' | 'displayKey'> & { index: number }

const bitDevices = (bits: readonly NamedBit[], area: string, snapshot: SessionSnapshot): BitDevice[] =>
  bits.map(({ index, key, displayKey }) => ({
    key,
    value: Boolean(statesOf(snapshot, area)[index]),
    forced: isForced(snapshot, key),
    displayKey,
  }))

/**
 * The label is left out only for an undefined count; a count of 0 shows as "0".
 */
const countingDevice = (area: 'T' | 'C', number: number, count: number | undefined, snapshot: SessionSnapshot) => ({
  key: `${area}${number}`,
  value: Boolean(statesOf(snapshot, area)[number]),
  forced: false as const,
  ...(count !== undefined && { label: String(count) }),
})

/**
 * Sorted as text, which keeps rows in place from one snapshot to the next but puts PLS10 before
 * PLS2.
 */
const pulseDevices = ({ runtimeSnapshot: { pulses = {} } }: SessionSnapshot): PulseDevice[] =>
  Object.entries(pulses)
    .map(([key, { level: _, ...pulse }]) => ({ ...pulse, key, mode: pulse.mode.toUpperCase() }))
    .sort((a, b) => (a.key < b.key ? -1 : 1))

/** What a register shows, or two that hold one value. */
function numberIn({ area, index, long }: UsedWord, { watchedValues }: SessionSnapshot): number {
  const low = watchedValues[formatDeviceRef({ area, index })] ?? 0
  // Stays undefined for a single register, which tells it from a second register that holds 0.
  const high = long && (watchedValues[formatDeviceRef({ area, index: index + 1 })] ?? 0)
  // The mask drops the sign of the lower half; without it a negative low register would fill the
  // upper 16 bits with ones. With 1 above -31072 the result is 65536 + 34464 = 100000.
  return high === undefined ? low : (high << 16) | (low & 0xffff)
}

function wordDevices(words: readonly UsedWord[], area: string, snapshot: SessionSnapshot): WordDevice[] {
  const memory = area.slice(0, -1)
  // Object keys are strings, but the bits are looked up by number, hence the conversion.
  const bits = new Map(
    Object.entries(statesOf(snapshot, memory)).map(([index, value]) => [Number(index), Boolean(value)]),
  )
  return words
    .filter((ref) => ref.area === area)
    .map((ref) => {
      const key = formatDeviceRef(ref)
      return {
        key,
        numValue: numberIn(ref, snapshot),
        forced: isForced(snapshot, key),
        bits: listWordBits(area, ref.index, bits),
        autoExpand: memory === 'Q' || memory === 'I',
      }
    })
}

const withDevices = <Device>(groups: DeviceGroup<Device>[]) => groups.filter(({ devices }) => devices.length > 0)

/**
 * The lists of a program, to be filled with one snapshot after the other: what the program names is looked up once,
 * since a run draws thirty scans a second. Without a snapshot no device shows.
 */
export function watchLists(document: PlcProgramDocument): (snapshot: SessionSnapshot | undefined) => WatchLists {
  const { dialect } = document
  const { input, output, marker } = dialectAddressProfile(dialect)
  const wordArea = defaultWordArea(dialect)
  // Filtering keeps the profile's order, which becomes the order of the word groups.
  const otherWordAreas = dialectProfile(dialect).wordAreas.filter((area) => area !== wordArea)
  const otherBitAreas = EXTRA_BIT_AREAS[dialect] ?? []

  const { bits, timers, counters, words } = usedDevices(document)
  const named = new Map<string, NamedBit[]>()
  // Every area that `bitsOf` is asked for below must be in this loop, since it reads `named`
  // without a check.
  for (const area of [input, output, marker, ...otherBitAreas.map(([other]) => other)]) {
    const nameBit = (index: number): NamedBit => ({
      index,
      key: formatDeviceRef({ area, index }),
      displayKey: formatWatchKey(dialect, area, index),
    })
    named.set(area, bits(area).map(nameBit))
  }

  // Runs for each snapshot, so it only reads values; names and addresses are ready by then.
  function deviceLists(snapshot: SessionSnapshot): DeviceLists {
    const bitsOf = (area: string) => bitDevices(named.get(area)!, area, snapshot)
    const wordsOf = (area: string) => wordDevices(words, area, snapshot)
    const { runtimeSnapshot: runtime } = snapshot
    return {
      simXDevices: bitsOf(input),
      simYDevices: bitsOf(output),
      simMDevices: bitsOf(marker),
      simTDevices: timers.map(({ number, baseMs }) => {
        const elapsedMs = runtime.timers?.[number]?.elapsedMs
        // Whole time units, cut and not rounded: 1234 ms at a base of 10 ms give 123. A negative
        // time shows as 0, and a timer that isn't reported gets no label.
        const count = elapsedMs === undefined ? undefined : Math.max(0, Math.trunc(elapsedMs / baseMs))
        return countingDevice('T', number, count, snapshot)
      }),
      simCDevices: counters.map((number) => countingDevice('C', number, runtime.counters?.[number]?.count, snapshot)),
      simPulseDevices: pulseDevices(snapshot),
      simDDevices: wordsOf(wordArea),
      simExtraBitGroups: withDevices(
        otherBitAreas.map(([area, title]) => ({ key: area, title, devices: bitsOf(area) })),
      ),
      simExtraWordGroups: withDevices(
        otherWordAreas.map((area) => ({ key: area, title: wordAreaLabel(area), devices: wordsOf(area) })),
      ),
    }
  }

  // Built once, outside the returned function, so that drawing a scan doesn't walk the rungs
  // again.
  const known = {
    simRungTreeList: rungTree(document),
    simInputLabel: input,
    simOutputLabel: output,
    simWordLabel: wordArea,
  }
  return (snapshot) => ({ ...known, ...(snapshot ? deviceLists(snapshot) : NO_DEVICES) })
}
