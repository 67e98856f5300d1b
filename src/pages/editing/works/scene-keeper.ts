import type { LineFor } from '#pages/editing/line/view-line.ts'
import type { DraftForm } from './draft-shelf.ts'
import { type WorkHolder, WorkKeeper } from './work-keeper.ts'

/** `drawing`: the name that the page has given what shows, see `WorkKeeper.replaceWork`. */
interface SceneEvents {
  'scene.dirty': { dirty: boolean; reason: string; drawing?: string }
  'scene.snapshot.result': { requestId?: string; sceneJson: string; reason?: string; drawing?: string }
}

/** A line to a view that holds the open scene. */
type SceneLine = LineFor<unknown, SceneEvents> & {
  ask(
    type: 'scene.snapshot.request',
    request: { reason: string; includeDeviceState?: boolean },
  ): Promise<{ sceneJson: string }>
}

/** Keeps the scene that a view holds. */
export class SceneKeeper extends WorkKeeper {
  /** `wanted` goes with every request for the scene. */
  constructor(
    line: SceneLine,
    draftKey: string | null,
    {
      form,
      isBlank,
      wanted,
    }: Pick<WorkHolder, 'isBlank'> & {
      form?: DraftForm
      wanted?: { includeDeviceState: boolean }
    } = {},
  ) {
    const ask = async (reason: string) => (await line.ask('scene.snapshot.request', { reason, ...wanted })).sceneJson
    super({ ask, isOpen: () => line.state.loaded, isBlank }, draftKey, form)
    line.on(
      'scene.dirty',
      ({ dirty, reason, drawing }) => dirty && this.changed(`dirty:${reason || 'unknown'}`, drawing),
    )
    // Also one that came too late for whoever asked.
    line.on('scene.snapshot.result', ({ sceneJson, reason, drawing }) => this.take(sceneJson, reason, drawing))
  }

  /** It was taken when it came, in its turn among all other news of the view. */
  protected override answered() {}

  get sceneJson() {
    return this.text
  }
}
