import type { PageLink } from '#view/frame/page-link.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'
import type { Panel } from '#view/wiring/panel.ts'
import type { ControlManager } from '#view/wiring/scene/control-manager.ts'
import type { Selection } from '#view/wiring/touch/selection.ts'

/** The replay as the page runs it: its controls, and the panel held still from the start until it is closed. */
export class Traceback {
  private readonly panel: Panel
  private readonly scenes: ControlManager
  private readonly selection: Selection
  private readonly page: PageLink<Events>
  private readonly countLines: (reason: string) => void
  /** Counts replays and stops: what was overtaken says nothing of its end. */
  private turn = 0
  /** Whether devices were locked before; none while no replay is open. */
  private lockedBefore: boolean | null = null

  constructor(
    panel: Panel,
    scenes: ControlManager,
    selection: Selection,
    page: PageLink<Events>,
    countLines: (reason: string) => void,
  ) {
    this.panel = panel
    this.scenes = scenes
    this.selection = selection
    this.page = page
    this.countLines = countLines
  }

  async start(payload: Commands['editor.traceback.start']): Promise<void> {
    const { circuit, lines } = this.panel
    this.scenes.replay.rate = 1
    this.lockedBefore ??= circuit.LockSprite
    circuit.LockSprite = true
    lines.lockPin = true
    this.tell('start', { running: true })
    await this.replay(payload)
  }

  async replay({ sourceLines, goesOn }: NonNullable<Commands['editor.traceback.replay']> = {}): Promise<void> {
    const turn = ++this.turn
    this.selection.clear()
    const playing = this.scenes.play(sourceLines?.length ? sourceLines : undefined, goesOn)
    if (goesOn && this.scenes.replay.wasPaused) this.scenes.replay.pause()
    this.tell('replay', { running: true })
    try {
      await playing
    } finally {
      if (turn === this.turn) {
        this.countLines('editor.traceback.replay')
        this.tell('replay.done', { running: false })
      }
    }
  }

  pause() {
    this.scenes.replay.pause()
    this.tell('pause', { running: true, paused: true })
  }

  resume() {
    this.scenes.replay.resume()
    this.tell('resume', { running: true, paused: false })
  }

  setRate(rate: unknown) {
    if (typeof rate !== 'number' || !Number.isFinite(rate) || rate <= 0) return
    this.scenes.replay.rate = rate
    this.tell('rate.set', { running: true })
  }

  /** The wires that are left appear at once. The panel stays as it is, to be looked at. */
  finish() {
    this.end('finish')
  }

  stop() {
    this.turn++
    if (this.lockedBefore !== null) {
      this.panel.circuit.LockSprite = this.lockedBefore
      this.panel.lines.lockPin = false
      this.lockedBefore = null
      this.selection.review()
    }
    this.end('stop')
  }

  private end(reason: 'finish' | 'stop') {
    this.scenes.endReplay(reason === 'finish')
    this.scenes.replay.rate = 1
    this.countLines(`editor.traceback.${reason}`)
    this.tell(reason, { running: false })
  }

  private tell(reason: string, state: { running: boolean; paused?: boolean }) {
    const { paused, rate } = this.scenes.replay
    const event: Events['editor.traceback.state'] = { paused, rate, reason, ...state }
    this.page.emit('editor.traceback.state', event)
  }
}
