/** A phone may end an app that lies in the background; the exam under way outlives it on the device. */
import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { storage } from '#kit/storage.ts'
import type { Answer, Question } from './question.ts'

const KL_TEST_EXAM = 'KL_TEST_EXAM'

export interface RunningExam {
  paper: Question[]
  answers: [id: string, answer: Answer][]
  /** ms since 1970 */
  started: number
  /** In seconds. */
  left: number
}

export const keepExam = (exam: RunningExam) =>
  void storage.set(KL_TEST_EXAM, { ...exam, owner: getCurrentUserId(), keptAt: Date.now() })

export const forgetExam = () => void storage.remove(KL_TEST_EXAM)

/** Null when there is none of this user. Its time has gone on meanwhile. */
export function readKeptExam(): RunningExam | null {
  const kept = storage.get(KL_TEST_EXAM) as (RunningExam & { owner: string; keptAt: number }) | null
  if (kept?.owner !== getCurrentUserId()) return null
  const left = Math.max(0, Math.round(kept.left - (Date.now() - kept.keptAt) / 1000))
  return { ...kept, left }
}
