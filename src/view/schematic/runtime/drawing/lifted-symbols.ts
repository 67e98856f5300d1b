import { Group, type Node, type Point } from '#view/canvas/index.ts'
import { stretchCorners } from '#view/frame/stretch-corners.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import type { SchemLine } from '#view/schematic/wires/line.ts'

/** What a carried symbol is taken from. */
export interface Ground {
  readonly sheet: Sheet
  readonly sky: Group
  nodeOf(symbolId: string): Node | undefined
  /** The next frame shows what a finger holds, and all else as it was. `then`: what is done right after it. */
  answer(held: Iterable<string>, then?: () => void): void
  /** What was dropped last lies on the ground again. */
  land(): void
  /** Draws a line in the sky, along a course of its own. */
  carryLine(lineId: string, course: readonly Point[]): void
  putBack(symbols: readonly Node[], lineIds: readonly string[]): void
}

/**
 * Symbols that a finger carries, with their lines following. Only the picture moves: until they are dropped, the sheet
 * knows them at their old place, so a save or an undo meanwhile finds everything where it was.
 */
export class LiftedSymbols {
  private readonly ground: Ground
  private readonly nodes: readonly Node[]
  private readonly lines: { line: SchemLine; course: readonly Point[]; carriedEnds: readonly [boolean, boolean] }[]
  /** As they follow the finger now. */
  private readonly hung = new Map<SchemLine, readonly Point[]>()
  private readonly carrier = new Group()

  constructor(ground: Ground, symbolIds: ReadonlySet<string>) {
    const { pinManager, lineManager } = ground.sheet
    this.ground = ground
    ground.land()
    this.nodes = Array.from(symbolIds, ground.nodeOf).filter((node) => node !== undefined)
    const isCarried = (pinId: string) => symbolIds.has(pinManager.get(pinId)?.symbolId ?? '')
    this.lines = Array.from(lineManager.getAll(), (line) => ({
      line,
      carriedEnds: [isCarried(line.startPinId), isCarried(line.endPinId)] as const,
    }))
      .filter(({ carriedEnds }) => carriedEnds.includes(true))
      .map((lifted) => ({ ...lifted, course: lineManager.courseOf(lifted.line) }))
      .filter(({ course }) => course.length > 1)
    this.carrier.lift(...this.nodes)
    ground.sky.add(this.carrier)
    ground.answer(symbolIds)
  }

  /** By how much they are off their place on the sheet. */
  moveTo(offset: Point) {
    this.carrier.set(offset)
    for (const { line, course, carriedEnds } of this.lines) {
      const [start, end] = [course[0]!, course.at(-1)!].map((place, i) =>
        carriedEnds[i] ? { x: place.x + offset.x, y: place.y + offset.y } : place,
      ) as [Point, Point]
      const hung = stretchCorners(course, start, end)
      this.hung.set(line, hung)
      this.ground.carryLine(line.id, hung)
    }
  }

  /** Once the sheet knows the new place: lines look for their way when there is time, and hang as they are until then. */
  letLinesHang() {
    for (const [line, course] of this.hung) this.ground.sheet.lineManager.letHang(line, course)
  }

  /** The finger is gone, and sees at once what it has dropped: all that has to be drawn anew follows. */
  drop() {
    this.ground.answer([], () => this.putBack())
  }

  putBack() {
    this.ground.putBack(
      this.nodes,
      this.lines.map(({ line }) => line.id),
    )
    this.carrier.remove()
  }
}
