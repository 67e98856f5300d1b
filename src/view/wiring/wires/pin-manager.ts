import { shortId } from '#view/frame/ids.ts'
import { Pin, type PinOwner, type PinSettings, type Point } from './pin.ts'
import { POTENTIAL } from './potentials.ts'

export interface PinWatcher {
  pinAdded(pin: Pin): void
  pinRemoved(pin: Pin): void
  /** Its potential, its wires or its selection changed. */
  pinChanged(pin: Pin): void
}

/** Every pin on the panel, in the order in which they were made. */
export class PinManager {
  private readonly byId = new Map<string, Pin>()
  curSelectedPin: Pin | null = null
  /** The drawing, when there is one. */
  watcher: PinWatcher | null = null

  get pinList(): Iterable<Pin> {
    return this.byId.values()
  }

  get size() {
    return this.byId.size
  }

  get(id: string | null | undefined): Pin | undefined {
    return id ? this.byId.get(id) : undefined
  }

  /** A device's pin. The owner counts its pins from 1, always in the same order. */
  newPin(owner: PinOwner, index: number, at: Point, settings: PinSettings = {}): Pin {
    return this.register(new Pin(this.freeId(settings.id), at, POTENTIAL.none, owner, index, settings))
  }

  /** A supply on the panel itself. */
  newSource(code: number, at: Point, settings: PinSettings = {}): Pin {
    return this.register(new Pin(this.freeId(settings.id), at, code, null, 0, settings))
  }

  removePin(id: string) {
    const pin = this.byId.get(id)
    if (!pin) return
    if (this.curSelectedPin === pin) this.curSelectedPin = null
    this.byId.delete(id)
    this.watcher?.pinRemoved(pin)
  }

  reset() {
    for (const id of [...this.byId.keys()]) this.removePin(id)
  }

  select(pin: Pin | null) {
    const before = this.curSelectedPin
    if (before === pin) return
    this.curSelectedPin = pin
    for (const touched of [before, pin]) {
      if (!touched) continue
      touched.selected = touched === pin
      this.watcher?.pinChanged(touched)
    }
  }

  private register(pin: Pin) {
    this.byId.set(pin.id, pin)
    this.watcher?.pinAdded(pin)
    return pin
  }

  /** A stored id is kept, unless a damaged scene uses it twice. */
  private freeId(wanted: string | undefined) {
    if (wanted && !this.byId.has(wanted)) return wanted
    let id = shortId()
    while (this.byId.has(id)) id = shortId()
    return id
  }
}
