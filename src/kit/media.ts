/** Pictures: from camera or album, made smaller, shown large, saved to the device. */
import { showImagePreview } from 'vant'
import { dataUrlToBlob, isKeptFile, keepFile, readFile } from './files.ts'
import { addOverlay } from './overlays.ts'
import { platform } from './platform.ts'

export { blobToDataUrl, keepFile, readFile, removeFile } from './files.ts'

export interface PickedFile {
  /** A path of the kit's own, see `readFile`. */
  path: string
  name: string
  size: number
  file: File
}

export type PictureSource = 'album' | 'camera'

/**
 * Lets the user choose pictures. Where both sources are allowed, phones ask for themselves. An empty list means that
 * the user left without one.
 */
export async function pickPictures({
  count = 1,
  source,
}: {
  count?: number
  source?: PictureSource
} = {}): Promise<PickedFile[]> {
  const files = await askForFiles((input) => {
    input.accept = 'image/*'
    input.multiple = count > 1
    if (source === 'camera') input.capture = 'environment'
  })
  return files
    .slice(0, count)
    .map((file) => ({ path: keepFile(file, file.name), name: file.name, size: file.size, file }))
}

function askForFiles(prepare: (input: HTMLInputElement) => void): Promise<File[]> {
  const input = document.createElement('input')
  input.type = 'file'
  prepare(input)
  // An iPhone may forget a field that isn't in the document, and what was chosen with it.
  input.hidden = true
  document.body.append(input)
  return new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
    input.click()
  }).finally(() => input.remove())
}

/** Anything that a picture can come from: an address, a data URL, a path of the kit's own, or the bytes. */
export type PictureLike = string | Blob

export async function loadPicture(source: PictureLike): Promise<HTMLImageElement> {
  const blob = typeof source !== 'string' ? source : isKeptFile(source) ? await readFile(source) : null
  const image = new Image()
  image.crossOrigin = 'anonymous'
  image.src = blob ? URL.createObjectURL(blob) : String(source)
  try {
    await image.decode()
    return image
  } finally {
    if (blob) URL.revokeObjectURL(image.src)
  }
}

export async function pictureSize(source: PictureLike): Promise<{ width: number; height: number }> {
  const { naturalWidth: width, naturalHeight: height } = await loadPicture(source)
  return { width, height }
}

export interface ShrinkOptions {
  /** No side of the result is longer; a smaller picture keeps its size. */
  longestSide: number
  mostPixels?: number
  /** What lies further down than so many times its width is cut off. */
  highest?: number
  /** Some devices can't write WebP, and give PNG in its place. */
  type?: 'image/jpeg' | 'image/png' | 'image/webp'
  quality?: number
  /** Shows through where the picture is transparent. */
  background?: string
}

/** The picture drawn anew, small enough to upload and without what the camera wrote into it. */
export async function shrinkPicture(source: PictureLike, options: ShrinkOptions): Promise<Blob> {
  const { type = 'image/jpeg', quality = 0.8, background = type === 'image/jpeg' ? '#fff' : undefined } = options
  const image = await loadPicture(source)
  const width = image.naturalWidth
  const height = Math.min(image.naturalHeight, width * (options.highest ?? Number.POSITIVE_INFINITY))
  const { longestSide, mostPixels = Number.POSITIVE_INFINITY } = options
  const scale = Math.min(1, longestSide / Math.max(width, height), Math.sqrt(mostPixels / (width * height)))
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.floor(width * scale))
  canvas.height = Math.max(1, Math.floor(height * scale))
  const pen = canvas.getContext('2d')!
  if (background) {
    pen.fillStyle = background
    pen.fillRect(0, 0, canvas.width, canvas.height)
  }
  pen.drawImage(image, 0, 0, width, height, 0, 0, canvas.width, canvas.height)
  return canvasToBlob(canvas, type, quality)
}

export function canvasToBlob(canvas: HTMLCanvasElement, type: string, quality?: number): Promise<Blob> {
  return new Promise((resolve, reject) =>
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('图片导出失败'))), type, quality),
  )
}

/**
 * Shows pictures one at a time over everything, to swipe through and zoom into. Transparent ones want a `background`
 * that they can be seen on.
 */
export async function previewPictures(
  sources: string[],
  { start = 0, background }: { start?: number; background?: string } = {},
) {
  const own: string[] = []
  const images = await Promise.all(
    sources.map(async (source) => {
      if (!isKeptFile(source)) return source
      own.push(URL.createObjectURL(await readFile(source)))
      return own.at(-1)!
    }),
  )
  const preview = showImagePreview({
    images,
    startPosition: start,
    showIndex: images.length > 1,
    overlayStyle: background ? { background } : undefined,
    closeable: true,
    closeOnPopstate: false,
    onClose() {
      release()
      own.forEach(URL.revokeObjectURL)
    },
  })
  const release = addOverlay({ page: null, back: () => preview?.close() })
}

/** Puts a picture where the user finds it: the album on iPhone and iPad, the downloads elsewhere. */
export async function savePicture(source: PictureLike, name: string): Promise<void> {
  const blob =
    typeof source !== 'string' ? source : source.startsWith('data:') ? dataUrlToBlob(source) : await readFile(source)
  const file = new File([blob], name, { type: blob.type })
  if (platform() === 'ios' && navigator.canShare?.({ files: [file] })) return navigator.share({ files: [file] })
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = name
  link.click()
  // The browser reads it after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
