/*
 * Runs the schematic's rules over one sheet and turns what they yield into numbered issues with
 * actions attached. A table groups the rules by check id, and its order decides the order of the
 * issues. One context is built per run and handed to each selected rule; the findings are joined
 * into a single list, then numbered and given their actions. The actions are worked out from the
 * finding and the sheet's symbols, so rules need to supply only those special to them.
 */
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { CheckContext, type CheckSheet } from './context.ts'
import type { Finding, Rule } from './finding.ts'
import type { CheckAction, CheckIssue } from './issue.ts'
import { checkCircularCoils } from './rules/circular-coils.ts'
import { checkCoils } from './rules/coils.ts'
import { checkAutotransformers, checkPowerConverters } from './rules/converters.ts'
import { checkOpenSecondaries } from './rules/current-transformers.ts'
import {
  checkDeviceCompleteness,
  checkDeviceTagConflicts,
  checkDeviceTypeMismatch,
  checkSharedTags,
} from './rules/devices.ts'
import { checkEarthWires } from './rules/earth-wires.ts'
import { checkInterlocks } from './rules/interlocks.ts'
import { checkCtThreePhaseMeters, checkSinglePhaseMeters } from './rules/meters.ts'
import { checkMisplacedContacts } from './rules/misplaced-contacts.ts'
import { checkMotors } from './rules/motors.ts'
import { checkOverloads } from './rules/overloads.ts'
import { checkPowerConflicts } from './rules/powers.ts'
import { checkResidualCurrents } from './rules/residual-currents.ts'
import { checkReversers } from './rules/reversers.ts'
import { checkStarFirst, checkStarPoints } from './rules/star-delta.ts'
import { checkStopButtons } from './rules/stop-buttons.ts'
import { checkSplitSupplies } from './rules/supplies.ts'
import {
  checkBridgedContacts,
  checkRcdNeutral,
  checkReceptacles,
  checkSurgeProtectors,
  checkSymbolWiring,
} from './rules/terminals.ts'
import { checkTwoWaySwitches } from './rules/two-way-switches.ts'

/** In the order in which their findings are listed. */
const CHECKS = {
  short_circuit: [checkPowerConflicts],
  coil: [checkCoils, checkCircularCoils, checkMisplacedContacts, checkStopButtons],
  motor: [checkMotors, checkInterlocks, checkReversers, checkOverloads, checkStarFirst, checkStarPoints],
  power_conversion: [checkPowerConverters, checkAutotransformers, checkSplitSupplies],
  single_phase_meter: [checkSinglePhaseMeters],
  ct_three_phase_meter: [checkCtThreePhaseMeters],
  current_transformer: [checkOpenSecondaries],
  receptacle: [checkReceptacles],
  symbol_wiring: [
    checkSurgeProtectors,
    checkRcdNeutral,
    checkResidualCurrents,
    checkEarthWires,
    checkBridgedContacts,
    checkTwoWaySwitches,
    checkSymbolWiring,
  ],
  device_tag_conflict: [checkDeviceTagConflicts, checkSharedTags],
  device_type_mismatch: [checkDeviceTypeMismatch],
  device_completeness: [checkDeviceCompleteness],
} satisfies Record<string, readonly Rule[]>
/**
 * `satisfies` leaves the literal keys of the table intact; a `Record<string, …>` annotation would
 * widen this type to plain `string`.
 */
export type CheckId = keyof typeof CHECKS

/** Lists what is wrong or missing on the sheet, by all rules or by some. */
export function runCheckEngine(sheet: CheckSheet, checks?: readonly CheckId[]): CheckIssue[] {
  const context = new CheckContext(sheet)
  // Leaving out `checks` runs everything, while an empty array runs nothing. The table sets the
  // order, not the caller: asking for `['motor', 'coil']` still lists coil findings first.
  const rules = Object.entries(CHECKS).flatMap(([id, rules]) =>
    !checks || checks.includes(id as CheckId) ? rules : [],
  )
  const findings = rules.flatMap((rule) => [...rule(context)])
  // Numbers are given after the selection, so the same finding may be `check-7` in a full run and
  // `check-1` in a partial one. `actions` has to come after the spread, or the rule's own list
  // would replace the merged one.
  return findings.map((finding, at) => ({ id: `check-${at + 1}`, ...finding, actions: actionsOf(finding, sheet) }))
}

/** What the user can do about it: see it first, then what the rule offers, then give it another tag. */
function actionsOf(finding: Finding, { symbols }: CheckSheet): CheckAction[] {
  // Symbol and device fall back separately: a finding with `symbolId` 's1' and only
  // `relatedDeviceIds` ['d2', 'd3'] focuses on 's1' and 'd2'.
  const symbolId = finding.symbolId ?? finding.relatedSymbolIds?.[0]
  const deviceId = finding.deviceId ?? finding.relatedDeviceIds?.[0]
  const symbol = symbols.get(symbolId ?? '')
  const focus = { type: 'focus', label: deviceId ? '定位设备' : '定位符号', symbolId, deviceId } as const
  // A finding that names neither symbol nor device gets no focus action. Editing takes the device
  // from the symbol itself, which may differ from the one in focus.
  return [
    ...(symbolId || deviceId ? [focus] : []),
    ...(finding.actions ?? []),
    ...(symbol && canEditTag(symbol)
      ? [{ type: 'edit_tag', label: '编辑编号', symbolId: symbol.id, deviceId: symbol.deviceId } as const]
      : []),
  ]
}

const canEditTag = ({ symbolType, symbolRole, tagName, displayTag }: SchemaSymbol): boolean =>
  symbolRole !== 'origin' && Boolean(tagName || displayTag || SYMBOLS[symbolType].label)
