import { parsePage } from './paging.ts'
import { flag, type Input, kindNumber, Refusal, text, wholeNumber } from './parse.ts'

/** A question of the theory exam as the cloud sends it. */
export interface BankQuestion {
  _id: string
  /** 1: one of four options, 2: true or false. */
  type: 1 | 2
  stem: string
  /** A to D; empty for a judgment. */
  options: { key: string; val: string }[]
  /** The letter, or "正确" or "错误". */
  answer: string
  analysis: string
  error_point: string
  isFavorite: boolean
  /** Its place in the list that was asked for, from 1. */
  sort: number
}

export interface QuestionList {
  total: number
  records: BankQuestion[]
  /** Sent back as `after`, it gives what follows, whatever has left the list meanwhile. */
  next: string
}

/** A field of the exam. */
export interface Category {
  _id: string
  name: string
  question_count: number
}

/** Lists that go across all fields of the exam, by the id that stands in a field's place. */
export const PRONE_LIST = 'is_error_prone'
export const LEAN_LIST = 'is_lean_bank'

export const parseQuestionQuery = (input: Input) => ({
  ...parsePage(input),
  after: text(input, 'after', { max: 20 }),
  category: text(input, 'category_id', { max: 100 }),
  type: ([1, 2] as const).find((type) => type === kindNumber(input, 'type')),
  isFav: input.isFav === true,
  isError: input.isError === true,
  examId: text(input, 'exam_id', { max: 100 }),
})
export type QuestionQuery = ReturnType<typeof parseQuestionQuery>

/** How many of each a mock exam asks, a point for each; and from how many points on it is passed. */
export const EXAM_JUDGMENTS = 70
export const EXAM_CHOICES = 30
export const PASSING_SCORE = 80
export const EXAM_SECONDS = 5400

/** What a trainee hands in, as it is stored. */
export interface ExamRecord {
  judge_question_score: number
  single_choice_score: number
  unfinished_question_num: number
  wrong_question_num: number
  correct_question_num: number
  /** In ms since 1970. An exam is known by its user and its start. */
  exam_start_time: number
  exam_end_time: number
  actual_use_seconds: number
  user_score: number
  pass_status: 0 | 1
  /** Ids in the order of the paper. */
  error_questions: string[]
}

/** The same on its way: the ids as one text, with commas. */
export type SentExam = Omit<ExamRecord, 'error_questions'> & { error_questions: string }

export function parseExamRecord(input: Input): ExamRecord {
  const upTo = (field: string, max: number) => wholeNumber(input, field, { min: 0, max, fallback: 0 })
  const started = upTo('exam_start_time', Number.MAX_SAFE_INTEGER)
  // Nobody fails an exam whose questions never came.
  if (!started) throw new Refusal('考试尚未开始，无法交卷')
  const all = EXAM_JUDGMENTS + EXAM_CHOICES
  const judgments = upTo('judge_question_score', EXAM_JUDGMENTS)
  const choices = upTo('single_choice_score', EXAM_CHOICES)
  const ids = text(input, 'error_questions', { label: '错题', max: 10_000 }).split(',')
  return {
    judge_question_score: judgments,
    single_choice_score: choices,
    unfinished_question_num: upTo('unfinished_question_num', all),
    wrong_question_num: upTo('wrong_question_num', all),
    correct_question_num: upTo('correct_question_num', all),
    exam_start_time: started,
    exam_end_time: upTo('exam_end_time', Number.MAX_SAFE_INTEGER),
    actual_use_seconds: upTo('actual_use_seconds', 1_000_000_000),
    user_score: judgments + choices,
    pass_status: judgments + choices >= PASSING_SCORE ? 1 : 0,
    error_questions: ids.flatMap((id) => id.trim() || []).slice(0, all),
  }
}

export interface ExamReport {
  examStats: { averageScore: number; examCount: number; passCount: number; totalErrors: number }
  /** The newest ten. */
  records: (Pick<ExamRecord, 'exam_start_time' | 'actual_use_seconds' | 'user_score' | 'pass_status'> & {
    _id: string
  })[]
}

export const parseQuestionId = (input: Input) => text(input, 'id', { label: '题目', min: 1, max: 100 })
export const parseQuestionMark = (input: Input) => ({ id: parseQuestionId(input), isFav: flag(input, 'isFav') })

/** How far somebody has come in a list: `question_sort_no` is the last question's place in it. */
export const parseProgress = (input: Input) => ({
  category_id: text(input, 'category_id', { label: '题库', min: 1, max: 100 }),
  question_sort_no: wholeNumber(input, 'question_sort_no', { min: 1, max: 1_000_000, fallback: 1 }),
})
export type Progress = ReturnType<typeof parseProgress>
