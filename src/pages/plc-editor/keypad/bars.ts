// The choices above the keys: what kind of value stands in the place, and how wide it is.
import { buildAddressKeypadModel, type KeypadContext } from '#plc/keypad.ts'
import { chooseAddress, chooseConstant, chooseShape, chooseWidth, type Entry } from './entry.ts'

interface Option {
  text: string
  on: boolean
  chosen: () => Entry
}

export function barsOf(context: KeypadContext, entry: Entry): Option[][] {
  const { supportsConst, shapeOptions, bitGroupWidths, dataTypes } = buildAddressKeypadModel(context, entry.draft)
  const { isConstant, draft } = entry
  const isSiemens = context.dialect === 'siemens'
  const shapes = shapeOptions.map(
    ({ value, label }): Option => ({
      text: label,
      on: draft.shape === value && (isSiemens || !isConstant),
      chosen: () => chooseShape(context, entry, value),
    }),
  )
  const constant: Option = {
    text: isSiemens ? '常量' : '常量 K',
    on: isConstant,
    chosen: () => chooseConstant(entry),
  }
  const address: Option = { text: '地址', on: !isConstant, chosen: () => chooseAddress(entry) }
  const widths = bitGroupWidths.map(
    (width): Option => ({
      text: `K${width}`,
      on: draft.bitGroupWidth === width,
      chosen: () => chooseWidth(entry, width),
    }),
  )
  const constants = supportsConst ? [constant] : []
  // The FX family chooses between all of them at once.
  const kinds = isSiemens || shapes.length === 0 ? [address, ...constants] : [...constants, ...shapes.toReversed()]
  const types = isSiemens && (!isConstant || dataTypes.length > 0) ? shapes : []
  // A single one is no choice.
  return [kinds, types, isConstant ? [] : widths].filter(({ length }) => length > 1)
}
