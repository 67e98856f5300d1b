/** The pictures that people put onto their panels and schematics, as a work names them. */
import { type CloudFolder, folderOf, MAX_SMALL_PIXELS } from './cloud-paths.ts'
import type { Input } from './parse.ts'
import { pictureSize } from './picture-size.ts'

const UPLOADS = '/files/'
const FOLDERS: readonly (CloudFolder | undefined)[] = ['image-sprite', 'image-symbol']

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/**
 * The fields by which the cloud takes no picture: only what was uploaded for a panel or schematic has been looked at, and
 * is small enough to lie there beside many others.
 */
export function unstorableFields({ cloudImgUrl, imgUrl }: Input): string[] {
  const isElsewhere = Boolean(cloudImgUrl) && !FOLDERS.includes(folderOf(textOf(cloudImgUrl)))
  return [...(isElsewhere ? ['cloudImgUrl'] : []), ...(/^(data|blob):/i.test(textOf(imgUrl)) ? ['imgUrl'] : [])]
}

/**
 * Works come from strangers, and whoever opens one must not call at addresses of their choice, nor give all memory to one
 * picture: only bearable ones that lie in the work itself or among our own files are shown.
 */
export function pictureAddress({ cloudImgUrl, imgUrl }: Input): string {
  const path = textOf(cloudImgUrl)
  const address = path ? UPLOADS + path.split('/').map(encodeURIComponent).join('/') : textOf(imgUrl)
  const isShown = address.startsWith('data:image/') ? isSmall(address) : address.startsWith('blob:') || isOurs(address)
  return isShown ? address : ''
}

/** Whether a picture as data is as small as an uploaded one would have to be; its own head tells. */
export function isSmall(dataUrl: string): boolean {
  const size = pictureSize(bytesOf(dataUrl))
  return size !== undefined && size.width * size.height <= MAX_SMALL_PIXELS
}

function bytesOf(dataUrl: string): Uint8Array {
  const start = dataUrl.indexOf(',') + 1
  try {
    const letters = dataUrl.slice(0, start).endsWith(';base64,') ? atob(dataUrl.slice(start)) : ''
    const bytes = new Uint8Array(letters.length)
    for (let at = 0; at < letters.length; at++) bytes[at] = letters.charCodeAt(at)
    return bytes
  } catch {
    return new Uint8Array()
  }
}

const HERE = 'https://app.invalid'

/** Pictures of whole works lie among our files too, and may be as large as a phone can bear. */
function isOurs(address: string): boolean {
  if (!address.startsWith('/')) return false
  try {
    const { origin, pathname } = new URL(address, HERE)
    const folder = folderOf(decodeURI(pathname).slice(UPLOADS.length))
    return origin === HERE && (!folder || FOLDERS.includes(folder))
  } catch {
    return false
  }
}
