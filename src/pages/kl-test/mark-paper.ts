/*
 * Compares each question with the answer given to it and returns the questions to read again
 * together with the record for the cloud. Wrong and open questions share one list and differ only
 * in whether they carry a `userAnswer`.
 */
import { PASSING_SCORE, type SentExam } from '#records/exam.ts'
import type { Answer, Question, WrongQuestion } from './question.ts'

/** A point for each right answer. `record` is what the cloud is told; times are in ms since 1970. */
export function markPaper(paper: Question[], answers: ReadonlyMap<string, Answer>, started: number, ended: number) {
  const scores = { judgment: 0, choice: 0 }
  const wrong: WrongQuestion[] = []
  for (const question of paper) {
    const userAnswer = answers.get(question.id)
    if (userAnswer === question.answer) scores[question.type] += 1
    else wrong.push(userAnswer === undefined ? question : { ...question, userAnswer })
  }
  // With 60 right and 2 wrong out of 100, `wrong` holds 40 questions: these 2, and 38 that count
  // as unfinished.
  const answeredWrongly = wrong.filter(({ userAnswer }) => userAnswer !== undefined)
  const score = scores.judgment + scores.choice
  const record: SentExam = {
    judge_question_score: scores.judgment,
    single_choice_score: scores.choice,
    unfinished_question_num: wrong.length - answeredWrongly.length,
    wrong_question_num: answeredWrongly.length,
    correct_question_num: score,
    exam_end_time: ended,
    exam_start_time: started,
    actual_use_seconds: Math.floor((ended - started) / 1000),
    pass_status: score >= PASSING_SCORE ? 1 : 0,
    error_questions: answeredWrongly.map(({ id }) => id).join(','),
    user_score: score,
  }
  return { wrong, record }
}
