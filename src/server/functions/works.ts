import type { Answered } from '#records/cloud-calls.ts'
import { MAX_SMALL_PIXELS } from '#records/cloud-paths.ts'
import { flag, type Input, Refusal, text } from '#records/parse.ts'
import { randomId } from '#records/random-id.ts'
import {
  parseSaveNotes,
  parseTitle,
  parseWork,
  parseWorkQuery,
  SAVED_ELSEWHERE,
  type SavedWork,
  type WorkList,
  type WorkRecord,
} from '#records/work.ts'
import { WORK_KINDS, type WorkKindName } from '#records/work-kinds.ts'
import { hasBlocked } from '#server/accounts/blocks.ts'
import type { User } from '#server/accounts/users.ts'
import { type Actions, active, anyone, signedIn } from '#server/actions.ts'
import type { Cloud } from '#server/cloud.ts'
import type { Queries } from '#server/database/database.ts'
import { countStorage } from '#server/files/quota.ts'
import { requireOwnFile } from '#server/files/storage.ts'
import { noteThumbnails } from '#server/files/thumbnails.ts'
import { inTurns } from '#server/turns.ts'
import { WORK_GATES } from '#server/works/gates.ts'
import {
  cardFields,
  IS_PUBLIC,
  keptList,
  listOfUser,
  ownList,
  publicList,
  readList,
  WORK_JOINS,
} from '#server/works/lists.ts'

/** What an editor saves, and the column that keeps it. */
const SAVED = {
  title: 'title',
  imageUrl: 'image_url',
  cardUrl: 'card_url',
  config: 'config',
  sprites: 'sprites',
  spriteCount: 'sprite_count',
  sceneType: 'scene_type',
} satisfies Partial<Record<keyof SavedWork, string>>

const FIELDS = Object.keys(SAVED) as (keyof typeof SAVED)[]
const COLUMNS = Object.values(SAVED)
const VALUES = COLUMNS.map((_, index) => `$${index + 8}`).join(', ')
/** Statements that save a work have these as $1 to $7, and from $8 on the columns. */
const valuesOf = (id: string, kind: WorkKindName, { user, now }: Signed, work: SavedWork, notes: Notes) => [
  ...[id, kind, user.id, new Date(now()), work.isPublished, notes.requestId, notes.lastSavedAt],
  ...FIELDS.map((field) => work[field]),
]
type Notes = ReturnType<typeof parseSaveNotes>

const LAST_SAVED = `floor(extract(epoch from works.updated_at) * 1000)::int8`
const SAVED_FIELDS = `works.id, ${LAST_SAVED} as "lastSavedAt"`
/** Each save is newer than the one before, also where the clocks of two servers differ. */
const CHANGES = `deleted_at = null,
  updated_at = greatest($4::timestamptz, works.updated_at + interval '1 millisecond'),
  last_request_id = coalesce($6::text, ''),
  published_at = case when $5::boolean then coalesce(works.published_at, $4::timestamptz) end,
  ${COLUMNS.map((column, index) => `${column} = $${index + 8}`).join(', ')}`

/** Nobody else has saved another drawing since. Until a work is saved again it is known by the request that added it. */
const IS_OPENED_ONE = `($7::int8 is null or ${LAST_SAVED} <= $7::int8
  or coalesce(works.last_request_id, works.request_id) = $6::text)`

/** Statements about one work of the caller's own begin with id, kind and user. */
const OWN_OR_DELETED = 'id = $1 and kind = $2 and user_id = $3'
const OWN = `${OWN_OR_DELETED} and deleted_at is null`

const idOf = (data: Input) => text(data, 'id', { label: '作品', min: 1, max: 100 })
const missing = () => new Refusal('作品不存在或未公开', 'WORK_NOT_FOUND')
const savedElsewhere = () => new Refusal('作品已在别处保存过更新的内容', SAVED_ELSEWHERE)

/**
 * A keyword is looked for in the titles of the whole square. One search at a time leaves room for everybody's lists; a class
 * of guests may search at the same moment from one address.
 */
const searchInTurn = inTurns((search: () => Promise<WorkList>) => search(), {
  most: 100,
  refusal: '搜索过于频繁，请稍后再试',
})

type Signed = Cloud & { user: User }
type Saved = Answered<'works', 'update'>

interface Mark {
  table: string
  /** The column of the work that counts them. */
  count: string
}
const LIKES: Mark = { table: 'work_likes', count: 'like_count' }
const FAVORITES: Mark = { table: 'work_favorites', count: 'fav_count' }

/** Writes a work together with what depends on it. */
function keep<T>(
  { db, user, now }: Signed,
  kind: WorkKindName,
  work: SavedWork,
  write: (queries: Queries) => Promise<T>,
) {
  const { thumbnails } = WORK_KINDS[kind]
  return db.tx(async (queries) => {
    await countStorage(queries, user.id, work.config.length + work.sprites.length, now())
    await requireOwnFile(queries, user.id, work.imageUrl, thumbnails)
    if (work.cardUrl) await requireOwnFile(queries, user.id, work.cardUrl, thumbnails, MAX_SMALL_PIXELS)
    const result = await write(queries)
    await noteThumbnails(queries, user.id, now())
    return result
  })
}

