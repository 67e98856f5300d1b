import { type CanvasPointerEvent, contains, distance, type Gesture } from '#view/canvas/index.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import { GRID, symbolSize } from '#view/schematic/model/symbol-shape.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { GroupFrame } from '#view/schematic/runtime/drawing/group-frame.ts'
import { joinPins } from '#view/schematic/runtime/editing/join-pins.ts'
import { ShapeHandle } from '#view/schematic/symbols/drawing/handle.ts'
import { isMomentary, isToggle } from '#view/schematic/symbols/hands.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import type { SchemLine } from '#view/schematic/wires/line.ts'
import { obstacleOf } from '#view/schematic/wires/obstacles.ts'
import { BendDrag } from './bend-drag.ts'
import { GroupBox } from './group-box.ts'
import { LineDrawing } from './line-drawing.ts'
import { ShapeDrag } from './shape-drag.ts'
import { SymbolDrag } from './symbol-drag.ts'

/** Units by which a tap may miss a line, and the px by which a fingertip does. */
const LINE_REACH = 11.2
const FINGER = 8
/** Units inside a symbol's box within which its terminals are meant. The rest of it is the symbol's own. */
const PIN_ZONE = 14
const NEARLY_A_STEP = 0.9 * GRID
/** Nobody carries anything in so short a time. */
const TAP_MS = 200

export interface TouchHost extends Desk {
  /** A tap on a switch, unless a step has to be finished first. */
  trigger(symbol: SchemaSymbol): void
  /** Whether steps are left; then the user is told to finish them. */
  refusesPress(): boolean
  /** A text asks for its dialog. */
  editText(symbol: SchemaSymbol): void
}

/**
 * The one place that decides what a finger on the sheet means: a terminal, a line, a symbol, a handle, a group or the
 * view. What it finds under the finger doesn't depend on how far the sheet is zoomed.
 */
export class SheetTouch {
  private readonly desk: TouchHost
  private readonly groupFrame: GroupFrame

  constructor(desk: TouchHost) {
    const { app, selection, view } = desk
    this.desk = desk
    this.groupFrame = new GroupFrame(app, selection)
    app.on('press', (event) => this.press(event))
    app.on('release', (event) => this.release(event))
    app.on('tap', (event) => this.tap(event))
    app.on('dragstart', (event) => this.drag(event))
    // Only texts wait for the second tap: elsewhere that would hold back the first one.
    view.onSymbol = (symbol, node) => {
      if (symbol.symbolType === 'TextSprite') node.on('doubletap', () => desk.editText(symbol))
    }
  }

  /** A symbol is chosen as soon as the finger is down, and a push button goes down with it. */
  private press(event: CanvasPointerEvent) {
    const { app, view, modes, selection, buttons } = this.desk
    const symbol = this.symbolUnder(event)
    app.expectLift(this.carriedFrom(event).flatMap((id) => view.nodeOf(id) ?? []))
    if (!symbol || modes.marquee || this.pinUnder(event) || this.linesUnder(event).length > 0) return
    const isSwitch = isMomentary(symbol) || isToggle(symbol)
    if (isSwitch && this.desk.refusesPress()) return
    if (selection.symbol !== symbol) selection.select({ kind: 'symbol', id: symbol.id })
    const isTogether = buttons.press(event.pointerId, symbol)
    // A second finger on a switch works it: only elsewhere do two fingers mean the view.
    if (isSwitch && isTogether) event.claim()
  }

  private release(event: CanvasPointerEvent) {
    this.desk.app.expectLift([])
    if (event.cancelled) this.desk.buttons.takeBack(event.pointerId)
    else this.desk.buttons.release(event.pointerId)
  }

  private tap(event: CanvasPointerEvent) {
    const { modes, selection, view } = this.desk
    if (view.handles.segmentAt(event.target) || event.target instanceof ShapeHandle) return
    if (modes.marquee) {
      if (!this.groupFrame.holds(event.world)) selection.clear()
      return
    }
    const pin = this.pinUnder(event)
    if (pin) return this.tapPin(pin)
    const lines = this.linesUnder(event)
    const symbol = this.symbolUnder(event)
    if (lines.length > 0) selection.pick(lines)
    else if (!symbol) selection.clear()
    else if (isToggle(symbol) && !this.hasCarried(event) && !this.desk.refusesPress()) this.desk.trigger(symbol)
  }

  /**
   * Seen from afar, a step of the grid is less than a finger may tremble: it was a drag if it went that far, and not as
   * quickly as a tap.
   */
  private hasCarried(event: CanvasPointerEvent): boolean {
    const { x, y } = event.total()
    const isDrag = Math.hypot(x, y) > NEARLY_A_STEP && !(event.held < TAP_MS)
    const gesture = isDrag ? this.gestureFor(event) : undefined
    gesture?.move?.(event)
    gesture?.up?.(event)
    return gesture !== undefined
  }

