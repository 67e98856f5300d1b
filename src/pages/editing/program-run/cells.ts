// The devices of a run as the panel lists them: one cell each, in titled groups.
import type { BitDevice, CountingDevice, PulseDevice, WatchLists, WordDevice } from '#plc-runtime/watch-lists.ts'

export interface Cell {
  key: string
  title: string
  value: string
  on: boolean
  /** Under the value, smaller. */
  notes: string[]
  /** It takes a row of its own. */
  wide?: boolean
  forced?: boolean
  /** A tap holds the device at the opposite value, or lets it go. */
  force?: BitDevice
  /** More than one coil drives it. */
  warns?: boolean
  bits?: { label: string; on: boolean }[]
  /** Shows or hides the bits. */
  bitsToggle?: string
}
export interface CellGroup {
  title: string
  cells: Cell[]
}

const bitCell = ({ key, displayKey, value, forced }: BitDevice): Cell => ({
  key,
  title: displayKey || key,
  value: value ? '1' : '0',
  on: value,
  notes: [],
  forced,
})

const forcible = (device: BitDevice): Cell => ({ ...bitCell(device), force: device })

const countingCell = ({ key, value, label }: CountingDevice): Cell => ({
  key,
  title: key,
  value: value ? '1' : '0',
  on: value,
  notes: label === undefined ? [] : [label],
})

function pulseCell({ key, output, mode, active, done, ...pulse }: PulseDevice): Cell {
  const { count, target, frequency = 0, period = 0, pulseWidth = 0 } = pulse
  const state = done ? 'DONE' : active ? 'RUN' : 'IDLE'
  return {
    key,
    title: `${key} · ${output} · ${mode}`,
    value: `${target > 0 ? `${count}/${target}` : count} ${state}`,
    on: active,
    notes: [mode === 'PTO' ? `${frequency}Hz` : `周期${period} 脉宽${pulseWidth}`],
    wide: true,
  }
}

const wordCell =
  (opened: ReadonlySet<string>) =>
  ({ key, numValue, bits = [], autoExpand }: WordDevice): Cell => {
    const isOpen = autoExpand || opened.has(key)
    const canToggle = bits.length > 0 && !autoExpand
    return {
      key,
      title: key,
      value: String(numValue),
      on: false,
      notes: [],
      ...(canToggle && { bitsToggle: isOpen ? '收起' : '展位' }),
      ...(isOpen && bits.length > 0 && { bits, wide: true }),
    }
  }

export interface CellOptions {
  /** Outputs with more than one coil. */
  doubleCoils: ReadonlySet<string>
  /** Words whose bits show. */
  opened: ReadonlySet<string>
  canForce?: boolean
}

/** Only groups that have something to show. */
export function cellGroups(lists: WatchLists, { doubleCoils, opened, canForce }: CellOptions): CellGroup[] {
  const [bit, hint] = canForce ? [forcible, '（点击强制切换）'] : [bitCell, '']
  const outputCell = (device: BitDevice): Cell =>
    doubleCoils.has(device.key) ? { ...bitCell(device), warns: true, notes: ['双线圈'] } : bitCell(device)
  const toWord = wordCell(opened)
  const groups: CellGroup[] = [
    { title: `输入 ${lists.simInputLabel}${hint}`, cells: lists.simXDevices.map(bit) },
    { title: `辅助继电器 M${hint}`, cells: lists.simMDevices.map(bit) },
    { title: `输出 ${lists.simOutputLabel}`, cells: lists.simYDevices.map(outputCell) },
    ...lists.simExtraBitGroups.map(({ title, devices }) => ({ title, cells: devices.map(bitCell) })),
    { title: '定时器 T（触点 · 当前值）', cells: lists.simTDevices.map(countingCell) },
    { title: '计数器 C（触点 · 当前值）', cells: lists.simCDevices.map(countingCell) },
    { title: '脉冲输出（当前值）', cells: lists.simPulseDevices.map(pulseCell) },
    { title: `数据寄存器 ${lists.simWordLabel}（当前值）`, cells: lists.simDDevices.map(toWord) },
    ...lists.simExtraWordGroups.map(({ title, devices }) => ({ title, cells: devices.map(toWord) })),
  ]
  return groups.filter(({ cells }) => cells.length > 0)
}
