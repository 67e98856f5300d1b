import { Refusal } from '#records/parse.ts'
import type { Queries } from '#server/database/database.ts'

/** Hundreds of saved works with their pictures. */
const MOST_A_DAY = 200 * 1024 * 1024
/**
 * What the smallest thing counts, so that a day has 12,800 of them. A teacher who saves 100 works ten times each, with two
 * pictures and their tickets, needs 5,000.
 */
const LEAST = 16 * 1024
/** So much more stays for exams: however many works they have saved that day, whoever has sat one can hand it in. */
export const ROOM_FOR_EXAMS = 200 * LEAST
const HOUR = 60 * 60 * 1000

/** Days begin when they do in China. */
export const dayOf = (now: number) => new Date(now + 8 * HOUR).toISOString().slice(0, 10)

/** Counts what a user stores today, whatever becomes of it later, and refuses what is too much. */
export async function countStorage({ query }: Queries, userId: string, bytes: number, now: number, more = 0) {
  const counted = await query(
    `insert into storage_use (user_id, day, bytes) values ($1, $2, $3)
     on conflict (user_id, day) do update set bytes = storage_use.bytes + excluded.bytes
       where storage_use.bytes + excluded.bytes <= $4
     returning day`,
    [userId, dayOf(now), Math.max(bytes, LEAST), MOST_A_DAY + more],
  )
  if (!counted.length) throw new Refusal('今天保存的内容已达上限，请明天再试', 'QUOTA_EXCEEDED')
}
