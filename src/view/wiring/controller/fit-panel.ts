import {
  type CanvasApp,
  holds,
  inflate,
  mapRect,
  type Padding,
  type Point,
  type Rect,
  union,
} from '#view/canvas/index.ts'
import { areaInSight } from '#view/frame/sight.ts'
import type { SceneLoad } from '#view/wiring/commands.ts'
import { ORDER } from '#view/wiring/drawing/wire-view.ts'
import type { Panel } from '#view/wiring/panel.ts'
import { CELL } from '#view/wiring/routing/grid.ts'
import { pathsOfWires } from '#view/wiring/scene/read-scene.ts'
import { MARKING } from '#view/wiring/wires/potentials.ts'

type Scene = CanvasApp['scene']

/** Room around a fitted scene in px: top, right, bottom, left. */
const FIT_PADDING = [15, 20, 20, 10] as const
/** So much further from the edge than wires terminals stay, px: a finger that begins there would leave the page. */
const TOUCH_MARGIN = 8
/** A screen whose sides are all longer than this has large terminals, and room for a second empty lane, px. */
const TABLET = 600
/** For lanes that may stay empty terminals shrink to no less than this part of their size. */
const LEAST_PART = 7 / 8

/** Shows all that stands on the panel. Where wires are still to come, it is fitted without any, and then to all of them. */
export function fitPanel(
  scene: Scene,
  panel: Panel,
  { fitPadding = FIT_PADDING, wiresToCome, wirePadding = fitPadding }: SceneLoad,
) {
  const drawn = scene.children.filter(({ visible, order }) => visible && !(wiresToCome && order >= ORDER.wire))
  // Names stand beside devices and letters above supplies, where the scene doesn't reckon with them.
  const present = around([
    ...drawn.map((node) => mapRect(node.matrix, node.box())),
    ...[...panel.devices()].flatMap((device) => device.captionBoxes()),
    ...Array.from(panel.sources(), ({ x, y }) => boxAt({ x, y: y + MARKING.y })),
  ])
  scene.fit('page', fitPadding, present)
  if (!wiresToCome) return
  const wires = Array.from(panel.lines.lineMap.values(), ({ points }) => points)
  const corners = [...wires, ...pathsOfWires(wiresToCome)].flat()
  if (corners.length > 0) makeRoom(scene, present, corners, wirePadding)
}

/** What is fitted already moves and becomes smaller only as far as the wires need it. */
function makeRoom(scene: Scene, present: Rect, corners: readonly Point[], padding: Padding) {
  const fitted = scene.scale
  const least = LEAST_PART * fitted
  const wires = around(corners.map(boxAt))
  const [top, right, bottom, left] = padding
  const { width, height } = scene.size
  const room = { x: left, y: top, width: width - left - right, height: height - top - bottom }
  // Drawn in another order, a wire may find its lane taken, and run in the next one.
  const lanes = (Math.min(width, height) > TABLET ? 2 : 1) * CELL
  if (holds(areaInSight(scene, room), inflate(wires, lanes), 0)) return
  const all = union(wires, inflate(present, TOUCH_MARGIN / fitted))
  scene.fit('page', padding, inflate(all, lanes))
  const isSmall = scene.scale < least
  if (isSmall) scene.fit('page', padding, all)
  scene.zoomTo(Math.min(scene.scale, isSmall ? least : fitted))
}

const boxAt = ({ x, y }: Point): Rect => ({ x, y, width: 0, height: 0 })
const around = (boxes: readonly Rect[]): Rect => boxes.reduce(union, boxes[0] ?? boxAt({ x: 0, y: 0 }))
