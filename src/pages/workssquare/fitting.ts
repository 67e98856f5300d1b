interface Size {
  width: number
  height: number
}

/** Shown whole, the picture of a long program would be a thread: its upper part is shown. */
export const isLong = ({ width, height }: Size) => height > 3 * width

/** How large a picture stands on the page of its work: never enlarged, with room left for the words below. */
export function fitPicture({ width, height }: Size, windowWidth: number, safeHeight: number): Size {
  const isWide = windowWidth >= 960
  const most = {
    width: isWide ? 860 : windowWidth,
    height: safeHeight * (isWide ? 0.44 : windowWidth >= 768 ? 0.52 : 0.7),
  }
  const toWidth = Math.min(1, most.width / width)
  if (isLong({ width, height })) return { width: width * toWidth, height: Math.min(most.height, height * toWidth) }
  const scale = Math.min(toWidth, most.height / height)
  return { width: width * scale, height: height * scale }
}
