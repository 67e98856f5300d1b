// The device memory as plain maps, bit by bit: slow, and nothing like the kernel's packed image.
import { byteAreaWidth } from '#plc/data-types.ts'
import { dialectProfile } from '#plc/dialects.ts'
import type { DeviceRef, Dialect, EngineOperand } from '#plc/types.ts'

/** In FX programs, bit groups and data instructions also reach areas that the FX profile doesn't list. */
const FX_EXTRAS: Readonly<Record<string, number>> = { S: 4095, B: 32767, R: 32767, W: 32767 }
/**
 * Outside the 'siemens' dialect isBit turns these areas down, since a cell there holds a 16-bit
 * number. T and C are absent, so their contacts pass as bits.
 */
const REGISTERS = new Set(['D', 'R', 'W'])

export type Operand = EngineOperand | DeviceRef | number | undefined

const key = ({ area, index }: DeviceRef) => `${area}${index}`
/**
 * Moves the field's top bit up to bit 31 and back, which copies the sign down: 65535 with 16 bits
 * becomes -1.
 */
const signed = (value: number, bits: number) => (value << (32 - bits)) >> (32 - bits)

/**
 * Reads go through cell, where a forced entry hides the stored one. Writes by turn and store still
 * land in values, so they show once the force is released. Both drop writes to devices outside the
 * bounds.
 */
export class ReferenceMemory {
  /** What stands in the devices, and what is forced over it: contacts as 0 and 1, registers as their 16 bits. */
  readonly values = new Map<string, number>()
  readonly forced = new Map<string, number>()
  /** Double words that hold real numbers. */
  readonly reals = new Set<string>()
  /** Current values of timers (in steps) and counters. */
  currentValue: (ref: DeviceRef) => number = () => 0
  private readonly bounds: Readonly<Record<string, number>>
  private readonly dialect: Dialect

  constructor(dialect: Dialect) {
    this.dialect = dialect
    const { deviceBounds } = dialectProfile(dialect)
    // Where both tables list an area, the profile's bound wins because it is spread last.
    this.bounds = dialect === 'fx' ? { ...FX_EXTRAS, ...deviceBounds } : deviceBounds
  }

  /** Whether the area has the device and `count - 1` more. */
  has(ref: DeviceRef | undefined, count = 1): ref is DeviceRef {
    if (!ref || !(ref.area in this.bounds)) return false
    const width = this.bytes(ref)
    // Bounds are the last valid index, counted in bytes for byte areas. A double word at 10 needs
    // bytes 10 to 13: 10 + 4 * 1 - 1 = 13.
    return ref.index >= 0 && ref.index + (width || 1) * count - 1 <= this.bounds[ref.area]!
  }

  /** Bytes of a Siemens byte, word or double word; 0 for everything else. */
  bytes({ area }: DeviceRef): number {
    return this.dialect === 'siemens' ? (byteAreaWidth(area) ?? 0) : 0
  }

  isBit(ref: DeviceRef | undefined): boolean {
    return this.has(ref) && !this.bytes(ref) && (this.dialect === 'siemens' || !REGISTERS.has(ref.area))
  }

  private cell(ref: DeviceRef): number {
    // A forced 0 must win over a stored 1, hence ?? and not ||.
    return this.forced.get(key(ref)) ?? this.values.get(key(ref)) ?? 0
  }

  on(ref: DeviceRef | undefined): boolean {
    return ref !== undefined && this.isBit(ref) && this.cell(ref) !== 0
  }

  turn(ref: DeviceRef | undefined, on: boolean): void {
    if (ref && this.isBit(ref)) this.values.set(key(ref), on ? 1 : 0)
  }

  /** The cells behind a number, lowest first, each with its width. */
  private cells(ref: DeviceRef, long: boolean): DeviceRef[] {
    const bytes = this.bytes(ref)
    if (!bytes) return long ? [ref, { ...ref, index: ref.index + 1 }] : [ref]
    const area = ref.area.slice(0, -1)
    // The highest address holds the lowest bits. SMW68 covers bytes 68 and 69: bits 0 to 7 are
    // SM552 to SM559, bits 8 to 15 are SM544 to SM551.
    const lowest = ref.index + bytes - 1
    return Array.from({ length: bytes * 8 }, (_, bit) => ({ area, index: (lowest - (bit >> 3)) * 8 + (bit & 7) }))
  }

  /** Bits of the number that a target holds. */
  width(operand: Operand, long: boolean): number {
    if (typeof operand !== 'object') return 32
    if ('nibbleCount' in operand) return operand.nibbleCount * 4
    const ref = this.refOf(operand)
    if (!ref) return 32
    return this.isBit(ref) ? 1 : this.bytes(ref) * 8 || (long ? 32 : 16)
  }

  refOf(operand: Operand): DeviceRef | undefined {
    if (typeof operand !== 'object') return undefined
    if ('area' in operand) return operand
    return 'ref' in operand ? operand.ref : undefined
  }

