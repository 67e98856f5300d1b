import { type Clock, systemClock } from '#clock.ts'
import { CanvasApp, type ImageRegistry, type ViewSettings } from '#view/canvas/index.ts'

/** What a view needs of the device that it runs on. */
export interface Surroundings {
  clock: Clock
  userAgent: string
  /** What the browser says of the device; the page may know better. */
  platform: string
  newCanvas(images: ImageRegistry, view: Partial<ViewSettings>): CanvasApp
  /** The room that the page leaves to the canvas, px. */
  room(): { width: number; height: number }
  /** Tells when that room changes; gives back what ends it. */
  onResize(listener: () => void): () => void
  /** Tells when the network has returned; gives back what ends it. */
  onNetworkBack(listener: () => void): () => void
  pixelRatio(): number
}

/** What the app's kit knows of the device. */
interface Device {
  platform(): string
  onNetworkChange(listener: (online: boolean) => void): () => void
}

/** A scene can be fitted before its page is shown, px. */
const HIDDEN = { width: 360, height: 520 }

/** A view's surroundings in the app: it fills the place that its page gives it. */
export const surroundingsIn = (container: HTMLElement, { platform, onNetworkChange }: Device): Surroundings => ({
  clock: systemClock,
  userAgent: navigator.userAgent,
  platform: platform(),
  newCanvas: (images, view) =>
    new CanvasApp({
      container,
      images,
      view,
      width: container.clientWidth || HIDDEN.width,
      height: container.clientHeight || HIDDEN.height,
    }),
  room: () => ({ width: container.clientWidth, height: container.clientHeight }),
  onResize(listener) {
    const observer = new ResizeObserver(listener)
    observer.observe(container)
    return () => observer.disconnect()
  },
  onNetworkBack: (listener) => onNetworkChange((online) => online && listener()),
  pixelRatio: () => devicePixelRatio,
})
