// Operands: constants, and devices as places in the image.
import { allocate } from './arena'
import { Area, areaOf, Shape } from './areas'
import { IMAGE_BYTES, readBit, readBits, writeBit, writeBits } from './image'
import { Json, Kind, wrap } from './json-reader'
import * as json from './json-writer'
import { Counter, counterAt, Timer, timerAt } from './state'

/** A place in the device memory or a constant; what instructions read and write. */
@unmanaged
export class Device {
  shape: Shape
  /** First bit in the image, for a timer or counter that of its contact; -1 for none. */
  at: i32
  /** First bit behind its area, so that a block never leaves it. */
  end: i32
  /** Bits of the value, which are those from this device to the next one in a block. */
  size: i32
  /** Number of a timer or counter; index in its area. */
  index: i32
  /** A constant as a whole number, and as the 32-bit real that the devices make of it. */
  value: i32
  single: f32

  get exists(): bool {
    return this.at >= 0
  }

  get timer(): Timer {
    return timerAt(this.index)
  }

  get counter(): Counter {
    return counterAt(this.index)
  }

  /** Bit devices from this one to the end of their area. */
  get bitsLeft(): i32 {
    return this.isBit ? this.end - this.at : 0
  }

  get isBit(): bool {
    return this.shape >= Shape.Bit && this.shape <= Shape.Counter
  }

  place(area: Area | null, index: i32): void {
    this.shape = Shape.None
    this.at = -1
    this.index = index
    if (!area || index < 0 || index > area.highest) return
    const at = area.start + index * area.step
    if (at + area.size > area.end) return
    this.shape = area.shape
    this.at = at
    this.end = area.end
    this.size = area.size
  }

  /** This register and the next one as one number, the low word first. */
  widen(): void {
    if (this.shape != Shape.Register) return
    if (this.at + 32 > this.end) return this.place(null, 0)
    this.shape = Shape.LongRegister
    this.size = 32
  }

  /** The contact. */
  get on(): bool {
    return this.isBit && readBit(this.at)
  }

  set on(value: bool) {
    if (this.isBit) writeBit(this.at, value)
  }

  get number(): i32 {
    switch (this.shape) {
      case Shape.Constant:
        return this.value
      case Shape.Bit:
        return readBit(this.at) ? 1 : 0
      case Shape.Timer:
        return <i32>min(this.timer.elapsed / this.timer.base, 32767)
      case Shape.Counter:
        return this.counter.count
      case Shape.Byte:
        return readBits(this.at, 8)
      case Shape.Word:
        return <i32>(<i16>bswap<u16>(<u16>readBits(this.at, 16)))
      case Shape.Double:
        return bswap<u32>(readBits(this.at, 32))
      case Shape.Register:
        return <i32>(<i16>readBits(this.at, 16))
      case Shape.LongRegister:
        return readBits(this.at, 32)
      case Shape.Group:
        // Sixteen bits are a signed word in 16-bit instructions; `value` tells which this is.
        return this.size == 16 && this.value ? <i32>(<i16>readBits(this.at, 16)) : readBits(this.at, this.size)
      default:
        return 0
    }
  }

  /** Keeps as many bits of the value as fit. */
  set number(value: i32) {
    const bits = this.bitsOf(value)
    if (this.shape == Shape.Bit) writeBit(this.at, value != 0)
    else if (this.shape >= Shape.Byte) writeBits(this.at, this.size, bits)
  }

  /** Sets a contact, also that of a timer or counter, or a number. */
  assign(value: i32): void {
    if (this.isBit) this.on = value != 0
    else this.number = value
  }

  /** A contact as true or false, anything else as the number that it shows. */
  writeValue(): void {
    if (this.isBit) json.yesNo(this.on)
    else this.writeNumber()
  }

  writeNumber(): void {
    if (isReal(this)) json.real<f32>(<f32>this.real)
    else json.whole(this.number)
  }

  /** The value as it lies in the image. */
  bitsOf(value: i32): u32 {
    if (this.shape == Shape.Word) return bswap<u16>(<u16>value)
    if (this.shape == Shape.Double) return bswap<u32>(value)
    return value
  }

  /** The real number that the program keeps here; everything else counts as the whole number that it is. */
  get real(): f64 {
    if (this.shape == Shape.Constant) return this.single
    return isReal(this) ? <f64>reinterpret<f32>(this.number) : <f64>this.number
  }

  /** What has no finite result changes nothing. */
  set real(value: f64) {
    const single = <f32>value
    if (this.shape == Shape.Double && isFinite(single)) this.number = reinterpret<i32>(single)
  }
}

/** Whether a program treats the double word at that byte as a real number. */
const realMarks = heap.alloc(IMAGE_BYTES)

export function clearRealMarks(): void {
  memory.fill(realMarks, 0, IMAGE_BYTES)
}

export function markReal(device: Device): void {
  if (device.shape == Shape.Double) store<u8>(realMarks + (device.at >> 3), 1)
}

export function isReal(device: Device): bool {
  return device.shape == Shape.Double && load<u8>(realMarks + (device.at >> 3)) != 0
}

function findDevice(device: Device, area: Json, index: Json): void {
  const whole = index.kind == Kind.Number && index.number == Math.floor(index.number)
  device.place(areaOf(area), whole ? wrap(index.number) : -1)
}

const passing = changetype<Device>(memory.data(offsetof<Device>()))

/** A device for the moment: the next call takes its place. */
export function placedAt(area: Area | null, index: i32): Device {
  passing.place(area, index)
  return passing
}

export function deviceNamed(area: Json, index: Json): Device {
  findDevice(passing, area, index)
  return passing
}

/**
 * An operand of a program: a bare number, {kind const, value}, {kind device, ref}, {kind bitGroup, ref, nibbleCount}
 * or a bare {area, index}. `long` asks for 32 bits over two registers.
 */
export function readOperand(operand: Json, long: bool): Device {
  const device = changetype<Device>(allocate(offsetof<Device>()))
  device.at = -1
  const constant = operand.kind == Kind.Number ? operand : operand.get('value')
  if (operand.kind == Kind.Number || operand.get('kind').is('const')) {
    device.shape = Shape.Constant
    device.single = <f32>constant.number
    device.value = constant.whole(0)
    return device
  }
  const nested = operand.get('ref')
  const ref = nested.kind == Kind.Record ? nested : operand
  findDevice(device, ref.get('area'), ref.get('index'))
  if (operand.get('kind').is('bitGroup')) group(device, operand.get('nibbleCount').whole(1), long)
  else if (long) device.widen()
  if (device.shape == Shape.Timer) device.timer.named = true
  if (device.shape == Shape.Counter) device.counter.named = true
  return device
}

function group(device: Device, nibbles: i32, long: bool): void {
  const size = nibbles * 4
  if (device.shape != Shape.Bit || nibbles < 1 || nibbles > 8 || device.at + size > device.end) {
    device.place(null, 0)
    return
  }
  device.shape = Shape.Group
  device.size = size
  device.value = long ? 0 : 1
}

/** A caller's value as it lies in the image; double words that the program uses as real numbers take one. */
export function encode(device: Device, value: Json): u32 {
  const number = value.kind == Kind.True ? 1 : value.number
  if (device.isBit) return number != 0 ? 1 : 0
  return device.bitsOf(isReal(device) ? reinterpret<i32>(<f32>number) : wrap(number))
}
