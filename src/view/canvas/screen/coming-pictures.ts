import { intersects, type Rect } from '#view/canvas/geometry.ts'
import type { ImageRegistry } from '#view/canvas/images.ts'
import { Group } from '#view/canvas/tree/group.ts'
import type { Node } from '#view/canvas/tree/node.ts'

/** Asks for the pictures of all that lies in a part of a layer. True while one of them is still on its way. */
export const picturesAreComing = (layer: Group, part: Rect, images: ImageRegistry): boolean => {
  const awaits = (node: Node): boolean => node.pictures().filter((url) => images.isComing(url)).length > 0
  let areComing = false
  for (const child of layer.children) {
    if (!child.visible || !intersects(child.reachInParent(), part)) continue
    // To the end: each of them has to be asked for.
    for (const node of child instanceof Group ? child.walk() : [child]) if (awaits(node)) areComing = true
  }
  return areComing
}
