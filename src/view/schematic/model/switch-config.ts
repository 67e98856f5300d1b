import type { PinPair } from '#catalogue/symbols/record.ts'
import type { SwitchConfig, SwitchFields } from './scene-json.ts'

/** Where a switch without a device stands. It belongs to the running circuit, not to the drawing. */
export const livePosition = ({ switchState, switchStep, switchPosition, nextNeutralSide }: SwitchFields) => ({
  switchState,
  switchStep,
  switchPosition,
  nextNeutralSide,
})

/** Rows 1 and 2 close in position 1, the next two in position 2, the last two in position 3. */
const DEFAULT_CONTACTS = [1, 1, 2, 2, 3, 3].map((closed) => [0, 1, 2, 3].map((position) => position === closed))

/** A whole number within its bounds; `otherwise` for what is no number. */
export function wholeWithin(value: unknown, low: number, high: number, otherwise: number): number {
  const number = value === undefined ? Number.NaN : Number(value)
  return Number.isFinite(number) ? Math.min(high, Math.max(low, Math.round(number))) : otherwise
}

export function normalizeChangeOverSwitchConfig(config: Partial<SwitchConfig> | undefined): SwitchConfig {
  const positionCount = wholeWithin(config?.positionCount, 2, 8, 4)
  const sectionCount = wholeWithin(config?.sectionCount, 1, 4, 3)
  const source: unknown[] = Array.isArray(config?.contacts) ? config.contacts : DEFAULT_CONTACTS
  const contacts = Array.from({ length: 2 * sectionCount }, (_, row) => {
    const cells: unknown = source[row]
    return Array.from({ length: positionCount }, (_, position) => Array.isArray(cells) && Boolean(cells[position]))
  })
  return { positionCount, sectionCount, contacts }
}

export const clampSwitchPosition = (position: unknown, { positionCount }: SwitchConfig) =>
  wholeWithin(position, 0, positionCount - 1, 0)

/** Whether some position closes nothing. Positions are then numbered from 0, else from 1. */
export const hasOffPosition = ({ positionCount, contacts }: SwitchConfig) =>
  Array.from({ length: positionCount }, (_, position) => position).some((position) =>
    contacts.every((row) => !row[position]),
  )

export function configurableSwitchClosedPairs(fields: SwitchFields): PinPair[] {
  if (fields.switchTransitionState === 'middle') return []
  const config = normalizeChangeOverSwitchConfig(fields.switchConfig)
  const position = clampSwitchPosition(fields.switchPosition, config)
  return config.contacts.flatMap((row, r): PinPair[] => (row[position] ? [[2 * r, 2 * r + 1]] : []))
}
