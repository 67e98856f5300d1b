// Runs inside the browser of canvas.test.ts.
import {
  Box,
  CanvasApp,
  CENTRE,
  Ellipse,
  Group,
  type Node,
  Path,
  type Pen,
  type Pin,
  PinTable,
  Polyline,
  TextNode,
} from '#view/canvas/index.ts'
import { picturesOf, seenIn } from './pictures.ts'

const app = new CanvasApp({ container: document.getElementById('canvas')! })
// Nodes get orders from 0 to 4, so they also change between the sheets.
app.scene.sheetFrom = 3

const { onScreen, drawnAnew, differ } = picturesOf(app)

const nextFrame = () => new Promise<void>((resolve) => requestAnimationFrame(() => resolve()))
/** Long enough for prints to take the place of the sheets, and what was asked for is drawn. */
const settled = async () => {
  await new Promise((resolve) => setTimeout(resolve, 250))
  await nextFrame()
}
/** On a busy machine some things take longer. */
const settledUntil = async (isDone: () => boolean | Promise<boolean>) => {
  for (let wait = 0; wait < 40; wait++) {
    await settled()
    if (await isDone()) return
  }
}

/** The same numbers on every run. */
let seed = 7
const random = (below: number): number => {
  seed = (seed * 16807) % 2147483647
  return seed % below
}
const colour = () => `hsl(${random(360)} 70% 50%)`

const pins = new PinTable()
const rows: Pin[] = []

const makers: (() => Node)[] = [
  () => {
    const device = new Box({ width: 60, height: 40, fill: colour(), stroke: 'black', cornerRadius: 6, pivot: CENTRE })
    rows.push(pins.add(device, { x: 0, y: 20, fill: colour() }))
    return device.add(new TextNode({ text: 'KM1 线圈', y: 40, upright: true }))
  },
  () => new Ellipse({ width: 50, height: 30, fill: colour(), stroke: 'black', strokeWidth: 5 }),
  () => new Polyline({ points: [0, 0, 90, 0, 90, 130, 160, 130], stroke: colour(), strokeWidth: 4, cornerRadius: 8 }),
  // Thinner than a px, so drawn in another way than on a clip.
  () =>
    new Polyline({ points: [90, 0, 0, 0, 0, 80, 60, 80, 60, 20], stroke: 'black', strokeWidth: 0.98, dash: [20, 12] }),
  () => new Path({ path: 'M0 0h30a6 6 0 0 1 12 0h30', stroke: colour(), strokeWidth: 3, dash: [8, 5] }),
  () => new Group().add(new Box({ x: 20, width: 30, height: 30, fill: colour(), opacity: 0.5 })),
  () => {
    const busy = new Group({ x: 12, y: 12, busy: true }).add(new Box({ width: 40, height: 30, fill: colour() }))
    return new Box({ width: 90, height: 60, fill: colour() }).add(busy)
  },
]

const changes: ((node: Node) => void)[] = [
  (node) => node.set({ x: random(380), y: random(800) }),
  // One that is busy changes many times.
  () => {
    for (const node of app.scene.children) {
      const busy = node instanceof Group && node.children.find(({ busy }) => busy)
      if (busy && random(2)) (busy as Group).children[0]!.set({ fill: colour(), width: 30 + random(30) } as object)
    }
  },
  (node) => node.set({ rotation: random(360) }),
  (node) => node.set({ visible: !node.visible }),
  (node) => node.set({ opacity: 0.3 + random(7) / 10, order: random(5) }),
  (node) => node.remove(),
  (node) => app.scene.add(node),
  () => rows[random(rows.length)]!.set({ fill: colour(), visible: random(2) > 0 }),
]

/** Changes things at random. Each time, what was drawn piece by piece must be what a whole new drawing shows. */
const drawnInPieces = async (rounds: number): Promise<number> => {
  const nodes = Array.from({ length: 40 }, (_, i) => makers[i % makers.length]!())
  for (const node of nodes) app.scene.add(node.set({ x: random(380), y: random(800) }))
  await settled()
  let wrong = 0
  for (let round = 0; round < rounds; round++) {
    if (round % 3 === 0) await settled()
    for (let i = 0; i < 3; i++) {
      changes[random(changes.length)]!(nodes[random(nodes.length)]!)
      await nextFrame()
    }
    await nextFrame()
    const pieces = onScreen()
    app.resize(app.size.width, app.size.height)
    await nextFrame()
    await nextFrame()
    if (differ(pieces, onScreen())) wrong++
  }
  return wrong
}

