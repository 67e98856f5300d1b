import { Emitter } from './emitter.ts'
import type { Matrix, Point, Rect, Size } from './geometry.ts'
import { ImageRegistry } from './images.ts'
import { Loop } from './loop.ts'
import { LooseScreen } from './screen/loose-screen.ts'
import { drawClip, type ExportOptions, exportPng, type PngPicture } from './screen/snapshot.ts'
import { Surface } from './screen/surface.ts'
import { listenTo } from './touch/browser-input.ts'
import { Fingers, type Ground, type PointerInput } from './touch/fingers.ts'
import type { PointerEvents } from './touch/pointer-event.ts'
import { Layer, type LayerScreen } from './tree/layer.ts'
import type { Hit, Node } from './tree/node.ts'
import { Viewport, type ViewSettings } from './tree/viewport.ts'

/** The scale's growth per px of the wheel. */
const WHEEL_ZOOM = 1.0015
/** A wheel that hasn't turned for so long has come to rest. */
const WHEEL_REST_MS = 150

/** How often a covered canvas looks whether it is seen again. */
const COVERED_MS = 100

export interface CanvasOptions {
  /** Where the canvas is shown. Without one (in tests) everything works but drawing, and time stands still. */
  container?: HTMLElement
  /** px; by default those of the container. */
  width?: number
  height?: number
  view?: Partial<ViewSettings>
  images?: ImageRegistry
}

export interface CanvasEvents extends PointerEvents {
  resize: Size
  /** The scene has been panned or zoomed: at most once a frame, before that is drawn. */
  view: Viewport
  /** Something is about to be drawn. */
  frame: number
}

/** One canvas: the scene that pans and zooms, the fixed overlay above it, and the fingers on both. */
export class CanvasApp extends Emitter<CanvasEvents> {
  readonly scene = new Viewport()
  readonly overlay = new Layer()
  readonly images: ImageRegistry
  readonly loop: Loop
  readonly container: HTMLElement | null
  private readonly fingers: Fingers
  private surface: Surface | null = null
  private overlayScreen: LooseScreen | null = null
  private readonly cleanUp: (() => void)[] = []
  private looksAgain = false
  private fingersDo = { busy: false, view: false }
  /** Calls off its rest; null while it rests. */
  private wheelRests: (() => void) | null = null
  private shownAt: Matrix = this.scene.matrix
  private readonly onceDrawn: (() => void)[] = []
  /** Whether what is to be drawn is about to change once more. */
  changesSoon: () => boolean = () => false
  private hasWaited = false

  constructor(options: CanvasOptions = {}) {
    super()
    this.images = options.images ?? new ImageRegistry()
    this.container = options.container ?? null
    this.loop = new Loop(() => this.paint(), !this.container)
    const ground: Ground = {
      layers: [this.overlay, this.scene],
      scene: this.scene,
      loop: this.loop,
      emit: (name, event) => this.emit(name, event),
      hears: (name) => this.hears(name),
      fingersMove: (busy, view) => {
        this.fingersDo = { busy, view }
        this.tellMoves()
      },
    }
    this.fingers = new Fingers(ground)
    if (this.container) this.show(this.container)
    else for (const layer of [this.scene, this.overlay]) layer.screens.push(this.noScreen())
    this.resize(options.width ?? this.container?.clientWidth ?? 0, options.height ?? this.container?.clientHeight ?? 0)
    if (options.view) this.scene.configure(options.view)
  }

  get size(): Size {
    return this.scene.size
  }

  resize(width: number, height: number): void {
    this.scene.size = { width, height }
    this.surface?.resize(this.scene.size)
    if (this.overlayScreen) this.overlayScreen.size = this.scene.size
    this.emit('resize', this.scene.size)
  }

  /** Feeds a pointer, as the browser does; tests call it directly. */
  pointer(what: 'down' | 'move' | 'up' | 'cancel', input: PointerInput): void {
    if (what === 'cancel') this.fingers.cancel(input.id ?? 1)
    else this.fingers[what](input)
  }

