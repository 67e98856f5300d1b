import { spawn } from 'node:child_process'
import { once } from 'node:events'
import sharp, { type Sharp } from 'sharp'
import type { Point } from '#view/canvas/index.ts'
import { textWidth, text as written } from '../../art/engine/text.ts'

export interface Box extends Point {
  width: number
  height: number
}

export interface Finger extends Point {
  down: boolean
}

/** What the film shows for some time. */
export interface Shot {
  /** JPEG files of the page; several follow each other, a frame each, and begin again. */
  pictures: readonly Buffer[]
  frames: number
  caption: string
  /** The part of the page that is shown, in px of the page; it is as high to its width as the film's picture. */
  view: Box
  /** Of one hand: the first moves from place to place, the others hold what they press. */
  fingers: readonly Finger[]
  /** The way of a wire that has just come, in px of the page. */
  glow?: readonly Point[]
  /** The view doesn't glide here from the last one. */
  cut?: boolean
}

export const FRAMES_PER_SECOND = 20
/** Of the film: a phone held upright, with the caption over the picture, since players have their controls below. */
export const FILM = { width: 720, height: 1280 }
const CAPTION = { height: 120, size: 35, smallest: 32, room: 690, lineHeight: 47 }
export const PICTURE = { width: FILM.width, height: FILM.height - CAPTION.height }

/** Few players can do more on every phone: H.264 of level 3.1, the head before the pictures. */
const ENCODER = [
  ...['-c:v', 'libx264', '-preset', 'veryfast', '-profile:v', 'high', '-level', '3.1', '-g', '200'],
  ...['-vf', 'scale=out_color_matrix=bt709:out_range=tv', '-pix_fmt', 'yuv420p'],
  ...['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709', '-movflags', '+faststart'],
]

/** Joins the shots to a film: comes closer, moves the finger and writes the captions. Gives its first picture. */
export async function cutFilm(shots: readonly Shot[], file: string, crf: number): Promise<Sharp> {
  const size = `${FILM.width}x${FILM.height}`
  const input = ['-f', 'rawvideo', '-pix_fmt', 'rgb24', '-s', size, '-r', String(FRAMES_PER_SECOND), '-i', '-']
  const encoder = spawn(
    'ffmpeg',
    ['-loglevel', 'error', '-y', ...input, '-threads', '2', ...ENCODER, '-crf', String(crf), file],
    {
      stdio: ['pipe', 'inherit', 'inherit'],
    },
  )
  const ended = once(encoder, 'close')
  let first: Buffer | undefined
  for await (const frame of framesOf(shots)) {
    first ??= frame
    if (!encoder.stdin.write(frame)) await Promise.race([once(encoder.stdin, 'drain'), ended])
    if (encoder.exitCode !== null) break
  }
  encoder.stdin.end()
  const [code] = await ended
  if (code !== 0) throw new Error(`ffmpeg ended with ${code}`)
  return sharp(first, { raw: { ...FILM, channels: 3 } })
}

async function* framesOf(shots: readonly Shot[]): AsyncGenerator<Buffer> {
  const camera = new Glide(0.55)
  const hand = new Glide(0.55)
  let last: { picture?: Buffer; key: string; shown: Buffer; touched: string; frame: Buffer } | undefined
  for (const { pictures, frames, caption, view, fingers, glow, cut } of shots) {
    const bar = await captionBar(caption)
    if (cut) camera.jump()
    for (let at = 0; at < frames; at++) {
      const picture = pictures[at % pictures.length]!
      const [x, y, width, height] = camera.towards([view.x, view.y, view.width, view.height]) as Four
      const scale = PICTURE.width / width
      const place = (at: Point) => ({ x: (at.x - x) * scale, y: (at.y - y) * scale })
      const [moving, ...others] = fingers
      const [left, top] = moving ? hand.towards([moving.x, moving.y]) : hand.jump()
      const touches = moving ? [{ ...moving, x: left!, y: top! }, ...others] : []

      const key = JSON.stringify([x, y, width, height, glow])
      const isSame = last?.picture === picture && last.key === key
      const shown = isSame ? last!.shown : await partOf(picture, { x, y, width, height }, glow?.map(place))
      const touched = JSON.stringify([touches, caption])
      if (!isSame || last!.touched !== touched) {
        const frame = Buffer.concat([bar, shown])
        const seen = frame.subarray(bar.length)
        for (const finger of touches) dab(seen, place(finger), finger.down)
        last = { picture, key, shown, touched, frame }
      }
      yield last!.frame
    }
  }
}

type Four = [number, number, number, number]

/** Numbers that set off gently towards others and arrive gently. */
class Glide {
  private readonly pace: number
  private leader: number[] = []
  private now: number[] = []

  constructor(pace: number) {
    this.pace = pace
  }

  towards(wanted: number[]): number[] {
    if (this.now.length === 0) this.now = this.leader = wanted
    const step = (from: number[], to: number[]) =>
      from.map((value, at) => (Math.abs(to[at]! - value) < 0.4 ? to[at]! : value + (to[at]! - value) * this.pace))
    this.leader = step(this.leader, wanted)
    this.now = step(this.now, this.leader)
    return this.now
  }

