import type { Clock } from '#clock.ts'
import type { CanvasApp, ImageRegistry, ViewSettings } from '#view/canvas/index.ts'
import type { Router } from '#view/wiring/routing/route.ts'
import type { RunMode } from '#view/wiring/run/coordinator.ts'
import type { WorkerStatus } from '#workers/path-worker-client.ts'

/** What the view needs of the device that it runs on. */
export interface Surroundings {
  clock: Clock
  userAgent: string
  /** What the browser says of the device; the page may know better. */
  platform: string
  runMode: RunMode
  newRouter(onStatus: (status: WorkerStatus) => void): Router
  newCanvas(images: ImageRegistry, view: Partial<ViewSettings>): CanvasApp
  /** The room that the page leaves to the canvas, px. */
  room(): { width: number; height: number }
  /** Tells when that room changes; gives back what ends it. */
  onResize(listener: () => void): () => void
  /** Tells when the network has returned; gives back what ends it. */
  onNetworkBack(listener: () => void): () => void
  screen(): { width: number; pixelRatio: number }
}
