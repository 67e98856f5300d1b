import { shallowReactive } from 'vue'
import type { PageQuery } from '#records/paging.ts'

export interface PageReply<Item> {
  records?: Item[]
  total?: number
  /** Where the list goes on; empty at its end. Without it the total tells whether there is more. */
  next?: string
}

/**
 * A list that grows while somebody scrolls, one page at a time. A page that could not be had is asked for again, so
 * nothing is left out; a reply that a fresh start has overtaken is dropped.
 */
export function pagedList<Item>(pageSize: number, ask: (query: PageQuery) => Promise<PageReply<Item> | null>) {
  const list = shallowReactive({
    records: [] as Item[],
    total: 0,
    loading: false,
    failed: false,
    /** There are pages that were not loaded yet. */
    hasMore: true,
  })
  let latest = 0
  let pageNumber = 0
  let next: string | undefined
  /** What is shown belongs to an older question: a fresh start has not been answered yet. */
  let isOutdated = false

  async function load(asked: boolean) {
    const run = ++latest
    const afresh = asked || isOutdated
    isOutdated = afresh
    const query: PageQuery = {
      pageSize,
      pageNumber: afresh ? 1 : pageNumber + 1,
      ...(!afresh && next && { after: next }),
    }
    list.loading = true
    list.failed = false
    const reply = await ask(query).catch((error) => {
      console.error('加载列表失败:', error)
      return null
    })
    if (run !== latest) return
    if (reply) {
      const { records = [], total = 0 } = reply
      ;({ pageNumber } = query)
      isOutdated = false
      next = reply.next
      list.records = afresh ? records : [...list.records, ...records]
      list.total = total
      list.hasMore = next === undefined ? pageSize * pageNumber < total : next !== ''
    }
    list.failed = !reply
    list.loading = false
  }

  return Object.assign(list, {
    /** For a list that comes into sight: loads it unless it has something to show. */
    open: async () => void (list.records.length || list.loading || (await load(true))),
    /** Nothing while a page is on its way, or when there is none. A fresh start that failed is made again. */
    more: async () => void (list.loading || !(list.hasMore || list.failed) || (await load(false))),
    /** From the first page on. What is shown stays until the answer comes, unless it is about something else now. */
    async restart({ clear = false } = {}) {
      if (clear) Object.assign(list, { records: [], total: 0 })
      await load(true)
    },
  })
}

export type PagedList<Item = unknown> = ReturnType<typeof pagedList<Item>>
