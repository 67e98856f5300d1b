/*
 * Fills a database with users, sessions and copied works, starts a server on it and lets many
 * simulated users act at once while newcomers open the app. The times of both groups and the
 * number of failures become three rows for each setup. Embedded databases are measured first,
 * then, if DATABASE_URL is set, a temporary PostgreSQL database. The ids and session secrets made
 * while filling are built again by the simulated users, so both sides must keep to the same
 * pattern.
 */
import { randomUUID } from 'node:crypto'
import { Agent, request } from 'node:http'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import { STARTER_WORKS } from '#content/works/works.ts'
import { cloudPath } from '#records/cloud-paths.ts'
import { type Database, migrate } from '#server/database/database.ts'
import { createEmbedded } from '#server/database/embedded.ts'
import { emptyDump } from '#server/database/empty-database.ts'
import { openPostgres } from '#server/database/postgres.ts'
import { loadStarterData } from '#server/database/starter-data.ts'
import { hash } from '#server/secrets.ts'
import { startServer } from './server.ts'

/** A minute shows what waits in the end; SECONDS=15 is a first impression. */
const SECONDS = Number(process.env.SECONDS ?? 60)
/** After so long people have given up, and the app too. */
const PATIENCE_MS = 60_000

const WORKS = STARTER_WORKS.filter(({ kind }) => kind === 'wiring')
/**
 * Copies of each starter work, numbered from 1.
 */
const COPIES = 100
const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII=',
  'base64',
)

/** A square with some thousand works, and so many users who are signed in. */
async function fill(db: Database, users: number) {
  // The starter works must be in the table first, because the last statement multiplies what it
  // finds there.
  await loadStarterData(db)
  await db.query(
    `insert into users (id, user_name, created_at) select 'user' || n, '用户' || n, now() from generate_series(1, $1::int) n`,
    [users],
  )
  // The table holds only the hash; the users send the plain secret. Numbering starts at 1, so
  // secret1 signs in user1.
  await db.query(
    `insert into sessions (token_hash, client_hash, user_id, expires_at)
     select secret, secret, 'user' || n, now() + interval '1 day' from unnest($1::text[]) with ordinality as s (secret, n)`,
    [Array.from({ length: users }, (_, n) => hash(`secret${n + 1}`))],
  )
  // Copy 1 of a work becomes "1-" and its id, belongs to user2 and is one hour old. The select
  // doesn't see the rows that this insert adds, so copies aren't copied again.
  await db.query(
    `insert into works (id, user_id, kind, title, description, config, sprites, sprite_count, scene_type, image_url,
       created_at, updated_at, published_at, like_count)
     select n || '-' || id, 'user' || 1 + n % $1::int, kind, title, description, config, sprites, sprite_count, scene_type,
       image_url, at, at, at, n % 50
     from works, generate_series(1, $2::int) n, lateral (select now() - n * interval '1 hour' as at) t`,
    [users, COPIES],
  )
}

type Ask = (method: string, path: string, body?: string | Buffer, authorization?: string) => Promise<Buffer>

/**
 * Binds the agent, so whoever holds the function also shares its connections. Anything but status
 * 200 is a failure.
 */
const asker =
  (url: string, agent: Agent): Ask =>
  (method, path, body, authorization = '') =>
    new Promise((resolve, reject) => {
      const sent = request(url + path, { agent, method, headers: { authorization } }, (reply) => {
        if (reply.statusCode === 200) buffer(reply).then(resolve, reject)
        else reject(new Error(`${method} ${path} was answered with ${reply.statusCode}`))
      })
      // Counts from the last activity on the socket. Destroying it with an error raises the error
      // event, which rejects the promise.
      sent.setTimeout(PATIENCE_MS, () => sent.destroy(new Error(`${method} ${path} had no answer`)))
      sent.on('error', reject).end(body)
    })

const anyOf = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)]!

