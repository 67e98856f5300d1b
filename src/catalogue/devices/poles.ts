import type { Pin, PinPair } from './record.ts'

interface PoleOptions {
  /** What is printed at a pole, from the left; 1, 3, 5, 7 above 2, 4, 6, 8 when absent. */
  marks?: readonly (readonly [string, string])[]
  /** The rightmost pole is N: joined in every state. The others then conduct from top to bottom only. */
  neutral?: boolean
}

const terminalName = (pole: number, count: number, side: '进线' | '出线') =>
  count === 1 ? `${side}端子` : `第${'一二三四'[pole]}个${side}端子`

/**
 * The terminals of a breaker: the incoming ones on top from right to left, then the outgoing ones from left to right.
 * `columns` holds the poles' x from the left.
 */
export const poles = (columns: readonly number[], top: number, bottom: number, options: PoleOptions = {}): Pin[] => {
  const count = columns.length
  const mark = (pole: number, row: 0 | 1) => options.marks?.[pole]?.[row] ?? `${2 * pole + 1 + row}`
  const incoming = columns.map((x, pole): Pin => {
    const joint = { joins: count + 1 + pole }
    const switched = options.neutral ? ({ ...joint, when: 'on', oneWay: true } as const) : { ...joint, when: 'on' }
    return {
      label: terminalName(pole, count, '进线'),
      mark: mark(pole, 0),
      x,
      y: top,
      ...(options.neutral && pole === count - 1 ? joint : switched),
    }
  })
  const outgoing = columns.map((x, pole) => ({
    label: terminalName(pole, count, '出线'),
    mark: mark(pole, 1),
    x,
    y: bottom,
  }))
  return [...incoming.reverse(), ...outgoing]
}

/** Conductors may go through any pole of a breaker whose poles are alike. */
export const TWO_POLES: readonly PinPair[] = [
  [2, 3],
  [1, 4],
]
export const THREE_POLES: readonly PinPair[] = [
  [3, 4],
  [2, 5],
  [1, 6],
]
/** The fourth pole is for the neutral. */
export const PHASE_POLES: readonly PinPair[] = [
  [4, 5],
  [3, 6],
  [2, 7],
]
