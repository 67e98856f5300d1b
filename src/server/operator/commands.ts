/*
 * Turns typed words into changes or questions to the database and answers with lines for a
 * terminal. Typed text is cleaned, the command is looked up in a table, and the lines it reports
 * as done are cleaned again before they are returned. Commands on works and accounts are built
 * from a piece of SQL and the words that describe its result; they go through their names one at a
 * time, so some can be done while others are refused.
 */
import { isKnownChannelCode } from '#content/channels.ts'
import { WORK_KINDS, type WorkKindName } from '#records/work-kinds.ts'
import type { Database, Queries } from '#server/database/database.ts'
import { OFFICIAL } from '#server/database/starter-data.ts'

/** What is told to whoever looks after the service, line by line. */
export interface Told {
  done: string[]
  /**
   * Passed on as it is, since cleaning would turn the line breaks of USAGE into spaces. The names
   * in it were cleaned when they came in.
   */
  refused: string[]
}

export const USAGE = `Commands:
  reports [DAYS]             what people have reported in so many days, 30 if you don't say
  withdraw WORK...           takes works out of the square; their creators keep them as drafts
  hot WORK...                recommends works: they come first among those that people like as much
  not-hot WORK...            no longer
  block ACCOUNT...           keeps people out, and hides their works
  unblock ACCOUNT...         lets them in again, and shows their works
  channel CODE ACCOUNT...    gives accounts their school's exercises; CODE is one of src/content/channels.ts, or "none"
A work is named by its id, an account by its id or phone number.`

/**
 * The arguments arrive trimmed, without control characters and without empty ones.
 */
type Command = (db: Queries, args: string[]) => Promise<Told>

const refuse = (line: string): Told => ({ done: [], refused: [line] })

/** Most of it comes from strangers, and a terminal takes some characters for orders. */
const plain = (text: string) => text.replace(/\p{C}+/gu, ' ')

/** Does for each name what `change` does for one, and tells what became of it. A wrong name doesn't keep the others. */
async function forEach(names: string[], missing: string, change: (name: string) => Promise<string[]>): Promise<Told> {
  const told: Told = { done: [], refused: [] }
  for (const name of names) {
    const lines = await change(name)
    // No lines means that no row matched, which is how a wrong name is noticed.
    if (lines.length) told.done.push(...lines)
    else told.refused.push(`${name}: ${missing}`)
  }
  // Without names nothing was tried, and an empty answer would look like success.
  return names.length ? told : refuse(USAGE)
}

/**
 * The change becomes part of the SQL as it stands, so it must be fixed text from this file. What
 * was typed goes in as a parameter.
 */
const ofWorks =
  (change: string, result: string): Command =>
  ({ query }, ids) =>
    forEach(ids, 'there is no such work in the square.', async (id) => {
      // Only published works match. Withdrawing one twice is therefore refused the second time,
      // and a draft can't be recommended.
      const changed = await query<{ title: string; creator: string; creatorId: string }>(
        `update works set ${change} from users creator
         where works.id = $1 and works.published_at is not null and creator.id = works.user_id
         returning works.title, creator.user_name as creator, creator.id as "creatorId"`,
        [id],
      )
      return changed.map(({ title, creator, creatorId }) => `${id}: "${title}" by ${creator} (${creatorId}) ${result}.`)
    })

/** Old accounts may share a phone number: what is meant for its owner is done to each. */
const ofAccounts =
  (change: string, result: string, value?: string): Command =>
  ({ query }, names) =>
    forEach(names, 'nobody has an account with this id or phone number.', async (name) => {
      // PostgreSQL refuses a parameter that the statement doesn't use, so the second is sent only
      // when the change contains $2. Two accounts with one number give two lines.
      const changed = await query<{ id: string; userName: string }>(
        `update users set ${change} where (id = $1 or phone_number = $1) and account_status <> 'deleted'
         returning id, user_name as "userName"`,
        value === undefined ? [name] : [name, value],
      )
      return changed.map(({ id, userName }) => `${name}: ${userName} (${id}) ${result}.`)
    })

