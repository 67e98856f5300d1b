import { catalogueItem } from '#catalogue/symbols/palette.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { hasOwnTag } from '#view/schematic/runtime/selection-record.ts'
import { bind, bindByTag } from './binding.ts'
import { copySymbol } from './place-symbol.ts'
import { nextDeviceTag, nextOwnTag, ownTagPrefix, suggestTag } from './suggest-tag.ts'

/** Puts a copy of the chosen symbol beside it, as another part of the same device. Of a main contact that has only one. */
export function duplicate({ selection, sheet, edits }: Desk): boolean {
  const { symbol } = selection
  if (!symbol) return false
  let copyId = ''
  const done = edits.edit('selection.duplicate', () => {
    const copy = copySymbol(sheet, symbol)
    copyId = copy.id
    const device = sheet.deviceRegistry.get(symbol.deviceId)
    const prefix = ownTagPrefix(symbol.symbolType)
    const main = symbol.symbolRole === 'main' ? catalogueItem(symbol.symbolType) : undefined
    if (main) bindByTag(sheet, copy, suggestTag(sheet, main, []), 'contactor')
    else if (device) bind(sheet, copy, device, symbol.displayTag)
    else if (hasOwnTag(symbol) && prefix && symbol.tagName) {
      const tag = nextOwnTag(sheet, prefix)
      Object.assign(copy, { tagName: tag, displayTag: tag })
    }
  })
  if (done) selection.select({ kind: 'symbol', id: copyId })
  return done
}

/** Copies all symbols of the chosen one's device, as a new device. */
export function duplicateDevice({ selection, sheet, edits }: Desk): boolean {
  const { deviceRegistry } = sheet
  const device = deviceRegistry.get(selection.symbol?.deviceId)
  if (!device) return false
  const members = sheet.membersOf(device.deviceId)
  let lastId = ''
  const done = edits.edit('schema.selection.duplicateDeviceGroup', () => {
    const twin = deviceRegistry.createDevice(device.deviceType, nextDeviceTag(sheet, device.deviceType))
    for (const member of members) {
      const copy = copySymbol(sheet, member)
      bind(sheet, copy, twin, twin.tagName)
      lastId = copy.id
    }
  })
  if (done) selection.select({ kind: 'symbol', id: lastId })
  return done
}
