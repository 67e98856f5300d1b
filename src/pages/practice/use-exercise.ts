import { reactive, ref } from 'vue'
import { answerOf, CloudSession, reasonOf, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { JsonCompressor } from '#common/json-compressor.ts'
import { usePageLife } from '#common/page-life.ts'
import { navigateGuarded, requireSignIn, requireSignInToStay } from '#common/user.ts'
import { showLoading, toast } from '#kit/dialogs.ts'
import { buildQueryUrl, replacePage } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import type { ExerciseRecord } from '#records/exercise.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { leaveExercise, readExercise } from './exercise-handoff.ts'
import { exerciseRun } from './exercise-list.ts'

/** How the wiring editor opens an exercise: to be wired, to be watched, or to have one's own wiring checked. */
export type PracticeMode = 1 | 2 | 3

/** The exercise that the page's address names, and the ways into the editors. */
export function useExercise(asked = '') {
  const exercise: ExerciseRecord = reactive({ ...readExercise(asked), config: '', schemaConfig: '', broadConfig: '' })
  const failed = ref(false)
  let fetching: Promise<string> | null = null
  let isGone = false
  const isOpen = usePageLife()

  /** For the page as it opens. Where the list has left its card, that is shown meanwhile. */
  async function load() {
    failed.value = false
    if (asked && !requireSignInToStay()) return
    const trouble = asked ? await fetchDetail() : '练习不存在'
    if (!isOpen()) return
    failed.value = trouble !== ''
    if (asked && !isGone) return
    toast(trouble)
    replacePage('/pages/practice/practice')
  }

  /** Whoever asks meanwhile waits for the same answer. Tells why there is none; empty when all went well. */
  function fetchDetail(): Promise<string> {
    fetching ??= (async () => {
      const { _id: id } = exercise
      const reply = id ? await CloudSession.call('exerciseV2', 'getInfoById', { id }, true) : null
      Object.assign(exercise, answerOf(reply))
      fetching = null
      isGone = reasonOf(reply) === 'EXERCISE_NOT_FOUND'
      return !id || succeeded(reply) ? '' : resultMessageOr(reply, '加载失败，请检查网络后重试')
    })()
    return fetching
  }

  /** The JSON text of the panel or the schematic; null when there is none, which the user has been told, or nobody waits for it any more. */
  async function readConfig(field: 'config' | 'schemaConfig', missing: string): Promise<string | null> {
    const trouble = exercise[field] ? '' : await fetchDetail().finally(showLoading())
    // Whoever has gone back meanwhile is not taken to an editor.
    if (!isOpen()) return null
    if (exercise[field]) return JsonCompressor.decompress(exercise[field])
    toast(trouble || missing)
    return null
  }

  let opening = false
  /** Two quick taps open one editor. */
  async function once(open: () => Promise<unknown>) {
    if (opening) return
    opening = true
    await open().finally(() => {
      opening = false
    })
  }

  async function openWiring(practiceMode: PracticeMode) {
    if (!(await requireSignIn())) return
    const conf = await readConfig('config', '练习配置数据缺失')
    if (conf === null) return
    if (!conf) return toast('练习配置解析失败')
    const { broadConfig, config: _packed, schemaConfig: _other, ...card } = exercise
    leaveExercise(card, { conf, broadConf: broadConfig && JsonCompressor.decompress(broadConfig) })
    void countRun()
    await navigateGuarded(buildQueryUrl('/pages/editor/index', { id: '', sceneType: 4, practiceMode }))
  }

  async function countRun() {
    const { _id } = exercise
    const counted = await CloudSession.call('exercise', 'stady', { id: _id })
    if (!counted) return
    Object.assign(exercise, counted)
    exerciseRun.send({ _id, ...counted })
  }

  async function openSchematic() {
    if (!(await requireSignIn())) return
    const config = await readConfig('schemaConfig', '原理图配置数据缺失')
    if (!config) return
    const { _id: id, title: workName } = exercise
    storage.set(WORK_KINDS.schematic.handoffKey, { id, config })
    const query = { id, sceneType: 4, editorMode: 'study', workName }
    await navigateGuarded(buildQueryUrl('/pages/schema-editor/index', query))
  }

  return {
    exercise,
    failed,
    load,
    openWiring: (mode: PracticeMode) => once(() => openWiring(mode)),
    openSchematic: () => once(openSchematic),
  }
}
