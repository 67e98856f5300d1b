import { showLoading, toast } from '#kit/dialogs.ts'
import type { Query } from '#kit/pages.ts'
import { SceneKeeper } from '#pages/editing/works/scene-keeper.ts'
import { WorkOpener } from '#pages/editing/works/work-opener.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import {
  firstExercise,
  type Opening,
  type Practice,
  readOpening,
  readPractice,
  resolveInitialScene,
} from './opening.ts'
import { isBlankPanel, isSupply, nodesOf } from './scene-text.ts'

/** Shown while a panel starts over. */
const TIPS = [
  '点击端子可连线',
  '双指捏合可缩小',
  '双指张开可放大',
  '锁定连线更方便',
  '锁定也可双指拖',
  '拖动元件会布线',
  '试一试布线规整',
  '点选线后可删除',
  '重置可后退还原',
]

/** The work on the panel: how it got there, and how it starts over. */
export class OpenWork {
  readonly opening: Opening
  readonly practice: Practice | null
  readonly keeper: SceneKeeper
  readonly opener: WorkOpener
  private readonly line: PanelLine

  constructor(line: PanelLine, query: Query) {
    this.line = line
    this.opening = readOpening(query)
    this.practice = this.opening.practiceMode && readPractice(this.opening.practiceMode)
    const { draftKey } = this.practice ?? this.opening
    this.keeper = new SceneKeeper(line, draftKey, { isBlank: isBlankPanel })
    Object.assign(this.keeper.identity, this.opening.identity)
    this.opener = new WorkOpener(line, this.keeper, {
      first: () =>
        this.practice ? firstExercise(this.practice, this.keeper) : resolveInitialScene(this.opening, this.keeper),
      load: ({ text: sceneJson, fitView }) => this.load({ sceneJson, fitView, resetHistory: true }),
    })
  }

  /** The exercise is wired before the user's eyes, who only watches. */
  get isDemonstration() {
    return this.practice?.mode === '2'
  }

  /** The work can be lost: it isn't an exercise, and it has changed since it was opened or saved. */
  get unsaved() {
    return !this.practice && this.keeper.state.unsaved
  }

  get state() {
    return this.opener.state
  }

  open = () => this.opener.open()

  /** Every device back in its first state; the wires stay. */
  async reset(): Promise<void> {
    this.line.send('selection.clear')
    const hideLoading = showLoading(TIPS[Math.floor(Math.random() * TIPS.length)])
    await this.startOver('scene.reset', (sceneJson) => sceneJson).finally(hideLoading)
  }

  /** Nothing stays but the supply. */
  clear = (): Promise<void> =>
    this.startOver(
      'scene.clear',
      (sceneJson) => {
        const blank = onlySupply(sceneJson)
        // Before the panel changes: nothing that it tells from then on belongs to the work that was there.
        this.keeper.beginNewWork()
        return blank
      },
      true,
    )

  private async startOver(reason: string, change: (sceneJson: string) => string, fitView = false): Promise<void> {
    try {
      const sceneJson = change(await this.keeper.snapshot(reason))
      await this.load({ sceneJson, fitView, recordHistory: true, reason })
      this.keeper.changed(reason)
    } catch (error) {
      console.error('The panel could not start over', reason, error)
      toast((error as Error).message)
    }
  }

  private async load(load: { sceneJson: string; fitView: boolean; [field: string]: unknown }) {
    const { practice } = this
    const roomBelow = practice && practice.mode !== '1'
    const loaded = await this.line.ask('scene.load', {
      ...load,
      fitPadding: roomBelow ? [0, 10, 100, 10] : [0, 20, 20, 10],
      ...(practice?.mode === '2' && { wiresToCome: practice.sourceLines }),
    })
    if (!loaded.ok) throw new Error(loaded.message || '加载作品失败')
  }
}

function onlySupply(sceneJson: string): string {
  return JSON.stringify({ ...JSON.parse(sceneJson), children: nodesOf(sceneJson).filter(isSupply) })
}