/** What a user does; the more often a thing is here, the likelier. */
function actionsOf(ask: Ask, secret: string): (() => Promise<unknown>)[] {
  const post = async (path: string, content: object) => {
    const reply = JSON.parse(String(await ask('POST', path, JSON.stringify(content), `Bearer ${secret}`)))
    // A refusal can also come with status 200; throwing makes it count among the unanswered.
    if (reply.success !== 0) throw new Error(`${path}: ${reply.message}`)
    return reply.data
  }
  const call = (name: string, type: string, data: object) =>
    post(`/api/functions/${name}`, { type, data: { ...data, sessionToken: secret } })
  // Gives ids such as 37-starter- and a work's key, within the copies that were made.
  const someId = () => `${1 + Math.floor(Math.random() * COPIES)}-starter-${anyOf(WORKS).key}`
  const list = () => call('works-app', 'list', { workType: anyOf(['hot', 'new']), pageSize: 10, pageNumber: 1 })
  const open = () => call('works-app', 'getWorkById', { id: someId() })
  const learn = () => call('klTest-app', 'getQuestionList', { category_id: '', pageSize: 20, pageNumber: 3 })
  const look = () => ask('GET', `/files/starter-works/${anyOf(WORKS).key}.webp`)
  const like = () => call('works-app', 'setLikes', { id: someId(), isLike: Math.random() < 0.7 })
  // Belongs to one user: the first save adds a work and keeps its id, and later saves update the
  // same work.
  let id: string | undefined
  async function save() {
    const imageUrl = cloudPath('work-thumb', 'picture.png')
    // Three requests in this order: a ticket for the path, the picture with the ticket's own
    // authorization, then the work that refers to it. The time of a save covers all three.
    const ticket = await post('/api/storage/ticket', { cloudPath: imageUrl })
    await ask('PUT', ticket.url, PICTURE, ticket.authorization)
    const { title, config, sprites, spriteCount, sceneType } = anyOf(WORKS)
    const work = { isPublished: false, title, imageUrl, config, sprites, spriteCount, sceneType }
    id = (await call('works-app', id ? 'update' : 'add', { ...work, id })).id
  }
  // The shares add up to 100, so each is a percentage.
  const shares: [number, () => Promise<unknown>][] = [
    [30, list],
    [25, open],
    [20, learn],
    [11, look],
    [8, like],
    [6, save],
  ]
  // Thirty times list, 25 times open and so on, so that a plain random pick keeps the shares.
  return shares.flatMap(([share, action]) => Array<typeof action>(share).fill(action))
}

/** What the app asks for before its first page stands, over a new connection. */
async function openApp(url: string) {
  // A new agent means a new connection, which the requests below can use again as they go one
  // after another.
  const agent = new Agent({ keepAlive: true })
  const ask = asker(url, agent)
  const page = String(await ask('GET', '/'))
  // Takes the files that the page names, with or without a dot in front: both ./assets/a.js and
  // /assets/a.js are asked for as /assets/a.js.
  for (const [, file] of page.matchAll(/(?:src|href)="\.?(\/assets\/[^"]+)"/g)) await ask('GET', file!)
  await ask('POST', '/api/functions/app-update', JSON.stringify({ type: 'check', data: { platform: 'android' } }))
  agent.destroy()
}

/** So many users do something about once a second, and every second somebody new opens the app. */
async function playUsers(url: string, users: number) {
  const actions: number[] = []
  const newcomers: number[] = []
  const faults: unknown[] = []
  // Never rejects, so one failure doesn't end a user's loop. Failed requests leave no time behind,
  // so the percentiles cover answered ones only.
  const time = async (times: number[], run: () => Promise<unknown>) => {
    const started = performance.now()
    await run().then(
      () => times.push(performance.now() - started),
      (error) => faults.push(error),
    )
  }
  const end = performance.now() + SECONDS * 1000
  async function use(secret: string) {
    // One connection for each user, kept open between actions.
    const agent = new Agent({ keepAlive: true, maxSockets: 1 })
    const drawn = actionsOf(asker(url, agent), secret)
    // Spreads the users over the first second, or all would ask at the same moment.
    await wait(Math.random() * 1000)
    while (performance.now() < end) {
      // The pause counts from the start of an action: if 900 ms are drawn and the answer takes
      // 300, 600 remain. After an answer slower than that the next action follows at once.
      const next = performance.now() + 500 + Math.random() * 1000
      await time(actions, anyOf(drawn))
      await wait(Math.max(0, next - performance.now()))
    }
    agent.destroy()
  }
  async function arrive() {
    const opened: Promise<void>[] = []
    // Not awaited here, so a slow opening doesn't hold up the next newcomer; those still under way
    // are awaited after the loop.
    for (; performance.now() < end; await wait(1000)) opened.push(time(newcomers, () => openApp(url)))
    await Promise.all(opened)
  }
  await Promise.all([arrive(), ...Array.from({ length: users }, (_, n) => use(`secret${n + 1}`))])
  if (faults.length) console.log('The first without an answer:', faults[0])
  return { actions, newcomers, unanswered: faults.length }
}

