import { MAX_PICTURE_PIXELS } from '#records/cloud-paths.ts'
import { Refusal } from '#records/parse.ts'
import type { WorkCard, WorkList, WorkQuery } from '#records/work.ts'
import type { WorkKindName } from '#records/work-kinds.ts'
import type { Queries } from '#server/database/database.ts'

/** A list's order, from the highest down. The id comes last, so that no two works are equal. */
type Order = readonly { column: string; form: keyof typeof FORMS }[]

/** How a column stands in the text that marks a place in a list, and how it is found again: as a whole number. */
const FORMS = {
  flag: { write: (column: string) => `${column}::int`, read: (value: string) => `${value}::int8 = 1` },
  count: { write: (column: string) => column, read: (value: string) => `${value}::int8` },
  time: {
    write: (column: string) => `(extract(epoch from ${column}) * 1000000)::int8`,
    read: (value: string) => `'epoch'::timestamptz + ${value}::int8 * interval '1 microsecond'`,
  },
}

const NEW: Order = [{ column: 'works.published_at', form: 'time' }]
/** What people like comes first; among equals what the service recommends. */
const HOT: Order = [{ column: 'works.score', form: 'count' }, { column: 'works.is_hot', form: 'flag' }, ...NEW]
const CHANGED: Order = [{ column: 'works.updated_at', form: 'time' }]
const KEPT: Order = [{ column: 'work_favorites.marked_at', form: 'time' }]

/** Collects the values of a statement; each gets its `$n`. */
class Values {
  readonly list: unknown[] = []
  readonly add = (value: unknown): string => `$${this.list.push(value)}`
}

export interface List {
  order: Order
  from?: string
  where(add: Values['add']): string[]
}

type Filters = Pick<WorkQuery, 'keyWord' | 'dialect'>

/** The keyword is looked for as it stands: no character in it means anything else. */
const matching = ({ keyWord, dialect }: Filters, add: Values['add']) => [
  ...(keyWord ? [`strpos(lower(works.title), lower(${add(keyWord)})) > 0`] : []),
  ...(dialect ? [`works.dialect = ${add(dialect)}`] : []),
]

/** The works of a blocked account are gone, and back when it is freed. */
export const IS_PUBLIC = `works.published_at is not null
  and works.user_id not in (select id from users where is_blocked)`
const published = (kind: WorkKindName, add: Values['add']) => `works.kind = ${add(kind)} and ${IS_PUBLIC}`
const welcomeTo = (viewer: string, add: Values['add']) =>
  `works.user_id not in (select blocked_user_id from user_blocks where user_id = ${add(viewer)})`

/** What everybody may see, without the creators whom the viewer has blocked. */
export const publicList = (kind: WorkKindName, query: WorkQuery, viewer = ''): List => ({
  order: query.isHot ? HOT : NEW,
  where: (add) => [published(kind, add), welcomeTo(viewer, add), ...matching(query, add)],
})

export const listOfUser = (kind: WorkKindName, userId: string): List => ({
  order: NEW,
  where: (add) => [published(kind, add), `works.user_id = ${add(userId)}`],
})

export const keptList = (kind: WorkKindName, query: WorkQuery, userId: string): List => ({
  order: KEPT,
  from: 'work_favorites join works on works.id = work_favorites.work_id',
  where: (add) => [
    `work_favorites.user_id = ${add(userId)}`,
    published(kind, add),
    welcomeTo(userId, add),
    ...matching(query, add),
  ],
})

export const ownList = (kind: WorkKindName, query: WorkQuery, userId: string): List => ({
  order: CHANGED,
  where: (add) => [
    `works.user_id = ${add(userId)} and works.kind = ${add(kind)} and works.deleted_at is null`,
    `works.published_at is ${query.status === 'publish' ? 'not null' : 'null'}`,
    ...matching(query, add),
  ],
})

