import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Hono } from 'hono'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { sendAppFile } from './app-files.ts'

let outside: string
const app = new Hono()
app.get('*', (c) => sendAppFile(c, join(outside, 'app'), new URL(c.req.url).pathname))
beforeAll(async () => {
  outside = await mkdtemp(join(tmpdir(), 'voltrune-'))
  await mkdir(join(outside, 'app', 'assets'), { recursive: true })
  await writeFile(join(outside, 'secret.txt'), 'secret')
  await writeFile(join(outside, 'app', 'index.html'), 'first page')
  await writeFile(join(outside, 'app', 'assets', 'a-1b2c.js'), 'script')
  await writeFile(join(outside, 'app', 'assets', 'a-1b2c.js.gz'), 'packed')
})
afterAll(() => rm(outside, { recursive: true }))

const get = async (path: string, headers = {}) => {
  const reply = await app.request(path, { headers })
  return { status: reply.status, text: await reply.text(), header: (name: string) => reply.headers.get(name) }
}

test('the first page is asked for every time, hashed files never again', async () => {
  const first = await get('/')
  expect([first.text, first.header('Cache-Control')]).toEqual(['first page', 'no-cache'])
  const again = await get('/', { 'If-None-Match': first.header('ETag') })
  expect([again.status, again.text]).toEqual([304, ''])
  expect((await get('/assets/a-1b2c.js')).header('Cache-Control')).toContain('immutable')
})

test('a browser gets the packed copy that it understands, under the type of the file', async () => {
  const packed = await get('/assets/a-1b2c.js', { 'Accept-Encoding': 'gzip, br' })
  expect([packed.text, packed.header('Content-Encoding')]).toEqual(['packed', 'gzip'])
  expect(packed.header('Content-Type')).toContain('javascript')
  expect((await get('/assets/a-1b2c.js', { 'Accept-Encoding': 'br' })).text).toBe('script')
  expect((await get('/assets/a-1b2c.js', { 'If-None-Match': packed.header('ETag') })).status).toBe(304)
})

const parts: [string, number, string, string | null][] = [
  ['bytes=0-4', 206, 'first', 'bytes 0-4/10'],
  ['bytes=6-', 206, 'page', 'bytes 6-9/10'],
  ['bytes=-4', 206, 'page', 'bytes 6-9/10'],
  ['bytes=6-99', 206, 'page', 'bytes 6-9/10'],
  ['bytes=50-', 200, 'first page', null],
  ['lines=1', 200, 'first page', null],
]
for (const [range, status, text, sent] of parts) {
  test(`a player that asks for "${range}" gets "${text}"`, async () => {
    const part = await get('/index.html', { Range: range })
    expect([part.status, part.text, part.header('Content-Range')]).toEqual([status, text, sent])
  })
}

test('doubled slashes, as joined addresses have them, do no harm', async () => {
  expect((await get('/assets//a-1b2c.js')).text).toBe('script')
})

test('unknown paths, and paths that lead out, are not found', async () => {
  for (const path of [
    '/nope',
    '/assets/',
    '/assets',
    '/%2e%2e/secret.txt',
    '/..%2fsecret.txt',
    '/a%5c..%5c',
    '/%ff',
    '/%00',
  ]) {
    expect((await get(path)).status, path).toBe(404)
  }
})
