/** The tables, step by step. What has been released is never changed: add a step at the end. */
export const MIGRATIONS: { name: string; sql: string[] }[] = [
  {
    name: '001 change log',
    sql: [
      `create table change_log (
        id text primary key,
        title text not null,
        content text not null,
        change_time timestamptz not null
      )`,
    ],
  },
]