  number(operand: Operand, long = false): number {
    if (operand === undefined) return 0
    if (typeof operand === 'number') return operand | 0
    if ('kind' in operand && operand.kind === 'const') return operand.value | 0
    const ref = this.refOf(operand)!
    if ('nibbleCount' in operand) {
      const size = operand.nibbleCount * 4
      if (!this.isBit(ref) || !this.has(ref, size)) return 0
      const value = Array.from({ length: size }, (_, i) => this.cell({ ...ref, index: ref.index + i }))
      const bits = value.reduce((sum, bit, i) => sum | (bit << i), 0)
      // Four nibbles with all bits on read as -1, or as 65535 when long. Shorter groups stay
      // positive, and eight nibbles get their sign from bit 31.
      return size === 16 && !long ? signed(bits, 16) : bits
    }
    if (!this.has(ref)) return 0
    // Must come before the isBit test, which timers and counters also pass and which would return
    // the contact instead of the current value.
    if (ref.area === 'T' || ref.area === 'C') return this.currentValue(ref)
    if (this.isBit(ref)) return this.cell(ref)
    if (!this.bytes(ref)) {
      // A pair of registers has its low half first: 1 and 2 read as 1 + 2 * 65536 = 131073. If the
      // second register is out of bounds, the pair reads as 0.
      if (!long) return signed(this.cell(ref), 16)
      return this.has(ref, 2) ? this.cell(ref) | (this.cell({ ...ref, index: ref.index + 1 }) << 16) : 0
    }
    const bits = this.cells(ref, false).reduce((sum, cell, bit) => sum | (this.cell(cell) << bit), 0)
    // Words get their sign here; single bytes stay 0 to 255, and double words are already signed
    // because the OR works on 32 bits.
    return this.bytes(ref) === 2 ? signed(bits, 16) : bits
  }

  store(operand: Operand, value: number, long = false): void {
    const ref = this.refOf(operand)
    if (!this.has(ref) || ref.area === 'T' || ref.area === 'C') return
    if (typeof operand === 'object' && 'nibbleCount' in operand) {
      const size = operand.nibbleCount * 4
      if (!this.isBit(ref) || !this.has(ref, size)) return
      for (let i = 0; i < size; i++) this.turn({ ...ref, index: ref.index + i }, ((value >> i) & 1) !== 0)
    } else if (this.isBit(ref)) this.turn(ref, value !== 0)
    else if (!long || this.bytes(ref) || this.has(ref, 2)) this.fill(this.values, ref, value, long)
  }

  private fill(layer: Map<string, number>, ref: DeviceRef, value: number, long: boolean): void {
    // Cells of byte areas take one bit, registers sixteen. Storing 131073 as a long value in D0
    // puts 1 in D0 and 2 in D1.
    const size = this.bytes(ref) ? 1 : 16
    this.cells(ref, long).forEach((cell, place) => {
      layer.set(key(cell), (value >> (place * size)) & (2 ** size - 1))
    })
  }

  force(ref: DeviceRef, value: boolean | number): void {
    if (this.isBit(ref)) this.forced.set(key(ref), value ? 1 : 0)
    else this.fill(this.forced, ref, Number(value), false)
  }

  release(ref: DeviceRef): void {
    // Removes the same cells that force filled, so releasing a word also lifts forces set on
    // single bits inside it.
    for (const cell of this.isBit(ref) ? [ref] : this.cells(ref, false)) this.forced.delete(key(cell))
  }

  isReal(operand: Operand): boolean {
    const ref = this.refOf(operand)
    return ref !== undefined && this.reals.has(key(ref))
  }

  markReal(operand: Operand): void {
    const ref = this.refOf(operand)
    // Only four-byte devices qualify, so outside the 'siemens' dialect nothing gets marked here.
    if (this.has(ref) && this.bytes(ref) === 4) this.reals.add(key(ref))
  }

  real(operand: Operand): number {
    // Rounded to single precision so that a constant such as 0.1 can equal the same number read
    // back from a double word.
    if (typeof operand === 'object' && 'kind' in operand && operand.kind === 'const') return Math.fround(operand.value)
    const value = this.number(operand)
    return this.isReal(operand) ? (new Float32Array(Int32Array.of(value).buffer)[0] ?? 0) : value
  }

  storeReal(operand: Operand, value: number): void {
    const ref = this.refOf(operand)
    const single = Float32Array.of(value)
    // Tests the rounded value: 1e39 becomes Infinity as a single, and the old content stays.
    if (this.has(ref) && this.bytes(ref) === 4 && Number.isFinite(single[0]))
      this.store(operand, new Int32Array(single.buffer)[0] ?? 0)
  }

  /** The bits of an area that are on. */
  lit(area: string): Record<string, true> {
    const lit: Record<string, true> = {}
    for (const name of new Set([...this.values.keys(), ...this.forced.keys()])) {
      // The digit test below keeps areas apart whose names start alike: for area S, the key SM0
      // leaves "M0" and is skipped.
      const index = name.startsWith(area) ? name.slice(area.length) : ''
      if (/^\d+$/.test(index) && this.on({ area, index: Number(index) })) lit[index] = true
    }
    return lit
  }
}
