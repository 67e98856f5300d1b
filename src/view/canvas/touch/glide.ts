import type { Point } from '#view/canvas/geometry.ts'
import type { Loop } from '#view/canvas/loop.ts'

/** The finger's speed is that of its last moves. */
const REMEMBER_MS = 100
/** A finger that rests this long before it is lifted lets nothing glide. */
const REST_MS = 50
/** px a millisecond; slower ones stop. */
const LEAST_SPEED = 0.03
/** A slower view lies as good as still: a finger on it meets what it aimed at. */
const AIMED_SPEED = 0.1
/** In this time the speed falls to about a third. */
const FADE_MS = 325

/** Lets the view glide on after a finger has pushed it. */
export class Glide {
  private readonly loop: Loop
  private readonly panBy: (x: number, y: number) => boolean
  private readonly ended: () => void
  private trail: { at: Point; time: number }[] = []
  private stopFrames: (() => void) | null = null
  private speed: Point = { x: 0, y: 0 }

  /** `panBy` answers false when the view can't go further. */
  constructor(loop: Loop, panBy: (x: number, y: number) => boolean, ended: () => void) {
    this.loop = loop
    this.panBy = panBy
    this.ended = ended
  }

  get running(): boolean {
    return this.stopFrames !== null
  }

  /** So fast that a finger on it only wants to stop it. */
  get isFast(): boolean {
    return this.running && Math.hypot(this.speed.x, this.speed.y) > AIMED_SPEED
  }

  /** Follows the finger that pushes. */
  follow(at: Point): void {
    const time = this.loop.time()
    this.trail = this.trail.filter((past) => time - past.time <= REMEMBER_MS)
    this.trail.push({ at, time })
  }

  /** The finger has let go. */
  start(): void {
    const first = this.trail[0]
    const last = this.trail.at(-1)
    this.trail = []
    if (!first || !last || last.time === first.time || this.loop.time() - last.time > REST_MS) return
    const lasted = last.time - first.time
    const speed = { x: (last.at.x - first.at.x) / lasted, y: (last.at.y - first.at.y) / lasted }
    if (Math.hypot(speed.x, speed.y) < LEAST_SPEED) return
    this.speed = speed
    this.stopFrames = this.loop.onFrame((elapsed) => {
      const moved = this.panBy(speed.x * elapsed, speed.y * elapsed)
      const fade = Math.exp(-elapsed / FADE_MS)
      speed.x *= fade
      speed.y *= fade
      if (!moved || Math.hypot(speed.x, speed.y) < LEAST_SPEED) this.stop()
    })
  }

  stop(): void {
    this.trail = []
    if (!this.stopFrames) return
    this.stopFrames()
    this.stopFrames = null
    this.ended()
  }
}