/** The actions of one kind of work that people make. */
export function works(kind: WorkKindName): Actions<'works'> {
  const { parseSprites } = WORK_GATES[kind]

  async function readWork(data: Input, { texts, user }: Signed) {
    const work = parseWork(data, parseSprites)
    await texts.checkContent(user.id, kind, work.config)
    return work
  }

  /** Changes a work of the caller's own by `change`, whose first own value is $4. */
  async function changeOwn(data: Input, { db, user }: Signed, change: string, value: unknown, which = OWN) {
    const id = idOf(data)
    const changed = await db.query(`update works set ${change} where ${which} returning id`, [id, kind, user.id, value])
    if (!changed.length) throw missing()
    return { id }
  }

  /**
   * Adds or removes a user's mark on a published work, and counts it with the work. Twice is the same as once, so the
   * answer says how many there are now: the app may have known the work as somebody else sees it.
   */
  const mark = (data: Input, { db, user, now }: Signed, isMarked: boolean, { table, count }: Mark) =>
    db.tx(async ({ query }) => {
      const id = idOf(data)
      const [work] = await query<{ marks: number }>(
        `select ${count} as marks from works where id = $1 and kind = $2 and ${IS_PUBLIC} for update`,
        [id, kind],
      )
      if (!work) throw missing()
      const changed = isMarked
        ? await query(
            `insert into ${table} (user_id, work_id, marked_at) values ($1, $2, $3) on conflict do nothing returning 1`,
            [user.id, id, new Date(now())],
          )
        : await query(`delete from ${table} where user_id = $1 and work_id = $2 returning 1`, [user.id, id])
      const step = changed.length * (isMarked ? 1 : -1)
      await query(`update works set ${count} = ${count} + $2 where id = $1 and $2 <> 0`, [id, step])
      return { id, count: work.marks + step }
    })

  return {
    /** An app that never got the answer asks again under the same request id, perhaps with a newer state of the work. */
    add: active(async (data, call) => {
      const notes = parseSaveNotes(data)
      const work = await readWork(data, call)
      return keep(call, kind, work, async ({ query }) => {
        const [saved] = await query<Saved>(
          `insert into works (id, kind, user_id, created_at, updated_at, published_at, ${COLUMNS.join(', ')}, request_id)
           values ($1, $2, $3, $4::timestamptz, $4::timestamptz, case when $5::boolean then $4::timestamptz end, ${VALUES}, $6)
           on conflict (user_id, kind, request_id) do update set ${CHANGES} where ${IS_OPENED_ONE}
           returning ${SAVED_FIELDS}`,
          valuesOf(randomId(), kind, call, work, notes),
        )
        if (!saved) throw savedElsewhere()
        return saved
      })
    }),

    update: active(async (data, call) => {
      const id = idOf(data)
      const notes = parseSaveNotes(data)
      const work = await readWork(data, call)
      return keep(call, kind, work, async ({ query }) => {
        const [saved] = await query<Saved>(
          `update works set ${CHANGES} where ${OWN} and ${IS_OPENED_ONE} returning ${SAVED_FIELDS}`,
          valuesOf(id, kind, call, work, notes),
        )
        if (saved) return saved
        const [found] = await query(`select 1 from works where ${OWN}`, [id, kind, call.user.id])
        throw found ? savedElsewhere() : missing()
      })
    }),

    publish: active(async (data, call) => {
      const at = flag(data, 'isPublished') ? new Date(call.now()) : null
      return changeOwn(
        data,
        call,
        'published_at = case when $4::timestamptz is not null then coalesce(published_at, $4::timestamptz) end',
        at,
      )
    }),

    reName: active((data, call) => changeOwn(data, call, 'title = $4', parseTitle(data))),

    /**
     * It is gone for everybody; the row stays for a while, in case somebody is sorry. Both ways twice is the same as once:
     * the first answer may have been lost.
     */
    delete: active((data, call) =>
      changeOwn(data, call, 'published_at = null, deleted_at = $4', new Date(call.now()), OWN_OR_DELETED),
    ),

    /** Nobody sees it but its maker until it is published anew. */
    restore: active((data, call) => changeOwn(data, call, 'deleted_at = $4', null, OWN_OR_DELETED)),

    setLikes: active((data, call) => mark(data, call, flag(data, 'isLike'), LIKES)),
    setFavorites: active((data, call) => mark(data, call, flag(data, 'isFav'), FAVORITES)),

    /**
     * Published works are there for everyone, drafts for whoever made them. Somebody whose account another device has taken
     * over hears that: their draft isn't gone.
     */
    getWorkById: anyone(async (data, { db, user, signedOut }): Promise<WorkRecord> => {
      const [work] = await db.query<WorkRecord>(
        `select ${cardFields('$3')}, works.sprites, works.config, ${LAST_SAVED} as "lastSavedAt" from works ${WORK_JOINS}
         where works.id = $1 and works.kind = $2 and works.deleted_at is null
           and (works.user_id = $3 or ${IS_PUBLIC})`,
        [idOf(data), kind, user?.id ?? ''],
      )
      if (!work) throw signedOut?.reasonCode === 'SESSION_REPLACED' ? signedOut : missing()
      return work
    }),

    list: anyone(async (data, { db, user, address }) => {
      const query = parseWorkQuery(data)
      const read = () => readList(db, publicList(kind, query, user?.id), query, user?.id)
      return query.keyWord ? (searchInTurn(user?.id ?? address, read) as Promise<WorkList>) : read()
    }),

    myWorksList: signedIn((data, { db, user }) => {
      const query = parseWorkQuery(data)
      const list = query.status === 'collection' ? keptList : ownList
      return readList(db, list(kind, query, user.id), query, user.id)
    }),

    getWorksListByUserId: anyone(async (data, { db, user }) => {
      const userId = text(data, 'userId', { label: '用户', min: 1, max: 100 })
      if (user && (await hasBlocked(db, user.id, userId))) return { total: 0, records: [], next: '', blocked: true }
      return { ...(await readList(db, listOfUser(kind, userId), parseWorkQuery(data), user?.id)), blocked: false }
    }),
  }
}
