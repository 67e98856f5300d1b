import { vi } from 'vitest'

/** The browser's locks, shared by all windows that a test opens. */
export function stubLocks() {
  const held = new Map<string, LockMode>()
  const request = async (name: string, options: LockOptions, keep: (lock: object | null) => unknown) => {
    const { mode = 'exclusive', ifAvailable } = options
    const isFree = !held.has(name) || (mode === 'shared' && held.get(name) === 'shared')
    if (!isFree && !ifAvailable) return new Promise(() => {})
    if (!isFree) return keep(null)
    held.set(name, mode)
    await keep({ name, mode })
    held.delete(name)
  }
  vi.stubGlobal('navigator', { locks: { request } })
  return held
}
