import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ExerciseText } from '#content/exercises/exercise.ts'
import type { Action } from '#server/actions.ts'
import { type Person, testCloud } from '#server/testing.ts'
import { exercise, exerciseV2 } from './exercises.ts'

const one = (key: string, fields: Partial<ExerciseText> = {}): ExerciseText => ({
  key,
  type: 3,
  title: key,
  desc: '',
  level: 2,
  info: '',
  schematicUrl: 's.png',
  imgUrl: 'i.png',
  config: 'RAW:{}',
  ...fields,
})
const EXERCISES = [
  ...Array.from({ length: 16 }, (_, index) => one(`step-${index + 1}`)),
  one('exam', { type: 4, schemaConfig: 'RAW:{"a":1}' }),
  one('school', { channel: 'demo' }),
]
const { list, getInfoById } = exerciseV2(EXERCISES)
const { stady } = exercise(EXERCISES)

let cloud: Awaited<ReturnType<typeof testCloud>>
let ann: Person
beforeAll(async () => {
  cloud = await testCloud()
  ann = await cloud.signIn('13800000001')
})
afterAll(() => cloud.close())

const run = async (action: Action, data: object) =>
  // biome-ignore lint/suspicious/noExplicitAny: each action answers something else
  (await action({ sessionToken: ann.sessionToken, ...data }, { ...cloud.cloud, address: '' })) as any
const titles = (answer: { records: { title: string }[] }) => answer.records.map(({ title }) => title)

test('a list holds one kind, page by page; a school has exercises of its own', async () => {
  const page = (data: object) => run(list, { type: 3, pageSize: 15, ...data })
  expect(await page({ pageNumber: 1 })).toMatchObject({ total: 16, records: { length: 15 } })
  expect(titles(await page({ pageNumber: 2 }))).toEqual(['step-16'])
  expect(titles(await page({ channel_code: 'demo' }))).toEqual(['school'])
  expect(titles(await page({ channel_code: 'other' }))).toEqual([])
  expect(titles(await page({ type: 1 }))).toEqual([])
})

test('a run counts; only the whole record holds what is wired', async () => {
  expect(await run(stady, { id: 'exam' })).toEqual({ stadyCount: 1 })
  await run(stady, { id: 'exam' })
  const [card] = (await run(list, { type: 4 })).records
  expect(card).toMatchObject({ _id: 'exam', stadyCount: 2, hasSchematic: true })
  expect(card).not.toHaveProperty('config')
  expect(await run(getInfoById, { id: 'exam' })).toEqual({
    ...card,
    config: 'RAW:{}',
    schemaConfig: 'RAW:{"a":1}',
    broadConfig: '',
  })
  await expect(run(getInfoById, { id: 'nope' })).rejects.toThrow('练习不存在')
})

test('a course has the link that the settings give it, or none', async () => {
  cloud.settings.courseLinks = { 1000: 'https://example.com/videos' }
  const link = async (id: unknown) => (await ann.call('videoResources', 'getResource', { id })).data
  expect(await link(1000)).toEqual({ success: true, url: 'https://example.com/videos' })
  expect(await link(2000)).toEqual({ success: false, url: '' })
  const guest = await cloud.call('videoResources', 'getResource', { id: 1000 })
  expect(guest.data, 'a guest hears only that there is one').toEqual({ success: true, url: '' })
  expect((await ann.call('componentWiki', 'getContent', { enName: 'toString' })).data).toEqual({ content: '' })
})
