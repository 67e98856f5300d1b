/*
 * Draws a mounting rail out of plain boxes for a length that can change. Each new length is
 * rounded, kept between the shortest and the longest, and written to the saved data. The parts are
 * then rebuilt from it, slots included, unless the length is the one already drawn.
 */
import { Box, type Size } from '#view/canvas/index.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'

const SHORTEST = 120
const LONGEST = 1600

/** Slots of the rail, the last of which is cut at its end. */
const HOLES = { first: 8, pitch: 32, width: 14, y: 18, height: 9, margin: 2 }

export function railHoles(length: number): { x: number; width: number }[] {
  const holes: { x: number; width: number }[] = []
  const end = length - HOLES.margin
  // A length of 150 ends at 148, so slots start at 8, 40, 72, 104 and 136, and the last is 12 wide
  // instead of 14. The 0.01 avoids a slot of almost no width.
  for (let x = HOLES.first; x < end - 0.01; x += HOLES.pitch) holes.push({ x, width: Math.min(HOLES.width, end - x) })
  return holes
}

/** Carries modular devices. It can be drawn out to any length, and wires run across it. */
class DinRail extends Sprite {
  override readonly resizing = 'x'
  /**
   * Zero is below the shortest length, so the first call of resizeTo draws in any case.
   */
  private drawnLength = 0

  constructor(setup: SpriteSetup) {
    super(setup)
    this.node.order = 1
    const { saved } = setup
    // A saved width comes before the length kept in the data, and that before the record's own.
    // Text that is no number becomes NaN, for which resizeTo takes the record's width.
    this.resizeTo({ width: Number(saved?.width ?? saved?.data?.dinRailLength ?? this.record.width) })
  }

  override resizeTo({ width }: Pick<Size, 'width'>) {
    const wanted = Number.isFinite(width) ? Math.round(width) : this.record.width
    const length = Math.min(LONGEST, Math.max(SHORTEST, wanted))
    this.data.dinRail = true
    this.data.dinRailLength = length
    this.node.set({ width: length, height: this.record.height })
    if (length === this.drawnLength) return
    this.drawnLength = length
    this.node.clear()
    this.node.add(...railParts(length))
  }
}

const edge = { height: 8, stroke: '#725820', cornerRadius: 2, order: 2, hittable: false }
const hole = { y: HOLES.y, height: HOLES.height, fill: '#2f281e', opacity: 0.72, order: 2, hittable: false }
const shine = { x: 4, height: 4, opacity: 0.72, order: 2, hittable: false }

const railParts = (length: number): Box[] => [
  new Box({ ...edge, y: 3, width: length, fill: '#cfad52' }),
  new Box({
    x: 3,
    y: 10,
    width: length - 6,
    height: 26,
    fill: '#ad8432',
    stroke: '#654b1b',
    order: 1,
    hittable: false,
  }),
  new Box({ ...shine, y: 11, width: length - 8, fill: '#604718', opacity: 0.68 }),
  new Box({ ...shine, y: 31, width: length - 8, fill: '#f0d078' }),
  new Box({ ...edge, y: 35, width: length, fill: '#d1af54' }),
  ...railHoles(length).map(({ x, width }) => new Box({ ...hole, x, width, cornerRadius: Math.min(5, width / 2) })),
]

export const rails = { DinRailSprite: of(DinRail) } satisfies Family
