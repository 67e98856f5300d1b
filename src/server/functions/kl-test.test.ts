import { afterAll, beforeAll, expect, test } from 'vitest'
import type { FieldText } from '#content/questions/question.ts'
import type { BankQuestion, QuestionList } from '#records/exam.ts'
import { loadQuestions } from '#server/database/starter-data.ts'
import { type Person, testCloud } from '#server/testing.ts'

const text = (key: string) => ({ key, stem: `${key}?`, analysis: `${key}.`, point: 'trap' })
const range = (count: number, start = 1) => Array.from({ length: count }, (_, index) => start + index)

/** A field with judgments that are prone to errors now and then, and choices. */
const field = (key: string, judgments: number, choices: number): FieldText => ({
  key,
  name: `field ${key}`,
  judgments: range(judgments).map((n) => ({
    ...text(`${key}-j${n}`),
    answer: n % 2 > 0,
    ...(n % 10 === 1 && { prone: true }),
  })),
  choices: range(choices).map((n) => ({
    ...text(`${key}-c${n}`),
    options: ['a', 'b', 'c', 'd'],
    answer: 'C',
    lean: true,
  })),
})

let cloud: Awaited<ReturnType<typeof testCloud>>
let ann: Person
let ben: Person
let cat: Person
const load = (...fields: FieldText[]) => cloud.db.tx((queries) => loadQuestions(queries, fields))
beforeAll(async () => {
  cloud = await testCloud()
  ann = await cloud.signIn('13800000001')
  ben = await cloud.signIn('13800000002')
  cat = await cloud.signIn('13800000003')
  await load(field('law', 50, 20), field('shock', 40, 25))
})
afterAll(() => cloud.close())

const ask = async ({ call }: Person, type: string, data: object = {}) => (await call('klTest-app', type, data)).data
const list = async (who: Person, data: object = {}) =>
  (await ask(who, 'getQuestionList', { pageSize: 10, pageNumber: 1, ...data })) as QuestionList
const ids = (records: BankQuestion[]) => records.map(({ _id }) => _id)

test('a question comes as the quiz reads it', async () => {
  expect((await list(ann, { type: 2 })).records[0]).toEqual({
    _id: 'law-j1',
    type: 2,
    stem: 'law-j1?',
    options: [],
    answer: '正确',
    analysis: 'law-j1.',
    error_point: 'trap',
    isFavorite: false,
    sort: 1,
  })
  const [choice] = (await list(ann, { type: 1, category_id: 'shock' })).records
  expect(choice).toMatchObject({ _id: 'shock-c1', answer: 'C', options: { 2: { key: 'C', val: 'c' }, length: 4 } })
})

const lists: [string, object, number, string, string][] = [
  ['the whole bank', {}, 135, 'law-j1', 'shock-c25'],
  ['judgments', { type: 2 }, 90, 'law-j1', 'shock-j40'],
  ['a field', { category_id: 'shock' }, 65, 'shock-j1', 'shock-c25'],
  ['what is often wrong', { category_id: 'is_error_prone' }, 9, 'law-j1', 'shock-j31'],
  ['the lean bank', { category_id: 'is_lean_bank' }, 45, 'law-c1', 'shock-c25'],
]
for (const [name, query, total, first, last] of lists) {
  test(`${name}: every question has its place, page by page`, async () => {
    const pages = []
    for (let pageNumber = 1; (pageNumber - 1) * 10 < total; pageNumber++)
      pages.push(await list(ann, { ...query, pageNumber }))
    const records = pages.flatMap((page) => page.records)
    expect(pages[0]!.total).toBe(total)
    expect(records.map(({ sort }) => sort)).toEqual(range(total))
    expect([ids(records)[0], ids(records).at(-1)]).toEqual([first, last])
  })
}

test('a book of wrong answers is emptied in one go: nothing skipped, nothing twice', async () => {
  const wrong = range(30).map((n) => `law-j${n}`)
  for (const id of [...wrong, wrong[0]]) await ask(ann, 'addErrorQuestion', { id })
  expect((await list(ben, { isError: true })).total).toBe(0)
  const seen: string[] = []
  for (let after = ''; seen.length < 30; ) {
    const { records, next } = await list(ann, { isError: true, after })
    for (const { _id: id } of records) {
      seen.push(id)
      expect(await ask(ann, 'removeErrorQuestion', { id })).toEqual({ success: true })
    }
    after = next
  }
  expect(seen).toEqual(wrong)
  expect((await list(ann, { isError: true })).total).toBe(0)
})

test('favourites are one’s own, and marked wherever the question is shown', async () => {
  for (const isFav of [true, true]) await ask(ann, 'setFavorites', { id: 'shock-c2', isFav })
  expect((await list(ann, { isFav: true })).records).toMatchObject([{ _id: 'shock-c2', isFavorite: true, sort: 1 }])
  expect(await ask(ann, 'getAllFavId')).toEqual({ records: [{ question_id: 'shock-c2' }] })
  expect(await ask(ben, 'getAllFavId')).toEqual({ records: [] })
  await ask(ann, 'setFavorites', { id: 'shock-c2', isFav: false })
  expect((await list(ann, { isFav: true })).records).toEqual([])
})