/** What a card shows; `viewer` is the parameter that holds the id of who looks at it. */
export const cardFields = (viewer: string) => `works.id as "_id", works.title, works.description,
  coalesce(picture.path, '') as "imageUrl", coalesce(picture.width, 0) as "imageWidth",
  coalesce(picture.height, 0) as "imageHeight", works.published_at is not null as "isPublished",
  works.sprite_count as "spriteCount", works.scene_type as "sceneType",
  floor(extract(epoch from works.created_at) * 1000)::int8 as "createdAt", works.is_hot::int as "isHot",
  exists (select from work_likes where work_id = works.id and user_id = ${viewer}) as "isLike",
  works.like_count as "likeCount",
  exists (select from work_favorites where work_id = works.id and user_id = ${viewer}) as "isFav",
  works.fav_count as "favCount", works.user_id as "creatorUserId",
  json_build_object('_id', creator.id, 'userName', creator.user_name, 'avatar', creator.avatar) as "workCreatedBy"`

/** Before there were small ones, the app sent pictures of up to 1280 x 1280. */
const MOST_ON_CARD = 1280 * 1280

/** With the picture at this path, unless it is larger than `mostPixels`. */
const cardJoins = (path: string, mostPixels: number) => `join users creator on creator.id = works.user_id
  left join uploads picture on picture.path = ${path}
    and coalesce(picture.width::int8 * picture.height, 0) <= ${mostPixels}`
const CARD_JOINS = cardJoins(`coalesce(nullif(works.card_url, ''), works.image_url)`, MOST_ON_CARD)
/** One work alone is shown with the picture of all of it. */
export const WORK_JOINS = cardJoins('works.image_url', MAX_PICTURE_PIXELS)

type Page = Pick<WorkQuery, 'pageSize' | 'pageNumber' | 'after'>

/** Reads a page. An index finds its works, and only those are read. */
export async function readList({ query }: Queries, list: List, page: Page, viewer = ''): Promise<WorkList> {
  const { add, list: values } = new Values()
  const { sql, order } = pageOf(list, page, add)
  const found = await query<WorkCard & { place: string; total: number }>(
    `with page as materialized (${sql})
     select ${cardFields(add(viewer))}, coalesce(works.dialect, '') as sprites, page.place, (${countOf(list, page, add)}) as total
     from page join works on works.id = page.id ${CARD_JOINS}
     order by ${order}`,
    values,
  )
  const next = found.length === page.pageSize ? found.at(-1)!.place : ''
  const total = found[0]?.total ?? (await countList({ query }, list, page))
  return { total, records: found.map(({ place: _place, total: _total, ...card }) => card), next }
}

/** Finds the works of a page, and for each its place in the list. */
function pageOf({ order, from = 'works', where }: List, { after, pageSize, pageNumber }: Page, add: Values['add']) {
  const columns = [...order.map(({ column }) => column), 'works.id']
  const place = [...order.map(({ column, form }) => FORMS[form].write(column)), 'works.id']
  const conditions = where(add)
  if (after) conditions.push(`(${columns.join(', ')}) < (${placeAfter(after, order, add).join(', ')})`)
  const ranks = columns.map((_, index) => `rank${index}`)
  return {
    sql: `select works.id, concat_ws('.', ${place.join(', ')}) as place,
        ${columns.map((column, index) => `${column} as ${ranks[index]}`).join(', ')}
      from ${from} where ${conditions.join(' and ')}
      order by ${columns.map((column) => `${column} desc`).join(', ')}
      limit ${add(pageSize)} offset ${add(after ? 0 : (pageNumber - 1) * pageSize)}`,
    order: ranks.map((rank) => `page.${rank} desc`).join(', '),
  }
}

function placeAfter(after: string, order: Order, add: Values['add']): string[] {
  const parts = after.split('.')
  const numbers = parts.splice(0, order.length)
  if (!numbers.every((part) => /^\d{1,16}$/.test(part)) || !parts.length) throw new Refusal('列表已更新，请刷新后重试')
  return [...order.map(({ form }, index) => FORMS[form].read(add(numbers[index]))), add(parts.join('.'))]
}

/** Whoever scrolls wants to know whether there is more; to count all of a large square would take longer than to read it. */
const COUNTED_BEYOND = 1000

const countOf = ({ from = 'works', where }: List, { pageSize, pageNumber }: Page, add: Values['add']) =>
  `select count(*) as total from (
     select from ${from} where ${where(add).join(' and ')} limit ${add(pageSize * pageNumber + COUNTED_BEYOND)}
   ) counted`

/** For a page with nothing on it. */
async function countList({ query }: Queries, list: List, page: Page) {
  const { add, list: values } = new Values()
  const [found] = await query<{ total: number }>(countOf(list, page, add), values)
  return found!.total
}
