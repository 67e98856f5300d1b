import { nodeType, type SceneNode } from '#view/wiring/scene-json.ts'
import { bodyOf } from './step-key.ts'

/** What a restore had to touch: moved devices, one device with its wires, one wire, or more than that. */
export type RestoreMode = 'position' | 'sprite-structure' | 'lines' | 'full'

/** By the nodes that differ between the scene before and the one after. A wire counts to the device on which it ends. */
export function restoreMode(before: readonly SceneNode[], after: readonly SceneNode[]): RestoreMode {
  const wires: Pair[] = []
  const moved: SceneNode[] = []
  const cameOrWent: Pair[] = []
  for (const pair of pairsOf(before, after)) {
    const [was, is] = pair
    if (nodeType((is ?? was)!) === 'Line') wires.push(pair)
    else if (!was || !is) cameOrWent.push(pair)
    else if (bodyOf(was) !== bodyOf(is)) return 'full'
    else if (was.x !== is.x || was.y !== is.y) moved.push(is)
  }
  const [first, ...others] = cameOrWent
  if (!first) {
    if (moved.length === 0) return wires.length === 1 ? 'lines' : 'full'
    return wires.every((wire) => isRerouted(wire) && endsAt(wire, moved)) ? 'position' : 'full'
  }
  const [was, is] = first
  const device = (is ?? was)!
  const isOneDevice = moved.length + others.length === 0 && nodeType(device).endsWith('Sprite')
  const cameOrWentWithIt = (wire: Pair) => !wire[0] === !was && !wire[1] === !is && endsAt(wire, [device])
  return isOneDevice && wires.every(cameOrWentWithIt) ? 'sprite-structure' : 'full'
}

type Pair = readonly [was: SceneNode | undefined, is: SceneNode | undefined]

function pairsOf(before: readonly SceneNode[], after: readonly SceneNode[]): Pair[] {
  const [was, is] = [before, after].map((nodes) => new Map(nodes.map((node) => [node.id, node])))
  return [...new Set([...was!.keys(), ...is!.keys()])].map((id) => [was!.get(id), is!.get(id)])
}

const isRerouted = ([was, is]: Pair) => was?.data?.start === is?.data?.start && was?.data?.end === is?.data?.end

function endsAt([was, is]: Pair, devices: readonly SceneNode[]): boolean {
  const { start, end } = (is ?? was)!.data ?? {}
  const pins = devices.flatMap(({ children }) => (Array.isArray(children) ? children : []))
  return pins.some((pin) => pin?.id === start || pin?.id === end)
}
