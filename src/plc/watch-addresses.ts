// Address work for the watch lists of a running program.
import {
  formatBitAddressForDialect,
  formatOperandAddress,
  normalizeSymbolAddress,
  parseOperandAddress,
} from './address.ts'
import type { LogicNodeOf } from './types.ts'

/** The node, then everything below it, depth first. */
export function walkLogicTree<Ref>(node: LogicNodeOf<Ref>, visit: (node: LogicNodeOf<Ref>) => void) {
  visit(node)
  if (node.type !== 'series' && node.type !== 'parallel') return
  for (const child of node.children) walkLogicTree(child, visit)
}

/** In bits; a foreign program may ask for any length. */
const LARGEST_AREA = 65536

/** The bits from an address upward, when it lies in the area. */
export function collectBits(area: string, text: string | undefined, count: number, indexes: Set<number>) {
  const ref = parseOperandAddress(normalizeSymbolAddress(text))
  if (ref?.area !== area.toUpperCase()) return
  for (let offset = 0; offset < Math.min(count, LARGEST_AREA); offset++) indexes.add(ref.index + offset)
}

/** The name under which a watch list shows a bit. */
export function formatWatchKey(dialect: string, area: string, index: number): string {
  const name = area.toUpperCase()
  if (dialect === 'siemens' && /^(SM|[IQMS])$/.test(name)) return `${name}${Math.floor(index / 8)}.${index % 8}`
  return formatBitAddressForDialect(dialect, formatOperandAddress(area, index))
}

const WIDTHS = new Map([
  ['B', 8],
  ['W', 16],
  ['D', 32],
])

/** The single bits of a Siemens byte, word or double word, highest flat index first. */
export function listWordBits(
  addressArea: string,
  byte: number,
  states: ReadonlyMap<number, boolean>,
): { label: string; on: boolean }[] | undefined {
  const match = /^(SM|[QIMS])([BWD])$/.exec(addressArea.toUpperCase())
  if (!match) return undefined
  const width = WIDTHS.get(match[2]!)!
  return Array.from({ length: width }, (_, position) => {
    const index = 8 * byte + width - 1 - position
    return { label: `${match[1]}${Math.floor(index / 8)}.${index % 8}`, on: states.get(index) === true }
  })
}
