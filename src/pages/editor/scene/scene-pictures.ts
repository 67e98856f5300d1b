import { uploadPicture } from '#pages/editing/works/own-pictures.ts'
import { dataOf, nodesOf, typeOf } from './scene-text.ts'

/** Puts the panel's own pictures into the cloud and gives the scene that names them there. */
export async function uploadPictures(sceneJson: string): Promise<string> {
  const scene = JSON.parse(sceneJson)
  const nodes = nodesOf(sceneJson)
  for (const node of nodes) {
    if (typeOf(node) !== 'ImageSprite') continue
    const data = dataOf(node)
    node.data = { ...data, ...(await uploadPicture(data, 'image-sprite')) }
  }
  return JSON.stringify({ ...scene, children: nodes })
}
