import { readdir } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Person, type Reply, testCloud } from '#server/testing.ts'

const PNG = Buffer.from('\x89PNG\r\n\x1a\n and then the picture', 'latin1')

let cloud: Awaited<ReturnType<typeof testCloud>>
let ann: Person
beforeAll(async () => {
  cloud = await testCloud()
  ann = await cloud.signIn('13800000001')
})
afterAll(() => cloud.close())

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
