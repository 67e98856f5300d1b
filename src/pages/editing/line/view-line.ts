import { shallowReactive } from 'vue'
import { toast } from '#kit/dialogs.ts'
import type { PayloadOf } from '#view/bridge/messages.ts'
import { newCommandId, ViewLink } from '#view/bridge/view-link.ts'
import { RequestBook } from './request-book.ts'

/** A command that expects an answer: the event that brings it, and how long (in ms) the page waits. */
interface Question<Events> {
  answer: keyof Events & string
  /** What its request ids begin with. */
  prefix: string
  timeout: number
  /** For the user, when the time is up. */
  late: string
}
/** A view's questions, by their commands. Each sends a `requestId`, which the answer repeats. */
export type Questions<Commands, Events> = { [Name in keyof Commands]?: Question<Events> }

type AnswerTo<Events, Asked> = Asked extends { answer: infer Name extends keyof Events } ? Events[Name] : never
type Listener<Payload> = (payload: Payload) => void

interface Failure {
  message: string
  source: string
}

/** What a part of a page needs of its line: the commands that it sends and the events that it follows. */
export interface LineFor<Commands, Events> {
  readonly state: { readonly ready: boolean; readonly loaded: boolean }
  send(...message: { [Name in keyof Commands]: [type: Name, ...PayloadOf<Commands, Name>] }[keyof Commands]): void
  on<Name extends keyof Events>(type: Name, listener: Listener<Events[Name]>): void
}

/** The page's side of the line to its view: who hears what, and who waits for which answer. */
export class ViewLine<Commands, Events, Asked extends Questions<Commands, Events>> {
  readonly link = new ViewLink<Commands, Events>()
  /** `loaded` is true from the first work that the view could open: only then is there something to ask for. */
  readonly state = shallowReactive({ ready: false, loaded: false })
  private readonly listeners = new Map<keyof Events, Set<Listener<never>>>()
  private readonly book = new RequestBook<Events[keyof Events]>()
  private readonly questions: Asked
  private readonly opening: keyof Asked
  private readonly answers: ReadonlySet<unknown>

  /** `opening` is the question that brings a work to the view. */
  constructor(questions: Asked, opening: keyof Asked) {
    this.questions = questions
    this.opening = opening
    this.answers = new Set(Object.values<Question<Events>>(questions as never).map(({ answer }) => answer))
    this.link.onEvent(({ type, payload }) => this.receive(type, payload))
  }

  send<Name extends keyof Commands & string>(type: Name, ...payload: PayloadOf<Commands, Name>): void {
    this.link.send(type, ...payload)
  }

  on<Name extends keyof Events>(type: Name, listener: Listener<Events[Name]>): void {
    const listeners = this.listeners.get(type) ?? new Set()
    this.listeners.set(type, listeners.add(listener as Listener<never>))
  }

  /** Is there a work to go on with? Otherwise the user is told to wait. */
  isLoadedOrSays(): boolean {
    if (!this.state.loaded) toast('编辑器还在初始化，请稍后再试')
    return this.state.loaded
  }
  /** For a button that needs that work. */
  whenLoaded(run: () => void): () => void {
    return () => {
      if (this.isLoadedOrSays()) run()
    }
  }

  /** Rejects, with a text for the user, when the view fails, takes too long or is closed meanwhile. */
  ask<Name extends keyof Asked & keyof Commands & string>(
    type: Name,
    payload: Omit<Commands[Name], 'requestId'>,
  ): Promise<AnswerTo<Events, Asked[Name]>> {
    if (!this.state.ready || (type !== this.opening && !this.state.loaded))
      return Promise.reject(new Error('editor App/H5 runtime 尚未准备好'))
    const { prefix, timeout, late } = this.questions[type] as Question<Events>
    const requestId = newCommandId(prefix)
    const answer = this.book.wait<AnswerTo<Events, Asked[Name]>>(requestId, { command: type, timeout, late })
    this.link.send(type, ...([{ ...payload, requestId }] as unknown as PayloadOf<Commands, Name>))
    return answer
  }

  /** The page goes. The view ends with it, but not before `lastWork`, which still needs its answers, is done. */
  close(lastWork: Promise<void>): void {
    const end = () => {
      ;(this.link as unknown as ViewLink<{ 'runtime.destroy': undefined }, unknown>).send('runtime.destroy')
      this.book.failAll('编辑器已关闭')
    }
    this.link.stayFor(lastWork.then(end, end))
  }

  private receive<Name extends keyof Events>(type: Name, payload: Events[Name]) {
    if (type === 'runtime.ready') Object.assign(this.state, { ready: true, loaded: false })
    if (type === 'runtime.error') this.noteFailure(payload as Failure)
    if (this.answers.has(type)) this.takeAnswer(type, payload)
    for (const listener of this.listeners.get(type) ?? []) (listener as Listener<Events[Name]>)(payload)
  }

  private takeAnswer<Name extends keyof Events>(type: Name, payload: Events[Name]) {
    const { requestId, ok } = payload as { requestId?: string; ok?: boolean }
    if (type === this.questions[this.opening]?.answer && ok !== false) this.state.loaded = true
    this.book.answer(requestId, payload)
  }

  private noteFailure(failure: Failure) {
    const { source, message } = failure
    console.error('The view failed', source, failure)
    this.book.fail(source, message)
    if (source === 'runtime.init') Object.assign(this.state, { ready: false, loaded: false })
  }
}