  jump(): number[] {
    this.now = []
    return this.now
  }
}

let decoded: { picture: Buffer; data: Buffer; width: number; height: number } | undefined

/** The page's picture has some pixels to each px of the page, and is as broad as the page. */
async function partOf(picture: Buffer, { x, y, width, height }: Box, glow?: readonly Point[]): Promise<Buffer> {
  if (decoded?.picture !== picture) {
    const { data, info } = await sharp(picture).removeAlpha().raw().toBuffer({ resolveWithObject: true })
    decoded = { picture, data, width: info.width, height: info.height }
  }
  const { data, width: across, height: down } = decoded
  const scale = across / PAGE_WIDTH
  const part = {
    width: Math.min(across, Math.round(width * scale)),
    height: Math.min(down, Math.round(height * scale)),
  }
  const left = Math.min(across - part.width, Math.max(0, Math.round(x * scale)))
  const top = Math.min(down - part.height, Math.max(0, Math.round(y * scale)))
  const shown = sharp(data, { raw: { width: across, height: down, channels: 3 } })
    .extract({ left, top, ...part })
    .resize(PICTURE.width, PICTURE.height, { fit: 'fill' })
    .raw()
  if (!glow) return shown.toBuffer()
  const way = glow.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ')
  const line = (width: number, colour: string) =>
    `<polyline points="${way}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
  // Beside the wire: it keeps its colour.
  const mask = `<mask id="beside" maskUnits="userSpaceOnUse" x="0" y="0" ${sizeOf(PICTURE)}>${line(26, '#fff')}${line(8, '#000')}</mask>`
  const light = `${mask}<rect ${sizeOf(PICTURE)} fill="${GLOW}" fill-opacity="0.45" mask="url(#beside)"/>`
  const input = Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" ${sizeOf(PICTURE)}>${light}</svg>`)
  return sharp(await shown.toBuffer(), { raw: { ...PICTURE, channels: 3 } })
    .composite([{ input }])
    .removeAlpha()
    .raw()
    .toBuffer()
}

const sizeOf = ({ width, height }: Omit<Box, keyof Point>) => `width="${width}" height="${height}"`

/** Of every page that is filmed. */
export const PAGE_WIDTH = 390

const GLOW = '#ff8a00'
const FINGER = [255, 138, 0] as const
const RADIUS = 42

/** Draws a fingertip that one can look through: within it lie the terminal that it touches and its marking. */
function dab(picture: Buffer, { x, y }: Point, down: boolean) {
  const radius = down ? RADIUS - 4 : RADIUS
  for (let row = Math.max(0, Math.floor(y - radius)); row < Math.min(PICTURE.height, y + radius); row++) {
    for (let column = Math.max(0, Math.floor(x - radius)); column < Math.min(PICTURE.width, x + radius); column++) {
      const inwards = radius - Math.hypot(column - x, row - y)
      if (inwards <= 0) continue
      const cover = Math.min(1, inwards) * (inwards < (down ? 5 : 3) ? 0.95 : down ? 0.2 : 0.06)
      const at = 3 * (row * PICTURE.width + column)
      for (const [channel, value] of FINGER.entries()) {
        picture[at + channel] = picture[at + channel]! * (1 - cover) + value * cover
      }
    }
  }
}

const bars = new Map<string, Promise<Buffer>>()

function captionBar(caption: string): Promise<Buffer> {
  let bar = bars.get(caption)
  if (!bar) {
    const { size, lines } = layOut(caption)
    const first = CAPTION.height / 2 - ((lines.length - 1) * CAPTION.lineHeight) / 2
    const texts = lines.map((line, at) =>
      written(line, FILM.width / 2, first + at * CAPTION.lineHeight, { size, fill: '#fff' }),
    )
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${FILM.width}" height="${CAPTION.height}"><rect width="100%" height="100%" fill="#12305c"/>${texts.join('')}</svg>`
    bar = sharp(Buffer.from(svg)).removeAlpha().raw().toBuffer()
    bars.set(caption, bar)
  }
  return bar
}

/** One line, if need be a little smaller, or two of which the first ends, if that can be, where one takes a breath. */
function layOut(caption: string): { size: number; lines: string[] } {
  const { size, smallest, room } = CAPTION
  const fits = (line: string) => textWidth(line, size) <= room
  const narrow = Math.floor(room / textWidth(caption, 1))
  if (narrow >= smallest) return { size: Math.min(size, narrow), lines: [caption] }
  const places = Array.from(caption, (_, at) => at + 1).filter((at) => {
    const [first, second] = [caption.slice(0, at).trimEnd(), caption.slice(at).trimStart()]
    return (
      fits(first) &&
      fits(second) &&
      !/^[，。：；、！？）”]/.test(second) &&
      !/[\w][\w]/.test(caption.slice(at - 1, at + 1))
    )
  })
  const cost = (at: number) => Math.abs(at - caption.length / 2) - (/[，。：；]/.test(caption[at - 1]!) ? 12 : 0)
  const [best] = places.sort((a, b) => cost(a) - cost(b))
  if (best === undefined) throw new Error(`Two lines are too short for "${caption}"`)
  return { size, lines: [caption.slice(0, best).trimEnd(), caption.slice(best).trimStart()] }
}
