import { PaletteIndex } from '#catalogue/devices/palette.ts'
import { type CanvasApp, inflate, type Rect } from '#view/canvas/index.ts'
import { freePlace } from '#view/frame/free-place.ts'
import { areaInSight } from '#view/frame/sight.ts'
import type { Commands, SymbolAdd } from '#view/wiring/commands.ts'
import { createDevice } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { isKept, isSprite, type Panel } from '#view/wiring/panel.ts'
import { CELL } from '#view/wiring/routing/grid.ts'
import { type DeviceNode, nodeType } from '#view/wiring/scene-json.ts'
import { PIN_SIZE, type Pin, type Point } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** Tells the user why a device can't be added or changed. */
export class SymbolRefused extends Error {}

/** A new device as the palette asks for it. */
export function buildSymbol(panel: Panel, app: CanvasApp, wanted: SymbolAdd): Sprite {
  const { symbolType: type, extInfo, rotation } = wanted
  refuseBeyondLimit(panel, wanted)
  const saved = { ...extInfo, ...(rotation !== undefined && { rotation }) } as DeviceNode
  // A copy of a device that still stands there gets an id of its own.
  if (panel.device(saved.id)) saved.id = ''
  const device = createDevice({ type, ...placeFor(wanted, app), saved })
  if (!device) throw new SymbolRefused('当前端暂不支持新增此元器件')
  if (wanted.room) {
    const { bounds, x, y } = device
    const free = freePlace(bounds, {
      devices: Array.from(panel.devices(), (other) => other.bounds),
      supplies: Array.from(panel.sources(), areaOfSupply),
      ...(type === 'TextSprite' && { wires: [...panel.lines.lineMap.values()].flatMap(stretchesOf) }),
      seen: areaInSight(app.scene, wanted.room),
      cell: CELL,
    })
    device.moveTo({ x: x + free.x - bounds.x, y: y + free.y - bounds.y })
  }
  return device
}

function refuseBeyondLimit({ items }: Panel, { symbolType, limit }: SymbolAdd) {
  const present = items.map((item) => (isSprite(item) ? item.type : isKept(item) ? nodeType(item.kept) : ''))
  if (limit && present.filter((type) => type === symbolType).length >= limit)
    throw new SymbolRefused('该元器件仅允许添加一个')
  const groupOf = (type: string) => PaletteIndex.get(type)?.limitGroup
  const group = groupOf(symbolType)
  if (group && present.some((type) => groupOf(type) === group)) throw new SymbolRefused('此类元器件暂时仅允许添加一个')
}

const stretchesOf = ({ points }: Wire): Rect[] =>
  points.slice(1).map((to, at) => {
    const from = points[at]!
    return {
      x: Math.min(from.x, to.x),
      y: Math.min(from.y, to.y),
      width: Math.abs(to.x - from.x),
      height: Math.abs(to.y - from.y),
    }
  })

const areaOfSupply = ({ x, y, reach }: Pin): Rect => inflate({ x, y, width: PIN_SIZE, height: PIN_SIZE }, reach)

/** Where it was asked for, or in sight: clear of the palette when that covers a side. */
function placeFor({ x, y, rotation, popupSide }: SymbolAdd, { scene }: CanvasApp): Point {
  if (Number.isFinite(x) && Number.isFinite(y)) return { x: x!, y: y! }
  const seen = scene.visibleArea()
  return {
    x: seen.x + (popupSide === 'right' ? 50 : seen.width / 2 - 20),
    y: seen.y + (rotation ? 100 : 60),
  }
}

/** The text label's stored fields after an edit. What the edit doesn't say stays, and so do the words when none are left. */
export function editedText(device: Sprite, { data, extInfo }: Commands['editor.symbol.update']) {
  const given = data ?? extInfo?.data ?? extInfo ?? {}
  return {
    ...device.data,
    docText: given.docText || given.text || device.data.docText,
    docFontSize: given.docFontSize ?? given.fontSize ?? device.data.docFontSize,
    docFill: given.docFill ?? given.fill ?? device.data.docFill,
  }
}
