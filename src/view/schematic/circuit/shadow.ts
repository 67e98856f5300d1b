import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { PowerKind } from '#catalogue/symbols/record.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'
import { isInConflict } from './live-circuit.ts'
import type { LoadResult } from './load-result.ts'
import { isSameState } from './patch.ts'
import { kindsIn, setOf } from './power-sets.ts'
import { type LiveSheet, sheetInput, sheetLoadResults } from './sheet.ts'
import { type SolverResult, simulateSchema } from './simulate.ts'

/** What the solver leaves to the sheet's own evaluation. */
const UNSUPPORTED = new Set<SymbolType>(['switch', 'double_no_button', 'double_nc_button', 'latching_button'])

/** The kinds on a sheet, in order, for which the sheet has to run the circuit itself. */
export const unsupportedSymbolTypes = (symbols: Iterable<{ symbolType: SymbolType }>): SymbolType[] =>
  [...new Set(Array.from(symbols, ({ symbolType }) => symbolType))].filter((type) => UNSUPPORTED.has(type)).sort()

interface ShadowDiff<Value> {
  id: string
  /** What the solver says. */
  expected: Value
  /** What the sheet shows. */
  actual: Value
}

/** How the solver's answer differs from what the sheet shows. */
export interface ShadowRun {
  result: SolverResult
  unsupported: SymbolType[]
  diffs: {
    pin: ShadowDiff<readonly PowerKind[]>[]
    load: ShadowDiff<LoadResult | null>[]
    device: ShadowDiff<DeviceState>[]
    conflict: ShadowDiff<readonly PowerKind[] | null>[]
  }
}

/** Solves the sheet beside its own run and compares. Changes nothing. */
export function runSchemaRuntimeShadow(sheet: LiveSheet): ShadowRun {
  const result = simulateSchema(sheetInput(sheet), { initialLoadResults: sheetLoadResults(sheet) })
  const { pinManager, symbols, deviceRegistry } = sheet
  const diffs: ShadowRun['diffs'] = { pin: [], load: [], device: [], conflict: [] }

  const conflicts = new Map(result.powerConflicts.map(({ pinId, powers }) => [pinId, powers]))
  for (const { id, powerSet } of result.pins) {
    const pin = pinManager.get(id)
    if (!pin) continue
    const actual = kindsIn(setOf(pin.powerSet))
    if (actual !== powerSet) diffs.pin.push({ id, expected: powerSet, actual })
    const shown = isInConflict(pin) ? actual : null
    const found = conflicts.get(id) ?? null
    if (shown !== found) diffs.conflict.push({ id, expected: found, actual: shown })
  }
  for (const [id, expected] of result.loadResults) {
    const actual = symbols.get(id)?.loadResult ?? null
    if (comparable(expected) !== comparable(actual)) diffs.load.push({ id, expected, actual })
  }
  for (const { deviceId, state } of result.devices) {
    const actual = deviceRegistry.getState(deviceId)
    if (actual && !isSameState(actual, state)) diffs.device.push({ id: deviceId, expected: state, actual })
  }
  return { result, unsupported: unsupportedSymbolTypes(symbols.values()), diffs }
}

/** The colour of a lamp is its drawing's matter. */
const comparable = (result: LoadResult | null) => {
  if (!result) return ''
  const { phase: _, ...rest } = result
  return JSON.stringify('lit' in result ? rest : result)
}

/** What is worth a line in the log, in a fixed order. */
export const shadowIssues = ({ result, unsupported, diffs }: ShadowRun): string[] =>
  Object.entries({
    unstable: !result.stable,
    unsupported: unsupported.length > 0,
    pin_power_diff: diffs.pin.length > 0,
    load_result_diff: diffs.load.length > 0,
    device_state_diff: diffs.device.length > 0,
    power_conflict_diff: diffs.conflict.length > 0,
  }).flatMap(([issue, holds]) => (holds ? [issue] : []))

export const formatShadowSummaryLine = (run: ShadowRun): string => {
  const { result, unsupported, diffs } = run
  return [
    `stable=${result.stable}`,
    `iterations=${result.iterations}`,
    `issues=${shadowIssues(run).join(',') || 'none'}`,
    `pinDiff=${diffs.pin.length}`,
    `loadDiff=${diffs.load.length}`,
    `deviceDiff=${diffs.device.length}`,
    `conflictDiff=${diffs.conflict.length}`,
    `runtimeConflicts=${result.powerConflicts.length}`,
    `unsupported=${unsupported.join(',') || 'none'}`,
  ].join(' ')
}

const LISTED = 8

/** For copying out of the log: the counts are complete, the lists are not. */
export const buildShadowReport = (run: ShadowRun) => ({
  type: 'schema-runtime-adapter-shadow',
  version: 1,
  summary: formatShadowSummaryLine(run),
  diff: Object.fromEntries(Object.entries(run.diffs).map(([kind, diffs]) => [kind, diffs.slice(0, LISTED)])),
  runtimeConflicts: run.result.powerConflicts.slice(0, LISTED),
})
