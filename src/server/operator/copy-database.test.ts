/*
 * Copies a filled database into one without tables and compares every row as text. The same pair
 * then serves for the refusals, each step building on what the one before left: first a target
 * that has tables, then a source with a migration that this server doesn't know.
 */
import { expect, test } from 'vitest'
import { type Database, migrate, type Queries } from '#server/database/database.ts'
import { createEmbedded } from '#server/database/embedded.ts'
import { emptyDatabase, emptyDump } from '#server/database/empty-database.ts'
import { loadStarterData } from '#server/database/starter-data.ts'
import { copyDatabase } from './copy-database.ts'

/** One row for each type of column that the starter data leaves out, and rows that point to others. */
const MORE = [
  `insert into users (id, user_name, phone_number, created_at) values ('ann', '电工😀 "\\\\" ''', '13800000001', now())`,
  `insert into sessions values ('hash', 'ann', 'active', null, null, null, '2027-01-01 00:00:00.123456Z')`,
  `insert into work_likes select 'ann', id, now() from works`,
  'update works set like_count = 1',
  `insert into storage_use values ('ann', '2027-01-31', 9007199254740991)`,
  `insert into exams select 'exam', 'ann', 1, 2, 3, 4, 5, 1798761600123, 1798761600456, 6, 7, 0, array_agg(id) from questions`,
  `insert into phone_flows values ('flow', 'select', '1', '::1', null, null, '[{"ref": "a, {b}"}]', 0, now(), now(), null)`,
]

/** Made quickly: from one that has its tables already. */
async function databaseWithoutTables(): Promise<Database> {
  const db = await emptyDatabase()
  const [found] = await db.query<{ schema: string }>('select current_schema() as schema')
  // The copy refuses a target that has any table, even an empty one. The schema is made again
  // under its old name, so that current_schema() still finds it.
  await db.query(`drop schema ${found!.schema} cascade`)
  await db.query(`create schema ${found!.schema}`)
  return db
}

/** All rows of all tables, each as its text. */
async function contents({ query }: Queries): Promise<Record<string, string[]>> {
  // The tables are read from the catalogue, so a new one is compared without a change here.
  const tables = await query<{ name: string }>(
    `select relname::text as name from pg_class where relkind = 'r' and relnamespace = current_schema()::regnamespace`,
  )
  // Without an order in the query rows may come in any, hence the sorting. As text, a time keeps
  // its microseconds: .123456 would be .123 in a Date.
  const rows = async ({ name }: { name: string }) =>
    (await query<{ row: string }>(`select row_to_json(${name})::text as row from ${name}`)).map(({ row }) => row).sort()
  return Object.fromEntries(await Promise.all(tables.map(async (table) => [table.name, await rows(table)] as const)))
}

test('a copied database holds what the old one does, and one that is in use stays as it is', async () => {
  const [from, to] = [await createEmbedded({ loadDataDir: await emptyDump() }), await databaseWithoutTables()]
  await loadStarterData(from)
  for (const statement of MORE) await from.query(statement)
  const before = await contents(from)
  const counts = await copyDatabase(from, to)
  expect(await contents(to)).toEqual(before)
  expect(counts).toEqual(Object.fromEntries(Object.entries(before).map(([name, rows]) => [name, rows.length])))

  // Makes the two differ, so a refused copy that wrote the session again would show.
  await to.query('delete from sessions')
  await expect(copyDatabase(from, to)).rejects.toThrow('Make an empty one')
  expect(await contents(to)).toEqual({ ...before, sessions: [] })
  expect(await contents(from)).toEqual(before)

  await from.query(`insert into migrations (name) values ('999 of tomorrow')`)
  // The target still has its tables, but the source is checked first, so this is the message that
  // comes.
  await expect(copyDatabase(from, to)).rejects.toThrow('the tables of this version')
  await expect(migrate(from)).rejects.toThrow('A newer version of the server')
  await Promise.all([from.close(), to.close()])
})
