import { clamp, ImageNode } from '#view/canvas/index.ts'

/** After a stalled frame it goes on from where it is instead of catching up. */
const LONGEST_STEP_MS = 100

/** ms: every second frame of most screens. */
const EASY_MS = 32

/** A picture that turns about its middle: a fan, a shaft. The canvas asks it on each frame while it is in sight. */
export class TurningPart extends ImageNode {
  /** Degrees from one picture to the next: blades that go further than half their distance seem to turn backwards. */
  largestStep = 360
  private speed = 0
  private lastTick = 0
  private source: (() => number) | null = null

  /** Turns as fast as this says, frame by frame, until a speed is set. */
  follow(degreesPerSecond: () => number) {
    this.degreesPerSecond = degreesPerSecond()
    this.beforeChange('turn')
    this.source = degreesPerSecond
  }

  /** Below 0 it turns backwards. It goes on from the angle at which it last stood. */
  get degreesPerSecond(): number {
    return this.speed
  }

  set degreesPerSecond(speed: number) {
    this.source = null
    if (speed === this.speed) return
    // The canvas learns from a repaint that a part has begun to move.
    this.beforeChange('turn')
    if (this.speed === 0) this.lastTick = 0
    this.speed = speed
  }

  override get moves(): boolean {
    return this.speed !== 0 || this.source !== null
  }

  /** Fast blades need every frame: far apart, two pictures no longer tell which way they go. */
  override get pause(): number {
    return (Math.abs(this.speed) * EASY_MS) / 1000 < this.largestStep * 0.6 ? EASY_MS : 0
  }

  override tick(now: number): boolean {
    const elapsed = this.lastTick === 0 ? 0 : Math.min(now - this.lastTick, LONGEST_STEP_MS)
    this.lastTick = now
    if (this.source) this.speed = this.source()
    if (elapsed <= 0 || this.speed === 0) return false
    const step = clamp((this.speed * elapsed) / 1000, -this.largestStep, this.largestStep)
    this.rotation = (((this.rotation + step) % 360) + 360) % 360
    return true
  }
}
