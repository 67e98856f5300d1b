import { ImageNode } from '#view/canvas/index.ts'

/** A picture that is told now and then how far it should be, and glides there until it is told again. */
export class GlidingPart extends ImageNode {
  private at: number | null = null
  private goal = 0
  /** Way a millisecond. */
  private speed = 0
  private lastTick = 0
  private placeOf: (at: number) => number = (at) => at

  /** Gets there in `ms`; the first time at once. `placeOf` gives the picture's x for any point of the way. */
  glideTo(goal: number, ms: number, placeOf: (at: number) => number) {
    this.placeOf = placeOf
    if (this.at === null) {
      this.at = goal
      this.x = placeOf(goal)
    } else if (!this.moves && goal !== this.at) {
      // The canvas learns from a repaint that a part has begun to move.
      this.beforeChange()
      this.lastTick = 0
    }
    this.goal = goal
    this.speed = Math.abs(goal - this.at) / ms
  }

  override get moves(): boolean {
    return this.at !== null && this.at !== this.goal
  }

  override tick(now: number): boolean {
    const way = this.lastTick === 0 ? 0 : (now - this.lastTick) * this.speed
    this.lastTick = now
    if (this.at === null || way <= 0) return false
    const left = this.goal - this.at
    this.at = way >= Math.abs(left) ? this.goal : this.at + Math.sign(left) * way
    this.x = this.placeOf(this.at)
    return true
  }
}
