import { isKept, isSprite, type Panel, type PanelItem } from '#view/wiring/panel.ts'
import { nodeType, type SceneJson, type SceneNode } from '#view/wiring/scene-json.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** A supply's stored place is the corner of the area that catches the finger, so far outside its disc. */
export const SOURCE_MARGIN = 7

/** The panel in its stored form: devices, supplies and kept nodes as they stand, then the wires as they were joined. */
export const writeScene = (panel: Panel): SceneJson => ({
  name: 'frame',
  children: [...panel.items.map(itemNode), ...writeWires(panel), ...panel.keptWires],
})

/** Of wires: they are written once for each of their routes, and an edit changes few. */
const texts = new WeakMap<SceneNode, string>()

/** A node as JSON. */
export function textOf(node: SceneNode): string {
  const known = texts.get(node)
  if (known) return known
  const text = JSON.stringify(node)
  if (nodeType(node) === 'Line') texts.set(node, text)
  return text
}

/** As JSON. Put together bit by bit: the memory for a large text in one piece takes longer to get than all the rest. */
export function sceneText({ name, children }: SceneJson): string {
  let text = `{"name":${JSON.stringify(name)},"children":[`
  let comma = ''
  for (const node of children) {
    text += comma + textOf(node)
    comma = ','
  }
  return `${text}]}`
}

export const writeWires = ({ lines }: Panel): SceneNode[] => Array.from(lines.lineMap.values(), wireNode)

function itemNode(item: PanelItem): SceneNode {
  if (isKept(item)) return item.kept
  if (!isSprite(item)) {
    const { id, x, y, pinType } = item
    return { id, x: x - SOURCE_MARGIN, y: y - SOURCE_MARGIN, data: { ...pinData(item), pinType } }
  }
  const { id, rotation, x, y, width, height, type, data } = item
  const children = item.pins.map((pin) => ({ id: pin.id, data: pinData(pin) }))
  return { children, id, rotation, x, y, width, height, data: { ...data, meta: { type } } }
}

/** What a run makes of a pin isn't stored, except its pulse count, which older readers expect. */
const pinData = (pin: Pin) => ({
  isOrigin: pin.isOrigin,
  meta: { type: 'Pin' },
  pulseSignal: pin.pulseSignal,
  lines: pin.lines,
  pinLabel: pin.label,
})

function wireNode(wire: Wire): SceneNode {
  wire.written ??= newWireNode(wire)
  return wire.written
}

function newWireNode(wire: Wire): SceneNode {
  const { id, start, end, stored, gridPoints, startPoint, endPoint, fullPoints } = wire
  // Loads come through here for every wire: a list for each point would cost more than all the rest.
  const points: number[] = []
  for (const { x, y } of fullPoints) points.push(x, y)
  const ends = { start: start.id, end: end.id, startPoint, endPoint }
  const way = { pathPoint: [], gridPoints, points, manualPoints: wire.manualPoints ?? undefined }
  return { id, data: { ...stored, type: 'Pencil', meta: { type: 'Line' }, ...ends, ...way } }
}
