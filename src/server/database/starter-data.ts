import { CHANGE_LOG } from '#content/change-log.ts'
import { QUESTION_FIELDS } from '#content/questions/index.ts'
import type { FieldText, QuestionText } from '#content/questions/question.ts'
import type { StarterWork } from '#content/works/work.ts'
import { STARTER_WORKS } from '#content/works/works.ts'
import type { Database, Queries } from './database.ts'

/** Loads what every installation begins with. */
export const loadStarterData = (db: Database) =>
  db.tx(async (queries) => {
    await loadChangeLog(queries)
    await loadQuestions(queries, QUESTION_FIELDS)
    await loadStarterWorks(queries, STARTER_WORKS)
  })

/** What is there already stays as it is, so later edits are kept. */
async function loadChangeLog({ query }: Queries) {
  for (const { id, title, content, changeTime } of CHANGE_LOG) {
    await query(
      'insert into change_log (id, title, content, change_time) values ($1, $2, $3, $4) on conflict (id) do nothing',
      [id, title, content, changeTime],
    )
  }
}

/** The newer text replaces the older one, by key; what is gone from the texts leaves all lists. */
export async function loadQuestions({ query }: Queries, fields: readonly FieldText[]) {
  const rows = fields.flatMap(toRows)
  // Of several servers that start at once, one gives the positions.
  await query('lock table questions in share row exclusive mode')
  await query(
    `with given as (select coalesce(max(position), 0) as last from questions)
     insert into questions (id, category, category_name, type, stem, options, answer, analysis, error_point, is_prone,
       is_lean, position)
     select id, category, category_name, type, stem, options, answer, analysis, error_point, is_prone, is_lean, last + line
     from given, jsonb_to_recordset($1::jsonb) as text (id text, category text, category_name text, type integer,
       stem text, options jsonb, answer text, analysis text, error_point text, is_prone boolean, is_lean boolean,
       line integer)
     on conflict (id) do update set (${TEXTS}, is_dropped) = (${TEXTS.replace(/\w+/g, 'excluded.$&')}, false)
     where (${TEXTS.replace(/\w+/g, 'questions.$&')}, questions.is_dropped)
       is distinct from (${TEXTS.replace(/\w+/g, 'excluded.$&')}, false)`,
    [JSON.stringify(rows.map((row, index) => ({ ...row, line: index + 1 })))],
  )
  await query('update questions set is_dropped = true where id <> all($1) and not is_dropped', [
    rows.map(({ id }) => id),
  ])
}

const TEXTS = 'category, category_name, type, stem, options, answer, analysis, error_point, is_prone, is_lean'

const toRows = ({ key, name, judgments, choices }: FieldText) => [
  ...judgments.map((question) => ({
    ...common(key, name, question),
    type: 2,
    options: [],
    answer: question.answer ? '正确' : '错误',
  })),
  ...choices.map((question) => ({
    ...common(key, name, question),
    type: 1,
    options: question.options.map((val, index) => ({ key: 'ABCD'[index], val })),
    answer: question.answer,
  })),
]

const common = (
  category: string,
  category_name: string,
  { key, stem, analysis, point, prone, lean }: QuestionText,
) => ({
  id: key,
  category,
  category_name,
  stem,
  analysis,
  error_point: point,
  is_prone: prone ?? false,
  is_lean: lean ?? false,
})

/** Nobody can sign in as this user. */
export const OFFICIAL = 'voltrune-official'
/** Older than what people publish, so that their works come first among the new ones. */
const PUBLISHED = '2026-01-01T00:00:00Z'

/** Works that every square begins with. Newer contents replace older ones; what is gone from the list leaves the square. */
export async function loadStarterWorks({ query }: Queries, works: readonly StarterWork[]) {
  await query(
    `insert into users (id, user_name, created_at) values ($1, 'Voltrune 官方', $2) on conflict (id) do nothing`,
    [OFFICIAL, PUBLISHED],
  )
  const rows = works.map((work, line) => ({ ...work, line, path: `starter-works/${work.key}.webp` }))
  const given = `jsonb_to_recordset($2::jsonb) as work (key text, kind text, title text, description text, config text,
    sprites text, "spriteCount" integer, "sceneType" text, path text, width integer, height integer, "isHot" boolean, line integer)`
  await query(
    `insert into uploads (path, user_id, stored_at, width, height)
     select path, $1, now(), width, height from ${given}
     on conflict (path) do update set width = excluded.width, height = excluded.height`,
    [OFFICIAL, JSON.stringify(rows)],
  )
  await query(
    `insert into works (id, user_id, kind, title, description, config, sprites, sprite_count, scene_type, image_url,
       is_hot, created_at, updated_at, published_at)
     select 'starter-' || key, $1, kind, title, description, config, sprites, "spriteCount", "sceneType", path, "isHot", at, at, at
     from ${given}, lateral (select $3::timestamptz - line * interval '3601001 milliseconds' as at) age
     on conflict (id) do update set (${WORK_FIELDS}) = (${WORK_FIELDS.replace(/\w+/g, 'excluded.$&')})`,
    [OFFICIAL, JSON.stringify(rows), PUBLISHED],
  )
  await query('update works set published_at = null where user_id = $1 and id <> all($2)', [
    OFFICIAL,
    works.map(({ key }) => `starter-${key}`),
  ])
}

/** Whoever runs the service may recommend others. */
const WORK_FIELDS =
  'title, description, config, sprites, sprite_count, scene_type, image_url, created_at, updated_at, published_at'
