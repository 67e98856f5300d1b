/*
 * Decides what the schematic editor shows first. `readOpening` turns the address into an
 * `Opening`, and `firstScene` follows it to an exercise, a work with an id or a fresh start,
 * falling back to the sample scene except for exercises. Hand-overs and cloud answers for works
 * count only if `holdsScene` accepts their text.
 */
import { CloudSession } from '#common/cloud-session.ts'
import { SampleSchemaScene } from '#content/scenes/schematic-sample.ts'
import type { Query } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import {
  begunWork,
  changedWork,
  type FirstWork,
  leftWork,
  offerDraft,
  openedOrNew,
  savedWork,
  unpacked,
} from '#pages/editing/works/first-work.ts'
import { draftOfWork } from '#pages/editing/works/opened-drafts.ts'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import { isRecord } from '#records/parse.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { DRAFT_KEY } from './draft-form.ts'

/** What the address says the editor is to open. */
export interface Opening {
  identity: WorkKeeper['identity']
  /** Goes with the saved work. */
  sceneType: string
  /** An exercise's schematic, to look at and to try. */
  isStudy: boolean
  /** Where its draft is kept. */
  draftKey: string | null
}

/**
 * `{ id: 'w1', isRefWork: '1' }` gives a copy of w1 with its own draft key; without an id the
 * draft lies under `DRAFT_KEY`. A study has no draft key at all.
 */
export function readOpening({ id = '', workName = '', isRefWork, sceneType = '1', editorMode }: Query): Opening {
  const identity = { id, isRefWork: isRefWork === '1' || isRefWork === 'true', title: workName }
  const isStudy = editorMode?.toLowerCase() === 'study'
  const draftKey = id ? draftOfWork('schematic', identity) : DRAFT_KEY
  return { identity, sceneType, isStudy, draftKey: isStudy ? null : draftKey }
}

/** The scene that the page opens with. */
export async function firstScene({ isStudy, identity: { id } }: Opening, keeper: WorkKeeper): Promise<FirstWork> {
  // Must come first, since the branches below may read the same hand-over.
  forgetUnreadableHandoff(id)
  if (isStudy) return studiedScene(id)
  // Each step is tried only when the one before gives null or undefined; a rejection ends the
  // chain.
  if (id)
    return (
      (await changedWork(keeper, WORK_KINDS.schematic)) ??
      (await openedOrNew(keeper, () => savedScene(keeper), '新建原理图')) ??
      sample()
    )
  return (await begunWork('schematic', keeper, (draft) => offerDraft(draft, '原理图'))) ?? sample()
}

const sample = (): FirstWork => ({ text: SampleSchemaScene, fitView: true, restored: false })

/** Then the cloud is asked. */
function forgetUnreadableHandoff(id: string) {
  const left = leftWork(WORK_KINDS.schematic, id)
  if (left && !holdsScene(left.config)) storage.remove(WORK_KINDS.schematic.handoffKey)
}

async function savedScene(keeper: WorkKeeper): Promise<FirstWork> {
  const work = await savedWork(WORK_KINDS.schematic, keeper)
  // Throwing keeps an unreadable text from being opened as the work.
  if (!holdsScene(work.text)) throw new Error('作品数据无法读取')
  return work
}

async function studiedScene(id: string): Promise<FirstWork> {
  // A hand-over spares the call to the cloud.
  const text = leftWork(WORK_KINDS.schematic, id)?.config ?? (await fetchExercise(id))
  return { text, fitView: true, restored: false }
}

async function fetchExercise(id: string): Promise<string> {
  // An empty id is not asked for; it fails just like an exercise without a schematic.
  const exercise = id ? await CloudSession.call('exerciseV2', 'getInfoById', { id }) : null
  if (!exercise?.schemaConfig) throw new Error('加载原理图失败，请返回后重新打开')
  return unpacked(exercise.schemaConfig)
}

/**
 * `{"symbols":[]}` passes, while `{}`, `null` and broken JSON do not.
 */
function holdsScene(text: string): boolean {
  try {
    const scene: unknown = JSON.parse(text)
    return isRecord(scene) && Array.isArray(scene.symbols)
  } catch {
    return false
  }
}
