import { shallowReactive } from 'vue'
import { toast } from '#kit/dialogs.ts'
import type { PayloadOf } from '#view/bridge/messages.ts'
import { newCommandId, ViewLink } from '#view/bridge/view-link.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'
import { RequestBook } from './request-book.ts'

/** The commands that expect an answer: the event that brings it, and how long (in ms) the page waits. */
const QUESTIONS = {
  'scene.load': { answer: 'scene.loaded', prefix: 'scene-load', timeout: 60_000, late: '加载作品失败' },
  'scene.snapshot.request': {
    answer: 'scene.snapshot.result',
    prefix: 'scene-snapshot',
    timeout: 5000,
    late: '获取保存快照超时',
  },
  'export.png': { answer: 'export.png.result', prefix: 'export-png', timeout: 10_000, late: '导出图片超时' },
  'editor.verify.run': { answer: 'editor.verify.result', prefix: 'verify', timeout: 5000, late: '校验超时' },
} as const satisfies Partial<Record<keyof Commands, { answer: keyof Events; [field: string]: unknown }>>

type Question = keyof typeof QUESTIONS
type AnswerTo<Asked extends Question> = Events[(typeof QUESTIONS)[Asked]['answer']]
type Listener<Name extends keyof Events> = (payload: Events[Name]) => void

const ANSWERS: ReadonlySet<string> = new Set(Object.values(QUESTIONS).map(({ answer }) => answer))

/** The page's side of the line to its panel: who hears what, and who waits for which answer. */
export class PanelLine {
  readonly link = new ViewLink<Commands, Events>()
  /** `loaded` is true from the first scene that the panel could open: only then is there something to ask for. */
  readonly state = shallowReactive({ ready: false, loaded: false })
  private readonly listeners = new Map<keyof Events, Set<Listener<never>>>()
  private readonly book = new RequestBook<Events[keyof Events]>()

  constructor() {
    this.link.onEvent(({ type, payload }) => this.receive(type, payload))
  }

  send<Name extends keyof Commands & string>(type: Name, ...payload: PayloadOf<Commands, Name>) {
    this.link.send(type, ...payload)
  }

  on<Name extends keyof Events>(type: Name, listener: Listener<Name>) {
    const listeners = this.listeners.get(type) ?? new Set()
    this.listeners.set(type, listeners.add(listener as Listener<never>))
  }

  /** Is there a scene to work on? Otherwise the user is told to wait. */
  isLoadedOrSays(): boolean {
    if (!this.state.loaded) toast('编辑器还在初始化，请稍后再试')
    return this.state.loaded
  }

  /** Rejects, with a text for the user, when the panel fails, takes too long or is closed meanwhile. */
  ask<Asked extends Question>(type: Asked, payload: Omit<Commands[Asked], 'requestId'>): Promise<AnswerTo<Asked>> {
    if (!this.state.ready || (type !== 'scene.load' && !this.state.loaded))
      return Promise.reject(new Error('editor App/H5 runtime 尚未准备好'))
    const { prefix, timeout, late } = QUESTIONS[type]
    const requestId = newCommandId(prefix)
    const answer = this.book.wait<AnswerTo<Asked>>(requestId, { command: type, timeout, late })
    this.link.send(type, ...([{ ...payload, requestId }] as unknown as PayloadOf<Commands, Asked>))
    return answer
  }

  /** The page goes. The panel ends with it, but not before `lastWork`, which still needs its answers, is done. */
  close(lastWork: Promise<void>) {
    const end = () => {
      this.send('runtime.destroy')
      this.book.failAll('编辑器已关闭')
    }
    this.link.stayFor(lastWork.then(end, end))
  }

  private receive<Name extends keyof Events>(type: Name, payload: Events[Name]) {
    if (type === 'runtime.ready') Object.assign(this.state, { ready: true, loaded: false })
    if (type === 'scene.loaded' && (payload as Events['scene.loaded']).ok) this.state.loaded = true
    if (type === 'runtime.error') {
      const { source, message } = payload as Events['runtime.error']
      console.error('The panel failed', source, payload)
      this.book.fail(source, message)
      if (source === 'runtime.init') Object.assign(this.state, { ready: false, loaded: false })
    }
    if (ANSWERS.has(type)) this.book.answer((payload as { requestId?: string }).requestId, payload)
    for (const listener of this.listeners.get(type) ?? []) (listener as Listener<Name>)(payload)
  }
}
