import { type CanvasApp, mapRect, overlap, type Point, type Rect } from '#view/canvas/index.ts'

// For scripts that run inside the browser: how often and how long it draws.

export const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))

/** Resolves when what was asked for is on the screen: the frame that draws it has ended. */
export const painted = async () => {
  await nextFrame()
  await new Promise((resolve) => setTimeout(resolve))
}

export const rest = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** Milliseconds from a finger's move, which browsers tell just before they draw, to the end of the frame that shows it. */
export const answered = async ({ loop }: CanvasApp, move: () => void) => {
  let began = 0
  loop.requestPaint()
  loop.after(0, () => {
    began = performance.now()
    move()
  })
  await painted()
  return performance.now() - began
}

/** Frames a second over two seconds, and the longest frame, while `step` runs on each. */
export const frames = async (step: (frame: number) => void, count = 120) => {
  const times = [await nextFrame()]
  for (let frame = 0; frame < count; frame++) {
    step(frame)
    times.push(await nextFrame())
  }
  const gaps = times.slice(1).map((time, i) => time - times[i]!)
  const total = gaps.reduce((sum, gap) => sum + gap, 0)
  return { fps: Math.round((1000 * gaps.length) / total), longestMs: Math.round(Math.max(...gaps)) }
}

/** A finger that goes to and fro. */
export const swing = (frame: number, reach: number) => Math.sin(frame / 12) * reach

/** Two fingers part and meet over a drawing, which then comes to rest. */
export const pinch = async (app: CanvasApp) => {
  app.pointer('down', { x: 100, y: 400, id: 1 })
  app.pointer('down', { x: 290, y: 400, id: 2 })
  const result = await frames((frame) => app.pointer('move', { x: 290 + swing(frame, 90), y: 400, id: 2 }))
  app.pointer('up', { x: 100, y: 400, id: 1 })
  app.pointer('up', { x: 290, y: 400, id: 2 })
  await rest(1500)
  return result
}

/** Where the view goes; the finger goes the other way. */
const WAYS = { down: { x: 0, y: -1 }, up: { x: 0, y: 1 }, right: { x: -1, y: 0 }, left: { x: 1, y: 0 } } as const

/** px a frame: a thumb that looks for something on a large drawing. */
const SWIPE = 22
const SWIPE_FRAMES = 28
/** The view glides on for so many, until the next swipe. */
const GLIDE_FRAMES = 6
/** Looking whether something is blank takes time itself. */
const LOOK_EVERY = 3

interface Drawing {
  touch(what: 'down' | 'move' | 'up', at: Point): void
  /** A place in the view where a finger moves it and nothing else. */
  start(): Point
  /** The part of the window in which something is to be seen. */
  content(): Rect
}

/**
 * Swipes over a drawing that is much larger than the screen, so that each frame shows new ground. Tells how often and how
 * long it draws, how long it takes to answer a swipe, and for how long a corner of the view stays blank at most.
 */
export const explore = async ({ touch, start, content }: Drawing, ways: readonly (keyof typeof WAYS)[]) => {
  const length = SWIPE_FRAMES + GLIDE_FRAMES
  let from = { x: 0, y: 0 }
  let blankSince = 0
  let blankMs = 0
  let movedAt = 0
  let answerMs = 0
  const step = (frame: number) => {
    if (frame % LOOK_EVERY === 0) {
      const time = performance.now()
      if (isDrawn(content())) blankSince = 0
      else blankSince ||= time
      if (blankSince) blankMs = Math.max(blankMs, time - blankSince)
    }
    const { x, y } = WAYS[ways[Math.floor(frame / length)]!]
    const moves = frame % length
    if (moves === 1) movedAt = performance.now()
    if (moves === 2) answerMs = Math.max(answerMs, performance.now() - movedAt)
    if (!moves) from = start()
    const at = { x: from.x + x * moves * SWIPE, y: from.y + y * moves * SWIPE }
    if (!moves) touch('down', at)
    else if (moves < SWIPE_FRAMES) touch('move', at)
    else if (moves === SWIPE_FRAMES) touch('up', at)
  }
  const result = await frames(step, ways.length * length)
  return { ...result, answerMs: Math.round(answerMs), blankMs: Math.round(blankMs) }
}

/** Whether something drawn lies in each corner. */
export const isDrawn = ({ x, y, width, height }: Rect): boolean =>
  [x + 2, x + width - 2].every((x) =>
    [y + 2, y + height - 2].every((y) => document.elementsFromPoint(x, y).some(({ tagName }) => tagName === 'CANVAS')),
  )

/** A whole canvas on the page. */
export const drawingOf = (app: CanvasApp): Drawing => ({
  touch: (what, at) => app.pointer(what, at),
  start() {
    const { width, height } = app.size
    for (let y = height / 2; y < height; y += 5) {
      for (let x = 5; x < width; x += 5) if (!app.find({ x, y }, 8)) return { x, y }
    }
    throw new Error('Nothing but devices in sight')
  },
  content: () => overlap(mapRect(app.scene.matrix, app.scene.reach()), { x: 0, y: 0, ...app.size }),
})
