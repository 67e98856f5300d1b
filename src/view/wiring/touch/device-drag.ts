/*
 * Carries one device from press to drop. During the move the lifted picture, the live routes, the
 * crosshair and the delete bar follow the finger, while the device's own position stays. Both up
 * and cancel pass through end, so the first of them decides: up hands the drop to scenes as an
 * edit, cancel puts the picture back.
 */
import type { CanvasPointerEvent, Gesture } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { Crosshair } from '#view/wiring/drawing/crosshair.ts'
import type { DeleteBar } from '#view/wiring/drawing/delete-bar.ts'
import type { LiftedDevice } from '#view/wiring/drawing/lifted-device.ts'
import { routeWiresOf } from '#view/wiring/scene/beautify.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import { findDinRailSnap, type SnapItem } from './din-rail.ts'
import type { Hands } from './hands.ts'
import { LiveRoutes } from './live-routes.ts'

export interface DragAids {
  readonly deleteBar: DeleteBar
  readonly crosshair: Crosshair
}

/** A finger carries a device over the panel. The panel itself changes when it is dropped. */
export class DeviceDrag implements Gesture {
  private readonly hands: Hands
  private readonly aids: DragAids
  private readonly device: Sprite
  private readonly lifted: LiftedDevice
  private readonly routes: LiveRoutes
  private readonly from: Point
  private readonly forget: () => void
  private overBar = false
  /**
   * Once end has set this, move, up and cancel do nothing.
   */
  private ended = false

  constructor(hands: Hands, aids: DragAids, device: Sprite, event: CanvasPointerEvent) {
    const { panel, view, scenes, selection } = hands
    this.hands = hands
    this.aids = aids
    this.device = device
    this.from = event.at()
    this.lifted = view.lift(device)
    this.routes = new LiveRoutes(panel, view, device, this.lifted, event.kind)
    // The returned function is kept so that end can withdraw the callback.
    this.forget = scenes.whileGesture(() => this.cancel())
    if (selection.target !== device) selection.clear()
    if (selection.mayArrange) aids.deleteBar.show('device')
    aids.crosshair.moveTo(this.lifted.middle)
    panel.circuit.requestVibrate({ type: 'light' })
  }

  move(event: CanvasPointerEvent) {
    if (this.ended) return
    const { x, y } = event.at()
    // Measured from where the finger went down, not from the last event: down at 100, 100 and now
    // at 130, 90 gives 30, -10.
    this.lifted.moveTo({ x: x - this.from.x, y: y - this.from.y })
    this.routes.search()
    this.aids.crosshair.moveTo(this.lifted.middle)
    const overBar = this.aids.deleteBar.covers(event.world)
    // Goes on only when the finger enters or leaves the bar, so it vibrates once on entry and not
    // with each move.
    if (overBar === this.overBar) return
    this.overBar = overBar
    this.aids.deleteBar.setOpen(overBar)
    if (overBar) this.hands.panel.circuit.requestVibrate({ type: 'light' })
  }

  up() {
    if (!this.end()) return
    this.routes.stop()
    const { panel, scenes } = this.hands
    scenes
      .edit('command:update', () => this.drop())
      .catch((error) => {
        console.error('拖动结束后连线重算失败', error)
        this.lifted.putBack()
        panel.circuit.requestToast({ title: '寻路失败', icon: 'none' })
      })
  }

  cancel() {
    if (!this.end()) return
    this.routes.cancel()
    this.lifted.putBack()
  }

  /**
   * True for the first caller only, who then has to finish the routes and the picture.
   */
  private end() {
    if (this.ended) return false
    this.ended = true
    this.forget()
    this.aids.deleteBar.hide()
    this.aids.crosshair.hide()
    return true
  }

  private async drop() {
    const { panel, selection } = this.hands
    const { device, lifted } = this
    lifted.putDown()
    // It may have been deleted while the drop waited for its turn.
    if (panel.device(device.id) !== device) return
    // Still holds what the last move found; end hides the bar but leaves this as it is.
    if (this.overBar) {
      await panel.removeDevice(device)
      return
    }
    selection.select(device)
    const { x, y } = lifted.offset
    // Started but not awaited yet: the offset, already read above, has to go back to zero first,
    // or it would count on top of the new place.
    const moved = panel.moveDevice(device, this.snapToDinRail({ x: device.x + x, y: device.y + y }))
    // Its wires hold on to where it stands now, also while they wait for their new routes.
    lifted.moveTo({ x: 0, y: 0 })
    await moved
    await routeWiresOf(panel, device)
  }

  /** Where it stands in the end, and the rail that it remembers. */
  private snapToDinRail(place: Point): Point {
    // The device itself is left out of the others, or it could snap to its own old place. Without
    // a snap the remembered rail is deleted.
    const { panel } = this.hands
    const { device } = this
    if (isRail(device)) return place
    const others = [...panel.devices()].filter((other) => other !== device)
    const rails = others.filter(isRail).map((rail) => snapItem(rail))
    const neighbours = others.filter(isMountable).map((other) => snapItem(other))
    const snap = isMountable(device) ? findDinRailSnap(snapItem(device, place), rails, neighbours) : null
    const before = device.data.dinRailId
    if (snap) device.data.dinRailId = snap.railId
    else delete device.data.dinRailId
    if (!snap) return place
    // Silent only when the device was dropped exactly in place on the rail it already had.
    if (snap.railId !== before || snap.deltaX || snap.deltaY) panel.circuit.requestVibrate({ type: 'light' })
    return { x: place.x + snap.deltaX, y: place.y + snap.deltaY }
  }
}

const isRail = ({ type }: Sprite) => type === 'DinRailSprite'
/** Rails themselves, texts and pictures lie flat on the panel. */
const isMountable = ({ isObstacle }: Sprite) => isObstacle

/**
 * Shifts the bounds as far as the place is from the device: with the device at x 100, its box at
 * 90 and the place at 150, the box goes to 140. Without a place they stay as they are.
 */
function snapItem(device: Sprite, place: Point = device): SnapItem {
  const { id, rotation, data, bounds: box } = device
  const bounds = { ...box, x: box.x + place.x - device.x, y: box.y + place.y - device.y }
  return { id, bounds, rotation, dinRailId: data.dinRailId as string | undefined }
}
