/*
 * Checks the exam rules against the question bank: statements containing a label's words must
 * mostly have the answer the rule promises.
 */
import { expect, test } from 'vitest'
import { QUESTION_FIELDS } from '#content/questions/index.ts'
import { FALSE_RULES } from './false-statements.ts'
import { TRUE_RULES } from './true-statements.ts'

const judgments = QUESTION_FIELDS.flatMap((field) => field.judgments)

test('words that are said to decide a judgment do so in at least four of five questions', () => {
  for (const [{ sections }, verdict] of [
    [TRUE_RULES, true],
    [FALSE_RULES, false],
  ] as const)
    for (const { label, words } of sections.flatMap(({ items = [] }) => items)) {
      // An item of either rule set needs its words pattern here, although the type makes it
      // optional.
      const found = judgments.filter(({ stem }) => words!.test(stem))
      expect(found.length, label).toBeGreaterThanOrEqual(10)
      // With ten matches, eight agreeing answers pass and seven fail.
      expect(found.filter(({ answer }) => answer === verdict).length / found.length, label).toBeGreaterThanOrEqual(0.8)
    }
})
