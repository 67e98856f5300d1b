// Runs inside the browser: checks the wires of a large panel.
import { DEVICES } from '#catalogue/devices/index.ts'
import type { PinWire } from '#catalogue/devices/wire-sets.ts'
import { WiringChecker } from '#view/wiring/checker/wiring-checker.ts'
import { nodeType, type SceneNode } from '#view/wiring/scene-json.ts'
import { seededPanel } from '../fixtures/seeded-panel.ts'

const device = (id: string, type: keyof typeof DEVICES): SceneNode => ({
  id,
  x: 0,
  y: 0,
  data: { meta: { type } },
  children: DEVICES[type].pins.map((_, at) => ({ id: `${id}.${at + 1}` })),
})
const wire = (start: string, end: string): SceneNode => ({
  id: `${start}-${end}`,
  data: { meta: { type: 'Line' }, start, end },
})

/** Six places of a strip in any order, and four contacts either way round: 720 x 16 combinations that hang together. */
const knot = [
  device('x', 'TerminalStripHorizontalSprite'),
  ...[1, 2, 3, 4].map((number) => device(`k${number}`, 'AcNoContactorSprite')),
  wire('feed', 'x.1'),
  ...['k1.1', 'k1.8', 'k2.1', 'k2.8', 'k3.1', 'k3.8'].map((pin, at) => wire(`x.${2 * at + 2}`, pin)),
  wire('k1.1', 'k4.1'),
  wire('k4.8', 'return'),
]

const isWire = (node: SceneNode) => nodeType(node) === 'Line'

/** How long a check of the large panel takes, in ms. Every tenth wire is missing. */
export function check(withKnot: boolean): number {
  const children = [...seededPanel().children, ...(withKnot ? knot : [])]
  const reference = children.filter(isWire).map(({ data }) => data as unknown as PinWire)
  const drawn = children.filter((node, at) => !isWire(node) || at % 10 > 0)
  const sprites = children
    .filter((node) => node.children)
    .map((node) => ({ id: node.id, type: nodeType(node), pins: node.children as { id: string }[] }))
  const scene = JSON.stringify({ name: 'frame', children: drawn })
  const began = performance.now()
  WiringChecker(scene, { sprites }, reference, {})
  return performance.now() - began
}
