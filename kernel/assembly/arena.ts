// Memory for the parts of a program. They are made while it loads and go together when the next one comes.

const CHUNK: usize = 65536

/** Address of the chunk in use; each chunk begins with the address of the one before it. */
let chunk: usize = 0
let used: usize = 0
let room: usize = 0

export function clearArena(): void {
  while (chunk) {
    const before = load<usize>(chunk)
    heap.free(chunk)
    chunk = before
  }
  used = 0
  room = 0
}

/** A zeroed block, aligned to 8 bytes. */
export function allocate(size: usize): usize {
  size = (size + 7) & ~7
  if (used + size > room) {
    room = max(CHUNK, size + 8)
    const next = heap.alloc(room)
    store<usize>(next, chunk)
    chunk = next
    used = 8
  }
  const address = chunk + used
  used += size
  memory.fill(address, 0, size)
  return address
}

/** Text of a request, kept beyond it. */
export function keepText(text: usize, length: i32): usize {
  const copy = allocate(length)
  memory.copy(copy, text, length)
  return copy
}
