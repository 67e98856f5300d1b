import { computed, reactive, ref, shallowRef } from 'vue'
import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { APP_SHARE, useAppShare } from '#common/app-share.ts'
import { answerOf, CloudSession, resultMessageOr } from '#common/cloud-session.ts'
import { usePageLife } from '#common/page-life.ts'
import { buildShareTitle, openWorkShare, resolveShareImageUrl } from '#common/share-menu.ts'
import { navigateGuarded, requireSignIn } from '#common/user.ts'
import { staticUrl } from '#kit/cloud.ts'
import { showLoading, toast } from '#kit/dialogs.ts'
import { buildQueryUrl, onPageLoad, onPageShow, usePage } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import type { WorkHandoff } from '#records/hand-overs.ts'
import type { WorkRecord } from '#records/work.ts'
import { isCardBackground, pickCardBackground } from './card-backgrounds.ts'
import type { SquareKind } from './kinds.ts'
import { toggleMark } from './marks.ts'

/** One work: what there is to see of it, and what the user can do with it. */
export function useWorkDetail(kind: SquareKind) {
  const { id = '', isRef, cycleColor = '' } = usePage().query
  /** It comes with the address, which anybody may have written. */
  const givenBackground = isCardBackground(cycleColor) ? cycleColor : ''
  /** Otherwise it is the user's own draft. */
  const isReference = isRef === undefined || Number(isRef) !== 0
  const work = shallowRef<WorkRecord | null>(null)
  const loading = ref(true)
  /** Why there is no work to see. */
  const failure = ref('')
  const userId = ref(getCurrentUserId())
  const isOpen = usePageLife()

  async function fetchWork(): Promise<string> {
    if (!id) return '作品不存在或未公开'
    const asker = getCurrentUserId()
    const reply = await CloudSession.call(kind.cloudFunction, 'getWorkById', { id }, true)
    // Whoever has signed in meanwhile may not see everything that the one before them saw.
    if (asker !== getCurrentUserId()) return fetchWork()
    const found = answerOf(reply)
    // The same object as before: a mark that is on its way to the cloud shows on it.
    if (found) work.value = reactive(Object.assign(work.value ?? {}, found))
    return found ? '' : resultMessageOr(reply, '加载失败，点此重试')
  }
  async function load() {
    loading.value = true
    failure.value = ''
    failure.value = await fetchWork()
    if (failure.value && isOpen()) toast('获取作品详情失败')
    loading.value = false
  }
  onPageLoad(load)
  // It may come back from the editor with another drawing.
  let wasEdited = false
  onPageShow(() => {
    if (wasEdited) void fetchWork()
    wasEdited = false
  })
  // They may have signed in meanwhile, or somebody else has.
  onPageShow(() => {
    const before = userId.value
    userId.value = getCurrentUserId()
    if (!before || before === userId.value) return
    work.value = null
    void load()
  })
  useAppShare(() => {
    if (!isReference || !work.value) return APP_SHARE
    const { _id, title, imageUrl } = work.value
    const path = buildQueryUrl(kind.detailPage, { id: _id, isShare: 1 })
    return { title: buildShareTitle(title), path, imageUrl: staticUrl(imageUrl) }
  })

  const background = computed(() =>
    work.value ? pickCardBackground(work.value.createdAt, work.value.isHot) : givenBackground,
  )
  const makerId = computed(() => work.value?.creatorUserId || work.value?.workCreatedBy._id || '')
  /** Others may report a published work, and hide its maker. */
  const canComplain = computed(
    () => Boolean(work.value?.isPublished && userId.value && makerId.value) && makerId.value !== userId.value,
  )

  const toggle = (mark: 'isLike' | 'isFav') => {
    if (work.value && !loading.value) void toggleMark(kind, work.value, mark)
  }

  let opening = false
  /** As a copy that becomes a work of the user's own, or the user's own work itself. */
  async function openEditor(asCopy: boolean) {
    if (loading.value || opening) return
    opening = true
    try {
      if (!(await requireSignIn()) || !isOpen()) return
      if (failure.value) await load()
      if (!isOpen() || !work.value?.config) return
      const { config, query } = kind.open(work.value)
      if (!config) return
      const { lastSavedAt, title } = work.value
      const owner = getCurrentUserId()
      storage.set(kind.handoffKey, { id, config, lastSavedAt, owner } satisfies WorkHandoff)
      wasEdited = true
      const address = { id, ...query, isRefWork: asCopy ? 1 : '', workName: title }
      await navigateGuarded(buildQueryUrl(kind.editorPage, address))
    } catch (error) {
      console.error('The work could not be read', error)
      toast(kind.name === 'ladder' ? '梯形图数据解析失败' : '作品数据解析失败')
    } finally {
      opening = false
    }
  }

  let sharing = false
  async function share() {
    if (loading.value || sharing || !work.value) return
    sharing = true
    const { _id, title, imageUrl } = work.value
    try {
      const pictures = await drawPictures(resolveShareImageUrl(imageUrl)).finally(showLoading('正在生成分享图'))
      if (isOpen()) await openWorkShare({ id: _id, title, detailPath: kind.detailPage, ...pictures })
    } finally {
      sharing = false
    }
  }

  const openMaker = () => {
    if (work.value)
      void navigateGuarded(buildQueryUrl('/pages/workssquare/personal-homepage', work.value.workCreatedBy))
  }

  const ways = { load, toggle, openEditor, share, openMaker }
  return { work, loading, failure, isReference, background, makerId, canComplain, ...ways }
}

/** Where a picture can't be drawn, the thumbnail itself is shared. */
async function drawPictures(source: string) {
  const { createMiniProgramShareImage, createTimelineShareImage } = await import('./share-image.ts')
  const imageUrl = await createTimelineShareImage(source).catch((error) => {
    console.warn('生成朋友圈分享图失败，改用原图分享：', error)
    return source
  })
  const miniProgramImageUrl = await createMiniProgramShareImage(source).catch((error) => {
    console.warn('生成小程序分享缩略图失败，改用原比例分享图：', error)
    return imageUrl
  })
  return { imageUrl, miniProgramImageUrl }
}
