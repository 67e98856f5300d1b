import type { BankQuestion } from '#records/exam.ts'

/** The index of an option, or whether a statement is right. */
export type Answer = number | boolean

/** A question as the pages show it. */
export interface Question {
  id: string
  type: 'choice' | 'judgment'
  title: string
  /** Four for a choice, none for a judgment. */
  options: string[]
  /** -1 when the bank names an option that isn't there. */
  answer: Answer
  analysis: string
  technique: string
  isFavorite: boolean
  /** Its place in the list, from 1. */
  sort: number
}

/** A question of the last mock exam that was answered wrongly, or not at all. */
export type WrongQuestion = Question & { userAnswer?: Answer }
export const LAST_EXAM_WRONG_QUESTIONS = 'LAST_EXAM_WRONG_QUESTIONS'

const LETTERS = ['A', 'B', 'C', 'D']

export function toQuestion(record: BankQuestion): Question {
  const isChoice = Number(record.type) === 1
  const options = new Map(isChoice ? record.options.map(({ key, val }) => [key, val]) : [])
  return {
    id: record._id,
    type: isChoice ? 'choice' : 'judgment',
    title: record.stem,
    options: isChoice ? LETTERS.map((letter) => options.get(letter) ?? '') : [],
    answer: isChoice ? LETTERS.indexOf(record.answer) : record.answer === '正确',
    analysis: record.analysis,
    technique: record.error_point,
    isFavorite: record.isFavorite,
    sort: record.sort,
  }
}

/** "正确", "错误" or the option's letter. */
export const formatAnswer = (answer: Answer): string =>
  typeof answer === 'boolean' ? (answer ? '正确' : '错误') : (LETTERS[answer] ?? '')

/** What can be tapped: an answer, the sign before it and its text. */
export const answersOf = ({ type, options }: Question): { value: Answer; sign: string; text: string }[] =>
  type === 'judgment'
    ? [true, false].map((value) => ({ value, sign: '', text: formatAnswer(value) }))
    : options.map((text, value) => ({ value, sign: formatAnswer(value), text }))
