import { BLANK_SCENES } from '#content/scenes/blank.ts'
import { windowInfo } from '#kit/device.ts'
import { showModal } from '#kit/dialogs.ts'
import type { Query } from '#kit/pages.ts'
import { handOver, storage } from '#kit/storage.ts'
import { begunWork, changedWork, type FirstWork, savedWork } from '#pages/editing/works/first-work.ts'
import { draftOfWork } from '#pages/editing/works/opened-drafts.ts'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import { exerciseHandoffKey, readExerciseHandoff } from '#records/hand-overs.ts'
import { isRecord } from '#records/parse.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { type Exercise, prepareExercise } from './exercise.ts'
import { draftKeyOf } from './exercise-drafts.ts'

/** An exercise: solve it, watch it being wired, or have it checked. */
export type PracticeMode = '1' | '2' | '3'

/** What the address says the editor is to open. */
export interface Opening {
  /** 1 and 2: a blank panel; 3: a work that another page has left; 4: an exercise; above 1000: an activity's panel. */
  sceneType: string
  /** What the cloud knows the work by. */
  identity: WorkKeeper['identity']
  practiceMode: PracticeMode | null
  /** Where its draft is kept; an exercise tells that itself. */
  draftKey: string | null
}

export function readOpening(query: Query): Opening {
  const { sceneType = '1', practiceMode = '' } = query
  // What is drawn on a blank panel is new: no work that the address names without its type, nor may it be saved over that.
  const { id = '', isRefWork, workName = '' }: Query = isBlank(sceneType) ? {} : query
  const identity = { id, isRefWork: isRefWork === '1', title: isRefWork === '1' ? '' : workName }
  return {
    sceneType,
    identity,
    practiceMode: sceneType === '4' ? (isPracticeMode(practiceMode) ? practiceMode : '1') : null,
    draftKey: draftKeyFor(sceneType, identity),
  }
}

function draftKeyFor(sceneType: string, identity: Opening['identity']): string | null {
  if (isBlank(sceneType)) return `draft_work_${sceneType}`
  return sceneType === '3' && identity.id ? draftOfWork('wiring', identity) : null
}

const isPracticeMode = (text: string): text is PracticeMode => ['1', '2', '3'].includes(text)
const isBlank = (type: string): type is '1' | '2' => type === '1' || type === '2'

/** An exercise as it was left, or as it begins. */
export async function firstExercise(practice: Practice, keeper: WorkKeeper): Promise<FirstWork> {
  const begun = await changedWork(keeper, null, '重新开始')
  return begun ?? { text: suitedPanel(practice).sceneJson, fitView: true, restored: false }
}

/** The scene that the editor opens with; its text is empty when there is none. */
export async function resolveInitialScene(opening: Opening, keeper: WorkKeeper): Promise<FirstWork> {
  const { sceneType } = opening
  if (sceneType === '3') return (await changedWork(keeper, WORK_KINDS.wiring)) ?? savedWork(WORK_KINDS.wiring, keeper)
  if (!isBlank(sceneType)) return { text: readActivity(sceneType), fitView: true, restored: false }
  const draft = await begunWork('wiring', keeper, () =>
    showModal({ title: '提示', content: '是否恢复上次未保存的作品？' }),
  )
  return draft ?? { text: BLANK_SCENES[sceneType], fitView: false, restored: false }
}

function readActivity(sceneType: string): string {
  const record = Number(sceneType) > 1000 ? storage.get('actConf') : null
  return isRecord(record) && typeof record.conf === 'string' ? record.conf : ''
}

const PRACTICE_TITLES: Readonly<Record<PracticeMode, string>> = { 1: '实操练习', 2: '接线演示', 3: '接线校验' }

/** The same task for a window that is higher than wide, and for the other way round. */
interface Arrangements {
  upright: Exercise
  lying: Exercise
}

/** The arrangement for the window as it is held now. */
export function suitedPanel({ upright, lying }: Arrangements): Exercise {
  if (upright === lying) return upright
  const { width, height } = windowInfo()
  return width > height ? lying : upright
}

export interface Practice extends Exercise, Arrangements {
  mode: PracticeMode
  title: string
  /** The circuit diagram and the solved panel; without either the list is shorter. */
  schematicUrl: string
  referenceUrl: string
  /** Where the wires drawn so far are kept; a demonstration has none. */
  draftKey: string | null
}

/** The exercise that the page before has left. */
export function readPractice(mode: PracticeMode): Practice {
  const { conf, broadConf, title, schematicUrl, linkUrl } = readExerciseHandoff(handOver.read(exerciseHandoffKey))
  const upright = prepareExercise(conf)
  const lying = broadConf ? prepareExercise(broadConf) : upright
  const exercise = suitedPanel({ upright, lying })
  return {
    ...exercise,
    upright,
    lying,
    mode,
    title: title || PRACTICE_TITLES[mode],
    schematicUrl,
    referenceUrl: linkUrl,
    draftKey: mode === '2' ? null : draftKeyOf(exercise),
  }
}
