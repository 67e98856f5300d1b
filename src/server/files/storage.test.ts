import { readdir } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { pngOf } from '#records/testing.ts'
import type { Queries } from '#server/database/database.ts'
import { runJobs } from '#server/jobs.ts'
import { type Person, type Reply, testCloud } from '#server/testing.ts'
import { noteThumbnails } from './thumbnails.ts'

const DAY = 24 * 60 * 60 * 1000

const PNG = pngOf()

let cloud: Awaited<ReturnType<typeof testCloud>>
let ann: Person
beforeAll(async () => {
  cloud = await testCloud()
  ann = await cloud.signIn('13800000001')
})
afterAll(() => cloud.close())

const work = { isPublished: false, title: '自锁', config: 'RAW:{}', sprites: '{}', spriteCount: 0, sceneType: '1' }
const pathIn = (folder: string, n: number, ending = 'png') => `${folder}-${String(n).padStart(32, 'a')}.${ending}`

async function ticket(cloudPath: string, session = ann.session) {
  const init = { method: 'POST', headers: { Authorization: `Bearer ${session}` }, body: JSON.stringify({ cloudPath }) }
  return (await cloud.request('/api/storage/ticket', init)).json() as Promise<Reply>
}
const put = (url: string, authorization: string, body: BodyInit) =>
  cloud.request(url, { method: 'PUT', headers: { authorization }, body })

test('a picture goes up once and answers under the static address for good', async () => {
  const { url, authorization, fileId, download_url } = (await ticket(pathIn('work-thumb/work-thumb', 1))).data
  expect(fileId).toBeTruthy()
  expect((await put(url, 'wrong', PNG)).status).toBe(400)
  expect((await put(url, authorization, PNG)).status).toBe(200)
  expect((await put(url, authorization, Buffer.concat([PNG, PNG]))).status).toBe(400)

  const shown = await cloud.request(download_url)
  expect([shown.status, shown.headers.get('Content-Type')]).toEqual([200, 'image/png'])
  expect(shown.headers.get('Cache-Control')).toContain('immutable')
  expect(Buffer.from(await shown.arrayBuffer())).toEqual(PNG)
  expect((await ticket(pathIn('work-thumb/work-thumb', 1))).data.reasonCode).toBe('PATH_TAKEN')
})

test('only the known folders and name forms get a ticket, and only for someone who is signed in', async () => {
  const refused = [
    pathIn('other/other', 1),
    pathIn('image-avatar/work-thumb', 1),
    'work-thumb/../../etc/passwd',
    `/${pathIn('work-thumb/work-thumb', 2)}`,
    pathIn('work-thumb/work-thumb', 2, 'p/g'),
    'constructor/x',
  ]
  for (const path of refused) expect((await ticket(path)).data.reasonCode, path).toBe('PATH_INVALID')
  expect((await ticket(pathIn('work-thumb/work-thumb', 3), 'forged')).message).toBe('未完成业务登录')
})

test('what is no picture, or too large, is refused and leaves nothing behind', async () => {
  const { url, authorization } = (await ticket(pathIn('image-avatar/image-avatar', 4))).data
  const svg = '<svg xmlns="http://www.w3.org/2000/svg"><script>alert(1)</script></svg>'
  expect((await put(url, authorization, svg)).status).toBe(400)
  const large = Buffer.concat([PNG, Buffer.alloc(3 * 1024 * 1024)])
  expect(await (await put(url, authorization, large)).json()).toMatchObject({ message: '图片不能超过 3MB' })
  expect((await cloud.request(`/files/${pathIn('image-avatar/image-avatar', 4)}`)).status).toBe(404)
  // The ticket is still good for the right picture.
  expect((await put(url, authorization, PNG)).status).toBe(200)
  expect(await readdir(`${cloud.settings.dataDir}/files/unfinished`)).toEqual([])
})

