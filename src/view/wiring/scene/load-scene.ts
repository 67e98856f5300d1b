import { createDevice, fetchLateDevices, isLate } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { isKept, type Panel } from '#view/wiring/panel.ts'
import { type DeviceNode, nodeType, type SceneNode } from '#view/wiring/scene-json.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import { bearableDevices } from './bearable-devices.ts'
import type { ReadItem, ReadScene, ReadWire } from './read-scene.ts'
import { SOURCE_MARGIN } from './write-scene.ts'

/** Builds the whole panel anew and answers how many devices it didn't build: these are kept as they were read. */
export async function loadScene(panel: Panel, { items, wires }: ReadScene): Promise<number> {
  if (items.some((item) => item.kind === 'device' && isLate(item.type))) await fetchLateDevices()
  // It may have gone meanwhile: nobody would ever clear it again.
  if (panel.circuit.isDestroy) return 0
  panel.clear()
  const bearable = bearableDevices(items)
  for (const item of items) {
    if (item.kind !== 'device') placeItem(panel, item)
    else if (!bearable.has(item) || !buildDevice(panel, item)) panel.items.push({ kept: item.asRead })
  }
  await panel.router.refreshObstacle(panel.devices(), panel.sources())
  await joinWires(panel, wires)
  panel.circuit.run()
  return panel.items.filter((item) => isKept(item) && nodeType(item.kept).endsWith('Sprite')).length
}

/** A device of unknown type, or one whose own settings it can't live with, must not cost the rest of the scene. */
function buildDevice(panel: Panel, { type, node }: { type: string; node: DeviceNode }): Sprite | null {
  let device: Sprite | null = null
  try {
    const id = node.id && !panel.device(node.id) ? node.id : ''
    device = createDevice({ type, x: node.x, y: node.y, saved: { ...node, id } })
    if (device) panel.insert(device)
    return device
  } catch (error) {
    console.error(`${type} could not be built`, error)
    if (device) panel.withdraw(device)
    return null
  }
}

export function placeItem(panel: Panel, item: Exclude<ReadItem, { kind: 'device' }>) {
  if (item.kind === 'kept') {
    panel.items.push({ kept: item.node })
    return
  }
  const { id, x, y, data } = item.node
  panel.addSource(data.pinType, { x: x + SOURCE_MARGIN, y: y + SOURCE_MARGIN }, id)
}

/** Wires whose pins aren't there hang on something that was kept, and are kept with it. */
export async function joinWires(panel: Panel, wires: readonly ReadWire[]): Promise<void> {
  const unrouted: Wire[] = []
  const routed: Promise<void>[] = []
  for (const { node, route } of wires) {
    const start = panel.pins.get(node.data.start)
    const end = panel.pins.get(node.data.end)
    if (!start || !end || start === end) {
      panel.keptWires.push(node as SceneNode)
      continue
    }
    const wire = panel.lines.connect(start, end, node.id, node.data)
    if (!route) unrouted.push(wire)
    else if ('cells' in route) routed.push(panel.lines.restoreRoute(wire, route.cells, route.manualPoints))
    else routed.push(panel.lines.restorePath(wire, route.points))
  }
  await Promise.all(routed)
  await panel.lines.routeInTurn(unrouted)
}
