const IDS_PER_MS = 36 * 36

let lastMs = 0
let counter = 0

/** A fresh id that still tells what it belongs to: contact-r1-3v2800. */
export function makeNodeId(prefix: string, owner: string): string {
  const now = Date.now()
  counter = now === lastMs ? (counter + 1) % IDS_PER_MS : 0
  lastMs = now
  return `${prefix}-${owner}-${now.toString(36).slice(-4)}${counter.toString(36).padStart(2, '0')}`
}
