import { computed, ref, shallowRef } from 'vue'
import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { CloudSession, type Reply, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { showActions, showLoading, showModal, toast } from '#kit/dialogs.ts'
import { onPageLoad, onPageShow, onPageUnload } from '#kit/pages.ts'
import { hasUnsavedChanges } from '#pages/editing/works/opened-drafts.ts'
import { SHELVES, type Shelf, type WorkCard } from '#records/work.ts'
import { favouriteChanged } from './favourites.ts'
import type { SquareKind } from './kinds.ts'
import { askForTitle } from './rename.ts'
import { workList } from './work-list.ts'

export const TABS = ['热门', '发现', '我的'] as const
export const MINE = 2

/** A square: what is popular, what is new, and what the user has made or keeps. */
export function useSquare(kind: SquareKind) {
  const { cloudFunction } = kind
  const current = ref(0)
  const keyWord = ref('')
  const filter = ref<Shelf>('created')

  const tabs = (['hot', 'new', 'hot'] as const).map((workType, index) => {
    const isMine = index === MINE
    /** What this tab was last searched for: it stays so while its end is scrolled to. */
    const tab = { searched: '' }
    const list = workList(kind, () => ({
      action: isMine ? 'myWorksList' : 'list',
      data: { keyWord: tab.searched, sprites: '', workType, statusType: isMine ? filter.value : 'created' },
    }))
    return Object.assign(tab, { list })
  })
  const tab = computed(() => tabs[current.value]!)
  const mine = tabs[MINE]!.list

  /** Empty for a visitor, who has no works here. */
  const userId = ref(getCurrentUserId())
  onPageShow(() => {
    if (userId.value === getCurrentUserId()) return
    userId.value = getCurrentUserId()
    if (userId.value) choose(filter.value)
  })

  /** The work that was deleted last, for as long as nobody has gone on: a thumb slips. */
  const deleted = shallowRef<WorkCard | null>(null)

  function select(index: number) {
    current.value = index
    deleted.value = null
    keyWord.value = ''
    if (tab.value.searched) search()
    else void tab.value.list.open()
  }

  /** For the field's own key, and whenever it is left. */
  function search() {
    const wanted = keyWord.value.trim()
    if (wanted === tab.value.searched && !tab.value.list.failed) return
    tab.value.searched = wanted
    void tab.value.list.restart()
  }

  function choose(wanted: Shelf) {
    filter.value = wanted
    deleted.value = null
    void mine.restart({ clear: true })
  }

  /** A work that the user has just begun to keep belongs here; one that they gave up goes. */
  const stopListening = favouriteChanged.on(({ _id, isFav }) => {
    if (filter.value !== 'collection') return
    if (!isFav) mine.remove((work) => work._id === _id)
    else if (mine.records.length && !mine.records.some((work) => work._id === _id)) void mine.restart()
  })
  onPageUnload(stopListening)

  onPageLoad(({ productType, productStatus = 'publish' }) => {
    const index = Number(productType)
    if (index === MINE) {
      current.value = MINE
      choose(productStatus in SHELVES ? (productStatus as Shelf) : 'publish')
    } else select(index in TABS ? index : 0)
  })

  /** Whoever hands in homework must not wonder whether it is done. */
  async function isDone(call: Promise<Reply | null>): Promise<boolean> {
    const reply = await call.finally(showLoading('', { masked: false }))
    const done = succeeded(reply)
    if (!done) toast(resultMessageOr(reply, '操作失败，请检查网络后重试'))
    return done
  }
  /** Changes that were never saved lie on this device alone: who hands in homework would leave them out. */
  async function isWhole(id: string): Promise<boolean> {
    if (!hasUnsavedChanges(kind.name, id)) return true
    const content = '这个作品在本机还有未保存的改动，现在发布的不包括它们。要一起发布，请先打开作品恢复并保存。'
    return showModal({ title: '提示', content, confirmText: '仍然发布' })
  }
  async function publish({ _id: id }: WorkCard, isPublished: boolean) {
    if (isPublished && !(await isWhole(id))) return
    if (await isDone(CloudSession.call(cloudFunction, 'publish', { id, isPublished }, true)))
      choose(isPublished ? 'publish' : 'created')
  }
  async function rename(work: WorkCard) {
    const save = async (title: string) => {
      const call = CloudSession.call(cloudFunction, 'reName', { id: work._id, title })
      const done = await call.finally(showLoading())
      if (done) work.title = title
      else toast('重命名失败')
      return Boolean(done)
    }
    await askForTitle(work.title, save)
  }
  async function remove(work: WorkCard) {
    const { _id: id } = work
    if (!(await isDone(CloudSession.call(cloudFunction, 'delete', { id }, true)))) return
    mine.remove(({ _id }) => _id === id)
    deleted.value = work
  }
  async function restore() {
    const { _id: id } = deleted.value!
    if (await isDone(CloudSession.call(cloudFunction, 'restore', { id }, true))) choose('created')
  }

  /** What the user can do with a work of their own. */
  async function manage(work: WorkCard) {
    const ways: [string, (work: WorkCard) => Promise<void>][] = work.isPublished
      ? [['取消发布', () => publish(work, false)]]
      : [
          ['发布', () => publish(work, true)],
          ['重命名', rename],
          ['删除', remove],
        ]
    const chosen = await showActions(ways.map(([text]) => text))
    if (chosen !== null) await ways[chosen]![1](work)
  }

  const lists = tabs.map(({ list }) => list)
  return { current, keyWord, filter, userId, lists, deleted, select, search, choose, manage, restore }
}
