/**
 * Works come from anyone and any version: a stored setting of the wrong type, without end or below what makes sense
 * gives way to the usual one.
 */
export const storedNumber = (value: unknown, usual: number, least = Number.NEGATIVE_INFINITY) =>
  typeof value === 'number' && Number.isFinite(value) && value >= least ? value : usual

/** The same for lengths and counts that can't be 0. */
export const storedSize = (value: unknown, usual: number) => storedNumber(value, usual, Number.MIN_VALUE)
