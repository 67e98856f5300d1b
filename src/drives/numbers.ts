export const decimalsOf = (step: number) => String(step).split('.')[1]?.length ?? 0

/** Ties go away from zero, and what binary fractions add or take away doesn't count. */
export function roundTo(value: number, decimals: number): number {
  if (Number.isInteger(value)) return value || 0
  const rounded = Number(`${Math.round(Number(`${Math.abs(value).toFixed(9)}e${decimals}`))}e-${decimals}`)
  return value < 0 && rounded !== 0 ? -rounded : rounded
}
