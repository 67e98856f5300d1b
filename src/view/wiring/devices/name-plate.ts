import { type Point, TextNode } from '#view/canvas/index.ts'

/** Terminals within this distance from the device's edge have their wires at the left of it. */
const AT_EDGE = 15

/**
 * The name that the user gave a device, left of the middle of its left edge and clear of the wires that end there. Places
 * are those of the scene.
 */
export function namePlate(name: string, edge: Point, terminals: readonly Point[]): TextNode {
  const plate = new TextNode({
    text: name,
    fontSize: 12,
    bold: true,
    fill: '#1F2A37',
    background: '#FFFFFFE6',
    cornerRadius: 3,
    padding: 2,
    upright: true,
    hittable: false,
  })
  const { width, height } = plate.box()
  const covered = terminals.filter(({ x }) => x < edge.x + AT_EDGE).map(({ y }) => y)
  return plate.set({ x: edge.x - width - 2, y: clearMiddle(edge.y, height, covered) - height / 2 })
}

/** The place nearest to the wanted one where a plate of this height covers none of these; else the wanted one. */
function clearMiddle(wanted: number, height: number, covered: readonly number[]): number {
  const isClear = (middle: number) => covered.every((y) => Math.abs(y - middle) > height / 2)
  const sorted = [...covered].sort((one, other) => one - other)
  const between = sorted.slice(1).map((y, at) => (y + sorted[at]!) / 2)
  const distance = (middle: number) => Math.abs(middle - wanted)
  return [wanted, ...between].filter(isClear).sort((one, other) => distance(one) - distance(other))[0] ?? wanted
}
