/** A phone may end an app that lies in the background; the exam under way outlives it on the device. */
import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { ownPlace } from '#common/own-places.ts'
import { storage } from '#kit/storage.ts'
import type { Answer, Question } from './question.ts'

const KL_TEST_EXAM = 'KL_TEST_EXAM'
const KL_TEST_HANDED_IN = 'KL_TEST_HANDED_IN'

export interface RunningExam {
  paper: Question[]
  answers: [id: string, answer: Answer][]
  /** ms since 1970 */
  started: number
  /** In seconds. */
  left: number
}

/** `owner` is whose exam it is, whoever is signed in by now. */
export const keepExam = (owner: string, exam: RunningExam) =>
  void storage.set(ownPlace(KL_TEST_EXAM, owner), { ...exam, owner, keptAt: Date.now() })

/** False when the device had no room for it: it ends with the app. */
export const isExamKept = (owner: string) => storage.isKept(ownPlace(KL_TEST_EXAM, owner))

/** Another one may have been begun in another window. */
export function forgetExam(owner: string, started: number) {
  for (const place of [ownPlace(KL_TEST_EXAM, owner), KL_TEST_EXAM]) {
    const kept = keptIn(place)
    if (kept?.owner === owner && kept.started === started) storage.remove(place)
  }
}

/** When the last ones began that the cloud has: another window may still have one of them open. */
const handedIn = (owner: string) => (storage.get(ownPlace(KL_TEST_HANDED_IN, owner)) ?? []) as number[]
export const wasHandedIn = (owner: string, started: number) => handedIn(owner).includes(started)
export const noteHandedIn = (owner: string, started: number) =>
  void storage.set(ownPlace(KL_TEST_HANDED_IN, owner), [started, ...handedIn(owner)].slice(0, 10))

const keptIn = (place: string) => storage.get(place) as (RunningExam & { owner: string; keptAt: number }) | null

/** Null when there is none of this user. Its time has gone on meanwhile. */
export function readKeptExam(): RunningExam | null {
  // Accounts once shared a place.
  const kept = keptIn(ownPlace(KL_TEST_EXAM)) ?? keptIn(KL_TEST_EXAM)
  if (kept?.owner !== getCurrentUserId()) return null
  const left = Math.max(0, Math.round(kept.left - (Date.now() - kept.keptAt) / 1000))
  return { ...kept, left }
}
