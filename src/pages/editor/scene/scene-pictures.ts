import { uploadCloudFile } from '#common/cloud-files.ts'
import { STATIC_BASE, staticUrl } from '#kit/cloud.ts'
import { blobToDataUrl, isKeptFile, readFile } from '#kit/files.ts'
import { cloudPath, folderOf } from '#records/cloud-paths.ts'
import type { Input } from '#records/parse.ts'
import { dataOf, nodesOf, typeOf } from './scene-text.ts'

/**
 * Puts the panel's own pictures into the cloud and gives the scene that names them there. A scene may come from a
 * stranger: nothing is read for it but what it carries, what lies in our cloud and what the user has picked just now.
 */
export async function uploadPictures(sceneJson: string): Promise<string> {
  const scene = JSON.parse(sceneJson)
  const nodes = nodesOf(sceneJson)
  for (const node of nodes) if (typeOf(node) === 'ImageSprite') node.data = await uploaded(dataOf(node))
  return JSON.stringify({ ...scene, children: nodes })
}

async function uploaded(data: Input): Promise<Input> {
  const { cloudImgUrl, imgUrl } = data
  if (typeof cloudImgUrl === 'string' && folderOf(cloudImgUrl) === 'image-sprite')
    return { ...data, uploaded: true, imgUrl: staticUrl(cloudImgUrl) }
  if (typeof imgUrl !== 'string' || !isOurs(imgUrl)) return data
  const dataUrl = await asDataUrl(imgUrl).catch(() => '')
  if (!dataUrl.startsWith('data:image/')) throw new Error('读取图片失败，请重试')
  const path = cloudPath('image-sprite', `picture.${/^data:image\/(\w+)/.exec(dataUrl)?.[1] ?? 'jpg'}`)
  await uploadCloudFile(path, dataUrl).catch((error) => {
    throw new Error('上传图片失败, 请重试', { cause: error })
  })
  return { ...data, uploaded: true, cloudImgUrl: path, imgUrl: staticUrl(path) }
}

const isOurs = (source: string) => source.startsWith('data:image/') || isKeptFile(source) || liesInCloud(source)

const liesInCloud = (source: string) =>
  source.startsWith(STATIC_BASE) && folderOf(source.slice(STATIC_BASE.length)) !== undefined

const asDataUrl = async (source: string) =>
  source.startsWith('data:') ? source : blobToDataUrl(await readFile(source))
