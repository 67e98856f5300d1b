import type { Clock } from '#clock.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { isMomentary, press, release, type Workbench } from '#view/schematic/symbols/hands.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** A button stays down for as long as one needs to see it. */
const VISIBLE_MS = 80
/** Who means the view moves the finger sooner than that. */
const MEANT_MS = 500

export interface ButtonHost extends Workbench {
  readonly sheet: Sheet
  readonly clock: Clock
  /** While the circuit is shown step by step, the steps let the button go. */
  isStepping(): boolean
  /** Gives the way back to how the whole circuit stands now. */
  remember(): () => void
  /** The button has moved. */
  onMove(symbol: SchemaSymbol, isPressed: boolean): void
}

interface Hold {
  id: string
  since: number
  /** None for buttons that were held together: they were meant, and the circuit has gone on. */
  goBack?: () => void
  /** The finger is gone already. */
  cancelRelease?: () => void
}

/** The push buttons under the fingers. Step by step there is one at most. */
export class HeldButtons {
  private readonly host: ButtonHost
  private readonly holds = new Map<number, Hold>()

  constructor(host: ButtonHost) {
    this.host = host
  }

  /** The one that the steps let go. */
  get symbol(): SchemaSymbol | undefined {
    const [hold] = this.holds.values()
    return hold && this.host.sheet.symbols.get(hold.id)
  }

  /** Whether this finger is one of several at work: then it means neither the view nor a symbol that it could carry. */
  isTogether(finger: number): boolean {
    const own = this.holds.get(finger)
    return own ? !own.goBack : this.holds.size > 0
  }

  /** Whether this finger has held its button for so long that it may wander: it jogs a motor. */
  isMeant(finger: number): boolean {
    const { clock, isStepping } = this.host
    const own = this.holds.get(finger)
    return !!own && !isStepping() && clock.now() - own.since >= MEANT_MS
  }

  /** Holds the symbol if it is a button. Says whether other fingers hold others. */
  press(finger: number, symbol: SchemaSymbol): boolean {
    const { host, holds } = this
    if (host.isStepping() && holds.size > 0) return false
    for (const [other, hold] of holds) if (other === finger || hold.cancelRelease) this.releaseNow(other)
    const isTogether = holds.size > 0
    const isDown = [...holds.values()].some(({ id }) => host.sheet.symbols.get(id)?.deviceId === symbol.deviceId)
    if (isDown) return false
    if (!isMomentary(symbol)) return isTogether
    for (const hold of holds.values()) delete hold.goBack
    holds.set(finger, { id: symbol.id, since: host.clock.now(), goBack: isTogether ? undefined : host.remember() })
    if (press(symbol, host)) host.onMove(symbol, true)
    return isTogether
  }

  /** The finger is gone; the button follows when it has been seen. */
  release(finger: number) {
    const hold = this.holds.get(finger)
    if (!hold || this.host.isStepping()) return
    const left = VISIBLE_MS - (this.host.clock.now() - hold.since)
    if (left <= 0) this.releaseNow(finger)
    else hold.cancelRelease ??= this.host.clock.after(left, () => this.releaseNow(finger))
  }

  private releaseNow(finger: number) {
    const { host, holds } = this
    const hold = holds.get(finger)
    if (!hold || host.isStepping()) return
    hold.cancelRelease?.()
    holds.delete(finger)
    const symbol = host.sheet.symbols.get(hold.id)
    if (symbol) this.lift(symbol)
  }

  releaseAll() {
    for (const finger of this.holds.keys()) this.releaseNow(finger)
  }

  /** The finger meant something else: what the button has set off never was. */
  takeBack(finger: number) {
    const hold = this.holds.get(finger)
    if (!hold || this.host.isStepping()) return
    // It was a press, and has ended as one.
    if (hold.cancelRelease || !hold.goBack) return this.releaseNow(finger)
    this.holds.delete(finger)
    hold.goBack()
  }

  lift(symbol: SchemaSymbol) {
    if (release(symbol, this.host)) this.host.onMove(symbol, false)
  }

  /** Without moving them: something else has let them go, or they are no longer there. */
  forget() {
    for (const { cancelRelease } of this.holds.values()) cancelRelease?.()
    this.holds.clear()
  }
}
