/*
 * Brings a live panel to a stored scene by matching wires and items by their ids and touching only
 * those that don't fit. Wires that have to go are removed first, then devices and supplies are
 * removed, kept or built, and only then are the missing wires joined, because they need the pins
 * of those devices. Orders are put right after the joining and building, and the circuit runs once
 * at the end. All steps work on the panel itself, so a failure midway leaves it between the two
 * scenes.
 */
import { createDevice } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { isSource, isSprite, type Panel, type PanelItem } from '#view/wiring/panel.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import { joinWires, placeItem } from './load-scene.ts'
import type { ReadItem, ReadScene, ReadWire } from './read-scene.ts'

/**
 * Turns the live panel into another scene by changing only what differs: devices in both keep their state, wires in
 * both their route. Throws when a device can't be built; the caller then goes back.
 */
export async function restoreScene(panel: Panel, target: ReadScene): Promise<void> {
  panel.lines.select(null)
  panel.pins.select(null)
  const wires = sortWires(panel, target.wires)
  for (const wire of wires.gone) panel.lines.removeLine(wire.id)
  await placeItems(panel, target.items)
  // Writing a scene appends these, so leftovers from the scene before would turn up in the next
  // export.
  panel.keptWires = []
  await joinWires(panel, wires.added)
  for (const { wire, stored } of wires.changed)
    if (stored.route && 'cells' in stored.route)
      await panel.lines.restoreRoute(wire, stored.route.cells, stored.route.manualPoints)
    else await panel.lines.route(wire)
  // Wires joined just now stand last: with w1 and w3 staying and w2 added, the map holds w1, w3,
  // w2. The export follows this order.
  panel.lines.reorder(target.wires.map(({ node }) => node.id))
  panel.circuit.run()
}

function sortWires(panel: Panel, stored: readonly ReadWire[]) {
  const gone: Wire[] = []
  const changed: { wire: Wire; stored: ReadWire }[] = []
  const added: ReadWire[] = []
  const wanted = new Map(stored.map((wire) => [wire.node.id, wire]))
  const staying = new Set<string>()
  for (const wire of panel.lines.lineMap.values()) {
    const target = wanted.get(wire.id)
    // A wire with a known id but another start or end also goes. As it isn't among the staying
    // ones, its stored form is then added anew.
    if (!target || target.node.data.start !== wire.start.id || target.node.data.end !== wire.end.id) gone.push(wire)
    else {
      staying.add(wire.id)
      if (!isSameRoute(wire, target)) changed.push({ wire, stored: target })
    }
  }
  for (const wire of stored) if (!staying.has(wire.node.id)) added.push(wire)
  return { gone, changed, added }
}

/**
 * Wires without manual points are stored without that field, hence the null. A mere difference in
 * the order of keys would count as a change, which only costs setting the route again.
 */
const isSameRoute = (wire: Wire, { node: { data } }: ReadWire) =>
  JSON.stringify([wire.gridPoints, wire.startPoint, wire.endPoint, wire.manualPoints]) ===
  JSON.stringify([data.gridPoints, data.startPoint, data.endPoint, data.manualPoints ?? null])

/** Brings devices, supplies and kept nodes to their old places, also among each other. */
async function placeItems(panel: Panel, stored: readonly ReadItem[]) {
  const live = new Map<string, PanelItem>()
  for (const item of panel.items) if (isSprite(item) || isSource(item)) live.set(item.id, item)
  const staying = new Map<ReadItem, PanelItem>()
  for (const item of stored) {
    const here = live.get(item.node.id ?? '')
    if (!here || !isSameThing(here, item)) continue
    staying.set(item, here)
    // What remains in `live` after this loop is removed. That includes a device whose id fits but
    // whose type doesn't: it goes before its successor is built under the same id.
    live.delete(item.node.id ?? '')
  }
  for (const item of live.values()) {
    if (isSprite(item)) await panel.removeDevice(item)
    else if (isSource(item)) panel.removeSource(item)
  }

  const ordered: PanelItem[] = []
  for (const item of stored) {
    const here = staying.get(item)
    if (here) {
      ordered.push(here)
      if (isSprite(here) && item.kind === 'device') await bringBack(panel, here, item)
      continue
    }
    if (item.kind === 'device') await addDevice(panel, item)
    else placeItem(panel, item)
    // Counts on both ways of adding to put the new item at the end of `panel.items`.
    ordered.push(panel.items.at(-1)!)
  }
  // With A and C staying and B built anew, the panel holds A, C, B until this gives it the stored
  // order A, B, C.
  panel.reorder(ordered)
}

function isSameThing(here: PanelItem, item: ReadItem): boolean {
  if (item.kind === 'device') return isSprite(here) && here.type === item.type
  // A supply that moved or changed its kind is made anew: nothing hangs on its identity but its wires.
  return item.kind === 'source' && isSource(here) && here.pinType === item.node.data.pinType
}

async function bringBack(panel: Panel, device: Sprite, { node }: Extract<ReadItem, { kind: 'device' }>) {
  // Taken before the data and the size change, so that the comparison below can tell whether the
  // captions of a device that stays in place now cover other ground for the router.
  const words = wordsOf(device)
  device.takeData(node.data)
  if (device.resizing) device.resizeTo({ width: Number(node.width), height: Number(node.height) })
  if (device.x !== node.x || device.y !== node.y) await panel.moveDevice(device, node)
  // Wires leave its words readable, however many they are now.
  else if (wordsOf(device) !== words) await panel.router.addObstacle(device)
}

const wordsOf = (device: Sprite) => JSON.stringify(device.captionBoxes())

async function addDevice(panel: Panel, { type, node }: Extract<ReadItem, { kind: 'device' }>) {
  const device = createDevice({ type, x: node.x, y: node.y, saved: node })
  // By now wires and devices that had to go are already off the panel, so this can't be passed
  // over as if nothing had happened.
  if (!device) throw new Error(`There is no ${type}`)
  await panel.addDevice(device)
}
