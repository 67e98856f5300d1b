import type { Clock } from '#clock.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'

/** The coil whose delay is counted, and the device that it moves. */
export interface DelayHost {
  /** 1 to 30. */
  readonly delaySeconds: number
  /** An on-delay timer counts while its coil is fed, an off-delay timer after that. */
  readonly isOnDelay: boolean
  isEnergized(): boolean
  /** Whether the timed contacts have changed over. */
  isDelayed(): boolean
  /** Moves the timed contacts and runs the circuit. */
  setDelayed(delayed: boolean): void
  isClockPaused(): boolean
  /** Another second has passed. */
  onTick(): void
}

/**
 * Counts the seconds between a timer's coil and its timed contacts. It looks at how both stand, not at how they came
 * there: so a timer that a reloaded scene finds in the middle of its count goes on.
 */
export class DelayCount {
  /** Seconds left; 0 while nothing is counted. */
  remaining: number
  private readonly host: DelayHost
  private readonly clock: Pick<Clock, 'after'>
  private cancel: (() => void) | undefined

  constructor(host: DelayHost, clock: Pick<Clock, 'after'>, remaining = 0) {
    this.host = host
    this.clock = clock
    this.remaining = remaining
  }

  /** To be called after every run, and when the clock or the delay was changed. */
  follow() {
    const { isOnDelay, delaySeconds } = this.host
    if (this.host.isEnergized() !== isOnDelay || this.host.isDelayed() === isOnDelay) return this.stop()
    this.remaining = Math.min(this.remaining || delaySeconds, delaySeconds)
    if (this.host.isClockPaused()) this.pause()
    else this.cancel ??= this.clock.after(1000, () => this.tick())
  }

  stop() {
    this.pause()
    this.remaining = 0
  }

  private pause() {
    this.cancel?.()
    this.cancel = undefined
  }

  private tick() {
    this.cancel = undefined
    this.remaining--
    if (this.remaining <= 0) this.host.setDelayed(this.host.isOnDelay)
    else {
      this.follow()
      this.host.onTick()
    }
  }
}

/** What a timer's coil shows: that it is on, how many seconds are left, or nothing. */
export function delayText(isOnDelay: boolean, state: DeviceState | undefined, remaining: number): string {
  if (state?.debugPhase === 'timer_elapsed' || state?.debugPhase === 'delay_on_nc_open') return isOnDelay ? '0s' : ''
  const isOn = state?.coilEnergized && (!isOnDelay || state.derivedContacts.timeDelayNoClosed)
  if (isOn) return '通电'
  return remaining > 0 ? `${remaining}s` : ''
}