/**
 * A finger pushes the view to and fro over things that change meanwhile. What is seen must always be what a new drawing
 * shows; the edges have a few frames' time, and more on a busy machine, which draws less in each.
 */
const drawnUnderway = async (rounds: number): Promise<number> => {
  const nodes = Array.from({ length: 150 }, (_, i) => makers[i % makers.length]!())
  for (const node of nodes) app.scene.add(node.set({ x: random(1200) - 400, y: random(2400) - 800 }))
  await settled()
  const at = { x: 1, y: 1 }
  app.pointer('down', at)
  let wrong = 0
  for (let round = 0; round < rounds; round++) {
    at.x += random(120) - (at.x > 0 ? 80 : 40)
    at.y += random(300) - (at.y > 0 ? 200 : 100)
    app.pointer('move', at)
    if (round % 2) for (let i = 0; i < 5; i++) changes[random(changes.length)]!(nodes[random(nodes.length)]!)
    let frames = 0
    do await nextFrame()
    while (differ(onScreen(), drawnAnew()) && ++frames < 60)
    if (frames === 60) wrong++
  }
  app.pointer('up', at)
  return wrong
}

/**
 * Changes things of which many can wait, while the view is moved, scaled or hidden. As soon as the canvas says that all is
 * drawn, it must be.
 */
const drawnLate = async (rounds: number): Promise<number> => {
  app.scene.clear()
  // A view that still glides ends between pixels.
  app.pointer('down', { x: 1, y: 1 })
  app.pointer('cancel', { x: 1, y: 1 })
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  const nodes = Array.from({ length: 100 }, (_, i) => makers[i % makers.length]!())
  for (const node of nodes) app.scene.add(node.set({ x: random(800) - 200, y: random(1600) - 400 }))
  await settled()
  const { style } = app.container!
  const meanwhile: (() => Promise<void>)[] = [
    async () => {},
    nextFrame,
    async () => {
      app.pointer('down', { x: 1, y: 1 })
      app.pointer('move', { x: 1 + random(200), y: 1 + random(400) })
      await nextFrame()
      app.pointer('cancel', { x: 1, y: 1 })
    },
    async () => {
      app.scene.set({ x: -random(300), y: -random(300) })
    },
    async () => {
      app.wheel({ x: 200, y: 400 }, { x: 0, y: random(2) ? 100 : -100 }, true)
      await nextFrame()
      for (const node of nodes.slice(0, 20)) node.set({ canWait: true, x: random(380) })
      await settled()
      await settled()
      // Tiles lie on whole pixels.
      app.scene.set({ x: Math.round(app.scene.x), y: Math.round(app.scene.y) })
    },
    async () => {
      style.visibility = 'hidden'
      await settled()
      style.visibility = ''
    },
  ]
  let wrong = 0
  for (let round = 0; round < rounds; round++) {
    for (let i = 0; i < 6; i++) {
      const node = nodes[random(nodes.length)]!
      node.canWait = ([true, true, 'frame', false] as const)[random(4)]!
      changes[random(changes.length)]!(node)
    }
    await meanwhile[round % meanwhile.length]!()
    const isRight = new Promise<boolean>((resolve) => {
      app.whenDrawn(() => resolve(!differ(onScreen(), drawnAnew())))
    })
    if (!(await isRight)) wrong++
  }
  app.scene.clear()
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  return wrong
}

/** Of two things in the view the far one goes: is it still seen? */
const leavesNothing = async () => {
  app.scene.clear()
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  const [near, far] = [0, 1].map(
    (at) => new Box({ x: 20 + at * 300, y: 20 + at * 700, width: 50, height: 50, fill: 'red' }),
  )
  app.scene.add(near!, far!)
  await settled()
  far!.remove()
  await settled()
  return !differ(onScreen(), drawnAnew())
}

/** Half white, half black, and turned by hand. */
class Disc extends Group {
  drawn = 0

  override get moves() {
    return true
  }

  override paint(pen: Pen) {
    this.drawn++
    super.paint(pen)
  }
}

