// Runs inside a browser: plays the editor's page to the real view.
import { ViewLink } from '#view/bridge/view-link.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'
import view from '#view/wiring/index.ts'

const link = new ViewLink<Commands, Events>()
const listeners = new Map<string, (payload: unknown) => void>()
link.onEvent(({ type, payload }) => listeners.get(type)?.(payload))

const next = <Name extends keyof Events>(type: Name) =>
  new Promise<Events[Name]>((resolve) => listeners.set(type, resolve as (payload: unknown) => void))

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))

const ready = next('runtime.ready')
link.open(view, document.getElementById('canvas')!)

/** Reads every picture as one of a single colour. */
const readPictures = ({ requestId, urls }: Events['host.localImageBase64.request']) => {
  const canvas = document.createElement('canvas')
  const ctx = canvas.getContext('2d')!
  ctx.fillStyle = '#00ff00'
  ctx.fillRect(0, 0, canvas.width, canvas.height)
  const dataUrl = canvas.toDataURL()
  link.send('host.localImageBase64.result', { requestId, results: urls.map((url) => ({ url, dataUrl })) })
}
listeners.set('host.localImageBase64.request', readPictures as (payload: unknown) => void)

const restartOnIos = async () => {
  const restarted = next('runtime.ready')
  link.send('runtime.init', { runtimePlatform: 'ios' })
  await restarted
}

const load = async (sceneJson: string) => {
  await ready
  const loaded = next('scene.loaded')
  link.send('scene.load', { requestId: 'load', sceneJson })
  const { ok, message } = await loaded
  if (!ok) throw new Error(message)
}

const snapshot = async () => {
  const result = next('scene.snapshot.result')
  link.send('scene.snapshot.request', { requestId: 'snapshot' })
  return (await result).sceneJson
}

const zoom = async (scale: number) => {
  link.send('viewport.zoom', { scale })
  await nextFrame()
}

const exportPng = async (pixelRatio: number) => {
  const result = next('export.png.result')
  link.send('export.png', { requestId: 'png', pixelRatio, background: '#ffffff' })
  return result
}

/** How long the page waits from a command to its answer, in ms. */
const timed = async (answer: keyof Events, send: () => void) => {
  const began = performance.now()
  const answered = next(answer)
  send()
  await answered
  return performance.now() - began
}

const add = (symbolType: string, x: number, y: number) =>
  timed('scene.dirty', () => link.send('editor.symbol.add', { symbolType, x, y }))
const undo = () => timed('scene.dirty', () => link.send('history.undo'))
const timedSnapshot = () =>
  timed('scene.snapshot.result', () => link.send('scene.snapshot.request', { requestId: 'snapshot' }))

Object.assign(window, { panel: { restartOnIos, load, snapshot, zoom, exportPng, add, undo, timedSnapshot } })
