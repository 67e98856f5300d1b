import { Mailbox } from './mailbox.ts'
import type { Command, Message, PayloadOf } from './messages.ts'
import { StateBoard, type StateListener } from './state-board.ts'

/** What a view gets when its host opens: the place to draw in and the ways to tell its page something. */
export interface ViewPort<Events> {
  /** The view finds its canvas in here and nowhere else, since several editors can lie in one document. */
  container: HTMLElement
  emit<Name extends keyof Events & string>(type: Name, ...payload: PayloadOf<Events, Name>): void
  /** For states that change many times a second: the page sees the latest, at most once a frame. */
  publish(key: string, state: unknown): void
  forget(key: string): void
}

export interface OpenView<Commands> {
  onCommand(command: Command<Commands>): void
  /** The host has left the document. Every command sent before has arrived by now. */
  unmount(): void
}

/** What a view's index.ts exports for its host. All state belongs to the opened view, none to the module. */
export interface RenderModule<Commands, Events> {
  mount(port: ViewPort<Events>): OpenView<Commands>
}

let lastCommand = 0

/**
 * A page's line to its view. The page makes one in its setup, hands it to `RenderHost` and may send from the first
 * moment to its own unload: commands wait until the view is there.
 */
export class ViewLink<Commands, Events> {
  private readonly commands = new Mailbox<Command<Commands>>()
  private readonly events = new Mailbox<Message<Events>>()
  private readonly states = new StateBoard()
  private view: OpenView<Commands> | null = null
  private lastWork: Promise<void> | null = null

  /** Gives the command's id: the payload's `requestId` where it has one. */
  send<Name extends keyof Commands & string>(type: Name, ...[payload]: PayloadOf<Commands, Name>): string {
    const id = requestIdOf(payload) ?? newCommandId(type.replaceAll('.', '-'))
    this.commands.post({ id, type, payload } as Command<Commands>)
    return id
  }

  onEvent(receive: (event: Message<Events>) => void) {
    this.events.connect(receive)
  }

  /** Follows a state that the view publishes under this key; gives back what ends it. */
  watch(key: string, listener: StateListener): () => void {
    return this.states.watch(key, listener)
  }

  /** For the host: the view has loaded and its place is in the document. */
  open(module: RenderModule<Commands, Events>, container: HTMLElement) {
    const view = module.mount({
      container,
      emit: (type, ...[payload]) => this.events.post({ type, payload } as Message<Events>),
      publish: (key, state) => this.states.publish(key, state),
      forget: (key) => this.states.forget(key),
    })
    this.view = view
    this.commands.connect((command) => view.onCommand(command))
  }

  /** For a page that goes: the view outlives it until this work, which still needs its answers, has settled. */
  stayFor(work: Promise<void>) {
    this.lastWork = work
  }

  /** For the host: after the turn, so that what the page sends while it goes still arrives. */
  close() {
    const end = () => {
      this.commands.close()
      this.view?.unmount()
      this.view = null
      this.events.close()
    }
    if (this.lastWork) this.lastWork.then(end, end)
    else queueMicrotask(end)
  }
}

/** An id that is new in this run of the app; also for the `requestId` of a command that expects an answer. */
export function newCommandId(prefix: string): string {
  lastCommand += 1
  return `${prefix}-${Date.now()}-${lastCommand}`
}

function requestIdOf(payload: unknown): string | undefined {
  const id = (payload as { requestId?: unknown } | undefined)?.requestId
  return typeof id === 'string' && id ? id : undefined
}
