// What data instructions do while they have power, written from the devices' point of view. The kernel is measured
// against this, so it shares no idea with the kernel's code: numbers are taken apart digit by digit, blocks are copied
// cell by cell.
import type { DeviceRef, Dialect, EngineAction } from '#plc/types.ts'
import type { Operand, ReferenceMemory } from './reference-memory.ts'

const CARRY: DeviceRef = { area: 'M', index: 8022 }

export class DataInstruction {
  readonly memory: ReferenceMemory
  readonly action: EngineAction
  readonly dialect: Dialect
  readonly long: boolean
  readonly real: boolean

  constructor(memory: ReferenceMemory, action: EngineAction, dialect: Dialect) {
    this.memory = memory
    this.action = action
    this.dialect = dialect
    this.long = dialect !== 'siemens' && action.fxDouble === true
    this.real = action.dataType === 'real'
  }

  number = (operand: Operand) => this.memory.number(operand, this.long)
  get left() {
    return this.number(this.action.left)
  }
  get right() {
    return this.number(this.action.right)
  }
  get source() {
    return this.number(this.action.source)
  }
  get held() {
    return this.number(this.action.target)
  }
  get width() {
    return this.memory.width(this.action.target, this.long)
  }
  put = (value: number) => this.memory.store(this.action.target, value, this.long)

  /** The bits of a number in the width of the target, lowest first. */
  bits(value: number): boolean[] {
    return Array.from({ length: this.width }, (_, i) => ((value >> i) & 1) === 1)
  }
  putBits(bits: boolean[]): void {
    this.put(bits.reduce((sum, bit, i) => sum | (Number(bit) << i), 0))
  }

  /** The sum, product or quotient of two real numbers, with what the markers say about it. */
  putReal(exact: (left: number, right: number) => number): void {
    const { memory } = this
    const { left, right, target } = this.action
    const result = Math.fround(exact(memory.real(left), memory.real(right)))
    memory.storeReal(target, result)
    const ref = memory.refOf(target)
    if (memory.has(ref) && memory.bytes(ref) === 4)
      this.tell('SM', 8, [Object.is(Math.abs(result), 0), Math.abs(result) > 3.5e38, result < 0])
  }

  /** A sum as it is, before it is cut to the width of its place. */
  putSum(exact: number): void {
    this.put(exact)
    const { memory, held } = this
    const ref = memory.refOf(this.action.target)
    if (!memory.has(ref, this.long ? 2 : 1) || memory.isBit(ref)) return
    const marks = { zero: held === 0, small: exact < held, large: exact > held }
    if (this.dialect === 'siemens') this.tell('SM', 8, [marks.zero, marks.small || marks.large, held < 0])
    else this.tell('M', 8020, [marks.zero, marks.small, marks.large])
  }
  /** Neighbouring markers; in a PLC that has no such area nothing happens. */
  tell(area: string, first: number, states: boolean[]): void {
    states.forEach((on, i) => {
      this.memory.turn({ area, index: first + i }, on)
    })
  }
  /** In the smaller makes nothing but a sum is marked. */
  putMarked(exact: number): void {
    if (this.dialect === 'siemens') this.putSum(exact)
    else this.put(exact)
  }
  sum(exact: (left: number, right: number) => number): void {
    if (this.real) this.putReal(exact)
    else this.putSum(exact(this.left, this.right))
  }

  /** The element of a block that many places further on. */
  element(ref: DeviceRef, place: number): DeviceRef {
    const size = this.memory.bytes(ref) || (this.long ? 2 : 1)
    return { ...ref, index: ref.index + place * size }
  }
  /** Whether a block of words lies in its area. */
  block(ref: Operand, count: number): ref is DeviceRef {
    const start = this.memory.refOf(ref)
    if (!start || this.memory.isBit(start)) return false
    return this.memory.has(start, count * (this.long ? 2 : 1))
  }

  copy(from: DeviceRef[], to: DeviceRef[]): void {
    const values = from.map((ref) => this.memory.number(ref, this.long))
    values.forEach((value, i) => {
      this.memory.store(to[i], value, this.long)
    })
  }
  elements = (ref: DeviceRef, count: number) => Array.from({ length: count }, (_, i) => this.element(ref, i))

