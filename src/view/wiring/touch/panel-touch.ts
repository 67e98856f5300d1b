import { type CanvasPointerEvent, contains, type Point } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { Crosshair } from '#view/wiring/drawing/crosshair.ts'
import { DeleteBar } from '#view/wiring/drawing/delete-bar.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import { DeviceDrag } from './device-drag.ts'
import { drawOutDevices } from './draw-out-devices.ts'
import type { Hands } from './hands.ts'
import { HeldDevices } from './held-devices.ts'
import { joinPins } from './join-pins.ts'
import { pinNear } from './pin-near.ts'
import { WireDrawing } from './wire-drawing.ts'
import { wiresNear } from './wires-near.ts'

/** So far from a pin, on the panel, nobody means it any more: there are handles. */
const BESIDE_PIN = 20

/** Turns what fingers do on the panel into pressed buttons, moved devices, new wires and selections. */
export class PanelTouch {
  private readonly hands: Hands
  private readonly held: HeldDevices
  readonly deleteBar: DeleteBar
  readonly crosshair: Crosshair

  constructor(hands: Hands) {
    this.hands = hands
    const { app, view, selection } = hands
    this.held = new HeldDevices(hands.panel.clock)
    this.crosshair = new Crosshair(app)
    this.deleteBar = new DeleteBar(app)
    this.deleteBar.onToggle = hands.onDeleteBar ?? null
    this.deleteBar.onTap = () => void this.removeSelected()
    selection.watch(() => this.offerToDelete())
    view.onDevice = (device) => this.follow(device)
    view.onGone = (gone) => {
      selection.forget(gone)
      this.held.forget(gone)
    }
    view.pinTable.on('press', (event) => event.stop())
    view.pinTable.on('tap', (event) => this.tapPin(event))
    view.pinTable.on('dragstart', (event) => this.dragPin(event))
    app.on('tap', (event) => this.tapGround(event))
    drawOutDevices(hands)
  }

  private follow(device: Sprite) {
    const { node } = device
    node.on('press', (event) => this.held.press(device, event, this.hands.selection.mayArrange))
    node.on('release', (event) =>
      this.held.release(event.pointerId, !(event.cancelled || this.missedPin(event, device))),
    )
    node.on('tap', (event) => {
      event.stop()
      this.tapDevice(device, event)
    })
    node.on('longpress', (event) => {
      event.stop()
      // Where nothing can be arranged, and on a button that is held, a slow tap is a tap like any other.
      if (!this.hands.selection.mayArrange || this.held.holds(event.pointerId)) return this.tapDevice(device, event)
      if (this.isGone(device)) return
      this.hands.selection.select(device)
      this.hands.panel.circuit.requestVibrate({ type: 'light' })
    })
    if (device.onDoubleTap)
      node.on('doubletap', (event) => {
        event.stop()
        device.onDoubleTap?.()
      })
    node.on('dragstart', (event) => {
      event.stop()
      if (this.hands.panel.circuit.LockSprite || this.isGone(device)) return
      if (this.held.keeps(event.pointerId)) return
      this.held.release(event.pointerId)
      event.follow(new DeviceDrag(this.hands, this, device, event))
    })
  }

  /** Whoever operates a device has chosen nothing; what can't be operated is chosen. */
  private tapDevice(device: Sprite, event: CanvasPointerEvent) {
    if (this.isGone(device)) return
    const missed = this.missedPin(event, device)
    if (missed) return this.choosePin(missed)
    const { selection } = this.hands
    const bridges = this.bridgesAt(event, device)
    if (bridges.length > 0 && !bridges.some(({ selected }) => selected)) return selection.pick(bridges)
    const at = event.at(device.node)
    if (device.isOperatedAt(at) && this.operate(device, at)) {
      selection.clear()
      return
    }
    // Wires run across rails, pictures and texts, above them. Where one is chosen already, the thing below has its turn.
    const wires = device.isObstacle ? [] : this.wiresAt(event)
    if (wires.length === 0 || wires.some(({ selected }) => selected)) selection.select(device)
    else selection.pick(wires)
  }

