import { chmodSync, cpSync, mkdtempSync, readlinkSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { createEmbedded, openIn } from './embedded.ts'
import { emptyDump } from './empty-database.ts'

const folder = mkdtempSync(join(tmpdir(), 'voltrune-'))
const live = join(folder, 'live')
/** What a power cut would leave: only what was synced gets here. */
const disk = join(folder, 'disk')
let isWatched = false
let syncs = 0

vi.mock('node:fs', async (original) => ({
  ...(await original<typeof import('node:fs')>()),
  fsyncSync(file: number) {
    if (!isWatched) return
    syncs++
    const path = readlinkSync(`/proc/self/fd/${file}`)
    if (statSync(path).isFile()) cpSync(path, path.replace(live, disk))
  },
}))
afterAll(() => rmSync(folder, { recursive: true }))

test.runIf(process.platform === 'linux')('a database is its owner’s alone, also one from before', async () => {
  const own = join(folder, 'own')
  await (await createEmbedded({ dataDir: own, loadDataDir: await emptyDump() })).close()
  chmodSync(own, 0o755)
  await (await openIn(own)).close()
  expect(statSync(own).mode & 0o777).toBe(0o700)
})

test.runIf(process.platform === 'linux')(
  'what has settled outlasts a power cut, and one sync serves many',
  async () => {
    await (await createEmbedded({ dataDir: live, loadDataDir: await emptyDump() })).close()
    cpSync(live, disk, { recursive: true })
    isWatched = true
    const db = await createEmbedded({ dataDir: live })
    syncs = 0
    const write = async (n: number) => {
      await db.query('insert into change_log values ($1, $1, $1, now())', [`entry ${n}`])
      await db.settle()
    }
    await Promise.all(Array.from({ length: 50 }, (_, n) => write(n)))
    isWatched = false
    expect(syncs).toBeLessThan(5)

    rmSync(join(disk, 'postmaster.pid'), { force: true })
    const afterwards = await createEmbedded({ dataDir: disk })
    expect(await afterwards.query('select count(*) as count from change_log')).toEqual([{ count: 50 }])
    await afterwards.close()
    await db.close()
  },
)
