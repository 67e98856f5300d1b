import { expect, test } from 'vitest'
import { STARTER_WORKS } from '#content/works/works.ts'
import { parseWorkQuery } from '#records/work.ts'
import { checkContent } from '#server/works/content.ts'
import { publicList, readList } from '#server/works/lists.ts'
import { emptyDatabase } from './empty-database.ts'
import { loadStarterWorks } from './starter-data.ts'

test('every start brings the starter works up to date, and leaves what people think of them', async () => {
  const db = await emptyDatabase()
  const [first, second] = STARTER_WORKS.filter(({ kind }) => kind === 'wiring')
  const shown = async () => {
    const query = parseWorkQuery({ workType: 'new' })
    const { records } = await readList(db, publicList('wiring', query), query)
    return records.map(({ title, likeCount, imageWidth }) => [title, likeCount, imageWidth])
  }
  await loadStarterWorks(db, [first!, second!])
  await db.query('update works set like_count = 3')
  await loadStarterWorks(db, [{ ...first!, title: '新标题' }])
  expect(await shown()).toEqual([['新标题', 3, first!.width]])
  await db.close()
})

test('their editors can open them', () => {
  for (const { kind, config } of STARTER_WORKS) checkContent(kind, config)
})
