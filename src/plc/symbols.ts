// The symbol table, and which rungs show its names.
import { normalizeSymbolAddress } from './address.ts'
import { collectRungRefs } from './references.ts'
import type { PlcProgramDocument, SymbolEntry } from './types.ts'

export const symbolFor = ({ metadata }: PlcProgramDocument, address: string): SymbolEntry | undefined => {
  const key = normalizeSymbolAddress(address)
  return metadata.symbolTable?.find((entry) => normalizeSymbolAddress(entry.address) === key)
}

/** Entries as people typed them; those without a name or an address are left out. */
export function setSymbolTable(document: PlcProgramDocument, entries: readonly SymbolEntry[]): PlcProgramDocument {
  const symbolTable = entries.flatMap((entry) => {
    const { comment, ...rest } = entry
    const address = normalizeSymbolAddress(entry.address)
    const symbol = entry.symbol.trim()
    const note = comment?.trim()
    return address && symbol ? [{ ...rest, address, symbol, ...(note && { comment: note }) }] : []
  })
  return { ...document, metadata: { ...document.metadata, symbolTable } }
}

/** The name of one address; a blank one removes its entry. */
export function setSymbol(document: PlcProgramDocument, address: string, symbol: string): PlcProgramDocument {
  const table = document.metadata.symbolTable ?? []
  const known = symbolFor(document, address)
  const name = symbol.trim()
  if (name === (known?.symbol ?? '')) return document
  if (!known) return setSymbolTable(document, [...table, { address, symbol: name }])
  return setSymbolTable(
    document,
    table.flatMap((entry) => (entry === known ? (name ? { ...entry, symbol: name } : []) : entry)),
  )
}

/** The rungs that name one of the addresses, however these are written. */
function rungsNaming({ rungs }: PlcProgramDocument, addresses: Iterable<string>): string[] {
  const keys = new Set([...addresses].map(normalizeSymbolAddress))
  return rungs
    .filter((rung) => collectRungRefs(rung).some((ref) => keys.has(normalizeSymbolAddress(ref))))
    .map(({ id }) => id)
}

/** What the table says about each address. */
const entriesOf = ({ metadata }: PlcProgramDocument) =>
  new Map(
    (metadata.symbolTable ?? []).map(({ address, symbol, comment = '' }) => [
      normalizeSymbolAddress(address),
      `${symbol}\n${comment}`,
    ]),
  )

/**
 * The rungs of `after` that look different from before, in their order. Edits share the rungs that they leave alone; a
 * rung that hangs on a changed one moves with it.
 */
export function changedRungIds(before: PlcProgramDocument, after: PlcProgramDocument): string[] {
  const old = new Set(before.rungs)
  const changed = new Set(after.rungs.filter((rung) => !old.has(rung)).map(({ id }) => id))
  if (before.metadata.symbolTable !== after.metadata.symbolTable) {
    const [was, is] = [entriesOf(before), entriesOf(after)]
    const renamed = new Set([...was.keys(), ...is.keys()].filter((address) => was.get(address) !== is.get(address)))
    if (renamed.size) for (const id of rungsNaming(after, renamed)) changed.add(id)
  }
  // Rungs hang on earlier ones.
  for (const { id, branchFrom } of after.rungs) if (branchFrom && changed.has(branchFrom.rungId)) changed.add(id)
  return after.rungs.flatMap(({ id }) => (changed.has(id) ? id : []))
}
