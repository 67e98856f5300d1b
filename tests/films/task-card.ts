import sharp from 'sharp'
import { textWidth, text as written } from '../../art/engine/text.ts'
import { SHOWN_HEIGHT } from './camera.ts'
import { FRAMES_PER_SECOND, PAGE_WIDTH, PICTURE, type Shot } from './cutter.ts'
import { readingTime } from './stage.ts'

/** px of the film. */
const HEAD = 130
const EDGE = 30
const TITLE = 50
/** The card has more pixels than the film, for a closer look. */
const SHARP = 2
/** A drawing that can be shown so much larger in parts is shown in parts too. */
const WORTH_IT = 1.4

/** The exercise's schematic under its name. One that is broad is seen as a whole and then from left to right. */
export async function showTask(title: string, task: string, schematic: string): Promise<Shot[]> {
  const [width, height] = [SHARP * PICTURE.width, SHARP * PICTURE.height]
  const room = { width: width - 2 * SHARP * EDGE, height: height - SHARP * (HEAD + EDGE) }
  const { data, info } = await sharp(schematic)
    .resize(room.width, room.height, { fit: 'inside', kernel: 'lanczos3' })
    .toBuffer({ resolveWithObject: true })
  const size = SHARP * Math.min(TITLE, (PICTURE.width - 2 * EDGE) / textWidth(title, 1))
  const name = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${SHARP * HEAD}">${written(title, width / 2, SHARP * (HEAD / 2 + 6), { size, fill: '#12305c' })}</svg>`
  const top = Math.round(SHARP * HEAD + (room.height - info.height) / 2)
  const card = await sharp({ create: { width, height, channels: 3, background: '#fff' } })
    .composite([
      { input: Buffer.from(name), left: 0, top: 0 },
      { input: data, left: Math.round((width - info.width) / 2), top },
    ])
    .jpeg({ quality: 95 })
    .toBuffer()

  const shot = (seconds: number, zoom = 1, part = 0): Shot => {
    const view = { width: PAGE_WIDTH / zoom, height: SHOWN_HEIGHT / zoom }
    const middle = ((top + info.height / 2) / height) * SHOWN_HEIGHT
    return {
      pictures: [card],
      frames: Math.round(seconds * FRAMES_PER_SECOND),
      caption: task,
      view: { x: part * (PAGE_WIDTH - view.width), y: zoom === 1 ? 0 : middle - view.height / 2, ...view },
      fingers: [],
    }
  }
  const seconds = Math.max(4, 1 + readingTime(task))
  const zoom = Math.min(2, room.height / info.height)
  if (zoom < WORTH_IT) return [shot(seconds)]
  return [shot(seconds - 2.5), shot(2.2, zoom, 0), shot(2.2, zoom, 1)]
}