async function fillEmbedded(dataDir: string, users: number) {
  const db = await createEmbedded({ dataDir: join(dataDir, 'database'), loadDataDir: await emptyDump() })
  await fill(db, users)
  // Closed so that nothing here still holds the directory when the server opens it.
  await db.close()
}

/** Makes a database of its own on the server that DATABASE_URL names. */
async function onPostgres<T>(given: string, users: number, use: (url: string) => Promise<T>): Promise<T> {
  // Without dashes the name needs no quotes in the statements, which can't take it as a parameter.
  const name = `bench_${randomUUID().replaceAll('-', '')}`
  const admin = openPostgres(given)
  await admin.query(`create database ${name}`)
  // Only the database changes; host, user and options stay as given.
  const url = Object.assign(new URL(given), { pathname: `/${name}` }).href
  const db = openPostgres(url)
  // A new database has no tables, so they are made before it is filled.
  await migrate(db)
  await fill(db, users)
  await db.close()
  try {
    return await use(url)
  } finally {
    // Runs even if the measurement fails. Force ends connections that are still open, which would
    // otherwise prevent the drop.
    await admin.query(`drop database ${name} with (force)`)
    await admin.close()
  }
}

/** The time in which so large a part of them was done, in ms. */
const within = (times: number[], part: number) =>
  Math.round(times.sort((one, other) => one - other)[Math.ceil(times.length * part) - 1]!)

/** Also beside the PostgreSQL server that DATABASE_URL names, if it names one. */
export default async () => {
  const rows: Record<string, string>[] = []
  async function measure(who: string, url: string, users: number, goal: { actions: string; newcomers: string }) {
    const { actions, newcomers, unanswered } = await playUsers(url, users)
    // Of 250 times the 99 % mark is the 248th in order, since 247.5 is rounded up. At least one
    // action must have succeeded, as an empty list gives NaN.
    const result = (times: number[]) =>
      `99 % within ${within(times, 0.99)} ms, half within ${within(times, 0.5)} ms, longest ${within(times, 1)} ms`
    rows.push({ what: `${who}: ${actions.length} actions`, goal: goal.actions, result: result(actions) })
    rows.push({ what: `${who}: opening the app`, goal: goal.newcomers, result: result(newcomers) })
    rows.push({ what: `${who}: without an answer`, goal: '0', result: String(unanswered) })
  }
  // Each number of users gets a server and a database of its own, so no saved works are carried
  // over.
  for (const [users, goal] of EMBEDDED) {
    const server = await startServer((dataDir) => fillEmbedded(dataDir, users))
    await measure(`${users} users, embedded database`, server.url, users, goal)
    await server.close()
  }
  const given = process.env.DATABASE_URL
  if (!given) return rows
  await onPostgres(given, 500, async (databaseUrl) => {
    // Closed within the callback, before the database is dropped.
    const server = await startServer(undefined, databaseUrl)
    await measure('500 users, PostgreSQL', server.url, 500, { actions: 'under 300 ms', newcomers: 'under 300 ms' })
    await server.close()
  })
  return rows
}

/**
 * Read only when the benchmark is called, by which time the module has run to its end; that is why
 * it may stand below its use.
 */
const EMBEDDED: [number, { actions: string; newcomers: string }][] = [
  [200, { actions: 'under 1 s', newcomers: 'under 1 s' }],
  [500, { actions: '', newcomers: 'under 2 s' }],
]
