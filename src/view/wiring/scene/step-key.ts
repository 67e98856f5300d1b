import { nodeType, type SceneJson, type SceneNode } from '#view/wiring/scene-json.ts'

const TEXT_FIELDS = ['docText', 'docFontSize', 'docFill'] as const
/** The rail that a device sits on: a part of its place. */
const RAIL_FIELD = 'dinRailId'

/**
 * What of a node counts as a step of the history. Left out is what devices hold for themselves, such as a setting or
 * their rotation, which an undo leaves alone, and the pulse counts that a running PLC changes all the time. `text` is
 * the node as JSON: a panel is mostly wires, and those count as they are.
 */
export function essenceOf(node: SceneNode, text: string): string {
  const essence = reduced(node)
  return essence === node ? text : JSON.stringify(essence)
}

/** The same of a device, wherever it stands, or of a supply: without the wires at its pins. */
export const bodyOf = (node: SceneNode): string =>
  JSON.stringify(
    nodeType(node).endsWith('Sprite') ? reduced({ ...node, x: 0, y: 0 }, withoutWires) : withoutWires(node),
  )

function reduced(node: SceneNode, reducedPin = withoutPulse): unknown {
  const type = nodeType(node)
  if (!type.endsWith('Sprite')) return type === 'Pin' ? reducedPin(node) : node
  const { id, x, y, width, height } = node
  const pins = Array.isArray(node.children) ? node.children.map(reducedPin) : []
  const texts = type === 'TextSprite' ? TEXT_FIELDS.map((field) => node.data?.[field]) : []
  return [type, id, x, y, width, height, pins, texts]
}

/** A device that couldn't be built keeps whatever it was stored with, also a null among its pins. */
const withoutPulse = (pin: SceneNode | null): SceneNode | null =>
  pin && { ...pin, data: { ...pin.data, pulseSignal: undefined } }
const withoutWires = (pin: SceneNode | null) => pin && withoutPulse({ ...pin, data: { ...pin.data, lines: undefined } })

/**
 * Undo and redo bring back places, devices, wires and written texts; each device keeps its own settings and rotation as
 * they are now.
 */
export function carryLiveData(live: SceneJson, target: SceneJson): SceneJson {
  const present = new Map(live.children.map((node) => [node.id, node]))
  return {
    ...target,
    children: target.children.map((node) => {
      const now = node.id && present.get(node.id)
      const type = nodeType(node)
      if (!now || !type.endsWith('Sprite') || nodeType(now) !== type) return node
      const data: SceneNode['data'] = { ...now.data, meta: node.data?.meta }
      for (const field of type === 'TextSprite' ? [...TEXT_FIELDS, RAIL_FIELD] : [RAIL_FIELD]) {
        if (node.data && field in node.data) data[field] = node.data[field]
        else delete data[field]
      }
      return { ...node, data, rotation: now.rotation ?? node.rotation }
    }),
  }
}
