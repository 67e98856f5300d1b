/** How the waterfall lies on windows of different widths, in px. */
export function columnCount(windowWidth: number, most = 5): number {
  const fitting = windowWidth >= 1440 ? 5 : windowWidth >= 1200 ? 4 : windowWidth >= 768 ? 3 : 2
  return Math.max(2, Math.min(fitting, most || 5))
}

/** One after the other from left to right, whatever their height: nothing jumps when more arrive. */
export function inColumns<Item>(items: readonly Item[], count: number): Item[][] {
  const columns: Item[][] = Array.from({ length: Math.min(count, items.length) }, () => [])
  for (const [index, item] of items.entries()) columns[index % count]!.push(item)
  return columns
}

const clamp = (least: number, value: number, most: number) => Math.min(most, Math.max(least, value))

/** A phone's column in units of which the window has 750. */
const PHONE_COLUMN = 345

interface Picture {
  imageWidth: number
  imageHeight: number
}

/** Room for a thumbnail, known before it arrives: taller for a tall one, but no card is all picture. */
export function pictureHeight({ imageWidth, imageHeight }: Picture, windowWidth: number): number {
  const unit = windowWidth / 750
  if (windowWidth >= 768) return Math.round(clamp(120, Math.min(200, imageHeight / 4) * unit, 240))
  const wanted = imageWidth ? (PHONE_COLUMN * imageHeight) / imageWidth : 0
  return Math.round(clamp(240, Math.min(imageHeight * unit, wanted), 480) * unit)
}
