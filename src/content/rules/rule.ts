/** Short rules to learn by heart for the theory exam. What stands between ** is the part to remember. */
export interface RuleText {
  readonly heading: string
  readonly sections: readonly RuleSection[]
  /** For the exam room itself. */
  readonly hints?: readonly { readonly text: string; readonly verdict: '正确' | '错误' }[]
}

interface RuleSection {
  readonly title: string
  readonly items?: readonly RuleItem[]
  readonly lines?: readonly string[]
  readonly rhyme?: readonly string[]
}

/** Numbered: a fact's name or a group of words, what belongs to it, and what follows from it. */
interface RuleItem {
  readonly label: string
  readonly lines?: readonly string[]
  readonly verdict?: string
  /** What the words of the label are in a statement. */
  readonly words?: RegExp
}
