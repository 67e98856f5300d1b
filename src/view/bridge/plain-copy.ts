/**
 * A copy that shares nothing with its source, so that neither side of the bridge can reach into the other's objects.
 * Reads through Vue's proxies, which the browser's own clone refuses.
 */
export function plainCopy<Value>(value: Value): Value {
  return copy(value) as Value
}

function copy(value: unknown): unknown {
  if (typeof value === 'function' || typeof value === 'symbol')
    throw new TypeError(`A message can't carry a ${typeof value}`)
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(copy)
  if (value instanceof Error) return { name: value.name, message: value.message, stack: value.stack }
  if (ArrayBuffer.isView(value) || value instanceof ArrayBuffer || value instanceof Blob || value instanceof Date)
    return structuredClone(value)
  // Running programs send thousands of records a second: filling a clone takes a third of the time of building one.
  const plain: Record<string, unknown> = { ...value }
  for (const key of Object.keys(plain)) plain[key] = copy(plain[key])
  return plain
}