  /** What fingers hold they have pressed already. Answers whether there was anything to operate. */
  private operate(device: Sprite, at: Point): boolean {
    if (device.onTap) return device.onTap(at) !== false
    if (device.isPressedAnywhere && this.hands.selection.mayArrange) this.held.push(device, at)
    return device.onPress !== undefined
  }

  /** It has left the panel under the finger. */
  private isGone(device: Sprite) {
    return this.hands.panel.device(device.id) !== device
  }

  private tapPin(event: CanvasPointerEvent) {
    event.stop()
    const pin = this.hands.view.pinOf(event.pin)
    if (pin) this.choosePin(pin)
  }

  /**
   * Whoever has chosen one pin looks for another: a tap beside it counts too, unless it meets a button or key. Where
   * devices can't be arranged, as in exercises, the first pin may be missed as well: there is nothing else to choose but
   * wires, and what can be operated goes before it.
   */
  private missedPin(event: CanvasPointerEvent, device?: Sprite): Pin | null {
    const { panel, selection } = this.hands
    if (event.cancelled) return null
    const operates = device?.isOperatedAt(event.at(device.node))
    if (selection.pin ? operates && device?.record.taps : operates) return null
    if (!selection.pin && (selection.mayArrange || panel.lines.lockPin || this.wiresAt(event).length)) return null
    return pinNear(this.hands, event.at(), BESIDE_PIN)
  }

  /** The first tap chooses a pin, the second one joins it to another. */
  private choosePin(pin: Pin) {
    const { panel, scenes, selection } = this.hands
    if (panel.lines.lockPin) return
    const first = selection.pin
    if (!first) {
      selection.select(pin)
      return
    }
    selection.clear()
    if (first !== pin) void scenes.edit('command:update', () => joinPins(panel, first, pin))
  }

  private dragPin(event: CanvasPointerEvent) {
    event.stop()
    const pin = this.hands.view.pinOf(event.pin)
    if (pin && !this.hands.panel.lines.lockPin) event.follow(new WireDrawing(this.hands, this.crosshair, pin))
  }

  private offerToDelete() {
    const { wire, canDelete } = this.hands.selection
    if (wire && canDelete) this.deleteBar.show('wire')
    else this.deleteBar.hide()
  }

  /** Takes the chosen wire or device off the panel. */
  async removeSelected(): Promise<void> {
    const { panel, scenes, selection } = this.hands
    const { wire, device } = selection
    if (!selection.canDelete) return
    selection.clear()
    // Another scene may have come first, with things of the same names.
    if (wire)
      await scenes.edit('command:update', () => {
        if (!wire.destroyed) panel.lines.removeLine(wire.id)
      })
    if (device)
      await scenes.edit('command:update', async () => {
        if (panel.device(device.id) === device) await panel.removeDevice(device)
      })
  }

  private tapGround(event: CanvasPointerEvent) {
    // A handle of the frame around what is chosen.
    if (event.target?.isIn(this.hands.app.overlay)) return
    const missed = this.missedPin(event)
    if (missed) return this.choosePin(missed)
    this.hands.selection.pick(this.wiresAt(event))
  }

  private wiresAt(event: CanvasPointerEvent, scale = this.hands.app.scene.scale): Wire[] {
    return wiresNear(this.hands.panel, event.at(), scale)
  }

  /** Wires that only join terminals of this device side by side: all of them lies on it, and nowhere else to be chosen. */
  private bridgesAt(event: CanvasPointerEvent, device: Sprite): Wire[] {
    // Where the panel is small, a finger's width would reach from the terminals to the handle.
    const wires = this.wiresAt(event, Math.max(1, this.hands.app.scene.scale))
    return wires.filter(
      ({ start, end, fullPoints }) =>
        start.owner === device && end.owner === device && fullPoints.every((point) => contains(device.bounds, point)),
    )
  }
}
