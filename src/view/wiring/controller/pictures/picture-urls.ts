import { remoteSpriteImages } from '#catalogue/devices/image-table.ts'
import { pictureAddress } from '#catalogue/devices/pictures.ts'
import { Group, ImageNode, type Node, Shape } from '#view/canvas/index.ts'

/** Whether the page can turn it into a data URL: a path of the app, or an address of the web. */
export const isConvertible = (url: string) => url !== '' && !/^(data:|blob:)/.test(url) && !/^cloud:\/\//i.test(url)

export const isWebAddress = (text: string) => /^https?:\/\//i.test(text)

/** Every picture that the nodes may show, as they ask for it. */
export function collectLocalImageUrls(root: Node): string[] {
  const urls = new Set<string>()
  const visit = (node: Node) => {
    if (node instanceof ImageNode) for (const url of node.urls) urls.add(url)
    if (node instanceof Shape && node.fill && typeof node.fill !== 'string') urls.add(node.fill.image)
    if (node instanceof Group) for (const child of node.children) visit(child)
  }
  visit(root)
  return [...urls].filter(isConvertible)
}

/** Every web address that stands anywhere in a document, however deep a stranger nested it. */
export function collectRemoteImageUrls(document: unknown): string[] {
  const urls = new Set<string>()
  const left = [document]
  while (left.length > 0) {
    const value = left.pop()
    if (typeof value === 'string' && isWebAddress(value)) urls.add(value)
    else if (typeof value === 'object' && value !== null) for (const item of Object.values(value)) left.push(item)
  }
  return [...urls]
}

/** The pictures that a type of device fetches from the static store. */
export const deviceImageUrls = (type: string): string[] =>
  Object.hasOwn(remoteSpriteImages, type) ? remoteSpriteImages[type]!.map(pictureAddress) : []
