import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { CloudSession, reasonOf, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { showModal } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import { readWorkHandoff, type WorkHandoff } from '#records/hand-overs.ts'
import type { WorkKind, WorkKindName } from '#records/work-kinds.ts'
import type { Draft } from './draft-shelf.ts'
import { dropOldDrafts, openedWorkDrafts } from './opened-drafts.ts'
import type { WorkKeeper } from './work-keeper.ts'

/** What an editor opens with. */
export interface FirstWork {
  text: string
  /** The view shows all of it; a blank one stays as it is. */
  fitView: boolean
  /** It is a draft, with changes that have not been saved. */
  restored: boolean
}

/** What the page before has left of a saved work, if that was for whoever is signed in now. */
export const leftWork = ({ handoffKey }: WorkKind, id: string) =>
  readWorkHandoff(storage.get(handoffKey), id, getCurrentUserId())

/** On a slow line the work that is at hand opens after this; saving it tells of a newer one. */
const PATIENCE_MS = 1500

/**
 * A saved work. The page before has left it, but of the user's own works another device may have saved a newer drawing
 * since: the cloud is asked first. Rejects with a text for the user.
 */
export async function savedWork(kind: WorkKind, { identity }: WorkKeeper): Promise<FirstWork> {
  const { id, isRefWork } = identity
  const left = leftWork(kind, id)
  const isEnough = left && (isRefWork || !left.lastSavedAt)
  const { config, lastSavedAt, title }: FoundWork = isEnough ? left : await newestWork(kind, id, left)
  identity.lastSavedAt = lastSavedAt
  // It may have been renamed as well.
  if (title && !isRefWork) identity.title = title
  return { text: config, fitView: true, restored: false }
}

type FoundWork = WorkHandoff & { title?: string }

function newestWork(kind: WorkKind, id: string, left: WorkHandoff | null): Promise<FoundWork> {
  const fetched = fetchWork(kind, id)
  if (!left) return fetched
  const tooLate = new Promise<WorkHandoff>((resolve) => setTimeout(resolve, PATIENCE_MS, left))
  return Promise.race([fetched.catch(() => left), tooLate])
}

async function fetchWork({ cloudFunction }: WorkKind, id: string): Promise<FoundWork> {
  if (!id) return { id, config: '' }
  const reply = await CloudSession.call(cloudFunction, 'getWorkById', { id }, true)
  // Whose session has ended must not think that the work is gone.
  if (reasonOf(reply) === 'WORK_NOT_FOUND' && !getCurrentUserId())
    throw new Error('作品未公开，如果是你的，请登录后打开')
  if (!succeeded(reply)) throw new Error(resultMessageOr(reply, '加载作品失败，请检查网络后重试'))
  const { config, lastSavedAt, title } = reply.data
  return { id, config: await unpacked(config), lastSavedAt, title }
}

/** What packs and unpacks works is large, and most editors open without it. */
export async function unpacked(config: string): Promise<string> {
  const { JsonCompressor } = await import('#common/json-compressor.ts').catch((cause) => {
    throw new Error('加载作品失败，请检查网络后重试', { cause })
  })
  return JsonCompressor.decompress(config)
}

/**
 * What `open` finds for a saved work, tried as often as the user wants. Null when they would rather begin anew: what is
 * drawn then must not take the stored work's place.
 */
export async function openedOrNew(
  keeper: WorkKeeper,
  open: () => Promise<FirstWork>,
  newText: string,
): Promise<FirstWork | null> {
  for (;;) {
    try {
      return await open()
    } catch (error) {
      console.error('The saved work could not be opened', error)
      const content = (error as Error).message || '加载作品失败'
      if (await showModal({ title: '作品打不开', content, confirmText: '重试', cancelText: newText })) continue
      Object.assign(keeper.identity, { id: '', isRefWork: false, title: '' })
      return null
    }
  }
}

/** Asks whether to go on with a draft. `kind` is what the user calls such a work. */
export function offerDraft(draft: Draft, kind: string): Promise<boolean> {
  const content = `检测到 ${timeOf(draft.savedAt)} 的${kind}草稿，是否恢复？`
  return showModal({ title: '恢复上次编辑', content, confirmText: '恢复', cancelText: '新建' })
}

const timeOf = (ms: number) => (ms ? new Date(ms).toLocaleString('zh-CN', { hour12: false }) : '上次')

/**
 * The changes that a saved work of this kind, or else an exercise, was left with, if the user goes on with them.
 * `otherwise` is what they get instead.
 */
export function changedWork(
  keeper: WorkKeeper,
  kind: WorkKind | null,
  otherwise = '打开原作品',
): Promise<FirstWork | null> {
  dropOldDrafts()
  const { id, isRefWork, lastSavedAt = (kind && leftWork(kind, id)?.lastSavedAt) ?? 0 } = keeper.identity
  const isWanted = (draft: Draft) => {
    // Another window has saved the work since. Which is newer the user must judge: the clocks of cloud and device differ.
    const isSavedSince = !isRefWork && (draft.identity.lastSavedAt ?? lastSavedAt) < lastSavedAt
    const saved = isSavedSince ? `作品另在 ${timeOf(lastSavedAt)} 保存过，` : ''
    const content = `检测到 ${timeOf(draft.savedAt)} 未保存的改动，${saved}是否恢复？`
    return showModal({ title: '恢复上次编辑', content, confirmText: '恢复', cancelText: otherwise })
  }
  return kind ? draftedWork(keeper, isWanted) : draftedExercise(keeper, isWanted)
}

/** The new work of a kind that the user goes on with, also if it was begun where another one had been opened. */
export const begunWork = (kind: WorkKindName, keeper: WorkKeeper, isWanted: IsWanted) =>
  draftedWork(keeper, isWanted, openedWorkDrafts(kind))

type IsWanted = (draft: Draft) => Promise<boolean>

/** The draft that the user goes on with. They are asked for one after the other, the newest first. */
async function draftedWork(keeper: WorkKeeper, isWanted: IsWanted, elsewhere?: string): Promise<FirstWork | null> {
  for (;;) {
    const draft = await keeper.readDraft(elsewhere)
    const work = draft && (await resumed(keeper, draft, isWanted))
    if (work || !draft) return work
  }
}

/**
 * Whoever begins an exercise anew is asked once, and means all its wires. The newest are offered at the next opening too,
 * since a thumb slips; older ones go.
 */
async function draftedExercise(keeper: WorkKeeper, isWanted: IsWanted): Promise<FirstWork | null> {
  const newest = await keeper.readDraft()
  const work = newest && (await resumed(keeper, newest, isWanted))
  if (!work) while (await keeper.readDraft()) keeper.forgetDraft()
  return work
}

async function resumed(keeper: WorkKeeper, draft: Draft, isWanted: IsWanted): Promise<FirstWork | null> {
  if (await isWanted(draft)) {
    await keeper.resumeDraft(draft)
    return { text: draft.text, fitView: true, restored: true }
  }
  await keeper.declineDraft()
  return null
}
