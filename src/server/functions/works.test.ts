/*
 * Runs the calls for works, blocks and reports against a test cloud with a database and a clock
 * that tests move by hand. Three people sign in once and are shared by the tests, while works and
 * blocks are cleared before each. Works are made through the same add call that an app uses; SQL
 * serves for states that are awkward to reach by calls, and for looking at rows. In replies,
 * success 0 means that the call went well. The tests share one database and clock, so they can't
 * run at the same time.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { randomId } from '#records/random-id.ts'
import { SAVED_ELSEWHERE, type SaveNotes, type WorkCard, type WorkList, type WorkRecord } from '#records/work.ts'
import { runJobs } from '#server/jobs.ts'
import { type Person, testCloud } from '#server/testing.ts'

const DAY = 24 * 60 * 60 * 1000

/**
 * Set once before the first test. What a test does to these sessions or to the clock carries over
 * to the next one.
 */
let cloud: Awaited<ReturnType<typeof testCloud>>
let ann: Person
let ben: Person
let cem: Person
beforeAll(async () => {
  cloud = await testCloud()
  ;[ann, ben, cem] = (await Promise.all(['13800000001', '13800000002', '13800000003'].map(cloud.signIn))) as [
    Person,
    Person,
    Person,
  ]
})
afterAll(() => cloud.close())
// Users and uploads are not cleared, so a test that counts uploads has to compare with the number
// it found at its start.
beforeEach(async () => {
  await cloud.db.query('delete from works')
  await cloud.db.query('delete from user_blocks')
})

/** Saves a work with a thumbnail of its own; each is newer than the one before. */
async function save(
  { call, id }: Person,
  title: string,
  { isPublished = true, kind = 'works-app', sprites = '{}' } = {},
) {
  // Moves the clock by a second, so that no two works saved in a row share a time and newest first
  // has one right order.
  cloud.pass(1000)
  // The folder has to fit the kind, because saving checks the picture against the thumbnails of
  // that kind.
  const folder = { 'works-app': 'work-thumb', 'codeWorks-app': 'ladder-logic-thumb' }[kind]
  const imageUrl = `${folder}/${folder}-${randomId()}.png`
  // Adding a work requires an uploaded file of the caller's own, so its row is put in first. The
  // size of 300 by 200 is what the card test expects back.
  await cloud.db.query(
    'insert into uploads (path, user_id, stored_at, width, height) values ($1, $2, now(), 300, 200)',
    [imageUrl, id],
  )
  const work = { title, imageUrl, isPublished, config: 'RAW:{}', sprites, spriteCount: 3, sceneType: '1' }
  return (await call(kind, 'add', work)).data.id as string
}

const titles = ({ records }: WorkList) => records.map(({ title }) => title)
/**
 * Takes anything with a call method, so passing the cloud itself asks as a guest. The given data
 * comes last and can replace the defaults.
 */
const list = async (who: Pick<Person, 'call'>, data: object = {}, kind = 'works-app') =>
  (await who.call(kind, 'list', { workType: 'new', pageSize: 10, ...data })).data as WorkList

