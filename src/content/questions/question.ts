/**
 * The question bank of the theory exam. Each field of the exam has a file; its rows are shown in their order, and
 * favourites, wrong answers and past exams know a question by its key: a key is never used again, new questions come
 * last, and one that is dropped leaves its key unused.
 */
export interface QuestionText {
  /** The field's key and a number, as "law-j12" for a judgment and "law-c3" for a choice. */
  readonly key: string
  readonly stem: string
  /** Why it is so, and why the tempting answer is wrong. */
  readonly analysis: string
  /** Names the trap, or how to remember it. */
  readonly point: string
  /** A common belief is wrong here. */
  readonly prone?: true
  /** Belongs to the shortest set that touches every point of the outline. */
  readonly lean?: true
}

interface JudgmentText extends QuestionText {
  readonly answer: boolean
}

interface ChoiceText extends QuestionText {
  /** A to D. */
  readonly options: readonly [string, string, string, string]
  readonly answer: 'A' | 'B' | 'C' | 'D'
}

export interface FieldText {
  readonly key: string
  readonly name: string
  readonly judgments: readonly JudgmentText[]
  readonly choices: readonly ChoiceText[]
}
