import { onMounted, onScopeDispose } from 'vue'
import { useAppShare } from '#common/app-share.ts'
import { guardUnsavedWork } from '#common/unsaved-work.ts'
import { isOnline, onWindowResize, platform, windowInfo } from '#kit/device.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { goBack, onPageBack, onPageHide, onPageShow, onPageUnload, relaunch } from '#kit/pages.ts'
import type { FrameCommands, FrameEvents } from '#view/frame/commands.ts'
import type { ViewSounds } from './line/sounds.ts'
import type { LineFor } from './line/view-line.ts'
import type { WorkKeeper } from './works/work-keeper.ts'
import type { WorkOpener } from './works/work-opener.ts'

const RESIZE_MS = 300
/** A thumb that has felt nothing for so long presses again. */
const PATIENCE_MS = 300
const MAX_SAFE_AREA = 80

interface EditorParts {
  line: LineFor<FrameCommands, FrameEvents> & { close(lastWork: Promise<void>): void }
  keeper: WorkKeeper
  opener: WorkOpener
  sounds?: ViewSounds
  /** Tells the view what the page has set: at its start, and whenever the page comes back into sight. */
  tellSettings?(): void
  /** Whether work would be lost with the page; without it, whatever has changed since it was opened or saved. */
  unsaved?(): boolean
  /** What is done here can be brought to its end without a network. */
  endsOffline?: boolean
  /** "Back" ends something on the page first: answer true and the page stays. */
  endsFirst?(): boolean
  /** Asked before unsaved work is given up. */
  leaveQuestion?: string
}

/** How an editor lives with its page: from the view's start to its end, with the work kept whenever the page goes. */
export function useEditorPage(parts: EditorParts) {
  const { line, keeper, opener, sounds } = parts
  const { tellSettings = () => {}, unsaved = () => keeper.state.unsaved } = parts
  guardUnsavedWork(unsaved)
  useAppShare()

  const startView = () =>
    line.send('runtime.init', {
      runtimePlatform: platform() === 'desktop' ? 'android' : platform(),
      linePreviewEnabled: platform() !== 'desktop',
      bottomSafeAreaHeight: bottomSafeAreaHeight(),
    })
  onMounted(startView)
  line.on('runtime.ready', tellSettings)
  followWindow(line)

  let isInSight = true
  onPageShow(() => {
    isInSight = true
    if (!keeper.isStillTheirs()) return makeRoom()
    sounds?.show()
    if (!line.state.ready) return
    line.send('runtime.resume')
    tellSettings()
  })
  onPageHide(() => {
    isInSight = false
    void keeper.flush()
    if (line.state.ready) line.send('runtime.suspend')
    sounds?.hide()
  })
  onPageUnload(() => {
    isInSight = false
    opener.close()
    line.close(keeper.close())
    sounds?.end()
  })
  let isLeaving = false
  onPageBack(() => {
    if (!parts.endsFirst?.() && !isLeaving) void leave()
    return true
  })
  /** What is there now decides whether to ask: the view may still be busy with a change that the page hasn't heard of. */
  async function leave() {
    isLeaving = true
    let hideLoading = () => {}
    const patience = setTimeout(() => {
      hideLoading = showLoading()
    }, PATIENCE_MS)
    let isKept = await keeper.flush()
    // A change that has been heard of only now may have taken all away. Who hasn't answered in time wouldn't now either.
    if (isKept && unsaved()) isKept = await keeper.flush()
    clearTimeout(patience)
    hideLoading()
    isLeaving = false
    // Another page may have opened over this one meanwhile.
    if (!isInSight) return
    if (unsaved()) await leaveUnsaved(isKept)
    else goBack()
  }
  /**
   * Somebody else has signed in over the page: what is open waits for its owner, among their drafts. The pages below are
   * no less that one's.
   */
  function makeRoom() {
    if (unsaved()) void keeper.flush().then((isKept) => isKept && toast('未保存的作品已为原账号保留'))
    relaunch('/pages/index/index')
  }
  async function leaveUnsaved(isKept: boolean) {
    // Whoever can't save now has no choice to make: the draft stays.
    const couldNotSave = (!isOnline() && !parts.endsOffline) || keeper.identity.typedTitle !== undefined
    if (couldNotSave && keeper.keepsDrafts) {
      const content = isKept ? '改动已记在本机，下次打开时可以恢复。' : '最近的改动还没能记在本机，退出后可能会丢失。'
      if (await showModal({ title: '还没有保存', content, confirmText: '退出' })) goBack()
      return
    }
    const { leaveQuestion: content = '作品还未保存，是否直接退出？' } = parts
    const leaves = { confirmText: '放弃并退出', confirmColor: 'var(--red)' }
    if (!(await showModal({ title: '提示', content, ...leaves }))) return
    keeper.forgetDraft()
    keeper.end()
    goBack()
  }

  return {
    /** After a failure: the view starts again, or only the work is opened again. */
    openAgain: () => (line.state.ready ? void opener.open() : startView()),
  }
}

/** A phone's home bar lies over the view only where the tools stand beside it: on a phone held sideways. */
function bottomSafeAreaHeight(): number {
  const toolsBeside = matchMedia('(orientation: landscape) and (max-height: 500px)').matches
  return toolsBeside ? Math.min(MAX_SAFE_AREA, windowInfo().safeArea.bottom) : 0
}

function followWindow(line: EditorParts['line']) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = onWindowResize(() => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (line.state.ready) line.send('viewport.resize', { bottomSafeAreaHeight: bottomSafeAreaHeight() })
    }, RESIZE_MS)
  })
  onScopeDispose(() => {
    clearTimeout(timer)
    stop()
  })
}
