import { type Input, isRecord } from '#records/parse.ts'

/** The top-level nodes of a scene's JSON text; none when it isn't one. */
export function nodesOf(sceneJson: string): Input[] {
  const scene = sceneJson ? JSON.parse(sceneJson) : null
  return isRecord(scene) && Array.isArray(scene.children) ? scene.children.filter(isRecord) : []
}

export const dataOf = (node: Input): Input => (isRecord(node.data) ? node.data : {})

/** "Pin", "Line", or the device's type. */
export function typeOf(node: Input): string {
  const { meta, type } = dataOf(node)
  const named = isRecord(meta) && meta.type ? meta.type : type
  return typeof named === 'string' ? named : ''
}

/** How many of each device type stand on the panel. */
export function countDevices(sceneJson: string): Map<string, number> {
  const counts = new Map<string, number>()
  for (const node of nodesOf(sceneJson)) {
    const type = typeOf(node)
    if (type && type !== 'Pin' && type !== 'Line') counts.set(type, (counts.get(type) ?? 0) + 1)
  }
  return counts
}

/** Which terminals each of these wires joins, whichever way round and in whatever order they were drawn. */
export const jointsOf = (wires: readonly { start?: unknown; end?: unknown }[]): string[] =>
  wires.map(({ start, end }) => [start, end].sort().join(' ')).sort()

const wiresIn = (sceneJson: string): Input[] =>
  nodesOf(sceneJson)
    .filter((node) => typeOf(node) === 'Line')
    .map(dataOf)

/** Whether an exercise begins with it. */
const isGiven = ({ skipPlayback }: Input) => skipPlayback === true

export const givenJoints = (sceneJson: string): string[] => jointsOf(wiresIn(sceneJson).filter(isGiven))

/** What the wires join that somebody has drawn; empty when there are none. */
export const drawnWires = (sceneJson: string): string =>
  jointsOf(wiresIn(sceneJson).filter((wire) => !isGiven(wire))).join()

/** Where everything but the wires stands. */
export const placesIn = (sceneJson: string): string =>
  nodesOf(sceneJson)
    .filter((node) => typeOf(node) !== 'Line')
    .map(({ id, x, y }) => `${id} ${x} ${y}`)
    .sort()
    .join()

export const isSupply = (node: Input) => typeOf(node) === 'Pin' && dataOf(node).isOrigin === true

/** What has nothing on it is short; long works aren't read for this. */
const LONGEST_BLANK = 10_000

/** Whether nothing but the supply stands on the panel. */
export function isBlankPanel(sceneJson: string): boolean {
  if (sceneJson.length > LONGEST_BLANK) return false
  try {
    return nodesOf(sceneJson).every(isSupply)
  } catch {
    return false
  }
}
