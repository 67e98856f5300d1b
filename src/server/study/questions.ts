import { type BankQuestion, LEAN_LIST, PRONE_LIST, type QuestionList, type QuestionQuery } from '#records/exam.ts'
import { Refusal } from '#records/parse.ts'
import type { Queries } from '#server/database/database.ts'

/** Which questions a list holds; all of these must be so. */
export type Choice = Partial<Pick<QuestionQuery, 'category' | 'type' | 'isFav' | 'isError'>>

/** The lists whose positions are kept, by the names that the app gives them; any other name is a field of the exam. */
const LISTS: Record<string, Choice> = { all: {}, tfq: { type: 2 }, scq: { type: 1 } }
export const choiceOf = (list: string): Choice => (Object.hasOwn(LISTS, list) ? LISTS[list]! : { category: list })

/** Conditions with their values; `$1` is the user. */
function conditions({ category, type, isFav, isError }: Choice, userId: string) {
  const values: unknown[] = [userId]
  const own = (table: string) =>
    `exists (select from ${table} own where own.user_id = $1 and own.question_id = questions.id)`
  const where = ['not is_dropped', '$1::text is not null']
  if (category === PRONE_LIST) where.push('is_prone')
  else if (category === LEAN_LIST) where.push('is_lean')
  else if (category) where.push(`category = $${values.push(category)}`)
  if (type) where.push(`type = $${values.push(type)}`)
  if (isFav) where.push(own('question_favorites'))
  if (isError) where.push(own('question_errors'))
  return { where: where.join(' and '), values }
}

export async function countQuestions({ query }: Queries, choice: Choice, userId: string): Promise<number> {
  const { where, values } = conditions(choice, userId)
  const [found] = await query<{ total: number }>(`select count(*) as total from questions where ${where}`, values)
  return found!.total
}

/** `$1` is the user. */
const FIELDS = `questions.id as "_id", questions.type, questions.stem, questions.options, questions.answer,
  questions.analysis, questions.error_point, exists (select from question_favorites mark
    where mark.user_id = $1 and mark.question_id = questions.id) as "isFavorite"`

/** All lists are in the order of the bank. */
export async function readQuestions({ query }: Queries, asked: QuestionQuery, userId: string): Promise<QuestionList> {
  const { where, values } = conditions(asked, userId)
  const after = Number(asked.after || 0)
  if (!Number.isSafeInteger(after)) throw new Refusal('列表已更新，请刷新后重试')
  const found = await query<BankQuestion & { position: number; total: number }>(
    `with list as (
       select id, position, row_number() over (order by position) as sort from questions where ${where}
     )
     select ${FIELDS}, list.sort, list.position, (select count(*) from list) as total from list join questions using (id)
     where list.position > $${values.push(after)}::int8
     order by list.position limit $${values.push(asked.pageSize)} offset $${values.push(after ? 0 : (asked.pageNumber - 1) * asked.pageSize)}`,
    values,
  )
  const next = found.length === asked.pageSize ? String(found.at(-1)!.position) : ''
  const total = found[0]?.total ?? (await countQuestions({ query }, asked, userId))
  return { total, records: found.map(({ position: _position, total: _total, ...question }) => question), next }
}

/** What was answered wrongly in an exam of the user's own, in the order of its paper; also what has left the bank since. */
export async function readExamErrors({ query }: Queries, examId: string, userId: string): Promise<QuestionList> {
  const records = await query<BankQuestion>(
    `select ${FIELDS}, row_number() over (order by wrong.place) as sort
     from exams, unnest(exams.error_questions) with ordinality as wrong (id, place) join questions on questions.id = wrong.id
     where exams.id = $2 and exams.user_id = $1 order by wrong.place`,
    [userId, examId],
  )
  return { total: records.length, records, next: '' }
}

/** Questions at random from the whole bank: judgments first, then choices. */
export async function drawPaper({ query }: Queries, judgments: number, choices: number, userId: string) {
  const draw = (type: number, count: number) =>
    query<BankQuestion>(
      `select ${FIELDS} from questions where not is_dropped and type = $2 order by random() limit $3`,
      [userId, type, count],
    )
  const paper = [...(await draw(2, judgments)), ...(await draw(1, choices))]
  return paper.map((question, index) => ({ ...question, sort: index + 1 }))
}
