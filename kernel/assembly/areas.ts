// The device areas of each dialect and their places in the image.
import { letterAt } from './characters'
import { Json } from './json-reader'
import { Dialect, dialect } from './state'

export enum Shape {
  /** No such device: reads as 0 and keeps nothing. */
  None,
  Constant,
  Bit,
  Timer,
  Counter,
  /** Siemens bytes, words and double words, the high byte first. */
  Byte,
  Word,
  Double,
  /** A 16-bit register, and two of them as one number, the low word first. */
  Register,
  LongRegister,
  /** Neighbouring bits as one number. */
  Group,
}

export class Area {
  constructor(
    public name: string,
    public shape: Shape,
    /** Where it begins in the image, in bits. */
    public start: i32,
    public highest: i32,
  ) {}

  /** Bits from one index to the next: Siemens words are numbered by their first byte. */
  get step(): i32 {
    if (this.shape == Shape.Register) return 16
    return this.shape >= Shape.Byte ? 8 : 1
  }

  get end(): i32 {
    return this.start + (this.highest + 1) * this.step
  }

  /** Bits of one device. */
  get size(): i32 {
    if (this.shape == Shape.Word || this.shape == Shape.Register) return 16
    if (this.shape == Shape.Double) return 32
    return this.shape == Shape.Byte ? 8 : 1
  }
}

let laidOut = 0

function area(table: Area[], name: string, shape: Shape, highest: i32): void {
  const made = new Area(name, shape, laidOut, highest)
  table.push(made)
  laidOut = made.end
}

/** Bits of one Siemens area with the bytes, words and double words over them. */
function siemensArea(table: Area[], bits: string, byte: string, word: string, double: string, highestByte: i32): void {
  const start = laidOut
  area(table, bits, Shape.Bit, highestByte * 8 + 7)
  table.push(new Area(byte, Shape.Byte, start, highestByte))
  table.push(new Area(word, Shape.Word, start, highestByte))
  table.push(new Area(double, Shape.Double, start, highestByte))
}

function siemensAreas(): Area[] {
  const table: Area[] = []
  laidOut = 0
  siemensArea(table, 'I', 'IB', 'IW', 'ID', 31)
  siemensArea(table, 'Q', 'QB', 'QW', 'QD', 31)
  siemensArea(table, 'M', 'MB', 'MW', 'MD', 31)
  siemensArea(table, 'S', 'SB', 'SW', 'SD', 31)
  siemensArea(table, 'V', 'VB', 'VW', 'VD', 8191)
  siemensArea(table, 'SM', 'SMB', 'SMW', 'SMD', 2047)
  area(table, 'T', Shape.Timer, 255)
  area(table, 'C', Shape.Counter, 255)
  return table
}

function registerAreas(inputs: i32, numbers: i32): Area[] {
  const table: Area[] = []
  laidOut = 0
  area(table, 'X', Shape.Bit, inputs)
  area(table, 'Y', Shape.Bit, inputs)
  area(table, 'M', Shape.Bit, 8511)
  area(table, 'S', Shape.Bit, 4095)
  area(table, 'T', Shape.Timer, numbers)
  area(table, 'C', Shape.Counter, numbers)
  area(table, 'B', Shape.Bit, 32767)
  area(table, 'D', Shape.Register, 8511)
  area(table, 'R', Shape.Register, 32767)
  area(table, 'W', Shape.Register, 32767)
  return table
}

const SIEMENS = siemensAreas()
const FX = registerAreas(255, 255)
const INOVANCE = registerAreas(1023, 511)

function areas(): Area[] {
  return dialect == Dialect.Siemens ? SIEMENS : dialect == Dialect.Inovance ? INOVANCE : FX
}

export function areaNamed(name: string): Area | null {
  const table = areas()
  for (let i = 0; i < table.length; i++) if (table[i].name == name) return table[i]
  return null
}

export function areaOf(name: Json): Area | null {
  const table = areas()
  for (let i = 0; i < table.length; i++) if (name.is(table[i].name)) return table[i]
  return null
}

/** By the one letter that the fast step carries. */
export function areaLettered(letter: u8): Area | null {
  const table = areas()
  for (let i = 0; i < table.length; i++) {
    const name = table[i].name
    if (name.length == 1 && letterAt(name, 0) == letter) return table[i]
  }
  return null
}
