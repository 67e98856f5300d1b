// Runs inside a browser: plays the editor's page to the real view.
import { ViewLink } from '#view/bridge/view-link.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'
import view from '#view/wiring/index.ts'

type Name<Table> = keyof Table & string

const link = new ViewLink<Commands, Events>()
const waiting = new Map<string, (payload: unknown) => void>()
link.onEvent((event) => {
  if (event.type === 'host.localImageBase64.request') answerWithPictures(event.payload)
  waiting.get(event.type)?.(event.payload)
})

const next = <Answer extends Name<Events>>(type: Answer) =>
  new Promise<Events[Answer]>((resolve) => waiting.set(type, resolve as (payload: unknown) => void))

const send = <Type extends Name<Commands>>(type: Type, payload?: Commands[Type]) =>
  link.send(type, ...([payload] as never))

/** Sends a command and waits for the event that answers it. */
const ask = <Type extends Name<Commands>>(answer: Name<Events>, type: Type, payload?: Commands[Type]) => {
  const answered = next(answer)
  send(type, payload)
  return answered
}

/** How long that takes, in ms. */
const time = async (...question: Parameters<typeof ask>) => {
  const began = performance.now()
  await ask(...question)
  return performance.now() - began
}

/** Every picture is one of a single colour. */
function answerWithPictures({ requestId, urls }: Events['host.localImageBase64.request']) {
  const canvas = document.createElement('canvas')
  const ctx = canvas.getContext('2d')!
  ctx.fillStyle = '#00ff00'
  ctx.fillRect(0, 0, canvas.width, canvas.height)
  const dataUrl = canvas.toDataURL()
  send('host.localImageBase64.result', { requestId, results: urls.map((url) => ({ url, dataUrl })) })
}

const ready = next('runtime.ready')
link.open(view, document.getElementById('canvas')!)

Object.assign(window, { panel: { ready, send, ask, time } })