  /** Turns the wheel at a point. `zoom`: as a pinch on a touchpad does, whatever the settings say. */
  wheel(at: Point, delta: Point, zoom = false): void {
    const { scene } = this
    for (let node = this.find(at)?.node ?? null; node && !zoom; node = node.parent) if (node.takeWheel(delta)) return
    if (scene.settings.wheel === 'zoom' || zoom) scene.zoomTo(scene.scale * WHEEL_ZOOM ** -delta.y, at)
    else scene.panBy(-delta.x, -delta.y)
    this.wheelRests?.()
    this.wheelRests = this.loop.after(WHEEL_REST_MS, () => {
      this.wheelRests = null
      this.tellMoves()
    })
    this.tellMoves()
  }

  /** While fingers or the wheel move the view, its picture follows without being drawn anew. */
  private tellMoves(): void {
    this.surface?.hold(this.fingersDo.view || this.wheelRests !== null)
  }

  /** While a dialog lies over it. */
  dim(isDimmed: boolean): void {
    this.surface?.dim(isDimmed)
  }

  /** A finger may lift these nodes off the scene: see `Group.lift`. None when it has gone. */
  expectLift(nodes: readonly Node[]): void {
    this.surface?.expectLift(nodes)
  }

  /** Lets time pass, in tests. */
  advance(ms: number): void {
    this.loop.advance(ms)
  }

  /** The topmost thing at a point (px from the container's corner). */
  find(at: Point, slack = 0): Hit | null {
    return this.fingers.find(at, slack)
  }

  destroy(): void {
    this.fingers.cancelAll()
    this.loop.stop()
    for (const undo of this.cleanUp.splice(0)) undo()
    this.surface?.remove()
    this.surface = null
    this.overlayScreen?.remove()
    this.overlayScreen = null
  }

  /** Draws the scene, or a part of it, as a PNG picture, whatever the view shows now. */
  exportPng(options: ExportOptions = {}): Promise<PngPicture> {
    return exportPng(this.scene, this.images, options)
  }

  /** Runs in the frame that shows the last of what could wait: see `Node.canWait`. */
  whenDrawn(run: () => void): void {
    this.onceDrawn.push(run)
    this.loop.requestPaint()
  }

  /** What scene and overlay show in a rectangle of the screen, enlarged: for a magnifier under the finger. */
  drawClip(area: Rect, pixels: Size, background?: string): HTMLCanvasElement {
    return drawClip([this.scene, this.overlay], this.images, area, pixels, background)
  }

  private paint(): void {
    if (this.isCovered()) return
    // Drawing both would take longer than this frame. Twice in a row nobody waits, and what a finger moves never does.
    this.hasWaited = !this.hasWaited && !this.fingersDo.busy && this.changesSoon()
    if (this.hasWaited) {
      this.loop.requestPaint()
      return
    }
    const { matrix } = this.scene
    if (matrix !== this.shownAt) {
      this.shownAt = matrix
      this.emit('view', this.scene)
    }
    this.emit('frame', this.loop.now)
    this.surface?.paint()
    if (!this.surface || this.surface.isCurrent) for (const run of this.onceDrawn.splice(0)) run()
    this.overlayScreen?.paint()
  }

  /** Under another page the drawing lives on, but nobody sees it: instead of drawing, look again a little later. */
  private isCovered(): boolean {
    if (!this.container || getComputedStyle(this.container).visibility === 'visible') return false
    if (!this.looksAgain) {
      this.looksAgain = true
      this.loop.after(COVERED_MS, () => {
        this.looksAgain = false
        this.loop.requestPaint()
      })
    }
    return true
  }

  /** Without a browser nothing is drawn, but frames go by and views are announced all the same. */
  private noScreen(): LayerScreen {
    const wake = (): void => this.loop.requestPaint()
    return { nodeChanges: wake, viewChanges: wake, clientCorner: () => ({ x: 0, y: 0 }) }
  }

  private show(container: HTMLElement): void {
    if (getComputedStyle(container).position === 'static') container.style.position = 'relative'
    Object.assign(container.style, { overflow: 'hidden', touchAction: 'none', userSelect: 'none' })
    const { scene, loop, images } = this
    const surface = new Surface(scene, loop, images)
    this.surface = surface
    const overlay = new LooseScreen(this.overlay, loop, images)
    container.append(surface.element, overlay.element)
    this.overlayScreen = overlay
    this.cleanUp.push(
      this.images.onArrival((url, replaces) => {
        surface.pictureArrived(url, replaces)
        overlay.pictureArrived(url, replaces)
      }),
    )
    this.cleanUp.push(listenTo(container, this))
  }
}
