import { createDevice } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { isSource, isSprite, type Panel, type PanelItem } from '#view/wiring/panel.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import { joinWires, placeItem } from './load-scene.ts'
import type { ReadItem, ReadScene, ReadWire } from './read-scene.ts'

/** What a restore had to touch: moved devices, one device with its wires, one wire, or more than that. */
export type RestoreMode = 'position' | 'sprite-structure' | 'lines' | 'full'

/**
 * Turns the live panel into another scene by changing only what differs: devices in both keep their state, wires in
 * both their route. Throws when a device can't be built; the caller then goes back.
 */
export async function restoreScene(panel: Panel, target: ReadScene): Promise<RestoreMode> {
  panel.lines.select(null)
  panel.pins.select(null)
  const wires = sortWires(panel, target.wires)
  for (const wire of wires.gone) panel.lines.removeLine(wire.id)
  const devices = await placeItems(panel, target.items)
  panel.keptWires = []
  await joinWires(panel, wires.added)
  for (const { wire, stored } of wires.changed)
    if (stored.route && 'cells' in stored.route)
      await panel.lines.restoreRoute(wire, stored.route.cells, stored.route.manualPoints)
    else await panel.lines.route(wire)
  panel.lines.reorder(target.wires.map(({ node }) => node.id))
  panel.circuit.run()

  const structure = devices.added + devices.removed
  const wireChanges = new Set([...wires.gone, ...wires.changed.map(({ wire }) => wire)].map(({ id }) => id))
  for (const { node } of wires.added) wireChanges.add(node.id)
  if (structure === 0 && devices.moved > 0 && wires.gone.length + wires.added.length === 0) return 'position'
  if (structure === 1 && devices.moved === 0 && wires.changed.length === 0) return 'sprite-structure'
  if (structure === 0 && devices.moved === 0 && wireChanges.size === 1) return 'lines'
  return 'full'
}

function sortWires(panel: Panel, stored: readonly ReadWire[]) {
  const gone: Wire[] = []
  const changed: { wire: Wire; stored: ReadWire }[] = []
  const added: ReadWire[] = []
  const wanted = new Map(stored.map((wire) => [wire.node.id, wire]))
  const staying = new Set<string>()
  for (const wire of panel.lines.lineMap.values()) {
    const target = wanted.get(wire.id)
    if (!target || target.node.data.start !== wire.start.id || target.node.data.end !== wire.end.id) gone.push(wire)
    else {
      staying.add(wire.id)
      if (!isSameRoute(wire, target)) changed.push({ wire, stored: target })
    }
  }
  for (const wire of stored) if (!staying.has(wire.node.id)) added.push(wire)
  return { gone, changed, added }
}

const isSameRoute = (wire: Wire, { node: { data } }: ReadWire) =>
  JSON.stringify([wire.gridPoints, wire.startPoint, wire.endPoint, wire.manualPoints]) ===
  JSON.stringify([data.gridPoints, data.startPoint, data.endPoint, data.manualPoints ?? null])

/** Brings devices, supplies and kept nodes to their old places, also among each other. */
async function placeItems(panel: Panel, stored: readonly ReadItem[]) {
  const live = new Map<string, PanelItem>()
  for (const item of panel.items) if (isSprite(item) || isSource(item)) live.set(item.id, item)
  const count = { moved: 0, added: 0, removed: 0 }
  const staying = new Map<ReadItem, PanelItem>()
  for (const item of stored) {
    const here = live.get(item.node.id ?? '')
    if (!here || !isSameThing(here, item)) continue
    staying.set(item, here)
    live.delete(item.node.id ?? '')
  }
  for (const item of live.values()) {
    if (isSprite(item)) {
      await panel.removeDevice(item)
      count.removed++
    } else if (isSource(item)) panel.removeSource(item)
  }

  const ordered: PanelItem[] = []
  for (const item of stored) {
    const here = staying.get(item)
    if (here) {
      ordered.push(here)
      if (isSprite(here) && item.kind === 'device') {
        if (await bringBack(panel, here, item)) count.moved++
      }
      continue
    }
    if (item.kind === 'device') {
      await addDevice(panel, item)
      count.added++
    } else placeItem(panel, item)
    ordered.push(panel.items.at(-1)!)
  }
  panel.reorder(ordered)
  return count
}

function isSameThing(here: PanelItem, item: ReadItem): boolean {
  if (item.kind === 'device') return isSprite(here) && here.type === item.type
  // A supply that moved or changed its kind is made anew: nothing hangs on its identity but its wires.
  return item.kind === 'source' && isSource(here) && here.pinType === item.node.data.pinType
}

async function bringBack(panel: Panel, device: Sprite, { node }: Extract<ReadItem, { kind: 'device' }>) {
  device.takeData(node.data)
  if (device.resizing) device.resizeTo({ width: Number(node.width), height: Number(node.height) })
  if (device.x === node.x && device.y === node.y) return false
  await panel.moveDevice(device, node)
  return true
}

async function addDevice(panel: Panel, { type, node }: Extract<ReadItem, { kind: 'device' }>) {
  const device = createDevice({ type, x: node.x, y: node.y, saved: node })
  if (!device) throw new Error(`There is no ${type}`)
  await panel.addDevice(device)
}
