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

/** Room for a thumbnail, known before it arrives: taller for a tall one, but no card is all picture. */
export function pictureHeight(imageHeight: number, windowWidth: number): number {
  const unit = windowWidth / 750
  if (windowWidth >= 768) return Math.round(clamp(120, Math.min(200, imageHeight / 4) * unit, 240))
  return Math.round(clamp(240, imageHeight * unit, 480) * unit)
}
