import { CannotStart } from '#server/cannot-start.ts'
import { type Database, makeTables, type Queries, requireTables } from '#server/database/database.ts'

interface Table {
  name: string
  /** Without those that the database works out by itself. */
  columns: string[]
  pointsTo: string[]
}

const TABLES = `select relname::text as name,
    array(select attname::text from pg_attribute
      where attrelid = owner.oid and attnum > 0 and not attisdropped and attgenerated = '') as columns,
    array(select other.relname::text from pg_constraint join pg_class other on other.oid = confrelid
      where conrelid = owner.oid and contype = 'f' and confrelid <> conrelid) as "pointsTo"
  from pg_class owner where relkind = 'r' and relnamespace = current_schema()::regnamespace order by relname`

/** Fills an empty database with all that another holds, or leaves it empty. Gives the number of rows in each table. */
export const copyDatabase = (from: Database, to: Database): Promise<Record<string, number>> =>
  to.tx((target) =>
    from.tx(async (source) => {
      await requireTables(source)
      if ((await target.query(TABLES)).length) {
        throw new CannotStart('The database that DATABASE_URL names has tables already. Make an empty one.')
      }
      await makeTables(target)
      // The old ones come with the rest.
      await target.query('delete from migrations')
      const counts: Record<string, number> = {}
      for (const table of inOrder(await source.query<Table>(TABLES))) {
        await copyTable(source, target, table)
        const [before, after] = [await countRows(source, table), await countRows(target, table)]
        if (before !== after) throw new Error(`Of ${before} rows in ${table.name}, ${after} arrived. Nothing was kept.`)
        counts[table.name] = after
      }
      return counts
    }),
  )

/** A row can only point to what is there. */
function inOrder(tables: Table[]): Table[] {
  const sorted: Table[] = []
  const isDone = (name: string) => sorted.some((table) => table.name === name)
  while (sorted.length < tables.length) {
    const next = tables.find(({ name, pointsTo }) => !isDone(name) && pointsTo.every(isDone))
    if (!next) throw new Error('Tables point to each other in a ring')
    sorted.push(next)
  }
  return sorted
}

/** Works can have megabytes, and they are held in memory. */
const AT_ONCE = 50

/** As texts, which say all that a row holds: dates of ours would lose the microseconds. */
async function copyTable(source: Queries, target: Queries, { name, columns }: Table) {
  await source.query(`declare rows_of_${name} cursor for select row_to_json(${name})::text as row from ${name}`)
  const fill = `insert into ${name} (${columns}) select ${columns} from json_populate_recordset(null::${name}, $1::json)`
  for (;;) {
    const rows = await source.query<{ row: string }>(`fetch ${AT_ONCE} from rows_of_${name}`)
    if (!rows.length) return
    await target.query(fill, [`[${rows.map(({ row }) => row)}]`])
  }
}

const countRows = async ({ query }: Queries, { name }: Table) =>
  (await query<{ count: number }>(`select count(*) as count from ${name}`))[0]!.count
