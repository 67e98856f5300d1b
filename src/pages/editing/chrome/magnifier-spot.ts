interface Place {
  x: number
  y: number
}
interface Size {
  width: number
  height: number
}

/** px between the finger and the picture, so that neither finger nor hand covers it. */
const OFF = 50

/** Where a magnifier shows itself: above the finger, or else beside or below it. Places are px from the view's corner. */
export function magnifierSpot({ x, y }: Place, { width, height }: Size, room: Size): Place {
  const within = (place: number, most: number) => Math.max(0, Math.min(place, most))
  const centred = { x: within(x - width / 2, room.width - width), y: within(y - height / 2, room.height - height) }
  const above = y - OFF - height
  if (above >= 0) return { x: centred.x, y: above }
  const [left, right] = [x - OFF - width, x + OFF]
  if (left >= 0) return { x: left, y: centred.y }
  if (right + width <= room.width) return { x: right, y: centred.y }
  return { x: centred.x, y: y + OFF }
}
