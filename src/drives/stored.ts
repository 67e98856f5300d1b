// What a work has stored may be anything.

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

export const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value)
