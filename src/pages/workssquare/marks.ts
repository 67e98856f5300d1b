import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { CloudSession } from '#common/cloud-session.ts'
import { requireSignIn } from '#common/user.ts'
import type { WorkCard } from '#records/work.ts'
import { favouriteChanged } from './favourites.ts'
import type { SquareKind } from './kinds.ts'

type Mark = 'isLike' | 'isFav'
const COUNTS = { isLike: 'likeCount', isFav: 'favCount' } as const

const setMark = (name: SquareKind['cloudFunction'], id: string, mark: Mark, isMarked: boolean) =>
  mark === 'isLike'
    ? CloudSession.call(name, 'setLikes', { id, isLike: isMarked })
    : CloudSession.call(name, 'setFavorites', { id, isFav: isMarked })

const underWay = new Set<string>()

/**
 * Likes a work or keeps it, or takes that back. A second tap waits for the first one's answer. `work` shows the change
 * once the cloud has it; a refusal leaves everything as it was.
 */
export async function toggleMark({ cloudFunction }: SquareKind, work: WorkCard, mark: Mark): Promise<void> {
  const { _id: id } = work
  const count = COUNTS[mark]
  const call = `${mark} ${id}`
  if (!id || underWay.has(call)) return
  if (!getCurrentUserId() && !(await requireSignIn())) return
  underWay.add(call)
  const isMarked = !work[mark]
  const done = await setMark(cloudFunction, id, mark, isMarked)
  underWay.delete(call)
  if (!done) return
  Object.assign(work, { [mark]: isMarked, [count]: done.count })
  if (mark === 'isFav') favouriteChanged.send({ _id: id, isFav: work.isFav, favCount: work.favCount })
}