/** Turns a disc that lies on a ground and below a pane by half a turn, and tells how often it was drawn. */
const turnsDisc = async () => {
  app.scene.clear()
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  const halves = ['white', 'black'].map(
    (fill, at) => new Path({ path: `M50 0a50 50 0 0 ${at} 0 100z`, fill, hittable: false }),
  )
  const disc = new Disc({ x: 100, y: 100, pivot: CENTRE, busy: 'disc' }).add(...halves)
  const ground = new Box({ x: 90, y: 90, width: 120, height: 120, fill: 'lime' })
  app.scene.add(ground, disc, new Box({ x: 80, y: 140, width: 140, height: 20, fill: 'red', opacity: 0.5 }))
  await settled()
  disc.drawn = 0
  for (let turn = 0; turn < 20; turn++) {
    disc.rotation += 9
    await nextFrame()
  }
  await nextFrame()
  return disc.drawn
}

const drawAnew = async () => {
  app.resize(app.size.width, app.size.height)
  await settled()
}

const placeShown = () => {
  // Tiles that are kept for later have no size on the screen.
  const isSeen = (canvas: HTMLCanvasElement) => canvas.getBoundingClientRect().width > 0
  const shown = [...app.container!.querySelectorAll('canvas')].find(isSeen)!
  const { x, y, width } = shown.getBoundingClientRect()
  return { x, y, scale: width / shown.offsetWidth }
}

/** Where two fingers that spread have taken what was in the view's corner, and how often it is as large as before. */
const followsFingers = async () => {
  app.scene.clear()
  app.scene.add(new Box({ x: 100, y: 100, width: 50, height: 50, fill: 'red' }))
  await nextFrame()
  await nextFrame()
  const before = placeShown()
  app.pointer('down', { x: 100, y: 300, id: 1 })
  app.pointer('down', { x: 200, y: 300, id: 2 })
  app.pointer('move', { x: 300, y: 300, id: 2 })
  // In the very next frame: a finger that then rests has all drawn anew.
  await nextFrame()
  const { x, y, scale } = placeShown()
  return { x: x - before.x * scale, y: y - before.y * scale, scale }
}

/** The same when the wheel zooms in, and once it rests. */
const followsWheel = async () => {
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  app.scene.add(new Box({ x: 100, y: 100, width: 50, height: 50, fill: 'red' }))
  await settled()
  app.wheel({ x: 0, y: 0 }, { x: 0, y: -500 })
  await nextFrame()
  const turning = placeShown()
  await settledUntil(() => placeShown().scale === 1)
  return { turning: turning.scale / app.scene.scale, resting: placeShown().scale }
}

/** Fingers spread a little on a ground that is black as far as one sees. */
const spreadOnBlack = async () => {
  app.scene.clear()
  app.scene.add(new Box({ x: -5000, y: -5000, width: 10000, height: 10000, fill: 'black' }))
  await settled()
  app.pointer('down', { x: 100, y: 300, id: 1 })
  app.pointer('down', { x: 200, y: 300, id: 2 })
  app.pointer('move', { x: 203.7, y: 300, id: 2 })
  await nextFrame()
  await nextFrame()
}

/** On the overlay: a square whose last side closes it, and a frame too long for any canvas. */
const showAbove = async () => {
  for (const id of [1, 2]) app.pointer('cancel', { x: 0, y: 0, id })
  app.scene.clear()
  app.overlay.add(
    new Polyline({
      points: [100, 100, 200, 100, 200, 200, 100, 200],
      closed: true,
      stroke: '#ff0000',
      strokeWidth: 10,
    }),
    new Box({ x: -100000, y: 300, width: 200000, height: 100, stroke: '#0000ff', strokeWidth: 10 }),
  )
  await nextFrame()
  await nextFrame()
}

const ENOUGH_FRAMES = 6

/** How many frames running dashes draw, as soon as there are enough of them, and how many in a while once it is hidden. */
const framesOfDashes = async (layer: 'scene' | 'overlay') => {
  const line = new Polyline({ points: [0, 50, 300, 50], stroke: 'red', dash: [9, 9], dashSpeed: 100 })
  // Wherever the fingers of other tests have left the view.
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  app[layer].add(line)
  let frames = 0
  const stop = app.on('frame', () => frames++)
  for (let wait = 0; wait < 20 && frames < ENOUGH_FRAMES; wait++) await settled()
  const seen = frames
  line.visible = false
  // Once the view rests, the canvas gets ready for changes; after that nothing may keep it awake.
  let hidden = 1
  for (let wait = 0; wait < 40 && hidden; wait++) {
    frames = 0
    await settled()
    hidden = frames
  }
  stop()
  line.remove()
  return { seen, hidden }
}

/** Moves by itself, and each piece of it takes a while to draw. */
class SlowMover extends Box {
  draws = 0

  override get moves() {
    return true
  }

  override tick() {
    return true
  }

