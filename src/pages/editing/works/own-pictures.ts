import { failWith, uploadCloudFile } from '#common/cloud-files.ts'
import { STATIC_BASE, staticUrl } from '#kit/cloud.ts'
import { toast } from '#kit/dialogs.ts'
import { blobToDataUrl, isKeptFile, readFile } from '#kit/files.ts'
import { pickPictures, pictureSize, shrinkPicture } from '#kit/media.ts'
import { type CloudFolder, cloudPath, folderOf } from '#records/cloud-paths.ts'
import type { Input } from '#records/parse.ts'
import { isSmall, unstorableFields } from '#records/work-pictures.ts'

/** A picture is no wider at first, in units of the view; and stored with as many pixels as a phone shows. */
const WIDTH = 280
const PIXELS = 3 * WIDTH

export interface OwnPicture {
  width: number
  height: number
  /** As data. */
  imgUrl: string
  uploaded: false
}

/** Lets the user choose a picture for the work; null when there is none, which they know. */
export async function pickOwnPicture(): Promise<OwnPicture | null> {
  const [picked] = await pickPictures()
  if (!picked) return null
  try {
    const small = await shrinkPicture(picked.file, { longestSide: PIXELS, quality: 0.82 })
    const { width, height } = await pictureSize(small)
    const scale = Math.min(1, WIDTH / width)
    const size = { width: Math.round(width * scale), height: Math.round(height * scale) }
    return { ...size, imgUrl: await blobToDataUrl(small), uploaded: false }
  } catch (error) {
    console.error('The picture could not be read', error)
    toast('读取图片失败，请重试')
    return null
  }
}

/**
 * Puts a work's own picture into the cloud and gives the fields that name it there; none for a picture that stays as it
 * is. What no panel shows and the cloud doesn't take is left out, or the work could never be saved. A work may come from a
 * stranger: nothing is read for it but what it carries, what lies in our cloud and what the user has picked just now.
 */
export async function uploadPicture(picture: Input, folder: CloudFolder): Promise<Input> {
  const { cloudImgUrl, imgUrl } = picture
  if (typeof cloudImgUrl === 'string' && folderOf(cloudImgUrl) === folder) return named(cloudImgUrl)
  const leftOut = Object.fromEntries(unstorableFields(picture).map((field) => [field, '']))
  if (typeof imgUrl !== 'string' || !isOurs(imgUrl)) return leftOut
  const dataUrl = await asDataUrl(imgUrl).catch(() => '')
  if (!dataUrl.startsWith('data:image/')) throw new Error('读取图片失败，请重试')
  if (!isSmall(dataUrl)) return leftOut
  const path = cloudPath(folder, `picture.${/^data:image\/(\w+)/.exec(dataUrl)?.[1] ?? 'jpg'}`)
  await uploadCloudFile(path, dataUrl).catch(failWith('上传图片失败, 请重试'))
  return named(path)
}

const named = (cloudImgUrl: string): Input => ({ uploaded: true, cloudImgUrl, imgUrl: staticUrl(cloudImgUrl) })

const isOurs = (source: string) => source.startsWith('data:image/') || isKeptFile(source) || liesInCloud(source)

const liesInCloud = (source: string) =>
  source.startsWith(STATIC_BASE) && folderOf(source.slice(STATIC_BASE.length)) !== undefined

const asDataUrl = async (source: string) =>
  source.startsWith('data:') ? source : blobToDataUrl(await readFile(source))
