// Runs inside the browser: the schematic view with a drawing on it, and fingers that play on it.

import { mapPoint, type Point } from '#view/canvas/index.ts'
import { view } from '../schematic-on-page.ts'
import { answered, frames, painted, pinch, rest, swing } from './frames.ts'

const send: typeof view.onCommand = (command) => view.onCommand(command)
const editor = () => view.editor!

/** Milliseconds from the text to the first picture. */
const load = async (sceneJson: string): Promise<number> => {
  while (!view.editor) await rest(10)
  const began = performance.now()
  send({ id: '', type: 'scene.load', payload: { sceneJson, resetHistory: true, fitView: true } })
  await painted()
  const took = performance.now() - began
  await rest(1500)
  return took
}

/** Runs while one finger goes from place to place. */
const finger = async (from: Point, way: (frame: number) => Point) => {
  const { app } = editor()
  app.pointer('down', from)
  const result = await frames((frame) => app.pointer('move', way(frame)))
  app.pointer('up', way(120))
  await rest(1500)
  return result
}

const pan = () => finger({ x: 5, y: 840 }, (frame) => ({ x: 5 + swing(frame, 80), y: 840 + swing(frame, 200) }))

/** Shows the middle of a symbol in its real size, and says where that is. */
const look = async (id: string): Promise<Point> => {
  const { app, view } = editor()
  const { x, y, width, height } = view.nodeOf(id)!.bounds(app.scene)
  app.scene.set({ x: 195 - x - width / 2, y: 300 - y - height / 2, scaleX: 1, scaleY: 1 })
  await painted()
  await rest(700)
  return { x: 195, y: 300 }
}

const drag = async () => {
  const { sheet } = editor()
  const linesAt = (pins: readonly { lines: readonly string[] }[]) =>
    pins.reduce((sum, { lines }) => sum + lines.length, 0)
  const symbol = [...sheet.symbols.values()].find(({ pinList }) => linesAt(pinList) >= 10)!
  const from = await look(symbol.id)
  return finger(from, (frame) => ({ x: from.x + swing(frame, 90), y: from.y + Math.abs(swing(frame, 250)) }))
}

/** Carries ten symbols with lines a little way and drops them there: how long the frames take that show either, and the longest of those after it. */
const carry = async () => {
  const { app, sheet } = editor()
  const symbols = [...sheet.symbols.values()].filter(({ symbolType }) => symbolType === 'main_contact').slice(0, 10)
  const [pickedUp, dropped, afterwards]: [number[], number[], number[]] = [[], [], []]
  for (const symbol of symbols) {
    const before = symbol.x
    const from = await look(symbol.id)
    const to = { x: from.x + 20, y: from.y + 20 }
    app.pointer('down', from)
    await rest(50)
    pickedUp.push(await answered(app, () => app.pointer('move', to)))
    await rest(200)
    dropped.push(await answered(app, () => app.pointer('up', to)))
    if (symbol.x === before) throw new Error(`${symbol.id} wasn't moved`)
    afterwards.push((await frames(() => {}, 30)).longestMs)
    await rest(500)
  }
  return { pickedUp, dropped, afterwards }
}

const draw = async () => {
  const { app, sheet } = editor()
  send({ id: '', type: 'line.preview.set', payload: { enabled: true } })
  const symbol = [...sheet.symbols.values()].find(({ symbolType }) => symbolType === 'main_contact')!
  await look(symbol.id)
  const from = mapPoint(app.scene.matrix, sheet.lineManager.placeOf(symbol.pinList[0]!)!)
  return finger(from, (frame) => ({ x: from.x + swing(frame, 150), y: from.y + Math.abs(swing(frame, 250)) }))
}

/** Milliseconds from a finger on a button to the changed picture. */
const press = async (stepping: boolean) => {
  const { sheet } = editor()
  send({ id: '', type: 'schema.stepDebug.set', payload: { enabled: stepping } })
  const button = [...sheet.symbols.values()].find(({ symbolType }) => symbolType === 'button_no')!
  const at = await look(button.id)
  const began = performance.now()
  editor().app.pointer('down', at)
  await painted()
  const took = performance.now() - began
  editor().app.pointer('up', at)
  await rest(500)
  send({ id: '', type: 'schema.stepDebug.set', payload: { enabled: false } })
  return Math.round(took)
}

/** All breakers are closed and all starters pressed; the current is shown. */
const flow = async () => {
  const { sheet, running, app } = editor()
  const devices = sheet.deviceRegistry.getAll()
  const starts = devices.filter(({ tagName }) => tagName.startsWith('SB2'))
  const turn = (isOn: boolean, turned: typeof devices) => {
    for (const { deviceId } of turned) sheet.deviceRegistry.setManualState(deviceId, isOn)
    running.run()
  }
  turn(true, [...devices.filter(({ deviceType }) => deviceType === 'circuit_breaker'), ...starts])
  turn(false, starts)
  if (![...sheet.symbols.values()].some(({ loadResult }) => loadResult?.motorState?.running))
    throw new Error('no motor runs')
  send({ id: '', type: 'schema.mode.learning.set', payload: { enabled: true } })
  app.scene.fit('page')
  await rest(1500)
}

const watch = () => frames(() => {})

const schematic = { load, pan, pinch: () => pinch(editor().app), drag, carry, draw, press, flow, watch, view }
export type Schematic = typeof schematic
Object.assign(window, { schematic })