  override paint(pen: Pen) {
    this.draws++
    const until = performance.now() + 8
    while (performance.now() < until);
    super.paint(pen)
  }
}

/**
 * How many pieces of a slow mover are drawn in one frame at most: while nothing else changes, when something does, and when
 * that can wait.
 */
const piecesInFrame = async () => {
  const mover = new SlowMover({ ...app.size, fill: 'green', order: 4 })
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 }).add(mover)
  const most = async (change: () => void) => {
    await settled()
    let most = 0
    mover.draws = 0
    for (let i = 0; i < 20; i++) {
      change()
      await nextFrame()
      most = Math.max(most, mover.draws)
      mover.draws = 0
    }
    return most
  }
  const alone = await most(() => {})
  const touch = () => {
    mover.fill = mover.fill === 'red' ? 'blue' : 'red'
  }
  const touched = await most(touch)
  mover.canWait = true
  const covered = await most(touch)
  mover.remove()
  return { alone, touched, covered }
}

/** Pixels to a px of what has just appeared above all, and when it has rested a little. */
const sharpens = async () => {
  app.overlay.add(new Box({ x: 100, y: 100, width: 50, height: 50, fill: 'red' }))
  const ratio = async () => {
    const canvas = [...app.container!.querySelectorAll('canvas')].at(-1)!
    return Math.round((await createImageBitmap(canvas)).width / canvas.offsetWidth)
  }
  await nextFrame()
  const atFirst = await ratio()
  await settledUntil(async () => (await ratio()) > atFirst)
  return [atFirst, await ratio()]
}

/** A finger carries two things off that it has lain on: what the very next frame shows at their places. */
const carriesOff = async () => {
  app.scene.clear()
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  const things = [0, 70].map((x) => new Box({ x: 20 + x, y: 20, width: 50, height: 50, fill: 'red' }))
  app.scene.add(...things, new Box({ x: 20, y: 20, width: 120, height: 20, fill: 'blue' }))
  await settled()
  app.expectLift(things)
  await settled()
  const carrier = new Group({ y: 100 }).lift(...things)
  app.overlay.add(carrier)
  await nextFrame()
  const picture = seenIn(app.container!)
  app.expectLift([])
  carrier.remove()
  return [30, 60, 130].flatMap((y) =>
    [45, 115].map((x) => [...picture.getImageData(x, y, 1, 1).data.slice(0, 3)].join()),
  )
}

/** A thing above all comes with another that can wait a frame, twice: how many of them each frame shows. */
const comesLater = async () => {
  const things = [false, 'frame' as const].map(
    (canWait) => new Box({ x: 100, y: 100, width: 50, height: 50, fill: 'red', canWait }),
  )
  const seen: number[] = []
  for (let turn = 0; turn < 2; turn++) {
    app.overlay.clear()
    await nextFrame()
    app.overlay.add(...things)
    for (let frame = 0; frame < 3; frame++) {
      await nextFrame()
      seen.push(app.container!.lastElementChild!.querySelectorAll('canvas').length)
    }
  }
  return seen
}

/** Parts of one busy thing change one after the other, below a pane. How often was it not what a new drawing shows? */
const changesInParts = async (rounds: number): Promise<number> => {
  const part = (_: unknown, at: number) =>
    new Box({ x: 20 * at, y: 15 * at, width: 50, height: 40, fill: colour(), opacity: 0.6 })
  const parts = Array.from({ length: 6 }, part)
  const ground = new Box({ x: 90, y: 90, width: 250, height: 250, fill: 'lime' })
  const pane = new Box({ x: 80, y: 160, width: 270, height: 20, fill: 'red', opacity: 0.5 })
  app.scene.clear()
  app.scene.add(ground, new Group({ x: 110, y: 110, busy: true, children: parts }), pane)
  await settled()
  let wrong = 0
  for (let round = 0; round < rounds; round++) {
    parts[random(parts.length)]!.set({ x: random(120), y: random(120), fill: colour(), visible: random(4) > 0 })
    await nextFrame()
    if (differ(onScreen(), drawnAnew())) wrong++
  }
  return wrong
}

Object.assign(window, {
  page: {
    changesInParts,
    sharpens,
    carriesOff,
    comesLater,
    drawnInPieces,
    drawnUnderway,
    drawnLate,
    leavesNothing,
    turnsDisc,
    drawAnew,
    followsFingers,
    followsWheel,
    spreadOnBlack,
    showAbove,
    framesOfDashes,
    piecesInFrame,
  },
})
