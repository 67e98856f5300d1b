/*
 * Ties a `MockExam` to its page: page events drive the exam, and the exam closes the page or
 * replaces it with the result through the callbacks it gets here.
 */
import { usePageLife } from '#common/page-life.ts'
import { guardUnsavedWork } from '#common/unsaved-work.ts'
import {
  buildQueryUrl,
  goBack,
  onPageBack,
  onPageHide,
  onPageLoad,
  onPageShow,
  onPageUnload,
  replacePage,
  usePage,
} from '#kit/pages.ts'
import type { SentExam } from '#records/exam.ts'
import { MockExam } from './mock-exam.ts'

/** The exam of a page, which closes with it and gives way to the result. */
export function useMockExam(): MockExam {
  usePage().title = '模拟考试'
  const exam = new MockExam({ isOpen: usePageLife(), close: () => goBack(), showResult })
  // An exam counts as under way once its paper has questions; unsaved work and the back step both
  // go by this.
  const isUnderWay = () => exam.paper.value.length > 0
  guardUnsavedWork(isUnderWay)
  onPageLoad(exam.open)
  onPageShow(() => exam.shown())
  onPageHide(() => exam.hidden())
  onPageBack(() => {
    if (!isUnderWay()) return false
    // Not awaited: the back step is answered with true at once, while leaving goes on by itself.
    void exam.leave()
    return true
  })
  onPageUnload(() => exam.end())
  return exam
}

function showResult(record: SentExam) {
  const { user_score: score, correct_question_num: correct, wrong_question_num: incorrect } = record
  const counts = { score, correct, incorrect, unfinished: record.unfinished_question_num }
  replacePage(buildQueryUrl('/pages/kl-test/exam-result', counts))
}
