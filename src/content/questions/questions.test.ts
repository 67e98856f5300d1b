import { expect, test } from 'vitest'
import { QUESTION_FIELDS } from './index.ts'

const fields = QUESTION_FIELDS.filter(({ judgments, choices }) => judgments.length + choices.length > 0)
const all = fields.flatMap(({ judgments, choices }) => [...judgments, ...choices])

/** Punctuation and spaces don't make another question; a decimal point does. */
const plain = (text: string) => text.replace(/[\s，。、；：？！“”（）()《》,]|\.(?!\d)/g, '')

const repeated = (texts: readonly string[]) => texts.filter((text, at) => texts.indexOf(text) !== at)

test('every question has a key of its own field and is asked once', () => {
  expect(repeated(all.map(({ key }) => key))).toEqual([])
  expect(repeated(all.map(({ stem }) => plain(stem)))).toEqual([])
  for (const { key: field, judgments, choices } of fields) {
    expect(judgments.filter(({ key }) => !RegExp(`^${field}-j\\d+$`).test(key))).toEqual([])
    expect(choices.filter(({ key }) => !RegExp(`^${field}-c\\d+$`).test(key))).toEqual([])
  }
})

test('every question is explained, and a choice has four different options', () => {
  const bare = all.filter(({ stem, analysis, point }) => !stem.trim() || analysis.length < 10 || point.length < 4)
  expect(bare.map(({ key }) => key)).toEqual([])
  const choices = fields.flatMap(({ choices }) => choices)
  expect(choices.filter(({ options }) => new Set(options.map(plain)).size < 4).map(({ key }) => key)).toEqual([])
})

test('neither the place nor the length of an option, nor a habit of true or false, betrays the answer', () => {
  for (const { name, judgments, choices } of fields) {
    const isTrue = judgments.filter(({ answer }) => answer).length / judgments.length
    if (judgments.length >= 20) expect(isTrue, name).toSatisfy((share: number) => share > 0.4 && share < 0.6)
    if (choices.length < 12) continue
    for (const letter of 'ABCD') {
      const share = choices.filter(({ answer }) => answer === letter).length / choices.length
      expect(share, `${name} ${letter}`).toSatisfy((share: number) => share > 0.12 && share < 0.4)
    }
    const longest = choices.filter(({ options, answer }) => {
      const right = options['ABCD'.indexOf(answer)]!.length
      return options.every((option, at) => 'ABCD'[at] === answer || option.length < right)
    })
    expect(longest.length / choices.length, name).toBeLessThan(0.45)
  }
})