  /** Marks one of three neighbouring bits. */
  mark(place: number): void {
    const target = this.action.target as DeviceRef
    if (!this.memory.isBit(target) || !this.memory.has(target, 3)) return
    for (let i = 0; i < 3; i++) this.memory.turn({ ...target, index: target.index + i }, i === place)
  }

  /** Moves a run of cells by `count`; the entering ones come from elsewhere and are read first. */
  shiftRun(run: DeviceRef[], entering: DeviceRef[], up: boolean): void {
    const kept = up ? run.slice(0, run.length - entering.length) : run.slice(entering.length)
    this.copy(up ? [...entering, ...kept] : [...kept, ...entering], run)
  }
}

const digits = (data: DataInstruction) => (data.width >= 32 ? 8 : 4)

/** What has no place in the target, or is no number at all, is only marked. */
function convert(data: DataInstruction, value: number, isSound: boolean, mark: number) {
  if (isSound) data.put(value)
  data.tell('SM', mark, [!isSound])
}

function toBcd(data: DataInstruction) {
  const text = String(data.source)
  convert(data, Number.parseInt(text, 16) | 0, data.source >= 0 && text.length <= digits(data), 14)
}

function fromBcd(data: DataInstruction) {
  const text = (data.source >>> 0).toString(16).slice(-digits(data))
  convert(data, Number(text), /^\d+$/.test(text), 14)
}

function toWhole(data: DataInstruction, value: number, bits: number) {
  convert(data, value, Math.abs(value + 0.5) <= 2 ** (bits - 1), 9)
}
const realSource = ({ memory, action }: DataInstruction) => memory.real(action.source)
const halfAway = (value: number) => Math.sign(value) * Math.floor(Math.abs(value) + 0.5)

function moveBlock(data: DataInstruction, most: number) {
  const { source, target } = data.action
  const count = data.number(data.action.count)
  if (count < 1 || count > most || !data.block(source, count) || !data.block(target, count)) return
  if (data.memory.bytes(source) === data.memory.bytes(target))
    data.copy(data.elements(source, count), data.elements(target, count))
}

function fill(data: DataInstruction) {
  const { target } = data.action
  const count = data.number(data.action.count)
  const value = data.source
  if (count < 1 || count > 512 || !data.block(target, count)) return
  for (const ref of data.elements(target, count)) data.memory.store(ref, value, data.long)
}

function shiftBits(data: DataInstruction, up: boolean) {
  const { start, input, length = 0, shiftCount = 1 } = data.action
  const { memory } = data
  if (!start || !input || !memory.isBit(start) || !memory.isBit(input)) return
  if (shiftCount < 1 || shiftCount > length || !memory.has(start, length) || !memory.has(input, shiftCount)) return
  const run = (ref: DeviceRef, size: number) =>
    Array.from({ length: size }, (_, i) => ({ ...ref, index: ref.index + i }))
  const cells = run(start, length)
  const entering = run(input, shiftCount)
  const order = up ? [...entering, ...cells.slice(0, length - shiftCount)] : [...cells.slice(shiftCount), ...entering]
  const states = order.map((ref) => memory.on(ref))
  data.tell('SM', 9, [memory.on(cells.at(-1))])
  cells.forEach((ref, i) => {
    memory.turn(ref, states[i]!)
  })
}

function shiftWords(data: DataInstruction, up: boolean) {
  const { source, target, length = 0, shiftWords: words = 0 } = data.action
  if (length > 512 || words < 1 || words > length || !data.block(target, length) || !data.block(source, words)) return
  data.shiftRun(data.elements(target, length), data.elements(source, words), up)
}

/** Shifts one place at a time and tells the last bit that left. */
function places(data: DataInstruction, value: number, up: boolean, round: boolean, most = 31): boolean | undefined {
  const { bits: count = 0 } = data.action
  if (count < 0 || count > most || !data.memory.has(data.memory.refOf(data.action.target))) return undefined
  const bits = data.bits(value)
  let out: boolean | undefined
  for (let i = 0; i < count; i++) {
    out = up ? bits.pop()! : bits.shift()!
    if (up) bits.unshift(round && out)
    else bits.push(round && out)
  }
  data.putBits(bits)
  return out
}

function marked(data: DataInstruction, up: boolean, round: boolean) {
  const out = places(data, data.source, up, round)
  if (out !== undefined) data.tell('SM', 8, [data.held === 0, out])
}

