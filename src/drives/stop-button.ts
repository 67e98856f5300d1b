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
  /** Somebody has stopped the motor, and what may start it again has been closed ever since. */
  private isStopped = false

  /** By a key, a reset, or an input that is none of the buttons. */
  stop() {
    this.isStopped = true
  }

  /** Whoever hands the motor over to a closed contact wants it to turn. */
  forgive() {
    this.isStopped = false
  }

  /** Whether a refused start stays refused: back at switches, what only a missing button has refused counts again. */
  staysRefused(isRefused: boolean, { wiring, isStopClosed, isStartClosed, isRunning }: Buttons): boolean {
    this.isStopped ||= isRefused && !this.wiring
    const stays = this.wiring && !wiring ? this.isStopped : isRefused
    const isClosed = wiring !== '' && isStopClosed
    const isNew = wiring !== this.wiring
    // Where switches start the motor, the same contact may be one of them.
    const isHeld = isStartClosed || (isClosed && (isNew || this.wasClosed))
    this.isThere = isClosed || (this.isThere && !isNew)
    this.isStopped = (this.isThere && !isClosed) || (this.isStopped && isHeld && !isRunning)
    this.wiring = wiring
    this.wasClosed = isClosed
    return stays
  }
}
