import type { Clock } from '#clock.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { isMomentary, press, release, type Workbench } from '#view/schematic/symbols/hands.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** A button stays down for as long as one needs to see it. */
const VISIBLE_MS = 80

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

/** The push button under the finger. There is one at most. */
export class HeldButton {
  private readonly host: ButtonHost
  private held: { id: string; since: number; goBack: () => void } | undefined
  private cancelRelease: (() => void) | undefined

  constructor(host: ButtonHost) {
    this.host = host
  }

  get symbol(): SchemaSymbol | undefined {
    return this.held && this.host.sheet.symbols.get(this.held.id)
  }

  press(symbol: SchemaSymbol) {
    const { host } = this
    if (!isMomentary(symbol) || (this.held && host.isStepping())) return
    this.releaseNow()
    this.held = { id: symbol.id, since: host.clock.now(), goBack: host.remember() }
    if (press(symbol, host)) host.onMove(symbol, true)
  }

  /** The finger is gone; the button follows when it has been seen. */
  release() {
    if (!this.held || this.host.isStepping()) return
    const left = VISIBLE_MS - (this.host.clock.now() - this.held.since)
    if (left <= 0) this.releaseNow()
    else this.cancelRelease ??= this.host.clock.after(left, () => this.releaseNow())
  }

  releaseNow() {
    const { host, symbol } = this
    if (host.isStepping()) return
    this.forget()
    if (symbol) this.lift(symbol)
  }

  /** The finger meant something else: what the button has set off never was. */
  takeBack() {
    const { held, host } = this
    if (!held || host.isStepping()) return
    // It was a press, and has ended as one.
    if (this.cancelRelease) return this.releaseNow()
    this.forget()
    held.goBack()
  }

  lift(symbol: SchemaSymbol) {
    if (release(symbol, this.host)) this.host.onMove(symbol, false)
  }

  /** Without moving it: something else has let it go, or it is no longer there. */
  forget() {
    this.cancelRelease?.()
    this.cancelRelease = undefined
    this.held = undefined
  }
}
