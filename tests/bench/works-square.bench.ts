/*
 * Fills an empty database with a large made-up square, then times how long typical lists take to
 * read. Each case is parsed like a request, read 21 times as the same user, and then read once
 * more through a recording wrapper, whose statements are explained to name the indexes and tables
 * they use. The planning step comes after the timed runs, so its cost isn't in them.
 */
import { parseWorkQuery } from '#records/work.ts'
import type { Queries } from '#server/database/database.ts'
import { emptyDatabase } from '#server/database/empty-database.ts'
import { type List, publicList, readList } from '#server/works/lists.ts'

/** A square as it may look after some years: 10,000 people, who have made 100,000 works and blocked a few of each other. */
const SQUARE = [
  `insert into users (id, user_name, created_at) select 'u' || n, '用户' || n, now() from generate_series(1, 10000) n`,
  `insert into works (id, kind, user_id, title, image_url, config, sprites, sprite_count, scene_type, created_at,
     updated_at, published_at, is_hot, like_count, fav_count)
   select md5(n::text), (array['wiring', 'wiring', 'wiring', 'ladder', 'schematic'])[1 + n % 5], 'u' || 1 + n % 10000,
     (array['自锁', '正反转', '星三角降压启动', '两地控制', '交通灯'])[1 + n % 5] || ' ' || n,
     'work-thumb/' || n, repeat(md5(n::text), 30 + n % 200), (array['fx', 'siemens'])[1 + n % 2], 12, '1',
     at, at, case when n % 10 > 0 then at end, n % 2000 = 1, (n * 7919) % 300, (n * 7907) % 200
   from generate_series(1, 100000) n, lateral (select now() - n * interval '3 minutes' as at) t`,
  `insert into uploads (path, user_id, stored_at, width, height)
   select 'work-thumb/' || n, 'u' || 1 + n % 10000, now(), 300, 200 from generate_series(1, 100000) n`,
  `insert into work_likes select 'u' || 1 + n % 100, md5(n::text), now() from generate_series(1, 100000, 7) n`,
  `insert into user_blocks select 'u1', 'u' || n * 100, now() from generate_series(1, 20) n`,
  'vacuum analyze',
]

/** What a call asks the database, so that its plans can be shown. */
function watched(db: Queries) {
  const asked: [string, unknown[]][] = []
  const query = <T>(sql: string, params: unknown[] = []) => {
    // Noted before the call, with its parameters, so that the same statement can be explained
    // later.
    asked.push([sql, params])
    return db.query<T>(sql, params)
  }
  return { asked, query }
}

/** What the planner reads to find a page and show it: indexes, or whole tables ("Seq Scan"). PLANS=1 prints the plans. */
async function planOf(db: Queries, list: List, query: ReturnType<typeof parseWorkQuery>) {
  // What is left after taking `asked` out is just `query`, which stands in for the database in
  // `readList`.
  const { asked, ...queries } = watched(db)
  await readList(queries, list, query, 'u1')
  // With `analyze` the statements are really executed again, not only planned.
  const plans = await Promise.all(
    asked.map(([sql, params]) => db.query<{ 'QUERY PLAN': string }>(`explain (analyze, buffers) ${sql}`, params)),
  )
  const lines = plans.flat().map((line) => line['QUERY PLAN'])
  if (process.env.PLANS) console.log(lines.join('\n'))
  // "Seq Scan on works" is kept whole, while "Index Scan using some_index on works" gives only
  // "some_index". Lines without either add nothing.
  const scans = lines.flatMap((line) => line.match(/Seq Scan on \w+|(?<=Index .*Scan .*using )\w+/)?.[0] ?? [])
  return [...new Set(scans)].join(', ')
}

export default async function () {
  const db = await emptyDatabase()
  // One at a time and in order: the closing `vacuum analyze` has to see all the rows, or the
  // planner would choose without statistics on them.
  for (const statement of SQUARE) await db.query(statement)
  const cases: [string, object][] = [
    ['newest', { workType: 'new' }],
    ['hot', { workType: 'hot' }],
    ['hot, page 50', { workType: 'hot', pageNumber: 50 }],
    ['ladder programs for Siemens', { workType: 'hot', sprites: 'siemens' }],
    ['keyword that many titles have', { workType: 'hot', keyWord: '星三角' }],
    ['keyword that one title has', { workType: 'new', keyWord: '99997' }],
    ['keyword that none has', { workType: 'hot', keyWord: '没有' }],
  ]
  const rows = []
  for (const [name, input] of cases) {
    const query = parseWorkQuery(input as Record<string, unknown>)
    // A query with a dialect reads the ladder list, any other the wiring list. The reader is 'u1',
    // for whom the filling puts 20 rows into `user_blocks`, so blocking has something to act on.
    const list = publicList(query.dialect ? 'ladder' : 'wiring', query, 'u1')
    const times = []
    for (let run = 0; run < 21; run++) {
      const started = performance.now()
      await readList(db, list, query, 'u1')
      times.push(performance.now() - started)
    }
    // No run is dropped here. Of 21 sorted times, index 10 has ten on either side and is the
    // median, and index 20 is the slowest.
    times.sort((one, other) => one - other)
    rows.push({
      list: name,
      'median ms': times[10]!.toFixed(1),
      'slowest ms': times[20]!.toFixed(1),
      reads: await planOf(db, list, query),
    })
  }
  await db.close()
  return rows
}
