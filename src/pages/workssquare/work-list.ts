import { reactive } from 'vue'
import { CloudSession } from '#common/cloud-session.ts'
import { userBlocked } from '#common/community.ts'
import { type PagedList, pagedList } from '#common/lists/paged-list.ts'
import { usePageLife } from '#common/page-life.ts'
import { onPageUnload } from '#kit/pages.ts'
import type { WorksWanted } from '#records/cloud-calls.ts'
import type { PageQuery } from '#records/paging.ts'
import type { WorkCard, WorkList } from '#records/work.ts'
import { favouriteChanged } from './favourites.ts'
import type { SquareKind } from './kinds.ts'

const PAGE_SIZE = 10

interface Question {
  action: 'list' | 'myWorksList' | 'getWorksListByUserId'
  data: Omit<WorksWanted, keyof PageQuery> & { userId?: string }
}
type Reply = WorkList & { blocked?: boolean }

/**
 * Works as the cloud lists them, each shown once however its place in the list changes while somebody scrolls. Its cards
 * follow what becomes of the works elsewhere in the app.
 */
export function workList({ cloudFunction }: SquareKind, ask: () => Question, hear: (reply: Reply) => void = () => {}) {
  const isOpen = usePageLife()
  const list: PagedList<WorkCard> = pagedList<WorkCard>(PAGE_SIZE, async (page) => {
    const { action, data } = ask()
    const reply = await CloudSession.call(cloudFunction, action, { ...data, ...page })
    if (!reply || !isOpen()) return null
    hear(reply)
    const shown = new Set(page.pageNumber > 1 ? list.records.map(({ _id }) => _id) : [])
    const records = reply.records.filter(({ _id }) => !shown.has(_id)).map((work) => reactive(work))
    return { ...reply, records }
  })

  const remove = (isGone: (work: WorkCard) => boolean) => {
    const left = list.records.filter((work) => !isGone(work))
    if (left.length === list.records.length) return
    list.records = left
    // What is left may not fill the screen.
    if (list.records.length < PAGE_SIZE) void list.more()
  }
  const endings = [
    favouriteChanged.on(({ _id, ...changed }) => {
      const work = list.records.find((listed) => listed._id === _id)
      if (work) Object.assign(work, changed)
    }),
    userBlocked.on(({ blockedUserId, unblocked }) => {
      if (!unblocked) remove(({ creatorUserId }) => creatorUserId === blockedUserId)
    }),
  ]
  onPageUnload(() => {
    for (const end of endings) end()
  })
  return Object.assign(list, { remove })
}
