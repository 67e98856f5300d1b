import { createDevice } from '#view/wiring/devices/index.ts'
import { isKept, isSprite, type Panel, type PanelItem } from '#view/wiring/panel.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import {
  type DeviceNode,
  nodeType,
  type SceneJson,
  type SceneNode,
  type SourceNode,
  type WireNode,
} from './scene-json.ts'

/** The disc lies so far inside the area that a supply's stored place names. */
const SOURCE_MARGIN = 7

/** The one door between the live panel and its stored form. */
export class ControlManager {
  private readonly panel: Panel

  constructor(panel: Panel) {
    this.panel = panel
  }

  export(): string {
    const { items, lines } = this.panel
    const wires = [...lines.lineMap.values()].filter((wire) => wire.end)
    const scene: SceneJson = { name: 'frame', children: [...items.map(itemNode), ...wires.map(wireNode)] }
    return JSON.stringify(scene)
  }

  /** False for a text that is no scene; the panel then stays as it is. */
  async import(text: string): Promise<boolean> {
    const scene = parseScene(text)
    if (!scene) return false
    const { panel } = this
    panel.clear()
    const wires: WireNode[] = []
    for (const node of scene.children) {
      const type = nodeType(node)
      if (type === 'Line') wires.push(node as WireNode)
      else if (type === 'Pin') this.addSource(node as SourceNode)
      else {
        const saved = node as DeviceNode
        const device = createDevice({ type, x: saved.x, y: saved.y, saved })
        if (device) await panel.addDevice(device)
        else panel.items.push({ kept: node })
      }
    }
    for (const { id, data } of wires) {
      const [start, end] = [panel.pins.get(data.start), panel.pins.get(data.end)]
      if (!start || !end) continue
      const wire = panel.lines.connect(start, end, id, data)
      if (data.gridPoints) await panel.lines.restoreRoute(wire, data.gridPoints)
      else await panel.lines.route(wire)
    }
    panel.circuit.run()
    return true
  }

  private addSource({ id, x, y, data }: SourceNode) {
    this.panel.addSource(data.pinType, { x: x + SOURCE_MARGIN, y: y + SOURCE_MARGIN }, id)
  }
}

function parseScene(text: string): SceneJson | null {
  try {
    const scene = JSON.parse(text)
    return scene?.name === 'frame' && Array.isArray(scene.children) ? scene : null
  } catch {
    return null
  }
}

const pinData = (pin: Pin) => ({
  isOrigin: pin.isOrigin,
  meta: { type: 'Pin' },
  pulseSignal: pin.pulseSignal,
  lines: pin.lines,
  pinLabel: pin.label,
})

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

function wireNode({ id, start, end, stored, gridPoints, startPoint, endPoint, fullPoints }: Wire): SceneNode {
  const points = fullPoints.flatMap(({ x, y }) => [x, y])
  const ends = { start: start.id, end: end!.id, startPoint, endPoint }
  return { id, data: { ...stored, type: 'Pencil', meta: { type: 'Line' }, ...ends, pathPoint: [], gridPoints, points } }
}
