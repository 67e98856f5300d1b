import { closeSync, fsyncSync, openSync, writeSync } from 'node:fs'
import { chmod, rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { PGlite } from '@electric-sql/pglite'
import { NodeFS } from '@electric-sql/pglite/nodefs'
import { syncFolder, syncTree } from '#server/files/sync.ts'
import { PARSERS, type Queries } from './database.ts'

/** The database in this folder; a new one where there is none. Others with an account on the machine can't read it. */
export async function openIn(dataDir: string) {
  if (!(await stat(dataDir).catch(() => undefined))) await createIn(dataDir)
  // Some disks know no rights, and some folders are another's.
  await chmod(dataDir, 0o700).catch(() => {})
  return createEmbedded({ dataDir })
}

/** Made beside its place and moved there when all of it is on the disk: a start that is cut short leaves no half database. */
async function createIn(dataDir: string) {
  const unfinished = `${dataDir}-unfinished`
  await rm(unfinished, { recursive: true, force: true })
  await (await createEmbedded({ dataDir: unfinished })).close()
  await syncTree(unfinished)
  await rename(unfinished, dataDir)
  await syncFolder(join(dataDir, '..'))
}

const SETTINGS = {
  // The only way of syncing that reaches the disk from here.
  wal_sync_method: 'fsync',
  // Commits don't wait one by one; `settle` waits for all of them.
  synchronous_commit: 'off',
  min_wal_size: '32MB',
  max_wal_size: '64MB',
}

/** The database's own file system keeps its requests to sync to itself. */
class SyncingFS extends NodeFS {
  override async init(...args: Parameters<NodeFS['init']>) {
    const { emscriptenOpts } = await super.init(...args)
    const passOnSyncs = ({ NODEFS }: EmscriptenModule) => {
      NODEFS.stream_ops.fsync = ({ nfd, node }) => {
        if (nfd !== undefined) fsyncSync(nfd)
        else syncFolderNow(NODEFS.realPath(node))
        return 0
      }
    }
    return { emscriptenOpts: { ...emscriptenOpts, preRun: [...(emscriptenOpts.preRun ?? []), passOnSyncs as never] } }
  }
}

interface EmscriptenModule {
  NODEFS: {
    realPath(node: object): string
    /** Folders are open without a number. */
    stream_ops: { fsync?: (stream: { nfd?: number; node: object }) => number }
  }
}

function syncFolderNow(path: string) {
  const folder = openSync(path, 'r')
  try {
    fsyncSync(folder)
  } finally {
    closeSync(folder)
  }
}

/** The defaults turn syncing off. */
const onDisk = (dataDir: string) => ({
  fs: new SyncingFS(dataDir),
  startParams: [
    ...PGlite.defaultStartParams.filter((param) => param !== '-F'),
    ...Object.entries(SETTINGS).flatMap(([name, value]) => ['-c', `${name}=${value}`]),
  ],
})

/** Does nothing when all that was written is on the disk. */
const SYNC = `select pg_logical_emit_message(false, '', '', true)
  where pg_current_wal_insert_lsn() > pg_current_wal_flush_lsn()`

/** Tables with so many dead or changed rows that they slow others down, as a server's own cleaner would find them. */
const UNTIDY = `select distinct coalesce(owner.oid, found.relid)::regclass::text as name
  from pg_stat_all_tables found left join pg_class owner on owner.reltoastrelid = found.relid
  where n_dead_tup > 1000 + 0.2 * n_live_tup or n_mod_since_analyze > 500 + 0.1 * n_live_tup`

/** After a crash the start reads again what was written since the last checkpoint, and until then it takes up space. */
const CHECKPOINT_BYTES = 32 * 1024 * 1024
const SINCE_CHECKPOINT = `select pg_wal_lsn_diff(pg_current_wal_insert_lsn(), redo_lsn)::int8 as bytes
  from pg_control_checkpoint()`

/** Without `dataDir` it lives in memory; `loadDataDir` fills a new one from a dump. */
export async function createEmbedded({ dataDir, loadDataDir }: { dataDir?: string; loadDataDir?: Blob }) {
  const pglite = await PGlite.create({ ...(dataDir && onDisk(dataDir)), loadDataDir, parsers: PARSERS })
  const queries = (on: Pick<typeof pglite, 'query'>): Queries => ({
    query: async <T>(sql: string, params?: unknown[]) => (await on.query<T>(sql, params).catch(endIfBroken)).rows,
  })
  const { query } = queries(pglite)
  return {
    query,
    tx: <T>(work: (queries: Queries) => Promise<T>) => pglite.transaction((tx) => work(queries(tx))).catch(endIfBroken),
    settle: together(async () => void (await query(SYNC))),
    async tidy() {
      for (const { name } of await query<{ name: string }>(UNTIDY)) await query(`vacuum (analyze) ${name}`)
      const [written] = await query<{ bytes: number }>(SINCE_CHECKPOINT)
      if (written!.bytes > CHECKPOINT_BYTES) await query('checkpoint')
    },
    close: () => pglite.close(),
    dump: () => pglite.dumpDataDir('gzip'),
  }
}

/**
 * A database that can't write its log may not go on, and one that went on would answer nonsense. What was answered is on
 * the disk, and the next start begins from there.
 */
function endIfBroken(error: unknown): never {
  const { severity, message } = error as { severity?: string; message?: string }
  if (severity !== 'PANIC' && !(error instanceof WebAssembly.RuntimeError)) throw error
  // Written at once: what a thread prints otherwise gets lost when it ends.
  const now = new Date().toISOString()
  writeSync(2, `${now} The database had to stop (${message}). Start the server again when there is room on its disk.\n`)
  process.exit(1)
}

/** Runs `work` once for all who asked before it began. */
function together(work: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> = Promise.resolve()
  let next: Promise<void> | undefined
  const begin = () => {
    next = undefined
    running = work()
    return running
  }
  return () => {
    next ??= running.then(begin, begin)
    return next
  }
}
