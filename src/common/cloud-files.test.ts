/*
 * Runs `uploadCloudFile` against a stubbed `fetch`, which sees two requests for each upload that
 * gets through: one for a ticket, then one that puts the bytes at the ticket's address. Three
 * tables drive the tests: sources that arrive unchanged, failures with their messages, and the
 * words a user reads once `failWith` has sorted refusals from other errors. Replies are queued in
 * the order the requests will take them.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { keepFile } from '#kit/files.ts'
import { failWith, uploadCloudFile } from './cloud-files.ts'

// Node.js has no reader for files as browsers have it.
vi.stubGlobal(
  'FileReader',
  class {
    result = ''
    onload = () => {}
    async readAsDataURL(blob: Blob) {
      this.result = `data:${blob.type};base64,${Buffer.from(await blob.arrayBuffer()).toString('base64')}`
      this.onload()
    }
  },
)
// A row may leave a queued reply unused: without a ticket, the second request is never made.
// Unless the queue is emptied, the next test would get that reply.
afterEach(() => vi.mocked(fetch).mockReset())
vi.stubGlobal('fetch', vi.fn())

const PATH = 'work-thumb/work-thumb-1.png'
/**
 * Without `cosFileId` and `token` no further headers are sent, so the exact comparison of headers
 * below holds.
 */
const ticket = { url: '/put', authorization: 'leave', fileId: 'cloud://1', download_url: '/files/1' }
/** Answers the request for a ticket, and then the upload. */
const cloud = (data: unknown, stored = new Response('')) =>
  vi
    .mocked(fetch)
    .mockResolvedValueOnce(Response.json({ success: 0, data, requestId: 'r1' }))
    .mockResolvedValueOnce(stored)

/**
 * The last blob has no type of its own, so its upload must carry no `content-type` at all.
 */
const sources: [name: string, source: string | Blob, type: string][] = [
  ['a data URL', `data:image/png;base64,${btoa('picture')}`, 'image/png'],
  ['a picked file', keepFile(new Blob(['picture'], { type: 'image/webp' }), 'p.webp'), 'image/webp'],
  ['bytes', new Blob(['picture']), ''],
]
for (const [name, source, type] of sources)
  test(`${name} is uploaded as it is`, async () => {
    cloud(ticket)
    expect(await uploadCloudFile(PATH, source)).toEqual({
      fileID: 'cloud://1',
      download_url: '/files/1',
      requestId: 'r1',
    })
    const [address, sent] = vi.mocked(fetch).mock.lastCall!
    expect(address).toBe('/put')
    expect(sent!.headers).toEqual({ authorization: 'leave', ...(type && { 'content-type': type }) })
    expect(await (sent!.body as Blob).text()).toBe('picture')
  })

/**
 * Rows without `replies` must fail before anything is requested.
 */
const refusals: [
  name: string,
  path: string,
  source: string | Blob,
  message: string,
  replies?: Parameters<typeof cloud>,
][] = [
  ['no path', '', 'data:,a', '缺少云存储路径'],
  ['no source', PATH, '', '缺少上传文件路径'],
  ['a broken data URL', PATH, 'data:image/png;charset=x;base64,YQ==', '导出图片数据格式不正确'],
  ['no ticket', PATH, new Blob(), '获取云存储上传凭证失败', [null]],
  ['a full disk', PATH, new Blob(), '云存储上传失败：507 full', [ticket, new Response('full', { status: 507 })]],
]
for (const [name, path, source, message, replies] of refusals)
  test(`an upload fails with ${name}`, async () => {
    if (replies) cloud(...replies)
    await expect(uploadCloudFile(path, source)).rejects.toThrow(message)
  })

const refused = (message: string, reasonCode: string) =>
  Response.json({ success: 1, code: reasonCode, message, data: { reasonCode } })
/**
 * The quota is refused only by the second request, in the body of a 400. `SERVER_ERROR` brings a
 * reason and a message too, yet the caller's own words must win.
 */
const answers: [name: string, replies: Response[], words: string][] = [
  ['a blocked account', [refused('用户已被封禁', 'LOGIN_BLOCKED')], '用户已被封禁'],
  [
    'no room left today',
    [
      Response.json({ success: 0, data: ticket }),
      new Response(refused('今天已达上限', 'QUOTA_EXCEEDED').body, { status: 400 }),
    ],
    '今天已达上限',
  ],
  ['a cloud in trouble', [refused('服务暂时不可用', 'SERVER_ERROR')], '上传图片失败, 请重试'],
]
for (const [name, replies, words] of answers)
  test(`whoever can't upload for ${name} reads "${words}"`, async () => {
    for (const reply of replies) vi.mocked(fetch).mockResolvedValueOnce(reply)
    const upload = uploadCloudFile(PATH, new Blob()).catch(failWith('上传图片失败, 请重试'))
    await expect(upload).rejects.toThrow(words)
  })
