/*
 * Turns the panel's selection into the plain record that the page is told. It looks for a wire,
 * then a pin, then a device, and the first one found decides the record. Wires and pins are
 * measured in scene coordinates and mapped through the scene's matrix, while a device's node
 * supplies its own bounds.
 */
import { type Layer, mapRect, type Rect } from '#view/canvas/index.ts'
import type { Selection as SelectionRecord } from '#view/wiring/commands.ts'
import type { Selection } from '#view/wiring/touch/selection.ts'
import { PIN_SIZE, type Pin } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** These are no devices that a diagram names. */
const NAMELESS = ['TextSprite', 'ImageSprite', 'DinRailSprite']
const EDITABLE = ['TextSprite', 'ImageSprite']
const NOTHING_ALLOWED = { canDelete: false, canDuplicate: false, canRotate: false, canEdit: false }

/** What the page is told of the selection. Places are px from the canvas's corner, as the scene lies now. */
export function selectionRecord(selection: Selection, scene: Layer, devices?: Rect[]): SelectionRecord {
  const { wire, pin, device, picked, pickedIndex, canDelete } = selection
  if (wire) {
    // `canDelete` has to follow the spread, which would otherwise set it back to false. Without
    // points there are no bounds, since the box of nothing would be infinite.
    return {
      type: 'line',
      id: wire.id,
      bounds: wire.points.length > 0 ? mapRect(scene.matrix, wireBox(wire)) : undefined,
      ...NOTHING_ALLOWED,
      canDelete,
      canSwitchLine: picked.length > 1,
      pickedLineIds: picked.map(({ id }) => id),
      pickedLineIndex: pickedIndex,
    }
  }
  if (pin) return { type: 'pin', id: pin.id, bounds: mapRect(scene.matrix, pinBox(pin)), ...NOTHING_ALLOWED }
  if (!device) return { type: 'empty', ...NOTHING_ALLOWED }
  const { id, type, node } = device
  return {
    type: 'symbol',
    id,
    symbolType: type,
    name: node.name || type,
    bounds: node.bounds(),
    devices,
    canDelete,
    canDuplicate: true,
    canRotate: true,
    canEdit: EDITABLE.includes(type),
    canName: !selection.readonlyMode && !NAMELESS.includes(type),
    alias: device.alias,
  }
}

function pinBox({ centre }: Pin): Rect {
  return { x: centre.x - PIN_SIZE / 2, y: centre.y - PIN_SIZE / 2, width: PIN_SIZE, height: PIN_SIZE }
}

function wireBox({ points }: Wire): Rect {
  const xs = points.map(({ x }) => x)
  const ys = points.map(({ y }) => y)
  const x = Math.min(...xs)
  const y = Math.min(...ys)
  // Points (120,130), (900,130) and (900,140) give a box at 120,130 that is 780 wide and 10 high.
  return { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y }
}
