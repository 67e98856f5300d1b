import { deleteDueAccounts, revokeAuthorisations } from './accounts/deletion.ts'
import type { Cloud } from './cloud.ts'
import { dayOf } from './files/quota.ts'
import { endUploads, removeFiles } from './files/removal.ts'
import { clearUnfinished } from './files/storage.ts'
import { clearThumbnails, clearWorks } from './files/thumbnails.ts'
import { logError } from './log.ts'

const EVERY_MS = 60 * 1000
const DAY = 24 * 60 * 60 * 1000

/** What has served its time: old sessions, flows that no limit counts any more, uploads that never came. */
async function clearExpired({ db, now }: Cloud) {
  await db.query('delete from sessions where expires_at <= $1', [new Date(now())])
  const dayAgo = new Date(now() - DAY)
  await db.query('delete from phone_flows where created_at <= $1', [dayAgo])
  // A file may have been written just before its process ended. By now nobody is writing one any more.
  await db.query(endUploads('stored_at is null and ticket_expires_at <= $1'), [dayAgo])
  await db.query('delete from storage_use where day < $1', [dayOf(now())])
}

/** Work that nobody asks for at the moment. Each job finds in the database what is due, so a restart loses nothing. */
const tidyDatabase = ({ db }: Cloud) => db.tidy()
const JOBS = {
  deleteDueAccounts,
  revokeAuthorisations,
  clearExpired,
  clearUnfinished,
  clearWorks,
  clearThumbnails,
  removeFiles,
  tidyDatabase,
}

export async function runJobs(cloud: Cloud) {
  for (const [name, job] of Object.entries(JOBS)) {
    await job(cloud).catch((error) => logError(`${name} failed and will be tried again`, error))
  }
}

/** Runs the jobs now and then every minute, one round at a time; the answer stops them and waits for the last round. */
export function startJobs(cloud: Cloud): () => Promise<void> {
  let round = runJobs(cloud)
  const timer = setInterval(() => {
    round = round.then(() => runJobs(cloud))
  }, EVERY_MS)
  return async () => {
    clearInterval(timer)
    await round
  }
}
