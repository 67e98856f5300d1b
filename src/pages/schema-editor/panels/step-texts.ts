/*
 * Turns a step reported by the view into what a panel shows: a badge, lines of text and a word for
 * its progress.
 */
import type { StepStatus } from '#view/schematic/commands.ts'

export type ShownStep = StepStatus['frames'][number]

const BADGES = {
  input_action: { look: 'input', label: '触发动作' },
  parallel: { look: 'parallel', label: '同时动作' },
  load_result: { look: 'load', label: '负载状态' },
  stable: { look: 'stable', label: '执行完成' },
} as const

/** What kind of step it is, in a word. */
export function badgeOf({ kind, detail, title }: Pick<ShownStep, 'kind' | 'detail' | 'title'>) {
  // A kind without an entry here falls through to the wording, where 常开, 常闭 or 触点 make it a
  // contact.
  if (kind !== 'device_phase' && BADGES[kind]) return BADGES[kind]
  return /常开|常闭|触点/.test(detail || title)
    ? { look: 'contact', label: '触点动作' }
    : { look: 'coil', label: '线圈变化' }
}

/** What it says, line by line. */
export const linesOf = ({ parallelActions, detail, title, note }: ShownStep): string[] =>
  parallelActions?.length
    ? parallelActions.map((action) => action.detail || action.title)
    : [detail || title, ...(note ? [note] : [])]

/**
 * With `current` at -1, as before a first step, index 0 and those after it read 待执行.
 */
export const stateOf = (index: number, current: number) =>
  index < current ? '已完成' : index === current ? '当前' : '待执行'
