// The bits that a number sets when it is moved to outputs or markers.
import { parseOperandAddress } from '#plc/address.ts'
import { byteAreaWidth } from '#plc/data-types.ts'
import type { KeypadContext } from '#plc/keypad.ts'
import { bitGroupSize, isBitGroup } from '#plc/operands.ts'
import { formatWatchKey } from '#plc/watch-addresses.ts'

interface Span {
  size: number
  /** The address of a bit of the value, the lowest being 0. */
  nameOf: (bit: number) => string
}

function spanOf({ action, dialect, paramKey }: KeypadContext): Span | null {
  const target = action?.type === 'mov' && paramKey === 'source' ? action.target : undefined
  const first = parseOperandAddress(isBitGroup<string>(target) ? target.ref : target)
  if (!first) return null
  if (isBitGroup<string>(target)) {
    return { size: bitGroupSize(target), nameOf: (bit) => formatWatchKey(dialect, first.area, first.index + bit) }
  }
  const width = dialect === 'siemens' ? byteAreaWidth(first.area) : undefined
  const memory = first.area.slice(0, -1)
  if (!width || memory === 'V') return null
  // Words lie in the memory with their high byte first.
  const byteOf = (bit: number) => first.index + width - 1 - Math.floor(bit / 8)
  return { size: width * 8, nameOf: (bit) => `${memory}${byteOf(bit)}.${bit % 8}` }
}

/** Nothing for other targets. */
export function moveBitsText(context: KeypadContext, value: number): string {
  const span = spanOf(context)
  if (!span) return ''
  const bits = Array.from({ length: span.size }, (_, bit) => (BigInt(Math.trunc(value)) >> BigInt(bit)) & 1n)
  const digits = bits
    .toReversed()
    .join('')
    .replace(/.{4}(?=.)/g, '$& ')
  const set = bits.flatMap((on, bit) => (on ? span.nameOf(bit) : []))
  return `二进制 ${digits} · ${set.length ? `置位 ${set.join(' ')}` : '全部为 0'}`
}
