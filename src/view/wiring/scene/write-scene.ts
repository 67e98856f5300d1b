import { isKept, isSprite, type Panel, type PanelItem } from '#view/wiring/panel.ts'
import type { SceneJson, SceneNode } from '#view/wiring/scene-json.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** A supply's stored place is the corner of the area that catches the finger, so far outside its disc. */
export const SOURCE_MARGIN = 7

/** The panel in its stored form: devices, supplies and kept nodes as they stand, then the wires as they were joined. */
export const writeScene = (panel: Panel): SceneJson => ({
  name: 'frame',
  children: [...panel.items.map(itemNode), ...writeWires(panel), ...panel.keptWires],
})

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
