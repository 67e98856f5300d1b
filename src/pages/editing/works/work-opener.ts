import { shallowReactive } from 'vue'
import type { LineFor } from '#pages/editing/line/view-line.ts'
import type { FrameEvents } from '#view/frame/commands.ts'
import type { FirstWork } from './first-work.ts'
import type { WorkKeeper } from './work-keeper.ts'

interface Opening {
  /** Finds the work that the page is to open. */
  first(): Promise<FirstWork>
  /** Brings it to the view; rejects, with a text for the user, when the view can't show it. */
  load(work: FirstWork): Promise<void>
}

/** How the work gets onto the view: at the view's start, and once more when that had to start anew. */
export class WorkOpener {
  readonly state = shallowReactive({ phase: 'opening' as 'opening' | 'open' | 'failed', message: '' })
  private readonly keeper: WorkKeeper
  private readonly opening: Opening
  private first: Promise<FirstWork> | null = null
  /** Grows with every opening and with the page's end: what an earlier one still brings is no longer wanted. */
  private turn = 0

  constructor(line: LineFor<unknown, FrameEvents>, keeper: WorkKeeper, opening: Opening) {
    this.keeper = keeper
    this.opening = opening
    line.on('runtime.ready', () => void this.open())
    line.on('runtime.error', ({ source, message }) => {
      if (source === 'runtime.init') this.fail(message)
    })
  }

  open = async (): Promise<void> => {
    const { state, keeper } = this
    this.turn += 1
    const { turn } = this
    state.phase = 'opening'
    try {
      const work = await this.workToOpen()
      if (turn !== this.turn) return
      await this.opening.load(work)
      if (turn !== this.turn) return
      if (work.restored) keeper.state.unsaved = true
      state.phase = 'open'
      if (!keeper.text) keeper.snapshot('initial-load').catch(console.warn)
    } catch (error) {
      if (turn !== this.turn) return
      console.error('The work could not be opened', error)
      this.first = null
      this.fail((error as Error).message)
    }
  }

  close() {
    this.turn += 1
  }

  /** What the view last showed, if it has shown anything. */
  private workToOpen(): Promise<FirstWork> {
    const { text, state } = this.keeper
    if (text) return Promise.resolve({ text, fitView: true, restored: state.unsaved })
    this.first ??= this.opening.first()
    return this.first
  }

  private fail(message: string) {
    Object.assign(this.state, { phase: 'failed', message: message || '加载作品失败' })
  }
}
