// Runs inside the browser: builds large drawings and plays fingers on them. Bundled on the fly by the benchmark.
import { Box, CanvasApp, type Group, ImageNode, type Pin, PinTable, Polyline, TextNode } from '#view/canvas/index.ts'
import { drawingOf, explore, frames, painted, swing } from './frames.ts'

const COLUMNS = 15
const ROWS = 10
const CELL = { width: 130, height: 190 }
const WIRE_COLOURS = ['#ff4444', '#4169E1', '#d1e231', '#666666']

let app: CanvasApp

const start = (): CanvasApp => {
  app?.destroy()
  const container = document.getElementById('canvas')!
  container.replaceChildren()
  app = new CanvasApp({ container, view: { minScale: 0.1, maxScale: 4 } })
  return app
}

const devicePicture = (hue: number): string => {
  const canvas = document.createElement('canvas')
  canvas.width = 300
  canvas.height = 420
  const ctx = canvas.getContext('2d')!
  const shade = ctx.createLinearGradient(0, 0, 300, 0)
  shade.addColorStop(0, `hsl(${hue} 20% 90%)`)
  shade.addColorStop(1, `hsl(${hue} 20% 70%)`)
  ctx.fillStyle = shade
  ctx.fillRect(0, 0, 300, 420)
  ctx.fillStyle = '#333'
  for (let i = 0; i < 10; i++) ctx.fillRect(20 + i * 27, 10, 18, 40)
  ctx.fillRect(60, 150, 180, 120)
  return canvas.toDataURL()
}

/** As a wire on the panel looks: four strokes on one another. */
const strokes = (color: string) => [
  { color: '#222', width: 3 },
  { color, width: 2.3 },
  { color: 'rgba(255,255,255,0.3)', width: 0.8 },
  { color: 'rgba(255,255,255,0.6)', width: 0.3 },
]

interface Wire {
  line: Polyline
  from: Pin
  to: Pin
}

const route = ({ line, from, to }: Wire): void => {
  const a = from.owner.fromLocal(from, line.parent!)
  const b = to.owner.fromLocal(to, line.parent!)
  const middle = (a.y + b.y) / 2
  line.points = [a.x, a.y, a.x, a.y - 12, (a.x + b.x) / 2, a.y - 12, (a.x + b.x) / 2, middle, b.x, middle, b.x, b.y]
}

let devices: Group[]
let wires: Wire[]

const panel = async (pictures: string[]): Promise<number> => {
  const began = performance.now()
  const { scene, images } = start()
  scene.sheetFrom = 100
  const pins = new PinTable()
  const rows: Pin[] = []
  devices = []
  for (let i = 0; i < COLUMNS * ROWS; i++) {
    const device = new Box({
      x: (i % COLUMNS) * CELL.width,
      y: Math.floor(i / COLUMNS) * CELL.height,
      width: 100,
      height: 140,
      order: 10,
      draggable: true,
      hitArea: 'box',
    })
    device.add(
      new ImageNode({ frames: pictures, action: 'on', actions: { on: i % pictures.length }, width: 100, height: 140 }),
      new TextNode({ text: `KM${i}`, y: 142, width: 100, align: 'center' }),
    )
    for (let n = 0; n < 20; n++) {
      rows.push(
        pins.add(device, {
          x: 5 + (n % 10) * 10,
          y: n < 10 ? 6 : 134,
          radius: 4,
          rim: '#333',
          fill: '#c84',
          visible: false,
        }),
      )
    }
    devices.push(device)
  }
  scene.add(...devices)
  wires = Array.from({ length: 400 }, (_, i) => {
    // The first device gets ten wires; the others are spread over the panel.
    const from = rows[i < 10 ? i : (i * 37) % rows.length]!
    const to = rows[(i * 37 + 20 * (1 + (i % 17)) + 7) % rows.length]!
    const line = new Polyline({ order: 100, cornerRadius: 4, cap: 'round', join: 'round', hittable: false })
    line.stroke = strokes(WIRE_COLOURS[i % 4]!)
    // As on the panel, a pin shows once a wire ends on it.
    for (const pin of [from, to]) pin.set({ visible: true })
    return { line, from, to }
  })
  scene.add(...wires.map(({ line }) => line))
  for (const wire of wires) route(wire)
  scene.fit('page')
  await images.ready(pictures)
  await painted()
  return performance.now() - began
}

const dashes = async (): Promise<number> => {
  const began = performance.now()
  const { scene } = start()
  for (let i = 0; i < 300; i++) {
    const x = (i % 20) * 60
    const y = Math.floor(i / 20) * 80
    const points = [x, y, x + 30, y, x + 30, y + 50, x + 70, y + 50]
    scene.add(new Polyline({ points, stroke: '#ff4444', strokeWidth: 2, dash: [8, 6], dashSpeed: 40 }))
  }
  scene.fit('page')
  await painted()
  return performance.now() - began
}

/** The view glides on and is drawn sharply: that must not fall into the next measurement. */
const settled = () => new Promise((resolve) => setTimeout(resolve, 1500))

const pan = async () => {
  app.pointer('down', { x: 195, y: 840 })
  const result = await frames((frame) => app.pointer('move', { x: 195 + swing(frame, 80), y: 840 + swing(frame, 200) }))
  app.pointer('up', { x: 195, y: 840 })
  await settled()
  return result
}

const pinch = async () => {
  app.pointer('down', { x: 100, y: 840, id: 1 })
  app.pointer('down', { x: 290, y: 840, id: 2 })
  const result = await frames((frame) => app.pointer('move', { x: 290 + swing(frame, 90), y: 840, id: 2 }))
  app.pointer('up', { x: 100, y: 840, id: 1 })
  app.pointer('up', { x: 290, y: 840, id: 2 })
  await settled()
  return result
}

/** Seen at its real size, the panel is five screens wide and two high. */
const panNear = async () => {
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  await settled()
  const result = await explore(drawingOf(app), ['down', 'right', 'up', 'right', 'down', 'left', 'up', 'left'])
  await settled()
  return result
}

/** Drags the first device with its ten wires over the panel, as seen at its real size. */
const dragDevice = async () => {
  app.scene.set({ x: 20, y: 60, scaleX: 1, scaleY: 1 })
  await painted()
  const device = devices[0]!
  const followers = wires.filter(({ from, to }) => from.owner === device || to.owner === device)
  app.overlay.adopt(device)
  for (const { line } of followers) {
    app.overlay.adopt(line)
    // Lifted wires are drawn plainly.
    line.set({ stroke: '#ff4444', strokeWidth: 3, cornerRadius: 0 })
  }
  app.pointer('down', { x: 70, y: 130 })
  const result = await frames((frame) => {
    app.pointer('move', { x: 70 + Math.abs(swing(frame, 250)), y: 130 + Math.abs(swing(frame, 500)) })
    for (const wire of followers) route(wire)
  })
  app.pointer('up', { x: 70, y: 130 })
  app.scene.adopt(device)
  for (const { line } of followers) app.scene.adopt(line)
  return { ...result, wires: followers.length }
}

const recolour = async () => {
  app.scene.fit('page')
  await painted()
  await new Promise((resolve) => setTimeout(resolve, 500))
  const began = performance.now()
  for (const { line } of wires) line.stroke = strokes('#008000')
  await painted()
  return performance.now() - began
}

const rest = () => frames(() => {})

Object.assign(window, {
  bench: { devicePicture, panel, dashes, pan, panNear, pinch, dragDevice, recolour, rest },
})
