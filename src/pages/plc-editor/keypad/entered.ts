// What the keypad was left with, and how it gets into the program.
import { setCompareAddress, setCompareConstant, setContactAddress } from '#plc/condition-edits.ts'
import { addressFromDraft, buildAddressKeypadModel, type KeypadContext } from '#plc/keypad.ts'
import { setActionAddress, setActionConstant, setDataType } from '#plc/param-edits.ts'
import type { DataType, LadderAction, PlcProgramDocument } from '#plc/types.ts'
import type { SelectedTarget } from '#view/ladder/commands.ts'
import { type Entry, isValueEntry } from './entry.ts'

/** `dataType`: the Siemens type that was chosen with it. */
export type Entered = ({ constant: number } | { address: string }) & { dataType?: DataType }

export function enteredBy(context: KeypadContext, entry: Entry): Entered {
  const { draft, value } = entry
  const { dataTypes } = buildAddressKeypadModel(context, draft)
  const dataType = dataTypes.length > 0 ? draft.dataType : undefined
  if (isValueEntry(context, entry)) return { constant: Number(value), dataType }
  const isNone = context.allowEmpty && !draft.indexText
  return { address: isNone ? '' : addressFromDraft(context, draft), dataType }
}

/** The program with it in the place that the keypad was opened for. */
export function withEntered(
  document: PlcProgramDocument,
  target: SelectedTarget,
  { kind, paramKey }: KeypadContext,
  entered: Entered,
): PlcProgramDocument {
  const { rungId } = target
  if (target.kind === 'rung') return document
  if (target.kind === 'action') {
    const { actionId } = target
    const key = paramKey as keyof LadderAction
    const { dataType } = entered
    const typed = dataType ? setDataType(document, rungId, actionId, dataType) : document
    return 'constant' in entered
      ? setActionConstant(typed, rungId, actionId, key, entered.constant)
      : setActionAddress(typed, rungId, actionId, key, entered.address)
  }
  const { nodeId } = target
  if (kind === 'contact')
    return 'address' in entered ? setContactAddress(document, rungId, nodeId, entered.address) : document
  const side = paramKey as 'left' | 'right'
  return 'constant' in entered
    ? setCompareConstant(document, rungId, nodeId, side, entered.constant)
    : setCompareAddress(document, rungId, nodeId, side, entered.address)
}
