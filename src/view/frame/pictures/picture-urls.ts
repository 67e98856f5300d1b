import { Group, ImageNode, type Node, Shape } from '#view/canvas/index.ts'

/** Whether the page can turn it into a data URL: it is a path of the app or an address, and no data yet. */
export const isConvertible = (url: string) => url !== '' && !/^(data:|blob:|cloud:\/\/)/i.test(url)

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
