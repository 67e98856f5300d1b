import type { SwitchConfig } from '#view/schematic/model/scene-json.ts'
import { clampSwitchPosition, normalizeChangeOverSwitchConfig } from '#view/schematic/model/switch-config.ts'
import { symbolPins } from '#view/schematic/model/symbol-shape.ts'
import { toUpperTag } from '#view/schematic/model/tags.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { createSchemaSymbol, serializeSymbol } from '#view/schematic/symbols/symbol.ts'

export function switchOptions({ selection: { symbol } }: Desk): { config: SwitchConfig; tag: string } | null {
  if (symbol?.symbolType !== 'configurable_change_over_switch') return null
  return {
    config: normalizeChangeOverSwitchConfig(symbol.switchConfig),
    tag: symbol.displayTag || symbol.tagName || 'SA',
  }
}

/** Rebuilds the chosen switch. Terminals that remain keep their lines. */
export function configureSwitch(
  { selection: { symbol }, sheet, edits }: Desk,
  config: SwitchConfig,
  tag?: string,
): boolean {
  if (symbol?.symbolType !== 'configurable_change_over_switch') return false
  const name = tag === undefined ? symbol.displayTag : toUpperTag(tag)
  if (!name) throw new Error('显示编号不能为空')
  return edits.edit('schema.selection.configurableSwitch.update', () => {
    const switchConfig = normalizeChangeOverSwitchConfig(config)
    const switchPosition = clampSwitchPosition(symbol.switchPosition, switchConfig)
    const record = { ...serializeSymbol(symbol), switchConfig, switchPosition, tagName: name, displayTag: name }
    const surplus = symbol.pinList.slice(symbolPins(record).length)
    for (const pin of surplus) {
      for (const id of [...pin.lines]) sheet.lineManager.removeLine(id)
      sheet.pinManager.removePin(pin.id)
    }
    const lines = new Map(symbol.pinList.map((pin) => [pin.id, pin.lines]))
    const changed = createSchemaSymbol(record, sheet.pinManager)
    for (const pin of changed.pinList) for (const id of lines.get(pin.id) ?? []) pin.addLine(id)
    sheet.symbols.set(symbol.id, changed)
  })
}
