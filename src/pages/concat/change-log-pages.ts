import { reactive } from 'vue'
import { CloudSession } from '#common/cloud-session.ts'
import type { ChangeLogEntry } from '#records/change-log.ts'

const PAGE_SIZE = 10

/** The releases as they have been read so far, one request at a time. */
export function useChangeLog() {
  const log = reactive({ records: [] as ChangeLogEntry[], total: 0, loading: false, failed: false })
  let read = 0

  const hasMore = () => read === 0 || read * PAGE_SIZE < log.total

  /** Reads the next page, if there is one. A page that didn't arrive is asked for again the next time. */
  async function loadMore() {
    if (log.loading || !hasMore()) return
    Object.assign(log, { loading: true, failed: false })
    const query = { pageSize: PAGE_SIZE, pageNumber: read + 1 }
    const page = await CloudSession.call('changeLog', 'list', query)
    log.loading = false
    log.failed = !page
    if (!page) return
    read += 1
    log.total = page.total
    log.records.push(...page.records)
  }
  return { log, loadMore }
}
