import { isDeeperThan } from '#plc/depth.ts'
import { MAX_RECORDS } from '#records/work.ts'
import { CELL, centreOfCell, routeLength } from '#view/wiring/routing/grid.ts'
import type { Cell } from '#view/wiring/routing/route.ts'
import { type DeviceNode, nodeType, type SceneNode, type SourceNode, type WireNode } from '#view/wiring/scene-json.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, SOURCES } from '#view/wiring/wires/potentials.ts'
import { MAX_CELL } from '#workers/protocol.ts'

/** Scenes are other people's files: each limit is far above what a hand can draw and far below what stops a phone. */
const MAX_LENGTH = 64 * 1024 * 1024
/** Lists within lists: whoever writes a scene or copies it goes down into each. */
const MAX_DEPTH = 500
const MAX_CORNERS = 1000
/** A route's cells are walked one by one. */
const MAX_ROUTE_CELLS = 20000
const MAX_PLACE = MAX_CELL * CELL

export type ReadItem =
  | { kind: 'source'; node: SourceNode }
  /** `asRead` is what to keep when the device can't be built. */
  | { kind: 'device'; type: string; node: DeviceNode; asRead: SceneNode }
  | { kind: 'kept'; node: SceneNode }

/** Where a stored wire runs: by grid cells and perhaps a hand's corners, by the points of an older scene, or not said. */
type ReadRoute = { cells: Cell[]; manualPoints: Point[] | null } | { points: Point[] } | null

export interface ReadWire {
  node: WireNode
  route: ReadRoute
}

export interface ReadScene {
  items: ReadItem[]
  wires: ReadWire[]
}

/** Says in the user's language why a text is no scene. */
class SceneError extends Error {}

/** Every text goes through here before the panel changes. What is no scene at all throws; what is odd is kept as it is. */
export function readScene(text: string): ReadScene {
  const items: ReadItem[] = []
  const wires: ReadWire[] = []
  for (const node of readNodes(text)) {
    const type = typeOf(node)
    if (isWire(node)) wires.push({ node, route: readRoute(node) })
    else if (type === 'Pin' && isSource(node)) items.push({ kind: 'source', node: withSupply(node) })
    else if (type.endsWith('Sprite') && isPlaced(node))
      items.push({
        kind: 'device',
        type,
        node: { ...node, children: childPins(node) } as DeviceNode,
        asRead: node as SceneNode,
      })
    else items.push({ kind: 'kept', node: node as SceneNode })
  }
  return { items, wires }
}

/** The wires alone, without their routes. What is no scene at all throws. */
export const readWires = (text: string): WireNode[] => readNodes(text).filter(isWire)

/** Stored wires without the scene around them. */
export const readStoredWires = (wires: readonly SceneNode[]): ReadWire[] =>
  readScene(JSON.stringify({ name: 'frame', children: wires })).wires

/** Where stored wires run, as far as they say it. */
export const pathsOfWires = (wires: readonly SceneNode[]): Point[][] =>
  readStoredWires(wires).flatMap(({ route }) => {
    if (!route) return []
    return ['cells' in route ? route.cells.map(centreOfCell) : route.points]
  })

function readNodes(text: string): Fields[] {
  if (!text) throw new SceneError('作品内容为空，无法打开')
  if (text.length > MAX_LENGTH) throw new SceneError('作品内容过大，无法打开')
  let scene: unknown
  try {
    scene = JSON.parse(text)
  } catch {
    throw new SceneError('作品 JSON 解析失败，暂不导入')
  }
  if (!isRecord(scene) || scene.name !== 'frame' || !Array.isArray(scene.children))
    throw new SceneError('这不是接线作品，无法打开')
  if (scene.children.length > MAX_RECORDS) throw new SceneError('作品元件过多，无法打开')
  if (isDeeperThan(scene.children, MAX_DEPTH)) throw new SceneError('作品结构过于复杂，无法打开')
  return scene.children.filter(isRecord)
}

type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isPlace = (value: unknown): value is number => typeof value === 'number' && Math.abs(value) <= MAX_PLACE

const isPlaced = ({ id, x, y, rotation }: Fields) =>
  (id === undefined || typeof id === 'string') &&
  isPlace(x) &&
  isPlace(y) &&
  (rotation === undefined || rotation === null || isPlace(rotation))

const isSource = (node: Fields): node is Fields & SourceNode =>
  isPlaced(node) && isRecord(node.data) && node.data.isOrigin === true

/** A supply that doesn't say of which kind it is counts as neutral. */
function withSupply(node: SourceNode): SourceNode {
  const known = SOURCES.find(({ code }) => code === node.data.pinType)
  return { ...node, data: { ...node.data, pinType: known?.code ?? POTENTIAL.neutral } }
}

const typeOf = (node: Fields) => (isRecord(node.data) ? nodeType(node as SceneNode) : '')

const isWire = (node: Fields): node is Fields & WireNode =>
  typeOf(node) === 'Line' &&
  typeof node.id === 'string' &&
  isRecord(node.data) &&
  isId(node.data.start) &&
  isId(node.data.end)

const isId = (value: unknown) => typeof value === 'string' && value !== ''

const childPins = ({ children }: Fields) =>
  Array.isArray(children) ? children.filter((child) => isRecord(child) && isId(child.id)) : []

function readRoute(node: WireNode): ReadRoute {
  const cells = node.data.gridPoints ?? node.gridPoints
  const { manualPoints } = node.data
  if (isRoute(cells)) return { cells, manualPoints: isPath(manualPoints) ? manualPoints : null }
  const flat = Array.isArray(node.data.points) ? node.data.points : pathNumbers(node.data.path ?? node.path)
  const points: Point[] = []
  for (let i = 0; i + 1 < flat.length; i += 2) points.push({ x: flat[i]!, y: flat[i + 1]! })
  return points.length >= 2 && isPath(points) ? { points } : null
}

const isPath = (points: unknown): points is Point[] =>
  Array.isArray(points) &&
  points.length <= MAX_CORNERS &&
  points.every((point) => isRecord(point) && isPlace(point.x) && isPlace(point.y))

const isRoute = (cells: unknown): cells is Cell[] =>
  Array.isArray(cells) &&
  cells.length >= 2 &&
  cells.length <= MAX_CORNERS &&
  !cells.includes(null) &&
  routeLength(cells) <= MAX_ROUTE_CELLS

/** Older scenes hold "M 10 20 L 10 80": the numbers in turn are x and y. */
const pathNumbers = (path: unknown): number[] =>
  typeof path === 'string' && path.length < 100_000 ? (path.match(/-?\d+(\.\d+)?(e[-+]?\d+)?/g) ?? []).map(Number) : []
