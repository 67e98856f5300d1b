import { Group, type Node, type Point } from '#view/canvas/index.ts'
import { stretchCorners } from '#view/frame/stretch-corners.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import type { SchemLine } from '#view/schematic/wires/line.ts'

/** What a carried symbol is taken from. */
export interface Ground {
  readonly sheet: Sheet
  readonly sky: Group
  nodeOf(symbolId: string): Node | undefined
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
  private readonly carrier = new Group()

  constructor(ground: Ground, symbolIds: ReadonlySet<string>) {
    const { pinManager, lineManager } = ground.sheet
    this.ground = ground
    this.nodes = Array.from(symbolIds, ground.nodeOf).filter((node) => node !== undefined)
    const isCarried = (pinId: string) => symbolIds.has(pinManager.get(pinId)?.symbolId ?? '')
    this.lines = Array.from(lineManager.getAll(), (line) => ({
      line,
      course: lineManager.courseOf(line),
      carriedEnds: [isCarried(line.startPinId), isCarried(line.endPinId)] as const,
    })).filter(({ course, carriedEnds }) => course.length > 1 && carriedEnds.includes(true))
    this.carrier.lift(...this.nodes)
    ground.sky.add(this.carrier)
    this.moveTo({ x: 0, y: 0 })
  }

  /** By how much they are off their place on the sheet. */
  moveTo(offset: Point) {
    this.carrier.set(offset)
    for (const { line, course, carriedEnds } of this.lines) {
      const [start, end] = [course[0]!, course.at(-1)!].map((place, i) =>
        carriedEnds[i] ? { x: place.x + offset.x, y: place.y + offset.y } : place,
      ) as [Point, Point]
      this.ground.carryLine(line.id, stretchCorners(course, start, end))
    }
  }

  putBack() {
    this.ground.putBack(
      this.nodes,
      this.lines.map(({ line }) => line.id),
    )
    this.carrier.remove()
  }
}
