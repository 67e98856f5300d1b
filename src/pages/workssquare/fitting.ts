interface Size {
  width: number
  height: number
}

/** How large a picture stands on the page of its work: whole, never enlarged, with room left for the words below. */
export function fitPicture({ width, height }: Size, windowWidth: number, safeHeight: number): Size {
  const isWide = windowWidth >= 960
  const most = {
    width: isWide ? 860 : windowWidth,
    height: safeHeight * (isWide ? 0.44 : windowWidth >= 768 ? 0.52 : 0.7),
  }
  const scale = Math.min(1, most.height / height, most.width / width)
  return { width: width * scale, height: height * scale }
}
