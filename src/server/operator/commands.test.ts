/*
 * Runs the operator's commands against one test cloud and checks their effect through the cloud
 * functions that people call. The tests share that cloud and its two accounts, so their order
 * counts: the first leaves no work in the square, because the second expects exactly its own two
 * there. The last one sends its command by way of a folder, as somebody beside a running server
 * does.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { randomId } from '#records/random-id.ts'
import type { WorkList } from '#records/work.ts'
import { type Person, testCloud } from '#server/testing.ts'
import { operate } from './commands.ts'
import { askServer, letOperatorIn } from './door.ts'

let cloud: Awaited<ReturnType<typeof testCloud>>
let ann: Person
let ben: Person
beforeAll(async () => {
  cloud = await testCloud()
  ann = await cloud.signIn('13800000001')
  ben = await cloud.signIn('13800000002')
})
afterAll(() => cloud.close())

/**
 * The image's row goes straight into uploads under the person's id, so no file has to be sent
 * before the work is added.
 */
async function publish({ id, call }: Person, title: string): Promise<string> {
  const imageUrl = `work-thumb/work-thumb-${randomId()}.png`
  await cloud.db.query('insert into uploads values ($1, $2, null, null, now())', [imageUrl, id])
  const work = { title, imageUrl, isPublished: true, config: 'RAW:{}', sprites: '{}', spriteCount: 3, sceneType: '1' }
  return (await call('works-app', 'add', work)).data.id
}

const inSquare = async (workType = 'new') =>
  ((await cloud.call('works-app', 'list', { workType })).data as WorkList).records.map(({ title }) => title)

test('a reported work is found, leaves the square, and its creator is kept out until they are freed', async () => {
  const [bad, good] = [await publish(ann, 'bad'), await publish(ann, 'good')]
  const report = { contentType: 'wiring', contentId: bad, reasonCode: 'spam', contactInfo: 'ben@example.com' }
  // What would clear the operator's screen, and a line that looks like one of ours.
  await ben.call('users-app', 'reportContent', { ...report, reportContent: 'Look\x1b[2J\n  from somebody else' })
  // The escape character becomes one space, and so does the line break, which with the two typed
  // spaces makes three. The forged "from" therefore stays inside the first line.
  expect((await operate(cloud.db, ['reports'])).done).toEqual([
    expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d spam: Look \[2J {3}from somebody else$/),
    `  about "bad" (${bad}) by ${ann.id}, /#/pages/workssquare/work-detail?id=${bad}`,
    `  from ${ben.id}, contact: ben@example.com`,
  ])

  const { done, refused } = await operate(cloud.db, ['withdraw', bad, "'; drop table works"])
  expect(done).toEqual([expect.stringContaining(ann.id)])
  expect(refused).toEqual(["'; drop table works: there is no such work in the square."])
  expect(await inSquare()).toEqual(['good'])

  // Blocking hides the works without withdrawing them: once ann is free, "good" is back by itself,
  // while "bad" stays out.
  await operate(cloud.db, ['block', '13800000001'])
  expect(await inSquare()).toEqual([])
  expect((await ann.call('works-app', 'publish', { id: bad, isPublished: true })).message).toBe('用户已被封禁')
  await operate(cloud.db, ['unblock', ann.id])
  expect(await inSquare()).toEqual(['good'])
  await ann.call('works-app', 'delete', { id: good })
})

test('a recommended work comes first among equals', async () => {
  const older = await publish(ben, 'older')
  await publish(ben, 'newer')
  await operate(cloud.db, ['hot', older])
  expect(await inSquare('hot')).toEqual(['older', 'newer'])
  await operate(cloud.db, ['not-hot', older])
  expect(await inSquare('hot')).toEqual(['newer', 'older'])
})

test('a school’s accounts get its code, and no other', async () => {
  const codes = () =>
    Promise.all([ann, ben].map(async ({ call }) => (await call('users-app', 'getUserInfo')).data.channel_code))
  // A list that was saved on Windows.
  const told = await operate(cloud.db, ['channel', 'demo', '\ufeff13800000001\r', '13900000000', ben.id])
  expect(told.refused).toEqual(['13900000000: nobody has an account with this id or phone number.'])
  expect(await codes()).toEqual(['demo', 'demo'])
  // "constructor" is a name that plain objects inherit, so it must not pass for a code. The empty
  // code is dropped before the command sees it, which makes ann's id the code, and that is unknown
  // too.
  for (const code of ['other', 'constructor', '']) {
    expect(await operate(cloud.db, ['channel', code, ann.id])).toMatchObject({
      done: [],
      refused: [expect.any(String)],
    })
  }
  await operate(cloud.db, ['channel', 'none', ben.id])
  expect(await codes()).toEqual(['demo', ''])
})

test('a running server carries out what is typed beside it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'voltrune-'))
  const typed = ['channel', 'none', ann.id]
  expect(await askServer(folder, typed)).toBeUndefined()
  // The empty close keeps the shared database open for afterAll when this server is closed below.
  const server = await letOperatorIn({ ...cloud.db, close: async () => {} }, folder)
  // Setting the same code twice matches the same account and tells the same, so both answers can
  // be compared.
  expect(await askServer(folder, typed)).toEqual(await operate(cloud.db, typed))
  await server.close()
  expect(await askServer(folder, typed)).toBeUndefined()
  await rm(folder, { recursive: true })
})
