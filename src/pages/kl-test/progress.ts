/**
 * How far the user has come in each list of the bank. The quiz keeps it on the device; whenever a page that leads there
 * comes into sight, the cloud gets what it lacks, and only then tells what other devices have brought.
 */
import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { CloudSession, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { ownPlace } from '#common/own-places.ts'
import { storage } from '#kit/storage.ts'
import type { Progress } from '#records/exam.ts'

const KL_TEST_PROGRESS = 'KL_TEST_PROGRESS'

interface ProgressEntry {
  /** The last question's place in its list, from 1. */
  sortNo: number
  /** The last question was answered, or read: the next opening begins at the first. Unknown of other devices. */
  isThrough?: boolean
  /** The cloud has it. */
  synced: boolean
  timestamp: number
}
type ProgressMap = Record<string, ProgressEntry>

/** Accounts once shared a place; what lies there may be another one's. */
export function readProgress(owner = getCurrentUserId()): ProgressMap {
  const kept = (storage.get(ownPlace(KL_TEST_PROGRESS, owner)) ?? storage.get(KL_TEST_PROGRESS)) as {
    owner: string
    entries: ProgressMap
  } | null
  return kept?.owner === owner ? kept.entries : {}
}
const writeProgress = (entries: ProgressMap, owner = getCurrentUserId()) =>
  void storage.set(ownPlace(KL_TEST_PROGRESS, owner), { owner, entries })

/** `owner` is who has the list open, whoever is signed in by now. */
export function saveProgress(list: string, sortNo: number, isThrough = false, owner = getCurrentUserId()) {
  const entry = { sortNo, isThrough, synced: false, timestamp: Date.now() }
  writeProgress({ ...readProgress(owner), [list]: entry }, owner)
}

/** Where a list goes on; `length` is how many questions it has, once that is known. */
export function placeToGoOn(list: string, length = Number.POSITIVE_INFINITY): number {
  const entry = readProgress()[list]
  return !entry || (entry.isThrough ?? entry.sortNo >= length) ? 1 : entry.sortNo
}

let syncing: Promise<void> = Promise.resolve()

/** One after the other, so that no late answer brings back what a newer one has replaced. */
export function syncProgress(): Promise<void> {
  syncing = syncing.then(sync).catch((error) => console.warn('Fetch progress failed', error))
  return syncing
}

/** Until what other devices have brought is known, but no longer than somebody likes to wait for a question. */
export const progressReady = (patienceMs = 400) =>
  Promise.race([syncing, new Promise<void>((resolve) => setTimeout(resolve, patienceMs))])

async function sync() {
  const owner = getCurrentUserId()
  if (!owner) return
  const isOver = () => owner !== getCurrentUserId()
  for (const [list, entry] of Object.entries(readProgress())) {
    if (entry.synced) continue
    const place = { category_id: list, question_sort_no: entry.sortNo }
    const reply = await CloudSession.call('klTest', 'setProgress', place, true)
    if (isOver()) return
    if (succeeded(reply)) markSynced(list, entry)
    else console.warn('Sync progress failed for', list, resultMessageOr(reply, 'no answer'))
  }
  if (!allSynced()) return
  const reply = await CloudSession.call('klTest', 'getProgress')
  if (isOver()) return
  if (reply) adopt(reply.records)
  else console.warn('Fetch progress failed')
}

const allSynced = () => Object.values(readProgress()).every(({ synced }) => synced)

/** The quiz may have gone on while the place was on its way. */
function markSynced(list: string, sent: ProgressEntry) {
  const entries = readProgress()
  const now = entries[list]
  if (now?.sortNo === sent.sortNo && now.timestamp === sent.timestamp)
    writeProgress({ ...entries, [list]: { ...sent, synced: true } })
}

function adopt(records: Progress[]) {
  const entries = readProgress()
  for (const { category_id: list, question_sort_no: sortNo } of records)
    if (entries[list]?.synced !== false && entries[list]?.sortNo !== sortNo)
      entries[list] = { sortNo, synced: true, timestamp: Date.now() }
  if (records.length) writeProgress(entries)
}
