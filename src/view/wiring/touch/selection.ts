import { Sprite } from '#view/wiring/devices/sprite.ts'
import type { Panel } from '#view/wiring/panel.ts'
import { Pin } from '#view/wiring/wires/pin.ts'
import { Wire } from '#view/wiring/wires/wire.ts'

export type Selectable = Wire | Pin | Sprite

/**
 * What the user has chosen on the panel: one wire, pin or device, or nothing. Where several wires lie under a tap,
 * `picked` holds them all and one of them is chosen.
 */
export class Selection {
  target: Selectable | null = null
  picked: readonly Wire[] = []
  pickedIndex = 0
  /** New wires follow the finger, corner by corner, instead of finding their own way. */
  manualLineMode = false
  private readonly watchers = new Set<() => void>()
  private readonly panel: Panel
  private readonly = false

  constructor(panel: Panel) {
    this.panel = panel
  }

  /** Told whenever the selection, or what may be done with it, changes. */
  watch(watcher: () => void) {
    this.watchers.add(watcher)
  }

  get wire(): Wire | null {
    return this.target instanceof Wire ? this.target : null
  }

  get pin(): Pin | null {
    return this.target instanceof Pin ? this.target : null
  }

  get device(): Sprite | null {
    return this.target instanceof Sprite ? this.target : null
  }

  /** Nothing may be deleted. */
  get readonlyMode() {
    return this.readonly
  }

  set readonlyMode(readonly: boolean) {
    this.readonly = readonly
    this.review()
  }

  /** Devices can be chosen, to be changed or deleted: the panel is neither locked, nor an exercise, nor only shown. */
  get mayArrange() {
    const { LockSprite, FreezeSprite } = this.panel.circuit
    return !(this.readonly || LockSprite || FreezeSprite)
  }

  get canDelete() {
    return this.device ? this.mayArrange : this.wire !== null && !this.readonly
  }

  /** Something else may be done now with what is chosen. */
  review() {
    if (this.target) this.tell()
  }

  select(target: Selectable | null) {
    this.choose(target, [], 0)
  }

  clear() {
    this.select(null)
  }

  /** Chooses one of several wires. Those that are gone by now don't count. */
  pick(wires: readonly Wire[], index = 0) {
    const present = wires.filter((wire) => !wire.destroyed)
    const at = Math.max(0, Math.min(index, present.length - 1))
    this.choose(present[at] ?? null, present, at)
  }

  /** It has left the panel. */
  forget(gone: Selectable) {
    if (gone === this.target) this.clear()
  }

  switchPicked() {
    if (this.picked.length < 2) return
    const next = (this.pickedIndex + 1) % this.picked.length
    if (this.picked[next]?.destroyed) this.clear()
    else this.pick(this.picked, next)
  }

  private choose(target: Selectable | null, picked: readonly Wire[], index: number) {
    const same = target === this.target && picked.length === this.picked.length && index === this.pickedIndex
    this.target = target
    this.picked = picked
    this.pickedIndex = index
    this.panel.lines.select(this.wire)
    this.panel.pins.select(this.pin)
    if (!same) this.tell()
  }

  private tell() {
    for (const watcher of this.watchers) watcher()
  }
}
