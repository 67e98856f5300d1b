// The device memory as one run of bits. Forced values lie over it: reads see them, writes go underneath, so that a
// release shows the true value again.

export const IMAGE_BYTES = 163_840
/** First bit of a corner that no dialect's areas reach: room to keep what enters a register while it shifts. */
export const SPARE = 155_000 * 8
const SLACK = 8

const image = heap.alloc(IMAGE_BYTES + SLACK)
const forcedBits = heap.alloc(IMAGE_BYTES + SLACK)
const forcedValues = heap.alloc(IMAGE_BYTES + SLACK)
let forcing = false

export function clearImage(): void {
  memory.fill(image, 0, IMAGE_BYTES + SLACK)
  clearForced()
}

export function clearForced(): void {
  memory.fill(forcedBits, 0, IMAGE_BYTES + SLACK)
  memory.fill(forcedValues, 0, IMAGE_BYTES + SLACK)
  forcing = false
}

/** The 64 bits from a byte on; any 32 bits that start within the byte lie in them. */
// @ts-ignore: decorator
@inline
function visible(byte: usize): u64 {
  const bits = load<u64>(image + byte)
  return forcing ? (bits & ~load<u64>(forcedBits + byte)) | load<u64>(forcedValues + byte) : bits
}

// @ts-ignore: decorator
@inline
function mask(count: i32): u64 {
  return ((<u64>1) << count) - 1
}

/** Up to 32 bits, the first one lowest. */
export function readBits(at: i32, count: i32): u32 {
  return <u32>((visible(at >> 3) >> (at & 7)) & mask(count))
}

function put(layer: usize, at: i32, count: i32, value: u32): void {
  const address = layer + (at >> 3)
  const shift = at & 7
  store<u64>(address, (load<u64>(address) & ~(mask(count) << shift)) | (((<u64>value) & mask(count)) << shift))
}

export function writeBits(at: i32, count: i32, value: u32): void {
  put(image, at, count, value)
}

/** A position below 0 stands for a device that doesn't exist: it reads as off and keeps nothing. */
export function readBit(at: i32): bool {
  return at >= 0 && ((visible(at >> 3) >> (at & 7)) & 1) != 0
}

export function writeBit(at: i32, on: bool): void {
  if (at >= 0) put(image, at, 1, on ? 1 : 0)
}

export function forceBits(at: i32, count: i32, value: u32): void {
  put(forcedBits, at, count, 0xffffffff)
  put(forcedValues, at, count, value)
  forcing = true
}

export function releaseBits(at: i32, count: i32): void {
  put(forcedBits, at, count, 0)
  put(forcedValues, at, count, 0)
  forcing = false
  for (let byte = 0; byte < IMAGE_BYTES && !forcing; byte += 8) forcing = load<u64>(forcedBits + byte) != 0
}

export function clearBits(at: i32, end: i32): void {
  for (; at < end; at += 32) writeBits(at, min(end - at, 32), 0)
}

/** Copies a run of bits that may overlap its source. */
export function moveBits(from: i32, to: i32, count: i32): void {
  if (from < to) {
    let left = count
    while (left > 0) {
      const size = min(left, 32)
      left -= size
      writeBits(to + left, size, readBits(from + left, size))
    }
  } else {
    for (let done = 0; done < count; done += 32) {
      const size = min(count - done, 32)
      writeBits(to + done, size, readBits(from + done, size))
    }
  }
}

/** The position of the next bit that is on, from `at` to before `end`; -1 when there is none. */
export function nextOn(at: i32, end: i32): i32 {
  while (at < end) {
    const bits = visible(at >> 3) >> (at & 7)
    if (bits) {
      const found = at + <i32>ctz(bits)
      return found < end ? found : -1
    }
    at = (at & ~7) + 64
  }
  return -1
}