/** It says that it is small, but holds a picture of 16,000 x 16,000. */
const gif = Buffer.from('GIF89a\x01\0\x01\0\0\0\0!\xf9\x04\0\0\0\0\0,\0\0\0\0\x80>\x80>\0', 'latin1')
/** Three that hold 16,000 x 16,000, and 100 x 100 where a careless reader looks. */
const hiddenPng = Buffer.concat([
  Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\x08tEXt\0\0\0d\0\0\0d\0\0\0\0', 'latin1'),
  pngOf(16_000, 16_000).subarray(8),
])
const hiddenWebp = Buffer.from(
  'RIFF\x26\0\0\0WEBPEXIF\x08\0\0\0\0c\xc0\x18\0\0\0\0VP8X\x0a\0\0\0\0\0\0\0\x7f>\0\x7f>\0',
  'latin1',
)
const frame = (edge: string) => `\xff\xc0\0\x0b\x08${edge}${edge}\x01\x01\x11\0`
const hiddenJpeg = Buffer.from(
  `${`\xff\xd8\xff\xd0\xff\xe0\0\x02${frame('>\x80')}`.padEnd(4 + 0xffe0, '\0')}${frame('\0d')}`,
  'latin1',
)
const parts = Buffer.from('\0\0\0\0IDAT\0\0\0\0'.repeat(500_000), 'latin1')
const sizes: [string, string, Buffer<ArrayBuffer>, string][] = [
  ['a long ladder', 'work-thumb/work-thumb', pngOf(533, 30_000), ''],
  ['a picture of 256 million pixels', 'work-thumb/work-thumb', pngOf(16_000, 16_000), 'TOO_LARGE'],
  ['one that is wider than any number', 'work-thumb/work-thumb', pngOf(2 ** 32 - 1, 1), 'TOO_LARGE'],
  ['one that tells a smaller size', 'work-thumb/work-thumb', gif, 'TOO_LARGE'],
  ['a PNG with a note before its head', 'work-thumb/work-thumb', hiddenPng, 'TOO_LARGE'],
  ['a WebP with a note before its head', 'work-thumb/work-thumb', hiddenWebp, 'TOO_LARGE'],
  ['a JPEG with a restart before its head', 'work-thumb/work-thumb', hiddenJpeg, 'TYPE_INVALID'],
  ['one that tells none', 'work-thumb/work-thumb', PNG.subarray(0, 12), 'TYPE_INVALID'],
  ['an avatar as large as a work', 'image-avatar/image-avatar', pngOf(2000, 2000), 'TOO_LARGE'],
  [
    'one of a million empty parts',
    'work-thumb/work-thumb',
    Buffer.concat([PNG.subarray(0, 33), parts]),
    'TYPE_INVALID',
  ],
  ['an avatar', 'image-avatar/image-avatar', pngOf(800, 800), ''],
]
test('a picture is judged by what it takes to show it', async () => {
  for (const [index, [name, folder, picture, refusal]] of sizes.entries()) {
    const { url, authorization } = (await ticket(pathIn(folder, 20 + index))).data
    const reply = (await (await put(url, authorization, picture)).json()) as Reply
    expect(reply.code ?? '', name).toBe(refusal)
  }
})

test('a thumbnail goes when no work has named it for a day; a picture stays', async () => {
  const upload = async (path: string) => {
    const { url, authorization } = (await ticket(path)).data
    expect((await put(url, authorization, PNG)).status).toBe(200)
    return path
  }
  const isThere = async (path: string) => (await cloud.request(`/files/${path}`)).status === 200
  const [first, second, never] = [5, 6, 7].map((n) => pathIn('work-thumb/work-thumb', n))
  const inside = await upload(pathIn('image-sprite/img-sprite', 8))
  const { id } = (await ann.call('works-app', 'add', { ...work, imageUrl: await upload(first!) })).data
  await upload(never!)
  const dayLater = async () => {
    cloud.pass(DAY + 1)
    await runJobs(cloud.cloud)
    return Promise.all([first!, second!, never!, inside].map(isThere))
  }
  expect(await dayLater()).toEqual([true, false, false, true])
  await ann.call('works-app', 'update', { ...work, id, imageUrl: await upload(second!) })
  await runJobs(cloud.cloud)
  expect(await isThere(first!)).toBe(true)
  expect(await dayLater()).toEqual([false, true, false, true])
})

test('a save reads the works of its user once, not once for each thumbnail', async () => {
  for (const n of [12, 13, 14]) {
    const { url, authorization } = (await ticket(pathIn('work-thumb/work-thumb', n))).data
    expect((await put(url, authorization, PNG)).status).toBe(200)
  }
  const explain = (sql: string, params?: unknown[]) => cloud.db.query(`explain analyze ${sql}`, params)
  const plan = await noteThumbnails({ query: explain as Queries['query'] }, ann.id, cloud.now())
  const reads = plan.map((line) => String(line['QUERY PLAN'])).filter((line) => / on works\b/.test(line))
  expect(reads).toEqual([expect.stringContaining('loops=1)')])
})

test('a picture goes with its account, and nobody can put another in its place', async () => {
  const [ben, path] = [await cloud.signIn('13800000003'), pathIn('image-sprite/img-sprite', 9)]
  const { url, authorization } = (await ticket(path, ben.session)).data
  expect((await put(url, authorization, PNG)).status).toBe(200)
  await ben.call('users-app', 'requestAccountDeletion')
  cloud.pass(4 * DAY)
  await runJobs(cloud.cloud)
  expect((await cloud.request(`/files/${path}`)).status).toBe(404)
  expect((await ticket(path)).data.reasonCode).toBe('PATH_TAKEN')
})