interface FoundReport {
  at: Date
  reason: string
  report: string
  contact: string
  reporter: string
  kind: WorkKindName
  work: string
  /**
   * Null when the work no longer exists. The creator is then null as well, whatever its type says,
   * so the title has to be checked first.
   */
  title: string | null
  creator: string
  isPublished: boolean
}

const reports: Command = async ({ query }, [days = '30']) => {
  // At most four digits, so the cast to int in the query can't fail or overflow.
  if (!/^\d{1,4}$/.test(days)) return refuse(USAGE)
  // The left join keeps reports whose work is gone. The latest comes last, next to the prompt.
  const found = await query<FoundReport>(
    `select content_reports.created_at as at, reason, report, contact, content_reports.user_id as reporter,
       content_type as kind, content_id as work, works.title, works.user_id as creator,
       works.published_at is not null as "isPublished"
     from content_reports left join works on works.id = content_id
     where content_reports.created_at > now() - $1::int * interval '1 day' order by content_reports.created_at`,
    [days],
  )
  return { done: found.length ? found.flatMap(describe) : [`No reports in the last ${days} days.`], refused: [] }
}

/**
 * Three lines for each report. The time is UTC, cut to the minute: 2027-01-31T08:05:09.123Z
 * becomes 2027-01-31 08:05.
 */
const describe = ({ at, reason, report, contact, reporter, kind, work, title, creator, isPublished }: FoundReport) => [
  `${at.toISOString().slice(0, 16).replace('T', ' ')} ${reason}: ${report}`,
  title === null
    ? `  about a work that is gone (${work})`
    : `  about "${title}" (${work}) by ${creator}, ${isPublished ? `/#${WORK_KINDS[kind].detailPage}?id=${work}` : 'no longer in the square'}`,
  `  from ${reporter}, contact: ${contact}`,
]

const channel: Command = async (db, [code = '', ...names]) => {
  // Handled before the lookup, because "none" clears the code instead of naming one.
  if (code === 'none') return ofAccounts(`channel_code = ''`, 'belongs to no school')(db, names)
  if (!isKnownChannelCode(code)) return refuse(`"${code}" is none of the codes in src/content/channels.ts.`)
  return ofAccounts('channel_code = $2', `belongs to "${code}"`, code)(db, names)
}

/**
 * One work that comes with the app stops the whole command, before any other is changed. Without
 * ids nothing is found here, and the answer is USAGE.
 */
const withdraw: Command = async (db, ids) => {
  const own = await db.query<{ id: string }>('select id from works where id = any($1) and user_id = $2', [
    ids,
    OFFICIAL,
  ])
  const staying = own.map(({ id }) => id)
  if (staying.length) {
    return refuse(
      `${staying.join(', ')}: comes with the app, and would be back with the next start. See src/content/works/.`,
    )
  }
  return ofWorks('published_at = null', 'has left the square')(db, ids)
}

const COMMANDS: Record<string, Command> = {
  reports,
  withdraw,
  hot: ofWorks('is_hot = true', 'is recommended'),
  'not-hot': ofWorks('is_hot = false', 'is no longer recommended'),
  block: ofAccounts('is_blocked = true', 'is blocked'),
  unblock: ofAccounts('is_blocked = false', 'is free again'),
  channel,
}

/** Carries out what was typed, the command first. What is told as done outlasts a power cut. */
export async function operate(db: Database, typed: string[]): Promise<Told> {
  const [name = '', ...args] = typed.map((text) => plain(text).trim())
  // Only own keys count: "constructor" would otherwise find a function that every object inherits.
  if (!Object.hasOwn(COMMANDS, name)) return refuse(USAGE)
  const { done, refused } = await COMMANDS[name]!(db, args.filter(Boolean))
  await db.settle()
  // Titles and user names come from the database and are cleaned line by line, so a line break in
  // a title can't start a line of its own.
  return { done: done.map(plain), refused }
}
