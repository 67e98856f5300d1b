/** Short rules to learn by heart for the theory exam. What stands between ** is the part to remember. */
export interface RuleText {
  readonly heading: string
  readonly sections: readonly RuleSection[]
  /** For the exam room itself. */
  readonly hints?: readonly { readonly text: string; readonly verdict: '正确' | '错误' }[]
}

interface RuleSection {
  readonly title: string
  /** Numbered: a fact's name or a group of words, what belongs to it, and what follows from it. */
  readonly items?: readonly { readonly label: string; readonly lines?: readonly string[]; readonly verdict?: string }[]
  readonly lines?: readonly string[]
  readonly rhyme?: readonly string[]
}
