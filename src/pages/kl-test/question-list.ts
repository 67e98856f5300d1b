import { shallowReactive } from 'vue'
import { CloudSession } from '#common/cloud-session.ts'
import { type Question, toQuestion } from './question.ts'

export const PAGE_SIZE = 10
/** A past exam comes as a whole. */
const EXAM_SIZE = 100

/** Which questions; what the cloud's action takes beside the page. */
export type QuestionFilter =
  { exam_id: string } | { category_id?: string; type?: 1 | 2; isFav: boolean; isError: boolean }

/**
 * A run of questions from a list of the bank, which grows at both ends. The user's own lists get shorter while they are
 * worked through: they go on after the last question that was loaded, and each question keeps the number it came with.
 */
export function questionList(filter: QuestionFilter) {
  const pageSize = 'exam_id' in filter ? EXAM_SIZE : PAGE_SIZE
  const list = shallowReactive({ questions: [] as Question[], total: 0, hasMore: true, hasBefore: false })
  let firstPage = 1
  let next = ''

  const ask = (place: { pageNumber: number; after?: string }) =>
    CloudSession.call('klTest', 'getQuestionList', { pageSize, ...place, ...filter })

  /** True when there is an answer, whatever it holds. */
  async function open(pageNumber: number): Promise<boolean> {
    const reply = await ask({ pageNumber })
    if (!reply) return false
    // Questions have left the bank since this place was kept.
    if (!reply.records.length && reply.total && pageNumber > 1) return open(Math.ceil(reply.total / pageSize))
    firstPage = pageNumber
    next = reply.next
    const questions = reply.records.map(toQuestion)
    Object.assign(list, { questions, total: reply.total, hasMore: next !== '', hasBefore: firstPage > 1 })
    return true
  }

  async function addNext(): Promise<boolean> {
    const reply = await ask({ pageNumber: firstPage + Math.ceil(list.questions.length / pageSize), after: next })
    if (!reply) return false
    const last = list.questions.at(-1)!.sort
    const left = reply.records.length ? reply.total - reply.records[0]!.sort + 1 : 0
    const added = reply.records.map((record, index) => ({ ...toQuestion(record), sort: last + index + 1 }))
    next = reply.next
    Object.assign(list, { questions: [...list.questions, ...added], total: last + left, hasMore: next !== '' })
    return true
  }

  async function addBefore(): Promise<boolean> {
    const reply = await ask({ pageNumber: firstPage - 1 })
    if (!reply) return false
    firstPage -= 1
    const questions = [...reply.records.map(toQuestion), ...list.questions]
    Object.assign(list, { questions, hasBefore: firstPage > 1 })
    return true
  }

  return Object.assign(list, { open, more: oneAtATime(addNext), before: oneAtATime(addBefore) })
}

/** Whoever asks while the work is being done gets the same answer. */
function oneAtATime<Result>(work: () => Promise<Result>): () => Promise<Result> {
  let running: Promise<Result> | null = null
  return () => {
    running ??= work().finally(() => {
      running = null
    })
    return running
  }
}