test('a slow store keeps nobody waiting, and a file that it did not remove goes in the next run', async () => {
  const { files } = cloud.cloud
  const [ben, path] = [await cloud.signIn('13800000004'), pathIn('work-thumb/work-thumb', 10)]
  for (const [person, to] of [
    [ben, path],
    [ann, pathIn('work-thumb/work-thumb', 11)],
  ] as const) {
    const { url, authorization } = (await ticket(to, person.session)).data
    expect((await put(url, authorization, PNG)).status).toBe(200)
  }
  await ben.call('users-app', 'requestAccountDeletion')
  cloud.pass(4 * DAY)
  const asked: string[] = []
  const breaksOff = async (to: string) => {
    await cloud.db.query('select 1')
    asked.push(to)
    throw new Error('The store is out of order')
  }
  cloud.cloud.files = Object.assign(Object.create(files), { remove: breaksOff })
  const log = vi.spyOn(console, 'error').mockReturnValue()
  await runJobs(cloud.cloud)
  log.mockRestore()
  cloud.cloud.files = files
  expect(asked.sort()).toEqual([path, pathIn('work-thumb/work-thumb', 11)])
  expect((await ann.call('works-app', 'add', { ...work, imageUrl: asked[1] })).code).toBe('FILE_INVALID')
  await runJobs(cloud.cloud)
  for (const to of asked) expect((await cloud.request(`/files/${to}`)).status).toBe(404)
})

test('files that the store always refuses keep no others from going', async () => {
  const { db, cloud: running } = cloud
  const { files } = running
  await db.query(
    `insert into uploads (path, unused_since)
     select 'refused-' || n, now() - interval '1 hour' from generate_series(1, 100) n union all select 'good', now()`,
  )
  const remove = async (path: string) => {
    if (path.startsWith('refused')) throw new Error('The store refuses')
  }
  running.files = Object.assign(Object.create(files), { remove })
  const log = vi.spyOn(console, 'error').mockReturnValue()
  for (let round = 0; round < 2; round++) await runJobs(running)
  log.mockRestore()
  running.files = files
  expect(await db.query(`select path from uploads where path = 'good' and unused_since is not null`)).toEqual([])
  await db.query(`delete from uploads where path like 'refused-%'`)
})

test('what one user stores in a day has a limit', async () => {
  const large = Buffer.concat([PNG, Buffer.alloc(9.9 * 1024 * 1024)])
  const store = async (n: number, person = ann) => {
    const { url, authorization } = (await ticket(pathIn('image-sprite/img-sprite', n), person.session)).data
    return (await put(url, authorization, large)).json() as Promise<Reply>
  }
  // Its days begin at midnight in China: well away from that.
  cloud.pass(2 * DAY - (cloud.now() % DAY))
  for (let n = 100; n < 120; n++) expect((await store(n)).success).toBe(0)
  expect(await store(120)).toMatchObject({ code: 'QUOTA_EXCEEDED', message: '今天保存的内容已达上限，请明天再试' })
  expect((await store(121, await cloud.signIn('13800000002'))).success).toBe(0)
  cloud.pass(DAY)
  expect((await store(122)).success).toBe(0)
})

test('a busy day of lessons has room, but small things have a limit too', async () => {
  const path = pathIn('work-thumb/work-thumb', 200)
  const { url, authorization } = (await ticket(path)).data
  await put(url, authorization, PNG)
  const publish = () => ann.call('works-app', 'add', { ...work, isPublished: true, imageUrl: path })
  const sitExam = (exam_start_time: number) => ann.call('klTest-app', 'addExamRecord', { exam_start_time })
  for (let n = 0; n < 100; n++) expect((await publish()).success).toBe(0)
  for (let n = 1; n <= 50; n++) expect((await sitExam(n)).success).toBe(0)
  await cloud.db.query('update storage_use set bytes = $1', [200 * 1024 * 1024 - 1000])
  for (const reply of [await publish(), await ticket(pathIn('work-thumb/work-thumb', 201))]) {
    expect(reply.code).toBe('QUOTA_EXCEEDED')
  }
  // Nobody has sat an exam in vain.
  for (let n = 51; n <= 250; n++) expect((await sitExam(n)).success).toBe(0)
  expect((await sitExam(251)).code).toBe('QUOTA_EXCEEDED')
})
