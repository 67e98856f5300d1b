import { type Input, Refusal, text } from '#records/parse.ts'
import { randomId } from '#records/random-id.ts'
import { parseWork, type SavedWork } from '#records/work.ts'
import { WORK_KINDS, type WorkKindName } from '#records/work-kinds.ts'
import type { User } from '#server/accounts/users.ts'
import { type Actions, active, anyone } from '#server/actions.ts'
import type { Cloud } from '#server/cloud.ts'
import type { Queries } from '#server/database/database.ts'
import { countStorage } from '#server/files/quota.ts'
import { requireOwnFile } from '#server/files/storage.ts'
import { noteThumbnails } from '#server/files/thumbnails.ts'
import { WORK_GATES } from '#server/works/gates.ts'

/** What an editor saves, and the column that keeps it. */
const SAVED = {
  title: 'title',
  imageUrl: 'image_url',
  config: 'config',
  sprites: 'sprites',
  spriteCount: 'sprite_count',
  sceneType: 'scene_type',
  isPublished: 'is_published',
} satisfies Record<keyof SavedWork, string>

const FIELDS = Object.keys(SAVED) as (keyof SavedWork)[]
const COLUMNS = Object.values(SAVED).join(', ')
/** The same as parameters, from `$first` on. */
const valuesFrom = (first: number) => FIELDS.map((_, index) => `$${first + index}`).join(', ')

const idOf = (data: Input) => text(data, 'id', { label: '作品', max: 100 })
const missing = () => new Refusal('作品不存在或未公开', 'WORK_NOT_FOUND')

/** Writes a work together with what depends on it. */
function keep<T>(
  { db, user, now }: Cloud & { user: User },
  values: unknown[],
  write: (queries: Queries) => Promise<T>,
) {
  const bytes = values.reduce<number>((sum, value) => sum + String(value).length, 0)
  return db.tx(async (queries) => {
    await countStorage(queries, user.id, bytes, now())
    const result = await write(queries)
    await noteThumbnails(queries, user.id, now())
    return result
  })
}

/** The actions of one kind of work that people make. */
export function works(kind: WorkKindName): Actions {
  const { thumbnails } = WORK_KINDS[kind]
  const { parseSprites } = WORK_GATES[kind]

  async function readWork(data: Input, { db, texts, user }: Cloud & { user: User }) {
    const work = parseWork(data, parseSprites)
    await requireOwnFile(db, user.id, work.imageUrl, thumbnails)
    await texts.checkContent(user.id, kind, work.config)
    return FIELDS.map((field) => work[field])
  }

  return {
    /** An app that never got the answer asks again under the same request id, perhaps with a newer state of the work. */
    add: active(async (data, call) => {
      const requestId = text(data, 'requestId', { label: '保存请求', max: 100 }) || null
      const values = await readWork(data, call)
      return keep(call, values, async ({ query }) => {
        const [saved] = await query<{ id: string }>(
          `insert into works (id, kind, user_id, request_id, created_at, updated_at, ${COLUMNS})
           values ($1, $2, $3, $4, $5, $5, ${valuesFrom(6)})
           on conflict (user_id, kind, request_id) do update set (updated_at, ${COLUMNS}) = row($5, ${valuesFrom(6)})
           returning id`,
          [randomId(), kind, call.user.id, requestId, new Date(call.now()), ...values],
        )
        return saved
      })
    }),

    update: active(async (data, call) => {
      const id = idOf(data)
      const values = await readWork(data, call)
      return keep(call, values, async ({ query }) => {
        const [updated] = await query(
          `update works set (updated_at, ${COLUMNS}) = row($4, ${valuesFrom(5)})
           where id = $1 and kind = $2 and user_id = $3 returning id`,
          [id, kind, call.user.id, new Date(call.now()), ...values],
        )
        if (!updated) throw missing()
        return updated
      })
    }),

    /** Published works are there for everyone, drafts for whoever made them. */
    getWorkById: anyone(async (data, { db, user }) => {
      const [work] = await db.query(
        `select id as "_id", title, config, sprites, is_published as "isPublished" from works
         where id = $1 and kind = $2 and (is_published or user_id = $3)`,
        [idOf(data), kind, user?.id],
      )
      if (!work) throw missing()
      return work
    }),
  }
}
