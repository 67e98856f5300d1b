/**
 * Who runs the circuit. "runtime": the solver, whose result is brought to the sheet. "legacy": the sheet itself.
 * "shadow": the sheet, with the solver beside it, to compare both.
 */
export type AdapterMode = 'legacy' | 'runtime' | 'shadow'

const MEANING: Readonly<Record<string, AdapterMode>> = {
  true: 'shadow',
  1: 'shadow',
  false: 'legacy',
  0: 'legacy',
  legacy: 'legacy',
  runtime: 'runtime',
  shadow: 'shadow',
}

/** The first of the places that names a mode decides. */
export function chooseAdapterMode(...places: unknown[]): AdapterMode {
  for (const place of places) {
    const isPlain = ['string', 'number', 'boolean'].includes(typeof place)
    if (isPlain && Object.hasOwn(MEANING, String(place))) return MEANING[String(place)]!
  }
  return 'runtime'
}
