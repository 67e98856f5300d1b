/** What a drive finds at its terminals, and does by them. */
interface Buttons {
  /** 0 where switches start the motor; otherwise it tells the ways apart in which the buttons are wired. */
  mode: number
  isStopClosed: boolean
  isStartClosed: boolean
  isRunning: boolean
}

/**
 * Tells, where buttons start the motor, what somebody has stopped from what stands for want of a stop button. Its contact is
 * closed at rest: until it has been closed once, the button is missing, not pressed.
 */
export class StopButton {
  private mode = 0
  private isThere = false
  private wasClosed = false
  /** Somebody has stopped the motor, and what may start it again has been closed ever since. */
  private isStopped = false

  /** By a key, or by an input that is none of the buttons. */
  stop() {
    this.isStopped = true
  }

  /** Whoever hands the motor over to a closed contact wants it to turn. */
  forgive() {
    this.isStopped = false
  }

  /** Whether a refused start stays refused: back at switches, what only a missing button has refused counts again. */
  staysRefused(isRefused: boolean, { mode, isStopClosed, isStartClosed, isRunning }: Buttons): boolean {
    this.isStopped ||= isRefused && this.mode === 0
    const stays = this.mode > 0 && mode === 0 ? this.isStopped : isRefused
    const isClosed = mode > 0 && isStopClosed
    const isNew = mode !== this.mode
    // Where switches start the motor, the same contact may be one of them.
    const isHeld = isStartClosed || (isClosed && (isNew || this.wasClosed))
    this.isThere = isClosed || (this.isThere && !isNew)
    this.isStopped = (this.isThere && !isClosed) || (this.isStopped && isHeld && !isRunning)
    this.mode = mode
    this.wasClosed = isClosed
    return stays
  }
}
