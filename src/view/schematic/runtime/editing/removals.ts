import type { Desk } from '#view/schematic/runtime/desk.ts'
import { isSource, removeSymbol, turnSymbol } from './place-symbol.ts'

/** Takes away what is chosen: a line, a symbol or a group. */
export function removeSelected({ selection, sheet, edits }: Desk): boolean {
  const { line, symbol, group } = selection
  const symbols = symbol ? [symbol] : group
  if (!line && symbols.length === 0) return false
  return edits.edit('selection.remove', () => {
    if (line) sheet.lineManager.removeLine(line.id)
    for (const one of symbols) removeSymbol(sheet, one)
  })
}

export function turnSelected({ selection: { symbol }, sheet, edits }: Desk): boolean {
  if (!symbol) return false
  return edits.edit('selection.rotate', () => {
    turnSymbol(symbol)
    sheet.lineManager.reroute(symbol)
  })
}

export const clearLines = ({ sheet: { lineManager }, edits }: Desk): boolean =>
  edits.edit('line.clear', () => {
    for (const { id } of [...lineManager.getAll()]) lineManager.removeLine(id)
  })

/** Takes away everything but the supplies. What is drawn from then on is another drawing. */
export function keepSources({ sheet, edits }: Desk, drawing?: string): boolean {
  const clear = () => {
    for (const { id } of [...sheet.lineManager.getAll()]) sheet.lineManager.removeLine(id)
    for (const symbol of [...sheet.symbols.values()]) if (!isSource(symbol)) removeSymbol(sheet, symbol)
  }
  return edits.edit('schema.clear.canvasKeepPower', clear, drawing)
}
