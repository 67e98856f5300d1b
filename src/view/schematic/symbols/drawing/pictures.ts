/*
 * Keeps the drawn frames of a symbol by number and has one of them as its child at a time. `show`
 * sets which frames take part and turns to the first, and `tick` then chooses by the clock while
 * `moves` is true.
 */
import type { SymbolDrawing } from '#catalogue/symbols/drawings/index.ts'
import { Group } from '#view/canvas/index.ts'
import { drawMarks } from './marks.ts'

/** Pictures a second, where several play. */
const RATE = 2

/** Shows one of a symbol's pictures, or several in turn. Each is drawn when it is first shown. */
export class Pictures extends Group {
  private readonly draw: (frame: number) => SymbolDrawing
  private readonly drawn = new Map<number, Group>()
  private playing: readonly number[] = []
  private current: Group | undefined

  constructor(draw: (frame: number) => SymbolDrawing) {
    super({ hittable: false })
    this.draw = draw
  }

  show(frames: number | readonly number[]) {
    const playing = typeof frames === 'number' ? [frames] : frames
    if (playing.length === this.playing.length && playing[0] === this.playing[0]) return
    this.playing = playing
    this.turnTo(playing[0]!)
  }

  private turnTo(frame: number): boolean {
    const next = this.drawn.get(frame) ?? drawMarks(this.draw(frame))
    if (next === this.current) return false
    this.drawn.set(frame, next)
    this.current?.remove()
    this.current = next
    this.add(next)
    return true
  }

  override get moves(): boolean {
    return this.playing.length > 1
  }

  override tick(now: number): boolean {
    // With two frames and `now` in milliseconds, 1700 gives step 3 and so the second frame, 2100
    // gives step 4 and the first. The result tells whether the picture changed.
    return this.turnTo(this.playing[Math.floor((now * RATE) / 1000) % this.playing.length]!)
  }
}
