import { Emitter } from './emitter.ts'
import { Fingers, type Ground, type PointerInput } from './fingers.ts'
import type { Point, Size } from './geometry.ts'
import { ImageRegistry } from './images.ts'
import { Layer } from './layer.ts'
import { Loop } from './loop.ts'
import type { Hit } from './node.ts'
import type { CanvasPointerEvent, PointerEvents } from './pointer-event.ts'
import { Surface } from './surface.ts'
import { Viewport, type ViewSettings } from './viewport.ts'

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
}

/** One canvas: the scene that pans and zooms, the fixed overlay above it, and the fingers on both. */
export class CanvasApp extends Emitter<CanvasEvents> {
  readonly scene = new Viewport()
  readonly overlay = new Layer()
  readonly images: ImageRegistry
  readonly loop: Loop
  readonly container: HTMLElement | null
  private readonly fingers: Fingers
  private readonly surfaces: Surface[] = []
  private readonly cleanUp: (() => void)[] = []

  constructor(options: CanvasOptions = {}) {
    super()
    this.images = options.images ?? new ImageRegistry()
    this.container = options.container ?? null
    this.loop = new Loop(() => this.paint(), !this.container)
    const ground: Ground = {
      layers: [this.overlay, this.scene],
      scene: this.scene,
      loop: this.loop,
      emit: (name, event) => this.emit(name, event as CanvasPointerEvent & Size),
      hears: (name) => this.hears(name),
      holdView: (held) => this.surfaces[0]?.holdView(held),
      setBusy: (busy) => {
        for (const surface of this.surfaces) surface.setBusy(busy)
      },
    }
    this.fingers = new Fingers(ground)
    if (this.container) this.show(this.container)
    this.resize(options.width ?? this.container?.clientWidth ?? 0, options.height ?? this.container?.clientHeight ?? 0)
    if (options.view) this.scene.configure(options.view)
  }

  get size(): Size {
    return this.scene.size
  }

  resize(width: number, height: number): void {
    this.scene.size = { width, height }
    for (const surface of this.surfaces) surface.resize(this.scene.size)
    this.emit('resize', this.scene.size)
  }

  /** Feeds a pointer, as the browser does; tests call it directly. */
  pointer(what: 'down' | 'move' | 'up' | 'cancel', input: PointerInput): void {
    if (what === 'cancel') this.fingers.cancel(input.id ?? 1)
    else this.fingers[what](input)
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
    for (const surface of this.surfaces.splice(0)) surface.remove()
  }

  private paint(): void {
    for (const surface of this.surfaces) surface.paint()
  }

  private show(container: HTMLElement): void {
    if (getComputedStyle(container).position === 'static') container.style.position = 'relative'
    container.style.overflow = 'hidden'
    container.style.touchAction = 'none'
    for (const layer of [this.scene, this.overlay]) {
      const surface = new Surface(layer, this.loop, this.images)
      container.append(...surface.canvases)
      this.surfaces.push(surface)
    }
    this.cleanUp.push(
      this.images.onArrival((url) => {
        for (const surface of this.surfaces) surface.pictureArrived(url)
      }),
    )
    const listen = <Name extends keyof HTMLElementEventMap>(
      name: Name,
      run: (event: HTMLElementEventMap[Name]) => void,
    ): void => {
      container.addEventListener(name, run, { passive: false })
      this.cleanUp.push(() => container.removeEventListener(name, run))
    }
    const input = (event: PointerEvent): PointerInput => {
      const corner = this.scene.clientCorner()
      const kind = event.pointerType === 'mouse' ? 'mouse' : 'touch'
      return { x: event.clientX - corner.x, y: event.clientY - corner.y, id: event.pointerId, kind }
    }
    listen('pointerdown', (event) => {
      container.setPointerCapture(event.pointerId)
      this.pointer('down', input(event))
    })
    listen('pointermove', (event) => this.pointer('move', input(event)))
    listen('pointerup', (event) => this.pointer('up', input(event)))
    listen('pointercancel', (event) => this.pointer('cancel', input(event)))
    listen('wheel', (event) => {
      event.preventDefault()
      const { x, y } = input(event as unknown as PointerEvent)
      if (this.scene.settings.wheel === 'scroll' && !event.ctrlKey) this.scene.panBy(-event.deltaX, -event.deltaY)
      else this.scene.zoomTo(this.scene.scale * 1.0015 ** -event.deltaY, { x, y })
    })
  }
}
