/** Why a start contact that is closed doesn't count. What only a reset has refused ends with the supply. */
export type Refusal = 'stop' | 'reset'

/** What a drive finds at its terminals, and does by them. */
interface Buttons {
  /** Which inputs are buttons, in whatever words; empty where switches start the motor. */
  wiring: string
  isStopClosed: boolean
  isStartClosed: boolean
  /** A jog doesn't count: whoever jogs hasn't started the motor anew. */
  isRunning: boolean
}

/**
 * Tells, where buttons start the motor, what somebody has stopped from what stands for want of a stop button. Its contact is
 * closed at rest: until it has been closed once, the button is missing, not pressed.
 */
export class StopButton {
  private wiring = ''
  private isThere = false
  private wasClosed = false
  /** What somebody has done to the motor, if what may start it again has been closed ever since. */
  private refusal: Refusal | undefined

  /** By a key, or by an input that is none of the buttons. */
  refuse(refusal: Refusal) {
    if (this.refusal !== 'stop') this.refusal = refusal
  }

  losePower() {
    if (this.refusal === 'reset') this.refusal = undefined
  }

  /** Whoever hands the motor over to a closed contact wants it to turn. */
  forgive() {
    this.refusal = undefined
  }

  /** What remains of a refusal: back at switches, what only a missing button has refused counts again. */
  look(refusal: Refusal | undefined, { wiring, isStopClosed, isStartClosed, isRunning }: Buttons): Refusal | undefined {
    if (!this.wiring) this.refusal = refusal ?? this.refusal
    const remains = this.wiring && !wiring ? this.refusal : refusal
    const isClosed = wiring !== '' && isStopClosed
    const isNew = wiring !== this.wiring
    // Where switches start the motor, the same contact may be one of them.
    const isHeld = isStartClosed || (isClosed && (isNew || this.wasClosed))
    this.isThere = isClosed || (this.isThere && !isNew)
    if (this.isThere && !isClosed) this.refusal = 'stop'
    else if (!isHeld || isRunning) this.refusal = undefined
    this.wiring = wiring
    this.wasClosed = isClosed
    return remains
  }
}
