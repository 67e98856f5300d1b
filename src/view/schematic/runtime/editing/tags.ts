import { isTimerCoil } from '#catalogue/symbols/index.ts'
import type { BindOptions, BindResult, RenameOptions } from '#view/schematic/commands.ts'
import { parseTag, SchemaTagInfer, toUpperTag } from '#view/schematic/model/tags.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { delaySecondsOf } from '#view/schematic/runtime/run/timer-coils.ts'
import { canRename, hasOwnTag } from '#view/schematic/runtime/selection-record.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { displayTagOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { bind, bindByTag, deviceTypeFor, deviceTypesOf, isContact } from './binding.ts'
import { nextOwnTag, ownTagPrefix } from './suggest-tag.ts'

/** What the dialog needs that gives the chosen symbol another tag. */
export function renameOptions({ selection: { symbol }, sheet }: Desk): RenameOptions | null {
  if (!symbol || !canRename(symbol)) return null
  const own = hasOwnTag(symbol)
  const prefix = ownTagPrefix(symbol.symbolType)
  const isTimer = isTimerCoil(symbol)
  return {
    title: '修改编号',
    helperText: own ? '只修改当前符号自身的编号。' : '修改当前符号使用的编号，也可以在编号后追加显示说明。',
    tagTips: own
      ? '支持直接输入 SPDT、KM、KA、FR、SB、SQ，也支持 SPDT1、KM1、KA1、FR1、SQ1 这类编号。'
      : '支持 SPDT、KM1、KA1、FR1 这类编号，也支持 KM1 自锁、KM1 接触器 这类显示名；联动按开头编号归组。',
    suggestedTag: own
      ? symbol.displayTag || symbol.tagName || (prefix && nextOwnTag(sheet, prefix))
      : displayTagOf(symbol),
    showInteractionMode: false,
    showDelaySecondsInput: isTimer,
    ...(isTimer && { suggestedDelaySeconds: delaySecondsOf(symbol) }),
  }
}

/** Gives the chosen symbol another tag, and a timer another delay. Says whether either was new. */
export function rename({ selection: { symbol }, sheet, edits }: Desk, tag: string, delaySeconds?: number): boolean {
  if (!symbol || !canRename(symbol)) return false
  if (!toUpperTag(tag)) throw new Error('编号不能为空')
  return edits.edit('schema.selection.rename', () => {
    if (isTimerCoil(symbol) && delaySeconds !== undefined)
      symbol.delaySeconds = delaySecondsOf({
        delaySeconds: Number.isFinite(delaySeconds) ? delaySeconds : symbol.delaySeconds,
      })
    if (hasOwnTag(symbol)) Object.assign(symbol, { tagName: toUpperTag(tag), displayTag: toUpperTag(tag) })
    else bindByTag(sheet, symbol, tag, deviceTypeFor(sheet, symbol.symbolType, tag, symbol.deviceType))
  })
}

export function bindOptions({ selection: { symbol }, sheet }: Desk): BindOptions | null {
  const types = symbol ? deviceTypesOf(symbol.symbolType) : []
  if (!symbol || !types[0]) return null
  const suggestedTag = symbol.displayTag || sheet.deviceRegistry.getRecommendedTag(types[0])
  const inferred = SchemaTagInfer(suggestedTag)
  return {
    title: '绑定设备',
    helperText: '可直接指定当前触点属于接触器、中间继电器或其他设备，也可以点下方已有设备快速绑定。',
    suggestedTag,
    suggestedDeviceType: symbol.deviceType ?? (inferred && types.includes(inferred) ? inferred : types[0]),
    allowedDeviceTypes: types,
    existingDevices: devicesOf(sheet, symbol),
  }
}

const devicesOf = ({ deviceRegistry }: Sheet, { symbolType }: SchemaSymbol): BindOptions['existingDevices'] =>
  deviceRegistry
    .getAll()
    .filter(({ deviceType }) => deviceTypesOf(symbolType).includes(deviceType))
    .map(({ deviceId, tagName, deviceType, bindingKey, members }) => {
      return { deviceId, tagName, deviceType, bindingKey, memberCount: members.length }
    })
    .sort((a, b) => a.deviceType.localeCompare(b.deviceType) || a.tagName.localeCompare(b.tagName))

/** Makes the chosen contact part of a device, or all of these. Says whether any was part of another one. */
export function bindSelected(
  { selection, sheet, edits }: Desk,
  { tagName, deviceType }: BindResult,
  contactIds: readonly string[] = selection.symbol ? [selection.symbol.id] : [],
): boolean {
  const symbols = contactIds.flatMap((id) => sheet.symbols.get(id) ?? [])
  if (symbols.some(({ symbolType }) => !isContact(symbolType) || !deviceTypesOf(symbolType).includes(deviceType)))
    throw new Error('当前符号不支持手动绑定设备')
  const parsed = parseTag(tagName)
  if (!parsed.tagName) throw new Error('编号不能为空')
  const known = sheet.deviceRegistry.findByTag(deviceType, tagName)?.deviceId
  const strangers = symbols.filter(({ deviceId }) => !deviceId || deviceId !== known)
  if (strangers.length === 0) return false
  return edits.edit('schema.selection.bind', () => {
    const { device } = sheet.deviceRegistry.resolveDevice(deviceType, parsed.tagName)
    for (const symbol of strangers) bind(sheet, symbol, device, parsed.displayTag)
  })
}
