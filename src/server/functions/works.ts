import { Refusal, text } from '#records/parse.ts'
import { randomId } from '#records/random-id.ts'
import { parseWiringWork, type WiringWork } from '#records/work.ts'
import { type Actions, active, anyone } from '#server/actions.ts'
import { requireOwnFile } from '#server/files/storage.ts'
import { checkConfig } from './work-config.ts'

const idOf = (data: Record<string, unknown>) => text(data, 'id', { label: '作品', max: 100 })
const missing = () => new Refusal('作品不存在或未公开', 'WORK_NOT_FOUND')

const values = (work: WiringWork) => [
  work.title,
  work.imageUrl,
  work.config,
  work.sprites,
  work.spriteCount,
  work.sceneType,
  work.isPublished,
]

/** Wiring works that people made. */
export const works: Actions = {
  /** An app that never got the answer asks again under the same request id, perhaps with a newer state of the work. */
  add: active(async (data, { db, user, now }) => {
    const work = parseWiringWork(data)
    const requestId = text(data, 'requestId', { label: '保存请求', max: 100 }) || null
    await requireOwnFile(db, user.id, work.imageUrl, 'work-thumb')
    await checkConfig(work.config)
    const [saved] = await db.query<{ id: string }>(
      `insert into works (id, user_id, created_at, updated_at,
         title, image_url, config, sprites, sprite_count, scene_type, is_published, request_id)
       values ($1, $2, $3, $3, $4, $5, $6, $7, $8, $9, $10, $11)
       on conflict (user_id, request_id) do update set updated_at = $3,
         title = $4, image_url = $5, config = $6, sprites = $7, sprite_count = $8, scene_type = $9, is_published = $10
       returning id`,
      [randomId(), user.id, new Date(now()), ...values(work), requestId],
    )
    return saved
  }),

  update: active(async (data, { db, user, now }) => {
    const id = idOf(data)
    const work = parseWiringWork(data)
    await requireOwnFile(db, user.id, work.imageUrl, 'work-thumb')
    await checkConfig(work.config)
    const updated = await db.query(
      `update works set updated_at = $3,
         title = $4, image_url = $5, config = $6, sprites = $7, sprite_count = $8, scene_type = $9, is_published = $10
       where id = $1 and user_id = $2 returning id`,
      [id, user.id, new Date(now()), ...values(work)],
    )
    if (!updated.length) throw missing()
    return { id }
  }),

  /** Published works are there for everyone, drafts for whoever made them. */
  getWorkById: anyone(async (data, { db, user }) => {
    const [work] = await db.query(
      `select id as "_id", title, config, is_published as "isPublished" from works
       where id = $1 and (is_published or user_id = $2)`,
      [idOf(data), user?.id],
    )
    if (!work) throw missing()
    return work
  }),
}
