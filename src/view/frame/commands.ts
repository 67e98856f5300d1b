/** What every page can tell its view. Each view's table of commands begins with these. */
export interface FrameCommands {
  'runtime.init': RuntimeSettings | undefined
  'runtime.resume': undefined
  'runtime.suspend': undefined
  'runtime.destroy': undefined
  /** The same as "runtime.init" and "runtime.destroy". */
  reset: RuntimeSettings | undefined
  destroy: undefined

  'viewport.resize': { bottomSafeAreaHeight?: number } | undefined
  /** To a scale, or by a step from the one that is seen. */
  'viewport.zoom': { scale?: number; delta?: number }
  'export.png': PngRequest
  'host.localImageBase64.result': LocalImages
}

/** What every view tells its page. */
export interface FrameEvents {
  'runtime.ready': RuntimeReady
  'runtime.status': { key: string; value: string; ok: boolean }
  /** `source` is the command that failed. */
  'runtime.error': { message: string; source: string; requestId?: string; detail?: unknown }
  /** Width and height in pixels. */
  'export.png.result': {
    requestId: string
    dataUrl: string
    dataLength: number
    width?: number
    height?: number
    message?: string
  }
  'host.localImageBase64.request': { requestId: string; urls: string[] }
}

interface RuntimeReady {
  runtime: string
  platform: string
  canvasCount: number
  renderer: string
}

export interface RuntimeSettings {
  /** "ios", "android", "harmonyos" or "web". */
  runtimePlatform?: string
  linePreviewEnabled?: boolean
  /** Height of the page's controls over the view's bottom edge, 0 to 80 px. */
  bottomSafeAreaHeight?: number
}

export interface PngRequest {
  requestId: string
  quality?: number
  /** Picture pixels for each unit of the drawing. */
  scale?: number
  /** The same, where there is no scale. */
  pixelRatio?: number
  /** Units of empty ground around the drawing. */
  margin?: number
  background?: string
  clearSelectionBeforeExport?: boolean
}

export type LocalImages =
  | { requestId: string; results: ({ url: string; dataUrl: string } | { url: string; message: string })[] }
  | { requestId: string; message: string }

/** The magnifier's picture with its size in px, and the place that it shows: in the scene, and in px from the view's corner. */
export type LinePreviewShown =
  | { visible: false }
  | { visible: true; worldPoint: Place; viewPoint: Place; dataUrl: string; width: number; height: number }

interface Place {
  x: number
  y: number
}