test('a card holds what it shows, and neither the content nor more of its maker than everybody may know', async () => {
  const id = await save(ann, '自锁')
  const [card] = (await list(cloud)).records as [WorkCard]
  // toEqual fails on a surplus field as well, so any further detail about the maker that slipped
  // into a card would be noticed here.
  expect(card).toEqual({
    _id: id,
    title: '自锁',
    description: '',
    imageUrl: expect.stringMatching(/^work-thumb\//),
    imageWidth: 300,
    imageHeight: 200,
    isPublished: true,
    sprites: '',
    spriteCount: 3,
    sceneType: '1',
    createdAt: expect.any(Number),
    isHot: 0,
    isLike: false,
    likeCount: 0,
    isFav: false,
    favCount: 0,
    creatorUserId: ann.id,
    workCreatedBy: { _id: ann.id, userName: expect.stringMatching(/^用户/), avatar: '' },
  })
  // The page differs from the card in three things: sprites are filled in, and config and the time
  // of the last save are added.
  const whole = (await cloud.call('works-app', 'getWorkById', { id })).data
  expect(whole).toEqual({ ...card, sprites: '{}', config: 'RAW:{}', lastSavedAt: expect.any(Number) })
})

test('a card shows the small picture of its work, or a bearable one; its page the whole', async () => {
  const id = await save(ann, '梯形图')
  const [card] = (await list(cloud)).records as [WorkCard]
  const upload = async (name: string, width: number, height: number) => {
    const path = `work-thumb/work-thumb-${name.repeat(32)}.png`
    await cloud.db.query(
      'insert into uploads (path, user_id, stored_at, width, height) values ($1, $2, now(), $3, $4)',
      [path, ann.id, width, height],
    )
    return path
  }
  const imageUrl = await upload('h', 500, 30_000)
  // Sprites are sent anew because the card carries an empty string for them; spreading the card
  // alone would save that over the real ones.
  const update = (cardUrl?: string) =>
    ann.call('works-app', 'update', { ...card, id, imageUrl, cardUrl, config: 'RAW:{}', sprites: '{}' })
  // Gives the picture on the card first and the one on the work's page second.
  const shown = async () => {
    const [{ imageUrl: small }] = (await list(cloud)).records as [WorkCard]
    return [small, (await cloud.call('works-app', 'getWorkById', { id })).data.imageUrl]
  }
  await update()
  // A picture of 500 by 30,000 has 15 million pixels. Without a small one beside it the card stays
  // empty, while the page still gets the whole.
  expect(await shown()).toEqual(['', imageUrl])
  // 1001 by 1000 makes 1,001,000 pixels, too many for a card picture; the 350,000 of the next one
  // are accepted.
  expect((await update(await upload('l', 1001, 1000))).data.reasonCode).toBe('FILE_INVALID')
  const small = await upload('s', 500, 700)
  await update(small)
  expect(await shown()).toEqual([small, imageUrl])
  // The jobs must leave the small picture alone, as the work still refers to it in card_url.
  cloud.pass(2 * DAY)
  await runJobs(cloud.cloud)
  expect(await cloud.db.query('select 1 from uploads where path = $1', [small])).toHaveLength(1)
})

test('the square shows what is published, newest first, or by marks, likes and favourites', async () => {
  const ids = []
  for (const title of ['1', '2', '3', '4']) ids.push(await save(ann, title))
  await save(ann, 'draft', { isPublished: false })
  // The status belongs to lists of one's own works; on the square it changes nothing, and the
  // draft stays hidden for each value.
  for (const statusType of ['created', 'publish', undefined]) {
    expect(titles(await list(ben, { statusType }))).toEqual(['4', '3', '2', '1'])
  }
  await ben.call('works-app', 'setLikes', { id: ids[1], isLike: true })
  for (const who of [ben, cem]) await who.call('works-app', 'setFavorites', { id: ids[0], isFav: true })
  // Now the first work has two favourites, the second a like, the third the hot mark and the
  // fourth nothing. The expected order is the reverse of newest first, so age alone can't produce
  // it.
  await cloud.db.query('update works set is_hot = true where id = $1', [ids[2]])
  expect(titles(await list(ben, { workType: 'hot' }))).toEqual(['1', '2', '3', '4'])
})

test('a keyword is found in titles as it stands', async () => {
  for (const title of ['100% 自锁', 'KM1_正反转', "O'Neil", 'km2']) await save(ann, title)
  // Results come newest first; reversing them gives the order in which the titles were saved.
  const found = async (keyWord: string) => titles(await list(cloud, { keyWord })).reverse()
  // As a pattern, % and _ would match far more than one title, and .* below would match all four
  // as a regular expression.
  expect(await found('%')).toEqual(['100% 自锁'])
  expect(await found('_')).toEqual(['KM1_正反转'])
  expect(await found("'")).toEqual(["O'Neil"])
  // Spaces around the keyword are dropped and case doesn't matter, so both KM1 and km2 are found.
  expect(await found(' Km')).toEqual(['KM1_正反转', 'km2'])
  expect(await found('.*')).toEqual([])
})

test('ladder programs can be asked for by their dialect', async () => {
  for (const sprites of ['fx', 'siemens']) await save(ann, sprites, { kind: 'codeWorks-app', sprites })
  // For this kind the card does carry the sprites, which hold the name of the dialect, whereas the
  // other kind leaves them empty on cards.
  expect((await list(cloud, { sprites: 'fx' }, 'codeWorks-app')).records).toMatchObject([
    { title: 'fx', sprites: 'fx' },
  ])
  const { data } = await ann.call('codeWorks-app', 'myWorksList', {
    statusType: 'publish',
    sprites: 'siemens',
    pageSize: 50,
  })
  expect(titles(data)).toEqual(['siemens'])
})

for (const workType of ['new', 'hot']) {
  test(`whoever scrolls sees nothing twice and misses nothing while works come and go (${workType})`, async () => {
    const ids = []
    // Every fifth work is cem's: 5, 10, 15, 20 and 25. The first page then shows 25 down to 16.
    for (let n = 1; n <= 25; n++) ids.push(await save(n % 5 ? ann : cem, `${n}`))
    const first = await list(ben, { workType })
    expect(first).toMatchObject({ total: 25, records: { length: 10 } })
    // Of those that were shown some go, and new ones come before them.
    await ann.call('works-app', 'publish', { id: ids[23], isPublished: false })
    // Index 15 is the work titled 16, the last on the first page. Going on after it must work
    // although it is gone.
    await ann.call('works-app', 'delete', { id: ids[15] })
    await ben.call('users-app', 'blockUser', { blockedUserId: cem.id })
    await save(ann, 'new')
    const second = await list(ben, { workType, pageNumber: 2, after: first.next })
    const third = await list(ben, { workType, pageNumber: 3, after: second.next })
    // Counting off ten rows instead would start at 11, since new, 23, 22, 21, 19, 18, 17, 14, 13
    // and 12 now come first, and so would miss 14, 13 and 12. The works of cem drop out because of
    // the block. The twelve that are left fill one page of ten and one of two.
    expect([...titles(second), ...titles(third)].map(Number)).toEqual([14, 13, 12, 11, 9, 8, 7, 6, 4, 3, 2, 1])
    expect(third.next).toBe('')
  })
}

test('pages by their number hold each work once, also those that are alike', async () => {
  for (let n = 1; n <= 12; n++) await save(ann, `${n}`)
  // With equal times the order needs a further key; otherwise each page query could sort the ties
  // differently and repeat or drop a work.
  await cloud.db.query('update works set published_at = now()')
  const pages = await Promise.all([1, 2, 3].map((pageNumber) => list(cloud, { pageSize: 5, pageNumber })))
  expect(new Set(pages.flatMap(titles)).size).toBe(12)
})

test('whoever has a work open twice is asked before an older drawing replaces a newer one', async () => {
  const id = await save(ann, '自锁')
  const read = async () => (await ann.call('works-app', 'getWorkById', { id })).data as WorkRecord
  // The time of saving is split off, so that a call carries one only where its notes say so.
  const { lastSavedAt, ...opened } = await read()
  const send = async (type: string, config: string, notes: SaveNotes & { id?: string }) => {
    const reply = await ann.call('works-app', type, { ...opened, config: `RAW:{"drawn":"${config}"}`, ...notes })
    // Gives the reason of a refusal, or else the new time of saving, so one value tells how the
    // call ended.
    return reply.data.reasonCode ?? reply.data.lastSavedAt
  }
  const drawn = async () => JSON.parse((await read()).config.slice(4)).drawn

  // Two at once, and clocks that differ: one of them comes first.
  cloud.pass(-5000)
  // The clock is five seconds behind, so the first to write gets the stored time plus one
  // millisecond. That is later than what the second one knows, and its request id differs too, so
  // it is refused.
  const both = await Promise.all(
    ['phone', 'tablet'].map((name) => send('update', name, { id, lastSavedAt, requestId: name })),
  )
  expect(both).toContain(SAVED_ELSEWHERE)
  const newest = (await read()).lastSavedAt
  expect(both).toContain(newest)
  expect(newest).toBeGreaterThan(lastSavedAt)

  // Likes, a new name and publishing change no drawing.
  await ben.call('works-app', 'setLikes', { id, isLike: true })
  // None of these moves the time of saving, so the next save may still name the same time.
  await ann.call('works-app', 'reName', { id, title: '点动' })
  for (const isPublished of [false, true]) await ann.call('works-app', 'publish', { id, isPublished })
  // The answer to this one gets lost: the next try, with what was drawn meanwhile, knows no more than the first.
  await send('update', 'lost', { id, lastSavedAt: newest, requestId: 'r1' })
  // The stored time is past `newest` by now, yet the last save bears the same request id, so this
  // counts as the same save and goes through.
  expect(await send('update', 'again', { id, lastSavedAt: newest, requestId: 'r1' })).toBeGreaterThan(newest)
  expect(await drawn()).toBe('again')
  // The same old time under another request id meets neither condition.
  expect(await send('update', 'tablet', { id, lastSavedAt: newest, requestId: 'r2' })).toBe(SAVED_ELSEWHERE)
  // Older apps tell no time.
  await send('update', 'older app', { id })
  // Without a time there is nothing to compare, so the save is taken as it comes.
  expect(await drawn()).toBe('older app')
  // The save of the older app named no request, so r1 is no longer the last one and its old time
  // counts against it.
  expect(await send('update', 'again', { id, lastSavedAt: newest, requestId: 'r1' })).toBe(SAVED_ELSEWHERE)
  await ann.call('works-app', 'delete', { id })
  // The update leaves deleted works out, and so does the lookup after it, which is why the answer
  // is not found instead of saved elsewhere.
  expect(await send('update', 'again', { id, lastSavedAt: newest, requestId: 'r1' })).toBe('WORK_NOT_FOUND')
})

test('a new work whose answer got lost is not saved over what another device has made of it', async () => {
  const opened = (await ann.call('works-app', 'getWorkById', { id: await save(ann, '自锁') })).data
  // A time of 0 is older than any save, so a repeated add can get through by its request id alone.
  const add = async () => (await ann.call('works-app', 'add', { ...opened, requestId: 'r3', lastSavedAt: 0 })).data
  const { id, lastSavedAt } = await add()
  const again = await add()
  // The second add runs into the row of the first and updates it: the id stays, and the time moves
  // on by at least a millisecond.
  expect(again).toEqual({ id, lastSavedAt: expect.any(Number) })
  expect(again.lastSavedAt).toBeGreaterThan(lastSavedAt)
  await ann.call('works-app', 'update', { ...opened, id, ...again, requestId: 'r4' })
  // The update above left r4 as the last request, so r3 no longer matches and the newer content
  // stays.
  expect((await add()).reasonCode).toBe(SAVED_ELSEWHERE)
})

test('a like and a favourite count once a user, however often and however fast they are sent', async () => {
  const id = await save(ann, '自锁')
  for (const [type, flag, count] of [
    ['setLikes', 'isLike', 'likeCount'],
    ['setFavorites', 'isFav', 'favCount'],
  ] as const) {
    const send = ({ call }: Person, value: boolean) => call('works-app', type, { id, [flag]: value })
    // The calls meet on the same row, which each locks before counting; three likes by ben and one
    // by cem make two.
    const replies = await Promise.all([send(ben, true), send(ben, true), send(cem, true), send(ben, true)])
    for (const reply of replies) expect(reply).toMatchObject({ success: 0, data: { id } })
    // A repeated mark adds nothing, but the answer still carries the current count.
    expect((await send(ben, true)).data).toEqual({ id, count: 2 })
    expect((await list(ben)).records[0]).toMatchObject({ [flag]: true, [count]: 2 })
    expect((await list(ann)).records[0]).toMatchObject({ [flag]: false, [count]: 2 })
    // Ben's two removals count once, and ann never had a mark to take away, so 2 becomes 1 and not
    // less.
    await Promise.all([send(ben, false), send(ben, false), send(ann, false)])
    expect((await list(ben)).records[0]).toMatchObject({ [flag]: false, [count]: 1 })
    expect((await send(cem, false)).data).toEqual({ id, count: 0 })
  }
})

test('what somebody keeps is theirs to see while it is published and its maker is welcome', async () => {
  const [one, two, three] = [await save(ann, '1'), await save(ann, '2'), await save(cem, '3')]
  for (const id of [two, three, one]) {
    // Sets the marks apart in time. They are listed by when they were made, latest first: marking
    // 2, 3 and 1 gives 1, 3, 2.
    cloud.pass(1000)
    await ben.call('works-app', 'setFavorites', { id, isFav: true })
  }
  const kept = async () => titles((await ben.call('works-app', 'myWorksList', { statusType: 'collection' })).data)
  expect(await kept()).toEqual(['1', '3', '2'])
  await ann.call('works-app', 'publish', { id: two, isPublished: false })
  await ben.call('users-app', 'blockUser', { blockedUserId: cem.id })
  expect(await kept()).toEqual(['1'])
  await ben.call('users-app', 'unblockUser', { blockedUserId: cem.id })
  // Blocking hides a favourite without deleting it, so 3 returns, while 2 stays away because it is
  // still withdrawn.
  expect(await kept()).toEqual(['1', '3'])
})

test('the works of a blocked account are gone for everybody else until it is freed', async () => {
  const id = await save(ann, '自锁')
  await ben.call('works-app', 'setFavorites', { id, isFav: true })
  const seenBy = async ({ call }: Pick<Person, 'call'>) => {
    const lists = [
      await call('works-app', 'list', { workType: 'hot' }),
      await call('works-app', 'getWorksListByUserId', { userId: ann.id }),
      await call('works-app', 'myWorksList', { statusType: 'collection' }),
    ]
    const opened = await call('works-app', 'getWorkById', { id })
    // Three list lengths, then the success code of opening the work: 0 when it opens and 1 when it
    // is refused.
    return [...lists.map(({ data }) => data.records.length), opened.success]
  }
  const block = (isBlocked: boolean) =>
    cloud.db.query('update users set is_blocked = $2 where id = $1', [ann.id, isBlocked])
  expect(await seenBy(ben)).toEqual([1, 1, 1, 0])
  await block(true)
  expect(await seenBy(ben)).toEqual([0, 0, 0, 1])
  // The maker still opens the work, since one's own works are read without the test for being
  // public.
  expect((await ann.call('works-app', 'getWorkById', { id })).success).toBe(0)
  await block(false)
  expect(await seenBy(ben)).toEqual([1, 1, 1, 0])
})

test('an own work is renamed, published, withdrawn and deleted; a month later its row and thumbnail go', async () => {
  const id = await save(ann, '自锁', { isPublished: false })
  const mine = async (statusType: string) => titles((await ann.call('works-app', 'myWorksList', { statusType })).data)
  const change = async (type: string, data: object) => (await ann.call('works-app', type, { id, ...data })).data
  expect(await change('reName', { title: ' 点动 ' })).toEqual({ id })
  // 31 characters are too many, and a title made of characters that show nothing is refused as
  // well.
  for (const title of ['x'.repeat(31), '\u200b\u3164'])
    expect(await change('reName', { title })).toMatchObject({ reasonCode: 'INPUT_INVALID' })
  expect([await mine('created'), await mine('publish')]).toEqual([['点动'], []])
  await change('publish', { isPublished: true })
  expect([await mine('created'), await mine('publish')]).toEqual([[], ['点动']])

  // Whoever is sorry finds it again, among their drafts.
  await change('delete', {})
  // Deleting also cleared the time of publishing, so what comes back is a draft.
  expect(await change('restore', {})).toEqual({ id })
  expect([await mine('created'), await mine('publish')]).toEqual([['点动'], []])

  // Asked again by a phone that never got the answer.
  for (const _try of [1, 2]) expect(await change('delete', {})).toEqual({ id })
  expect([await mine('created'), await mine('publish'), titles(await list(ann))]).toEqual([[], [], []])
  expect(await change('getWorkById', {})).toMatchObject({ reasonCode: 'WORK_NOT_FOUND' })
  // The left join keeps the row of the work in the result even if its upload were gone already.
  const rows = async () =>
    (await cloud.db.query('select 1 from works left join uploads on path = image_url where works.id = $1', [id])).length
  const thumbnails = async () =>
    (await cloud.db.query('select 1 from uploads where user_id = $1 and unused_since is null', [ann.id])).length
  // Taken after the deletion and before any jobs run, so the final comparison shows that one more
  // thumbnail fell out of use.
  const before = await thumbnails()
  cloud.pass(29 * DAY)
  await runJobs(cloud.cloud)
  expect(await rows()).toBe(1)
  // Together with the 29 days this makes 30: the row outlives the first run of the jobs and goes
  // in the second.
  cloud.pass(DAY)
  await runJobs(cloud.cloud)
  expect([await rows(), await thumbnails()]).toEqual([0, before - 1])
})

test('a creator’s page shows their published works, and none to whoever has blocked them', async () => {
  await save(ann, '1')
  await save(ann, 'draft', { isPublished: false })
  await save(cem, '2')
  const page = async ({ call }: Pick<Person, 'call'>) =>
    (await call('works-app', 'getWorksListByUserId', { userId: ann.id })).data
  for (const who of [cloud, ann, ben])
    expect(await page(who)).toMatchObject({ total: 1, blocked: false, records: [{ title: '1' }] })
  expect((await ben.call('users-app', 'blockUser', { blockedUserId: ann.id })).message).toBe('已屏蔽该用户')
  // A second block of the same person must not fail or alter the result.
  await ben.call('users-app', 'blockUser', { blockedUserId: ann.id })
  expect(await page(ben)).toEqual({ total: 0, records: [], next: '', blocked: true })
  expect(titles(await list(ben))).toEqual(['2'])
  expect((await ann.call('users-app', 'blockUser', { blockedUserId: ann.id })).message).toBe('不能屏蔽自己')
})

test('a report needs one of the reasons, words and a contact, names what exists, and has a limit', async () => {
  const id = await save(ann, '自锁')
  const report = {
    contentType: 'wiring',
    contentId: id,
    reasonCode: 'misleading',
    reportContent: '接线错误',
    contactInfo: '13900000000',
  }
  // Each case changes one field of a valid report, so the message can be traced to that field.
  const send = async (changed: object = {}) =>
    (await ben.call('users-app', 'reportContent', { ...report, ...changed })).message
  // Every plain object inherits toString, so looking the reason up without asking for an own key
  // would find something.
  expect(await send({ reasonCode: 'toString' })).toBe('请选择举报原因')
  expect(await send({ reportContent: '  ' })).toBe('举报内容不能为空')
  expect(await send({ reportContent: 'x'.repeat(301) })).toBe('举报内容不能超过 300 个字')
  expect(await send({ contactInfo: '' })).toBe('联系方式不能为空')
  // The id exists, but as a work of the other kind, so the type has to match as well.
  expect(await send({ contentType: 'ladder' })).toBe('作品不存在或未公开')
  const replies = await Promise.all(Array.from({ length: 21 }, () => send()))
  // Of 21 sent at once 20 pass, so the limit holds for calls that run side by side. The refused
  // reports above have used up none of it.
  expect(replies.filter((message) => message === '举报已提交，我们会尽快处理')).toHaveLength(20)
})

test('who deletes their account takes their likes and favourites along', async () => {
  const id = await save(ann, '自锁')
  // A person for this test alone, because the account is gone at its end.
  const dan = await cloud.signIn('13800000004')
  for (const who of [ben, dan]) {
    await who.call('works-app', 'setLikes', { id, isLike: true })
    await who.call('works-app', 'setFavorites', { id, isFav: true })
  }
  await dan.call('users-app', 'requestAccountDeletion')
  // The request itself deletes nothing yet; the jobs do so once the waiting time is over. Of two
  // likes and two favourites, those of ben remain.
  cloud.pass(4 * DAY)
  await runJobs(cloud.cloud)
  expect((await list(cloud)).records).toMatchObject([{ likeCount: 1, favCount: 1 }])
})

test('whose account another device has taken over hears that of an own draft, and sees all that is public', async () => {
  const draft = await save(ann, '草稿', { isPublished: false })
  const open = await save(ann, '自锁')
  // Signing in again with ann's number ends the session held in `ann`.
  const elsewhere = await cloud.signIn('13800000001')
  const read = async ({ call }: Pick<Person, 'call'>, id: string) => {
    const { success, message } = await call('works-app', 'getWorkById', { id })
    return success === 0 ? 'ok' : message
  }
  expect(await read(ann, draft)).toBe('账号已在其他设备登录，请重新登录')
  expect(await read(ann, open)).toBe('ok')
  expect(titles(await list(ann))).toEqual(['自锁'])
  expect(await read(elsewhere, draft)).toBe('ok')
  for (const stranger of [ben, cloud]) expect(await read(stranger, draft)).toBe('作品不存在或未公开')
  // The later tests need a session that still works, so the new one takes the place of the old.
  ann = elsewhere
})

test('however many search at once, the lists of all others come meanwhile', async () => {
  await save(ann, '自锁')
  const answered: string[] = []
  const ask = async (name: string, data: object) => {
    expect((await list(cloud, data)).total, name).toBe(1)
    answered.push(name)
  }
  // Guests share one address here, so the searches wait for each other, while the plain list goes
  // past that queue.
  const searches = Array.from({ length: 30 }, () => ask('search', { keyWord: '锁' }))
  await Promise.all([...searches, ask('list', {})])
  // The list was asked for last, as the 31st, so being among the first ten answers means that it
  // didn't wait for the searches.
  expect(answered.indexOf('list')).toBeLessThan(10)
})
