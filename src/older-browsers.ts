/**
 * What the app uses and the oldest browsers that it runs on lack: Safari 15 and Chromium 90, on phones of 2021. Comes
 * before all other code, in workers too. A browser that has them keeps its own.
 */
type List = readonly unknown[]

function lend(to: object | undefined, methods: Record<string, unknown>) {
  for (const [name, value] of Object.entries(methods))
    if (to && !(name in to)) Object.defineProperty(to, name, { value, writable: true, configurable: true })
}

function at(this: List | string, place: number) {
  const whole = Math.trunc(place) || 0
  return this[whole < 0 ? this.length + whole : whole]
}

type Test = (value: unknown, place: number, list: List) => unknown

lend(Array.prototype, {
  at,
  findLastIndex(this: List, test: Test) {
    for (let place = this.length - 1; place >= 0; place--) if (test(this[place], place, this)) return place
    return -1
  },
  findLast(this: List, test: Test) {
    for (let place = this.length - 1; place >= 0; place--) if (test(this[place], place, this)) return this[place]
    return undefined
  },
  toReversed(this: List) {
    return [...this].reverse()
  },
  toSorted(this: List, compare?: (a: unknown, b: unknown) => number) {
    return [...this].sort(compare)
  },
  toSpliced(this: List, ...change: [number, number, ...unknown[]]) {
    const copy = [...this]
    copy.splice(...change)
    return copy
  },
  with(this: List, place: number, value: unknown) {
    const copy = [...this]
    copy[place < 0 ? copy.length + place : place] = value
    return copy
  },
})
lend(String.prototype, { at })
lend(Object.getPrototypeOf(Uint8Array.prototype), { at })
lend(Object, {
  hasOwn: (owner: object, key: PropertyKey) => Reflect.getOwnPropertyDescriptor(Object(owner), key) !== undefined,
})

lend(globalThis, {
  /** For the plain data that the app copies. */
  structuredClone: (value: unknown) => copyOf(value, new Map()),
  /** One window doesn't hear of another's writes. */
  BroadcastChannel: class {
    onmessage = null
    postMessage() {}
    close() {}
  },
  /** Whatever nobody has caught reaches the page's own handler. */
  reportError(error: unknown) {
    setTimeout(() => {
      throw error
    })
  },
})

function copyOf(value: unknown, copies: Map<unknown, unknown>): unknown {
  if (typeof value === 'function' || typeof value === 'symbol') throw new TypeError('This can not be copied')
  if (typeof value !== 'object' || value === null) return value
  const known = copies.get(value)
  if (known) return known
  if (ArrayBuffer.isView(value) || value instanceof ArrayBuffer) return (value as Uint8Array).slice()
  if (value instanceof Date) return new Date(value)
  const copy: object = Array.isArray(value)
    ? []
    : value instanceof Map
      ? new Map()
      : value instanceof Set
        ? new Set()
        : {}
  copies.set(value, copy)
  if (value instanceof Map)
    for (const [key, part] of value) (copy as typeof value).set(copyOf(key, copies), copyOf(part, copies))
  else if (value instanceof Set) for (const part of value) (copy as typeof value).add(copyOf(part, copies))
  else for (const [key, part] of Object.entries(value)) (copy as Record<string, unknown>)[key] = copyOf(part, copies)
  return copy
}

lend(globalThis.AbortSignal, {
  timeout(ms: number) {
    const controller = new AbortController()
    setTimeout(() => controller.abort(), ms)
    return controller.signal
  },
})

/** Chromium has a canvas that isn't on the page, with a context of its own, longer than either can do this. */
for (const context of [globalThis.CanvasRenderingContext2D, globalThis.OffscreenCanvasRenderingContext2D])
  lend(context?.prototype, {
    roundRect(this: CanvasPath, x: number, y: number, width: number, height: number, radius: number) {
      const r = Math.min(radius, width / 2, height / 2)
      this.moveTo(x + r, y)
      this.arcTo(x + width, y, x + width, y + height, r)
      this.arcTo(x + width, y + height, x, y + height, r)
      this.arcTo(x, y + height, x, y, r)
      this.arcTo(x, y, x + width, y, r)
      this.closePath()
    },
  })

/** The style sheet keeps fingers off what bears the attribute. */
const element = globalThis.HTMLElement?.prototype
if (element && !('inert' in element))
  Object.defineProperty(element, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, isInert: unknown) {
      this.toggleAttribute('inert', Boolean(isInert))
    },
    configurable: true,
  })