function throughCarry(data: DataInstruction, up: boolean, round: boolean, most: number) {
  const out = places(data, data.held, up, round, most)
  if (out !== undefined) data.memory.turn(CARRY, out)
}

/** In FX, a 16-bit product and the remainder of a quotient take the next register too. */
function pair(data: DataInstruction, low: number, high: number) {
  const target = data.action.target as DeviceRef
  const next = { ...target, index: target.index + 1 }
  if (!data.memory.has(next)) return
  data.memory.store(target, low)
  data.memory.store(next, high)
}
const fillsPair = (data: DataInstruction) =>
  data.dialect === 'fx' && !data.long && data.memory.refOf(data.action.target)?.area === 'D'

function multiply(data: DataInstruction) {
  const product = Math.imul(data.left, data.right)
  if (data.real) data.putReal((left, right) => left * right)
  else if (fillsPair(data)) pair(data, product, product >> 16)
  else data.putMarked(data.left * data.right)
}

function divide(data: DataInstruction) {
  const { left } = data
  const right = data.real ? data.memory.real(data.action.right) : data.right
  data.tell('SM', 11, [right === 0])
  if (right === 0) return
  if (data.real) return data.putReal((left, right) => left / right)
  const quotient = Math.trunc(left / right)
  if (fillsPair(data)) pair(data, quotient | 0, left % right)
  else data.putMarked(quotient)
}

function zone(data: DataInstruction) {
  const value = data.number(data.action.value)
  const inside = value <= data.number(data.action.upper) ? 1 : 2
  data.mark(value < data.number(data.action.lower) ? 0 : inside)
}

function exchange(data: DataInstruction) {
  const { first, second } = data.action
  const values = [data.number(first), data.number(second)] as const
  data.memory.store(first, values[1], data.long)
  data.memory.store(second, values[0], data.long)
}

function swapBytes(data: DataInstruction) {
  const bits = data.bits(data.held)
  const words = [bits.slice(0, 16), bits.slice(16)]
  data.putBits(words.flatMap((word) => [...word.slice(8), ...word.slice(0, 8)]))
}

export const DATA_INSTRUCTIONS: Readonly<Record<string, (data: DataInstruction) => void>> = {
  mov: (data) => data.put(data.source),
  cml: (data) => data.put(~data.source),
  inv: (data) => data.put(~data.source),
  bmov: (data) => moveBlock(data, 512),
  blkmov: (data) => moveBlock(data, 255),
  fmov: fill,
  xch: exchange,
  swap: swapBytes,
  add: (data) => data.sum((left, right) => left + right),
  sub: (data) => data.sum((left, right) => left - right),
  mul: multiply,
  div: divide,
  mod: (data) => data.right && data.put(data.left % data.right),
  min: (data) => data.put(Math.min(data.left, data.right)),
  max: (data) => data.put(Math.max(data.left, data.right)),
  inc: (data) => data.putMarked(data.held + 1),
  dec: (data) => data.putMarked(data.held - 1),
  neg: (data) => data.put(-data.source),
  abs: (data) => data.put(Math.abs(data.source)),
  bcd: toBcd,
  bin: fromBcd,
  ibcd: toBcd,
  bcdi: fromBcd,
  itd: (data) => data.put(data.source),
  dti: (data) => toWhole(data, data.source, 16),
  round: (data) => toWhole(data, halfAway(realSource(data)), 32),
  trunc: (data) => toWhole(data, Math.trunc(realSource(data)), 32),
  wand: (data) => data.put(data.left & data.right),
  wor: (data) => data.put(data.left | data.right),
  wxor: (data) => data.put(data.left ^ data.right),
  cmp: (data) => data.mark(data.left > data.right ? 0 : data.left === data.right ? 1 : 2),
  between: zone,
  shl: (data) => marked(data, true, false),
  shr: (data) => marked(data, false, false),
  srol: (data) => marked(data, true, true),
  sror: (data) => marked(data, false, true),
  rol: (data) => throughCarry(data, true, true, 31),
  ror: (data) => throughCarry(data, false, true, 31),
  sfl: (data) => throughCarry(data, true, false, 16),
  sfr: (data) => throughCarry(data, false, false, 16),
  sft: (data) => shiftBits(data, true),
  sftr: (data) => shiftBits(data, false),
  wsfl: (data) => shiftWords(data, true),
  wsfr: (data) => shiftWords(data, false),
}
