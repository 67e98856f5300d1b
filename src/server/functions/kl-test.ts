/*
 * Answers the calls of the theory exam: drawing questions and papers, keeping favourites and
 * errors, recording exams and remembering the place in each list. Input goes through a parser
 * first, and rows are then read or written under the id of the signed-in user. The favourites and
 * error lists share one helper and differ in the table they name. Exams and places are upserts, so
 * a call sent again settles on one row per exam or list.
 */
import {
  EXAM_CHOICES,
  EXAM_JUDGMENTS,
  EXAM_SECONDS,
  type ExamReport,
  type Progress,
  parseExamRecord,
  parseProgress,
  parseQuestionId,
  parseQuestionMark,
  parseQuestionQuery,
} from '#records/exam.ts'
import { Refusal } from '#records/parse.ts'
import { randomId } from '#records/random-id.ts'
import { type Actions, active, signedIn } from '#server/actions.ts'
import type { Queries } from '#server/database/database.ts'
import { countStorage, ROOM_FOR_EXAMS } from '#server/files/quota.ts'
import { choiceOf, countQuestions, drawPaper, readExamErrors, readQuestions } from '#server/study/questions.ts'

/**
 * The table name goes into the SQL text as it is, since it can't be a parameter; this union keeps
 * it to two fixed names.
 */
type Marks = 'question_favorites' | 'question_errors'

/** Puts a question into one of the user's own lists, or takes it out. Twice is the same as once. */
async function mark({ query }: Queries, table: Marks, userId: string, id: string, isMarked: boolean) {
  // Taking out needs no lookup: deleting a row that isn't there succeeds too, and so does an id
  // that no question has any more.
  if (!isMarked) {
    await query(`delete from ${table} where user_id = $1 and question_id = $2`, [userId, id])
    return { success: true }
  }
  // Adding does look the question up, so an unknown id ends in QUESTION_NOT_FOUND before anything
  // is written.
  const [known] = await query('select id from questions where id = $1', [id])
  if (!known) throw new Refusal('题目不存在', 'QUESTION_NOT_FOUND')
  await query(`insert into ${table} (user_id, question_id) values ($1, $2) on conflict do nothing`, [userId, id])
  return { success: true }
}

/** The theory exam. */
export const klTest: Actions<'klTest'> = {
  getQuestionList: signedIn((data, { db, user }) => {
    const query = parseQuestionQuery(data)
    // With an exam id the list holds that exam's errors; otherwise the rest of the query decides
    // which questions come.
    return query.examId ? readExamErrors(db, query.examId, user.id) : readQuestions(db, query, user.id)
  }),

  getExamQuestionList: signedIn(async (_data, { db, user }) => ({
    records: await drawPaper(db, EXAM_JUDGMENTS, EXAM_CHOICES, user.id),
  })),

  getAllFavId: signedIn(async (_data, { db, user }) => ({
    records: await db.query('select question_id from question_favorites where user_id = $1', [user.id]),
  })),

  setFavorites: active((data, { db, user }) => {
    const { id, isFav } = parseQuestionMark(data)
    return mark(db, 'question_favorites', user.id, id, isFav)
  }),
  addErrorQuestion: active((data, { db, user }) => mark(db, 'question_errors', user.id, parseQuestionId(data), true)),
  removeErrorQuestion: active((data, { db, user }) =>
    mark(db, 'question_errors', user.id, parseQuestionId(data), false),
  ),

  /** An exam whose answer got lost is handed in again, perhaps with more answers: it counts once, as it was last. */
  addExamRecord: active(async (data, { db, user, now }) => {
    const marked = parseExamRecord(data)
    // Stands before the insert, so if it rejects, no exam is written.
    await countStorage(db, user.id, 0, now(), ROOM_FOR_EXAMS)
    const exam = { id: randomId(), user_id: user.id, ...marked }
    // The keys of the parsed record become column names, so they must match the columns of exams.
    // Keys and values come in the same order, which makes $1 the id and $2 the user.
    const columns = Object.keys(exam)
    // Built from the parsed fields alone: an exam handed in again keeps the id of its first row,
    // not the new random one.
    const replaced = Object.keys(marked).map((column) => `${column} = excluded.${column}`)
    // A copy that ended no later than the stored one changes nothing: with 500 stored, 400 is
    // ignored and 600 replaces it. Both are answered with success.
    await db.query(
      `insert into exams (${columns.join(', ')}) values (${columns.map((_, index) => `$${index + 1}`).join(', ')})
       on conflict (user_id, exam_start_time) do update set ${replaced.join(', ')}
       where excluded.exam_end_time > exams.exam_end_time`,
      Object.values(exam),
    )
    return { success: true }
  }),

  getExamRecordList: signedIn(async (_data, { db, user }): Promise<ExamReport> => {
    // Without a group by, the aggregates yield one row even for a user with no exams, and coalesce
    // turns the null of avg and sum into 0. That row is what the assertion in the return relies
    // on.
    const [examStats] = await db.query<ExamReport['examStats']>(
      `select coalesce(avg(user_score), 0)::float8 as "averageScore", count(*) as "examCount",
         count(*) filter (where pass_status = 1) as "passCount", coalesce(sum(wrong_question_num), 0) as "totalErrors"
       from exams where user_id = $1`,
      [user.id],
    )
    // An exam that was put away for days and then handed in took no longer than its clock ran.
    const records = await db.query<ExamReport['records'][0]>(
      `select id as "_id", exam_start_time, least(actual_use_seconds, $2::int) as actual_use_seconds, user_score, pass_status
       from exams where user_id = $1 order by exam_start_time desc limit 10`,
      [user.id, EXAM_SECONDS],
    )
    return { examStats: examStats!, records }
  }),

  /** The app sends a place until it is taken, also one in a list that is gone by now. */
  setProgress: active(async (data, { db, user }) => {
    const { category_id, question_sort_no } = parseProgress(data)
    // The length is counted for this user, as choices may depend on them. An empty list stores
    // nothing and leaves an earlier place alone; place 50 in a list of 40 is stored as 40.
    const length = await countQuestions(db, choiceOf(category_id), user.id)
    if (length) {
      await db.query(
        `insert into question_progress (user_id, list, place) values ($1, $2, $3)
         on conflict (user_id, list) do update set place = excluded.place`,
        [user.id, category_id, Math.min(question_sort_no, length)],
      )
    }
    return { success: true }
  }),

  /** A list may have become shorter since. */
  getProgress: signedIn(async (_data, { db, user }) => {
    const kept = await db.query<Progress>(
      'select list as category_id, place as question_sort_no from question_progress where user_id = $1 order by list',
      [user.id],
    )
    const records: Progress[] = []
    for (const { category_id, question_sort_no } of kept) {
      // The cap applies to the answer and not to the stored row: a place of 120 in a list now 80
      // long is sent as 80. Lists that are empty by now are left out.
      const length = await countQuestions(db, choiceOf(category_id), user.id)
      if (length) records.push({ category_id, question_sort_no: Math.min(question_sort_no, length) })
    }
    return { records }
  }),

  getCategoryList: signedIn(async (_data, { db }) => ({
    records: await db.query(
      `select category as "_id", min(category_name) as name, count(*) as question_count from questions
       where not is_dropped group by category order by min(position)`,
    ),
  })),
}
