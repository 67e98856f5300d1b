// Runs inside the browser of carrying.test.ts: the schematic view, and fingers that carry its symbols about.
import { mapPoint, type Point } from '#view/canvas/index.ts'
import { symbolBox } from '#view/schematic/wires/obstacles.ts'
import { nextFrame, rest } from './bench/frames.ts'
import { picturesOf, seenIn } from './pictures.ts'
import { view } from './schematic-on-page.ts'

const send = (type: 'history.undo' | 'history.redo' | 'selection.remove') =>
  view.onCommand({ id: '', type, payload: undefined })

const load = async (sceneJson: string) => {
  while (!view.editor) await rest(10)
  view.onCommand({ id: '', type: 'scene.load', payload: { sceneJson, resetHistory: true, fitView: true } })
  await rest(1000)
}

/** What a hurried hand does before the drop has been drawn. */
const MEANWHILE: Record<string, (again: () => Promise<void>) => unknown> = {
  nothing: () => {},
  'takes it again': (again) => again(),
  'moves the view': async () => {
    const { app } = view.editor!
    app.pointer('down', { x: 3, y: 790 })
    app.pointer('move', { x: 3, y: 700 })
    await nextFrame()
    app.pointer('cancel', { x: 3, y: 700 })
  },
  'scales the view': async () => {
    const { app } = view.editor!
    for (let turn = 0; turn < 3; turn++) {
      app.wheel({ x: 200, y: 300 }, { x: 0, y: -100 }, true)
      await nextFrame()
    }
  },
  'undoes it': () => send('history.undo'),
  'undoes and redoes it': async () => {
    send('history.undo')
    await nextFrame()
    send('history.redo')
  },
  'removes it': () => send('selection.remove'),
  'closes all breakers': () => {
    const { sheet, running } = view.editor!
    for (const { deviceId, deviceType } of sheet.deviceRegistry.getAll())
      if (deviceType === 'circuit_breaker') sheet.deviceRegistry.setManualState(deviceId, true)
    running.run()
  },
  'takes a picture': () => view.editor!.app.exportPng(),
  'looks away': async () => {
    view.editor!.app.container!.style.visibility = 'hidden'
    await rest(150)
    view.editor!.app.container!.style.visibility = ''
  },
}

/** px: lines run over its edges. */
const NEARLY = 6

/** Left, top, right and bottom of the frame around the chosen symbol: nothing else on the drawing is as blue. */
const frameOnScreen = (): number[] => {
  const picture = seenIn(view.editor!.app.container!)
  const { width, height } = picture.canvas
  const { data } = picture.getImageData(0, 0, width, height)
  const [xs, ys]: [number[], number[]] = [[], []]
  for (let at = 0; at < data.length; at += 4) {
    if (data[at]! > 90 || data[at + 1]! < 100 || data[at + 1]! > 170 || data[at + 2]! < 240) continue
    xs.push((at / 4) % width)
    ys.push(Math.floor(at / 4 / width))
  }
  return xs.length ? [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)] : []
}

/** By how many px a finger has carried it off. */
let carriedBy: Point = { x: 0, y: 0 }

/** Where the sheet has the chosen symbol, or a finger. */
const frameDue = (): number[] => {
  const { app, selection } = view.editor!
  if (!selection.symbol) return []
  const { minX, maxX, minY, maxY } = symbolBox(selection.symbol)
  const [start, end] = [
    mapPoint(app.scene.matrix, { x: minX, y: minY }),
    mapPoint(app.scene.matrix, { x: maxX, y: maxY }),
  ]
  return [start.x + carriedBy.x, start.y + carriedBy.y, end.x + carriedBy.x, end.y + carriedBy.y]
}

/** Frames on which the chosen symbol was seen elsewhere, twice or not at all. */
let wrongFrames: string[] = []
let isHasty = false

const watch = () => {
  const { app } = view.editor!
  let frame = 0
  app.on('frame', () => {
    frame++
    const due = frameDue()
    if (isHasty) return
    // When the canvas has drawn it.
    queueMicrotask(() => {
      const seen = frameOnScreen()
      const isRight = seen.length === due.length && seen.every((edge, i) => Math.abs(edge - due[i]!) < NEARLY)
      if (!isRight) wrongFrames.push(`${frame}: ${seen.map(Math.round)}, not ${due.map(Math.round)}`)
    })
  })
}

/** Carries a symbol and drops it, and does something at once. Tells what was wrong on the screen, then or in the end. */
const carry = async (what: string, at: number, scale: number): Promise<string[]> => {
  const { app, sheet, view: sheetView, selection } = view.editor!
  const { onScreen, drawnAnew, linesAbove, differ } = picturesOf(app)
  const symbol = [...sheet.symbols.values()].filter(({ symbolType }) => symbolType === 'main_contact')[at]!
  const { x, y, width, height } = sheetView.nodeOf(symbol.id)!.bounds(app.scene)
  const corner = { x: Math.round(200 - (x + width / 2) * scale), y: Math.round(300 - (y + height / 2) * scale) }
  app.scene.set({ ...corner, scaleX: scale, scaleY: scale })
  selection.select({ kind: 'symbol', id: symbol.id })
  await rest(200)
  wrongFrames = []
  const carry = async (from: Point, to: Point) => {
    const before = symbol.x
    app.pointer('down', from)
    // Who carries it off in the same moment sees it at its old place for one more frame.
    if (!isHasty) await rest(200)
    app.pointer('move', to)
    carriedBy = { x: to.x - from.x, y: to.y - from.y }
    await nextFrame()
    app.pointer('up', to)
    carriedBy = { x: 0, y: 0 }
    if (symbol.x === before) throw new Error(`${symbol.id} wasn't moved`)
    await nextFrame()
  }
  await carry({ x: 200, y: 300 }, { x: 242, y: 342 })
  await MEANWHILE[what]!(async () => {
    isHasty = true
    await carry({ x: 242, y: 342 }, { x: 172, y: 300 })
    isHasty = false
  })
  for (let frames = 0; linesAbove() && frames < 200; frames++) await nextFrame()
  // Lines are led aside a little later.
  await rest(300)
  // On whole pixels, as the ground is drawn.
  app.scene.set({ x: Math.round(app.scene.x), y: Math.round(app.scene.y) })
  await new Promise<void>((drawn) => app.whenDrawn(drawn))
  await nextFrame()
  if (linesAbove() || differ(onScreen(), drawnAnew())) wrongFrames.push('the last one')
  return wrongFrames
}

Object.assign(window, { page: { load, watch, carry, ways: Object.keys(MEANWHILE) } })
