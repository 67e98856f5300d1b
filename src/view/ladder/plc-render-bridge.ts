/*
 * Carries the page's messages to the ladder's renderer and its events back to the page. A load or
 * a patch is checked as soon as it comes and throws if it has no usable document; the drawing then
 * goes through whenReady, which hands over the renderer. There the order counts: the document is
 * set first, then things are scrolled into sight, and the answer comes last because it reads the
 * ladder's new document. What the user does takes the opposite way, through the events given to
 * the renderer in openEditor.
 */
import type { Handlers } from '#view/bridge/messages.ts'
import type { CanvasApp } from '#view/canvas/index.ts'
import { EditorView } from '#view/frame/editor-view.ts'
import type { Commands, DocumentLoad, DocumentPatch, Events } from './commands.ts'
import { type DocumentOptions, LadderRenderer, type RendererEvents } from './drawing/ladder-renderer.ts'
import { documentAfter } from './patches.ts'

/** The page's only way to the ladder. */
export class PlcRenderBridge extends EditorView<Commands, Events, LadderRenderer> {
  protected readonly runtimeName = 'ladder'
  protected readonly viewSettings = {}
  /**
   * The frame's handlers are spread first, so an entry below with the same name takes the place of
   * the frame's. That is how viewport.zoom can refuse while editing and still pass the request on
   * in a preview.
   */
  protected readonly handlers: Handlers<Commands> = {
    ...this.frameHandlers,
    'plc.document.load': (load) => this.load(load),
    'plc.document.patch': (patch) => this.patch(patch),
    'plc.preview.set': this.needed((ladder, { enabled, requestId }) =>
      this.setPreviewMode(ladder, enabled === true, requestId),
    ),
    'plc.viewport.scroll': this.on((ladder, { preset, y = 0 }) => {
      const isDown = preset === 'bottom'
      // A known preset wins over y. Without one y decides, and a missing y means 0.
      ladder.scrollTo(isDown ? Number.MAX_SAFE_INTEGER : preset === 'top' || preset === 'origin' ? 0 : y)
      this.page.status('viewport', isDown ? '已定位到底部' : '已定位到顶部')
    }),
    'plc.simulation.state.set': this.on((ladder, state) => ladder.setSimulationState(state)),
    'plc.simulation.clear': this.on((ladder) => {
      ladder.setSimulationState(null)
      this.page.status('simulation', '已清理运行态')
    }),
    'viewport.fit': this.on((ladder, request) => {
      if (!ladder.isPreview) return this.page.status('viewport', '编辑模式不执行 fit', false)
      ladder.fit(request?.mode, request?.padding)
      this.page.status('viewport', request?.mode === 'page' ? '已适应整页' : '已适应宽度')
    }),
    'viewport.zoom': (request) => {
      // As long as there is no editor this is undefined, so a zoom that comes early is refused
      // like one while editing.
      if (this.editor?.isPreview) return this.frameHandlers['viewport.zoom'](request)
      this.page.status('viewport', '编辑模式不允许缩放', false)
    },
  }

  protected openEditor(app: CanvasApp): LadderRenderer {
    // Taken out of this, because selection below is a method and has a this of its own.
    const { page } = this
    const events: RendererEvents = {
      // Told under two names, the ladder's own one first.
      selection(selection) {
        page.emit('plc.selection.changed', selection)
        page.emit('selection.changed', selection)
      },
      slot: (slot) => page.emit('plc.slot.clicked', slot),
      rungTitle: (rungId) => page.emit('plc.rungComment.doubleClick', { rungId }),
      documentTitle: () => page.emit('plc.documentTitle.doubleClick'),
      documentDescription: () => page.emit('plc.documentDescription.doubleClick'),
    }
    return new LadderRenderer(app, events)
  }

  protected poseForPicture(ladder: LadderRenderer) {
    ladder.showEverything()
  }

  private load(load: DocumentLoad): void | Promise<void> {
    const { document, previewMode, fitView, fitMode, requestId } = load
    // The typeof of null is 'object' too, so null needs the second check.
    if (typeof document !== 'object' || !document) throw new Error('plc.document.load 缺少 document')
    if (!Array.isArray(document.rungs)) throw new Error('plc.document.load document.rungs 不是数组')
    return this.whenReady((ladder) => {
      // The mode comes before the document, so that the document is set in the mode it will be
      // shown in. A previewMode that isn't a boolean leaves the mode alone.
      if (typeof previewMode === 'boolean') this.setPreviewMode(ladder, previewMode)
      ladder.setDocument(document, optionsOf(load))
      // A target of null selects nothing, so there is nothing to bring into sight.
      if (load.selectedTarget) ladder.reveal()
      if (fitView === true) ladder.fit(fitMode)
      this.tellLoaded(ladder, { requestId, updateMode: 'full' })
      this.page.status('document', `已渲染 PLC 文档：rungs=${document.rungs.length}`)
    })
  }

  private patch(patch: DocumentPatch): void | Promise<void> {
    if (patch.document && !Array.isArray(patch.document.rungs))
      throw new Error('plc.document.patch document.rungs 不是数组')
    // Worked out from the document the ladder has when the message comes, before whenReady. While
    // there is no editor, only a patch that brings a whole document gets past the next line.
    const document = documentAfter(patch, this.editor?.document ?? null)
    if (!document) throw new Error('plc.document.patch 缺少可用 document')
    return this.whenReady((ladder) => {
      const options = optionsOf(patch)
      const isLocal = ladder.updateDocument(document, options)
      // False means that the change couldn't be drawn on its own. Everything is then drawn anew
      // from the same document, and the answer says patch-fallback.
      if (!isLocal) ladder.setDocument(document, options)
      if (patch.autoScrollToRight) ladder.showOutputs()
      if (patch.autoScrollConditionRungId) ladder.showConditionEnd(patch.autoScrollConditionRungId)
      // Comes after the other scrolling, so the selected target has the last word on what is in
      // sight.
      if (patch.selectedTarget) ladder.reveal()
      const { requestId, kind: patchKind } = patch
      this.tellLoaded(ladder, { requestId, updateMode: isLocal ? 'patch' : 'patch-fallback', patchKind })
      this.page.status(
        'document',
        `${isLocal ? '已局部更新 PLC 文档' : 'PLC 局部更新回退全量'}：${patchKind ?? 'unknown'}`,
      )
    })
  }

  /**
   * Dialect and count are read from the ladder, so this may only be called once it has a document.
   */
  private tellLoaded(ladder: LadderRenderer, answer: Omit<Events['plc.document.loaded'], 'dialect' | 'rungCount'>) {
    const { dialect, rungs } = ladder.document!
    this.page.emit('plc.document.loaded', { ...answer, dialect, rungCount: rungs.length })
  }

  private setPreviewMode(ladder: LadderRenderer, enabled: boolean, requestId?: string) {
    ladder.setPreviewMode(enabled)
    this.page.emit('plc.preview.changed', { requestId, enabled })
    this.page.status('preview', enabled ? '预览模式' : '编辑模式')
  }
}

/** "Select nothing" and "leave the selection alone" differ. */
const optionsOf = (message: DocumentOptions): DocumentOptions =>
  'selectedTarget' in message ? { selectedTarget: message.selectedTarget } : {}