  /** The first tap chooses a terminal, the second one joins it to another. */
  private tapPin(pin: SchemPin) {
    const { selection, modes, edits, sheet } = this.desk
    if (modes.isEditingLocked) return
    const { target } = selection
    if (target.kind !== 'pin') return selection.select({ kind: 'pin', id: pin.id })
    selection.clear()
    if (target.id !== pin.id) edits.edit('line', () => joinPins(sheet, target.id, pin.id))
  }

  private drag(event: CanvasPointerEvent) {
    const { buttons, modes } = this.desk
    const { pointerId } = event
    if (buttons.isTogether(pointerId) || (modes.areSymbolsFixed && buttons.isMeant(pointerId))) return event.stop()
    buttons.takeBack(pointerId)
    const gesture = this.gestureFor(event)
    if (!gesture) return
    // Two fingers mean the view, whatever the first one has begun.
    event.follow(gesture)
    gesture.move?.(event)
  }

  /** None where the finger moves the view. */
  private gestureFor(event: CanvasPointerEvent): Gesture | undefined {
    const { desk, groupFrame } = this
    const { modes, selection, view } = desk
    if (modes.isEditingLocked) return undefined
    const { target, line } = selection
    if (modes.marquee) {
      if (target.kind !== 'group') return new GroupBox(desk, groupFrame)
      if (modes.areSymbolsFixed || !groupFrame.holds(startOf(event))) return undefined
      const drag = new SymbolDrag(desk, target.ids)
      drag.onMove = (offset) => groupFrame.moveTo(offset)
      return drag
    }
    const segment = view.handles.segmentAt(event.target)
    if (segment && line) return new BendDrag(desk, line, segment)
    if (event.target instanceof ShapeHandle && selection.symbol) return new ShapeDrag(desk, selection.symbol)
    const pin = this.pinUnder(event)
    if (pin) return new LineDrawing(desk, pin)
    const symbol = this.symbolUnder(event)
    if (!symbol || modes.areSymbolsFixed) return undefined
    selection.select({ kind: 'symbol', id: symbol.id })
    return new SymbolDrag(desk, new Set([symbol.id]))
  }

  /** The symbols that a drag would carry which begins here. */
  private carriedFrom(event: CanvasPointerEvent): string[] {
    const { modes, selection } = this.desk
    const { target } = selection
    if (modes.areSymbolsFixed) return []
    if (modes.marquee) return target.kind === 'group' && this.groupFrame.holds(event.world) ? [...target.ids] : []
    const symbol = this.pinUnder(event) ? undefined : this.symbolUnder(event)
    return symbol ? [symbol.id] : []
  }

  private symbolUnder = (event: CanvasPointerEvent) => this.desk.view.symbolAt(event.target)

  /** Seen from afar, terminals are smaller than a fingertip and would hide their symbol: its middle stays its own. */
  private pinUnder(event: CanvasPointerEvent): SchemPin | undefined {
    const { pin, target } = event
    const symbol = this.symbolUnder(event)
    if (!pin || !target || !symbol) return undefined
    const at = target.toLocal(startOf(event))
    const isInside = contains({ x: 0, y: 0, ...symbolSize(symbol) }, at)
    return isInside && distance(at, pin) > PIN_ZONE ? undefined : this.desk.sheet.pinManager.get(pin.id)
  }

  /** Lines that run across a symbol lie above it; those that end at it only touch it. */
  private linesUnder(event: CanvasPointerEvent): SchemLine[] {
    const { modes, app, sheet } = this.desk
    if (modes.learning) return []
    const finger = FINGER / app.scene.scale
    const symbol = this.symbolUnder(event)
    const reach = symbol ? Math.min(LINE_REACH, finger) : Math.max(LINE_REACH, finger)
    const at = event.at()
    const body = symbol && obstacleOf(symbol)
    const isOnBody = body && at.x > body.minX && at.x < body.maxX && at.y > body.minY && at.y < body.maxY
    const own = new Set(isOnBody ? symbol.pinList.flatMap(({ lines }) => lines) : [])
    return sheet.lineManager.linesNear(at, reach).filter(({ id }) => !own.has(id))
  }
}

/** Where the finger went down: when a drag begins, it has moved on. */
const startOf = (event: CanvasPointerEvent) => {
  const { x, y } = event.total('world')
  return { x: event.world.x - x, y: event.world.y - y }
}
