import type { Panel } from '#view/wiring/panel.ts'
import type { SceneNode } from '#view/wiring/scene-json.ts'
import { reBeautify } from './beautify.ts'
import { type RestoreResult, SceneHistory } from './history.ts'
import { loadScene } from './load-scene.ts'
import { type ReadScene, readScene } from './read-scene.ts'
import { Replay } from './replay.ts'
import { sceneText, writeScene } from './write-scene.ts'

export interface LoadOptions {
  /** The load becomes a step that can be undone; otherwise the history starts over with it. */
  recordHistory?: boolean
  /** The page's name for what the scene holds, should that be another drawing than the one before. */
  drawing?: string | undefined
  /** Runs before anything else can change the new scene; told how many devices this app doesn't know. */
  whenShown?(unknown: number): void
}

/**
 * The one door to the panel's scene. Loads, undo, redo, re-routing and edits pass it one after the other, each with its
 * answer. Whoever changes devices or wires does so inside `edit`, which runs the circuit, records one step and tells
 * that there is something to save.
 */
export class ControlManager {
  readonly history: SceneHistory
  readonly replay: Replay
  /** The scene changed and should be saved. */
  onChange: ((reason: string) => void) | null = null
  /** An undo or redo has brought back a scene, or failed to. */
  onRestored: ((direction: 'undo' | 'redo', result: RestoreResult) => void) | null = null
  private readonly panel: Panel
  private last: Promise<unknown> = Promise.resolve()
  /** The same without replays, which change nothing. */
  private lastChange: Promise<unknown> = this.last
  private replayWanted = 0
  private readonly gestures = new Set<() => void>()

  constructor(panel: Panel) {
    this.panel = panel
    this.history = new SceneHistory(panel)
    this.replay = new Replay(panel)
    panel.circuit.changeSetting = (change) => void this.edit('command:update', change)
  }

  /** The scene as text. While a replay has taken wires away, as it was before. */
  export(): string {
    return sceneText(this.replay.sceneBefore ?? writeScene(this.panel))
  }

  /** The same, but only once a load or restore under way has ended. */
  snapshot(): Promise<string> {
    return this.look(() => this.export())
  }

  /** For whoever only reads the scene: sees all that was asked for before, and doesn't wait for a replay. */
  look<Answer>(read: () => Answer): Promise<Answer> {
    return this.lastChange.then(read)
  }

  /**
   * Shows another scene. Rejects for a text that is none, and leaves the panel as it was. Answers how many devices
   * this app doesn't know: they are kept unseen.
   */
  async load(text: string, { recordHistory = false, drawing, whenShown }: LoadOptions = {}): Promise<number> {
    const scene = readScene(text)
    return this.takeOver(async () => {
      const before = this.history.states()
      const unknown = await this.showScene(scene, () => {
        if (recordHistory) this.history.replaced(before, drawing)
        else this.history.reset(drawing)
      })
      whenShown?.(unknown)
      return unknown
    })
  }

  /**
   * One edit is one step, or belongs to the last one. Don't wait for another edit inside it: it would wait for this one.
   */
  edit<Answer>(reason: string, change: () => Answer | Promise<Answer>, isStep = true): Promise<Answer> {
    this.endReplay()
    return this.inTurn(async () => {
      let isDone = false
      try {
        const answer = await change()
        isDone = true
        return answer
      } finally {
        // Half an edit can be undone and saved too.
        const isOther = isStep ? this.history.change() : this.history.amend()
        if (isDone || isOther) this.onChange?.(reason)
        this.panel.circuit.run()
      }
    })
  }

  undo(): Promise<boolean> {
    return this.step('undo')
  }

  redo(): Promise<boolean> {
    return this.step('redo')
  }

  /** Routes every wire anew. */
  beautify(): Promise<void> {
    this.cancelGestures()
    return this.edit('line.beautify', () => reBeautify(this.panel))
  }

  /** Plays the wiring. It holds the door until it ends; whatever comes next ends it. */
  play(sourceLines?: readonly SceneNode[], goesOn?: boolean): Promise<void> {
    this.endReplay()
    const wanted = this.replayWanted
    const playing = this.last.then(async () => {
      if (wanted !== this.replayWanted) return
      this.cancelGestures()
      await this.replay.play(sourceLines, goesOn)
    })
    this.last = playing.catch(() => {})
    return playing
  }

  /** Also one that still waits for its turn. The wires that are left appear at once. */
  endReplay(skipsRest?: boolean) {
    this.replayWanted++
    this.replay.stop(skipsRest)
  }

  /** A drag that is under way ends as if it had never begun when a load or restore comes. The answer forgets it. */
  whileGesture(cancel: () => void): () => void {
    this.gestures.add(cancel)
    return () => this.gestures.delete(cancel)
  }

  private step(direction: 'undo' | 'redo'): Promise<boolean> {
    return this.takeOver(async () => {
      const changed = await this.history[direction]()
      const { lastRestoreResult } = this.history
      if (lastRestoreResult) this.onRestored?.(direction, lastRestoreResult)
      if (changed) this.onChange?.(`history.${direction}`)
      return changed
    })
  }

  /** A scene that the panel can't live with must not cost the one before it. */
  private async showScene(scene: ReadScene, record: () => void): Promise<number> {
    const before = writeScene(this.panel)
    try {
      const unknown = await loadScene(this.panel, scene)
      record()
      return unknown
    } catch (error) {
      await loadScene(this.panel, readScene(JSON.stringify(before)))
      throw error
    }
  }

  /** For what turns the panel into another scene: no drag lives through it, not even one begun meanwhile. */
  private takeOver<Answer>(work: () => Promise<Answer>): Promise<Answer> {
    this.endReplay()
    this.cancelGestures()
    return this.inTurn(async () => {
      this.cancelGestures()
      try {
        return await work()
      } finally {
        this.cancelGestures()
      }
    })
  }

  /** What fingers hold goes back to its place. */
  cancelGestures() {
    for (const cancel of [...this.gestures]) cancel()
  }

  private inTurn<Answer>(work: () => Promise<Answer>): Promise<Answer> {
    // What still waits when the panel is gone must not fill it again. Nobody is left to hear an answer.
    const turn = this.last.then(() => (this.panel.circuit.isDestroy ? new Promise<never>(() => {}) : work()))
    this.last = this.lastChange = turn.catch(() => {})
    return turn
  }
}
