/*
 * Marks a paper of 70 judgments followed by 30 choices, answered right up to a point, then wrong,
 * then not at all, and checks points, counts and the pass mark.
 */
import { expect, test } from 'vitest'
import { markPaper } from './mark-paper.ts'
import { type Answer, toQuestion } from './question.ts'

const paper = Array.from({ length: 100 }, (_, index) =>
  toQuestion({
    _id: `q${index}`,
    stem: '',
    analysis: '',
    error_point: '',
    isFavorite: false,
    sort: index + 1,
    ...(index < 70 ? { type: 2, options: [], answer: '错误' } : { type: 1, options: [], answer: 'A' }),
  }),
)

/** So many right from the first on, then so many wrong; the rest stays open. */
function mark(right: number, wrong: number) {
  const answers = new Map<string, Answer>()
  for (const { id, type, sort } of paper.slice(0, right + wrong)) {
    const isRight = sort <= right
    // The right answers here are `false` and 0, which a mere test for truth would take for missing
    // ones.
    answers.set(id, type === 'judgment' ? !isRight : isRight ? 0 : 1)
  }
  // 125.9 seconds lie between the two times; the record has them rounded down to 125.
  return markPaper(paper, answers, 1000, 126_900)
}

test('80 points pass, 79 do not; the first option and "false" are answers like any other', () => {
  expect(mark(80, 20).record).toMatchObject({ judge_question_score: 70, single_choice_score: 10, pass_status: 1 })
  expect(mark(79, 21).record).toMatchObject({ user_score: 79, pass_status: 0, actual_use_seconds: 125 })
})

test('what was left open is to be read again, but is no wrong answer', () => {
  const { record, wrong } = mark(60, 2)
  // `sort` starts at 1 and ids at 0, so the 61st and 62nd questions are q60 and q61.
  expect(record).toMatchObject({ error_questions: 'q60,q61', wrong_question_num: 2, unfinished_question_num: 38 })
  expect(wrong.map(({ userAnswer }) => userAnswer).slice(0, 3)).toEqual([true, true, undefined])
})
