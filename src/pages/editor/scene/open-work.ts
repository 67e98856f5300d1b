import { showLoading, toast } from '#kit/dialogs.ts'
import type { Query } from '#kit/pages.ts'
import type { FirstWork } from '#pages/editing/works/first-work.ts'
import { SceneKeeper } from '#pages/editing/works/scene-keeper.ts'
import type { Replacement } from '#pages/editing/works/work-keeper.ts'
import { WorkOpener } from '#pages/editing/works/work-opener.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import type { PanelState } from '#pages/editor/panel/panel-state.ts'
import type { SceneNode } from '#view/wiring/commands.ts'
import type { Exercise } from './exercise.ts'
import { draftFormOf } from './exercise-drafts.ts'
import {
  firstExercise,
  type Opening,
  type Practice,
  readOpening,
  readPractice,
  resolveInitialScene,
  suitedPanel,
} from './opening.ts'
import { drawnWires, isBlankPanel, isSupply, nodesOf, placesIn } from './scene-text.ts'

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
  /** How the exercise was shown last; none where the trainee goes on with a draft. */
  private arrangement: Exercise | undefined

  constructor(line: PanelLine, query: Query) {
    this.line = line
    this.opening = readOpening(query)
    this.practice = this.opening.practiceMode && readPractice(this.opening.practiceMode)
    const { draftKey } = this.practice ?? this.opening
    this.keeper = new SceneKeeper(
      line,
      draftKey,
      this.practice
        ? { form: draftFormOf(this.practice), isBlank: (text) => drawnWires(text) === '' }
        : { isBlank: isBlankPanel },
    )
    Object.assign(this.keeper.identity, this.opening.identity)
    this.opener = new WorkOpener(line, this.keeper, {
      first: () => (this.practice ? this.begin(this.practice) : resolveInitialScene(this.opening, this.keeper)),
      load: ({ text: sceneJson, fitView }) =>
        this.load({ sceneJson, fitView, resetHistory: true, drawing: this.keeper.drawing }),
    })
  }

  /** The exercise is wired before the user's eyes, who only watches. */
  get isDemonstration() {
    return this.practice?.mode === '2'
  }

  /** The wires that are then drawn, as they run in the arrangement that shows. */
  get demonstrated(): SceneNode[] {
    return (this.isDemonstration && (this.arrangement ?? this.practice)?.sourceLines) || []
  }

  /** The work can be lost: it isn't an exercise, and it has changed since it was opened or saved. */
  get unsaved() {
    return !this.practice && this.keeper.state.unsaved
  }

  get state() {
    return this.opener.state
  }

  open = () => this.opener.open()

  private async begin(practice: Practice): Promise<FirstWork> {
    const begun = await firstExercise(practice, this.keeper)
    this.arrangement = [practice.upright, practice.lying].find(({ sceneJson }) => sceneJson === begun.text)
    return begun
  }

  /** Takes away what was drawn. In an exercise just the wires that it began with are there afterwards. */
  async clearLines(): Promise<void> {
    const { practice, keeper } = this
    if (!practice) return this.line.send('line.clear')
    // A device may just have been moved.
    await keeper.snapshot('line.clear').catch(console.warn)
    const given = this.arrangedIn(keeper.text)?.givenLines ?? practice.givenLines.map(withoutWay)
    this.line.send('line.clear', { given })
  }

  /**
   * The exercise as this scene shows it; none where devices have been moved. A draft may have been begun with the phone
   * held the other way.
   */
  private arrangedIn(sceneJson: string): Exercise | undefined {
    const { practice } = this
    if (!practice) return undefined
    const arrangements = [practice.lying, practice.upright]
    const begun = arrangements.find((exercise) => exercise.sceneJson === sceneJson)
    if (begun) return begun
    const places = placesIn(sceneJson)
    return arrangements.find((exercise) => placesIn(exercise.sceneJson) === places)
  }

  /** Whoever turns the phone before the first change gets the exercise's other arrangement, which suits it better. */
  async turn(panel: Pick<PanelState, 'history'>): Promise<void> {
    const { practice, keeper } = this
    if (!practice) return
    const stays = () => this.state.phase !== 'open' || !this.arrangement || this.arrangement === suitedPanel(practice)
    if (stays()) return
    // The first wire may still be on its way.
    await keeper.snapshot('turn').catch(console.warn)
    const { canUndo, canRedo } = panel.history
    const isBegun = !this.isDemonstration && drawnWires(keeper.text) !== ''
    if (stays() || canUndo || canRedo || isBegun) return
    const suited = suitedPanel(practice)
    // At once: it may be turned back while this one is on its way.
    this.arrangement = suited
    const { sceneJson } = suited
    await this.load({ sceneJson, fitView: true, resetHistory: true, drawing: keeper.drawing }).catch(sayWhyNot)
    await keeper.snapshot('turned').catch(console.warn)
  }

  /** Every device back in its first state; the wires stay. */
  async reset(): Promise<void> {
    this.line.send('selection.clear')
    const hideLoading = showLoading(TIPS[Math.floor(Math.random() * TIPS.length)])
    const reason = 'scene.reset'
    const begin = async () => {
      await this.load({ sceneJson: await this.keeper.snapshot(reason), fitView: false, recordHistory: true, reason })
      this.keeper.changed(reason)
    }
    await begin().catch(sayWhyNot).finally(hideLoading)
  }

  /** Nothing stays but the supply. */
  clear = async (): Promise<void> => {
    const reason = 'scene.clear'
    const replacement: Replacement = {
      reason,
      dismisses: true,
      show: (drawing, sceneJson) =>
        this.load({ sceneJson: onlySupply(sceneJson), fitView: true, recordHistory: true, reason, drawing }),
    }
    await this.keeper.replaceWork(replacement).catch(sayWhyNot)
  }

  private async load(load: { sceneJson: string; fitView: boolean; [field: string]: unknown }) {
    const { practice } = this
    const roomBelow = practice && practice.mode !== '1'
    const exercise = this.arrangedIn(load.sceneJson)
    const loaded = await this.line.ask('scene.load', {
      ...load,
      // The wire of an upper terminal may run above all devices.
      fitPadding: roomBelow ? [15, 10, 100, 10] : [15, 20, 20, 10],
      // Each px more around the wires takes one from the terminals.
      ...(exercise && { wiresToCome: exercise.sourceLines, wirePadding: [2, 2, roomBelow ? 100 : 2, 2] }),
    })
    if (!loaded.ok) throw new Error(loaded.message || '加载作品失败')
  }
}

/** Where devices have been moved, the old way may lead over one. The panel finds another. */
const withoutWay = ({ data, ...wire }: SceneNode): SceneNode => ({
  ...wire,
  data: { ...data, gridPoints: undefined, points: undefined },
})

function sayWhyNot(error: Error) {
  console.error('The panel could not start over', error)
  toast(error.message)
}

function onlySupply(sceneJson: string): string {
  return JSON.stringify({ ...JSON.parse(sceneJson), children: nodesOf(sceneJson).filter(isSupply) })
}
