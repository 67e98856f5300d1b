// Runs inside the browser of carrying.test.ts: the schematic view, and fingers that carry its symbols about.
import type { Point } from '#view/canvas/index.ts'
import { nextFrame, rest } from './bench/frames.ts'
import { picturesOf } from './pictures.ts'
import { view } from './schematic-on-page.ts'

const send = (type: 'history.undo' | 'history.redo') => view.onCommand({ id: '', type, payload: undefined })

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
  'undoes it': () => send('history.undo'),
  'undoes and redoes it': async () => {
    send('history.undo')
    await nextFrame()
    send('history.redo')
  },
  'takes a picture': () => view.editor!.app.exportPng(),
  'looks away': async () => {
    view.editor!.app.container!.style.visibility = 'hidden'
    await rest(150)
    view.editor!.app.container!.style.visibility = ''
  },
}

/** Carries a symbol and drops it, does something at once, and says whether the screen shows the drawing in the end. */
const carries = async (what: string, at: number): Promise<boolean> => {
  const { app, sheet, view: sheetView } = view.editor!
  const { onScreen, drawnAnew, linesAbove, differ } = picturesOf(app)
  const symbol = [...sheet.symbols.values()].filter(({ symbolType }) => symbolType === 'main_contact')[at]!
  const { x, y, width, height } = sheetView.nodeOf(symbol.id)!.bounds(app.scene)
  app.scene.set({ x: Math.round(200 - x - width / 2), y: Math.round(300 - y - height / 2), scaleX: 1, scaleY: 1 })
  await rest(200)
  const carry = async (from: Point, to: Point) => {
    const before = symbol.x
    app.pointer('down', from)
    app.pointer('move', to)
    await nextFrame()
    app.pointer('up', to)
    if (symbol.x === before) throw new Error(`${symbol.id} wasn't moved`)
    await nextFrame()
  }
  await carry({ x: 200, y: 300 }, { x: 242, y: 342 })
  await MEANWHILE[what]!(() => carry({ x: 242, y: 342 }, { x: 172, y: 300 }))
  for (let frames = 0; linesAbove() && frames < 200; frames++) await nextFrame()
  // Lines are led aside a little later.
  await rest(300)
  await new Promise<void>((drawn) => app.whenDrawn(drawn))
  return !linesAbove() && !differ(onScreen(), drawnAnew())
}

Object.assign(window, { page: { load, carries, ways: Object.keys(MEANWHILE) } })