test('a paper has 70 judgments and 30 choices, drawn anew each time', async () => {
  const [one, other] = [await ask(ann, 'getExamQuestionList'), await ask(ann, 'getExamQuestionList')]
  expect(one.records.map(({ type }: BankQuestion) => type)).toEqual([...range(70).fill(2), ...range(30).fill(1)])
  expect(new Set(ids(one.records)).size).toBe(100)
  expect(one.records[99].sort).toBe(100)
  expect(ids(one.records)).not.toEqual(ids(other.records))
})

const exam = (start: number, judgments: number, choices: number, errors = '') => ({
  judge_question_score: judgments,
  single_choice_score: choices,
  unfinished_question_num: 1,
  wrong_question_num: 99 - judgments - choices,
  correct_question_num: judgments + choices,
  exam_end_time: start + 6_000_000,
  exam_start_time: start,
  actual_use_seconds: 6000,
  pass_status: 1,
  error_questions: errors,
  user_score: 100,
})

test('an exam counts once, by the sum of its parts; its wrong answers stay, also when they have left the bank', async () => {
  for (const [start, judgments, choices] of [
    [1000, 60, 20],
    [1000, 60, 20],
    [2000, 60, 19],
  ] as const) {
    expect(await ask(ann, 'addExamRecord', exam(start, judgments, choices, 'shock-c3,law-j2,law-j1'))).toEqual({
      success: true,
    })
  }
  expect(await ask(ann, 'addExamRecord', exam(0, 0, 0))).toMatchObject({ reasonCode: 'INPUT_INVALID' })
  const { examStats, records } = await ask(ann, 'getExamRecordList')
  expect(examStats).toEqual({ averageScore: 79.5, examCount: 2, passCount: 1, totalErrors: 39 })
  expect(records).toMatchObject([
    { exam_start_time: 2000, user_score: 79, pass_status: 0, actual_use_seconds: 5400 },
    { exam_start_time: 1000, user_score: 80, pass_status: 1 },
  ])

  await load({ ...field('law', 50, 20), judgments: field('law', 50, 20).judgments.slice(1) }, field('shock', 40, 25))
  expect((await list(ann)).total).toBe(134)
  const review = { exam_id: records[0]._id, pageSize: 100 }
  expect(ids((await list(ann, review)).records)).toEqual(['shock-c3', 'law-j2', 'law-j1'])
  expect((await list(ben, review)).records).toEqual([])
  await load(field('law', 50, 20), field('shock', 40, 25))
  expect((await list(ann)).records[0]).toMatchObject({ _id: 'law-j1' })
})

test('an exam whose answer got lost counts as it was handed in last', async () => {
  const first = exam(1000, 60, 19, 'law-j1,law-j2')
  const last = { ...exam(1000, 61, 19, 'law-j2'), exam_end_time: first.exam_end_time + 1, actual_use_seconds: 300 }
  const seen = []
  for (const sent of [first, last, first]) {
    await ask(cat, 'addExamRecord', sent)
    seen.push((await ask(cat, 'getExamRecordList')).records)
  }
  const [{ _id }] = seen[0]
  expect(seen[1]).toEqual([{ _id, exam_start_time: 1000, user_score: 80, pass_status: 1, actual_use_seconds: 300 }])
  expect(seen[2]).toEqual(seen[1])
  expect(ids((await list(cat, { exam_id: _id })).records)).toEqual(['law-j2'])
})

test('new questions come last, and newer texts replace the older', async () => {
  const law = field('law', 51, 20)
  await load(
    { ...law, judgments: law.judgments.map((question) => ({ ...question, stem: `new ${question.key}` })) },
    field('shock', 40, 25),
  )
  expect(await list(ann, { pageNumber: 14 })).toMatchObject({
    total: 136,
    records: { 5: { _id: 'law-j51', sort: 136 } },
  })
  expect((await list(ann)).records[0]!.stem).toBe('new law-j1')
  expect(await ask(ann, 'getCategoryList')).toEqual({
    records: [
      { _id: 'law', name: 'field law', question_count: 71 },
      { _id: 'shock', name: 'field shock', question_count: 65 },
    ],
  })
  await load(field('law', 50, 20), field('shock', 40, 25))
})

test('a place in a list is kept a user, never past its end', async () => {
  const send = (category_id: string, question_sort_no: number) =>
    ask(ann, 'setProgress', { category_id, question_sort_no })
  for (const [category, place] of [
    ['tfq', 5],
    ['tfq', 12],
    ['scq', 900],
    ['law', 3],
    ['gone', 3],
  ] as const) {
    expect(await send(category, place)).toEqual({ success: true })
  }
  const kept = { law: 3, scq: 45, tfq: 12 }
  const read = async (who: Person) =>
    Object.fromEntries(
      (await ask(who, 'getProgress')).records.map((one: Record<string, unknown>) => [
        one.category_id,
        one.question_sort_no,
      ]),
    )
  expect([await read(ann), await read(ben)]).toEqual([kept, {}])
  await load(field('law', 1, 1), field('shock', 1, 1))
  expect(await read(ann)).toEqual({ law: 2, scq: 2, tfq: 2 })
})
