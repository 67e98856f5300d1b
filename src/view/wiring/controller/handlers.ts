import type { Handlers } from '#view/bridge/messages.ts'
import type { Commands } from '#view/wiring/commands.ts'
import type { EditorRenderBridge } from './editor-render-bridge.ts'
import { NOT_READY } from './page-link.ts'
import type { WiringEditorController } from './wiring-editor-controller.ts'

type Work<Payload> = (controller: WiringEditorController, payload: Payload) => void | Promise<void>

/** What each command does. Those of the panel itself do nothing while there is none. */
export function handlersOf(view: EditorRenderBridge): Handlers<Commands> {
  /** Reads or changes the scene, and so waits for the loads sent before it. */
  const inOrder =
    <Payload>(work: Work<Payload>) =>
    (payload: Payload) =>
      view.inOrder((controller) => work(controller, payload))

  /** Never waits. */
  const atOnce =
    <Payload>(work: Work<Payload>) =>
    (payload: Payload) =>
      view.controller ? work(view.controller, payload) : undefined

  /** The user waits for what comes of it, so silence would be wrong. */
  const needed =
    <Payload>(work: (payload: Payload) => Promise<void>) =>
    (payload: Payload) => {
      if (!view.controller) throw new Error(NOT_READY)
      return work(payload)
    }

  const clearLines = inOrder((panel) => panel.clearLines())
  const setAudioState = atOnce<Commands['audio.set']>((panel, { enabled }) => panel.setAudioState(enabled !== false))
  const applyDrivePanel = inOrder<Commands['editor.v20.panel.apply']>((panel, answer) =>
    panel.dialogs.applyDrivePanel(answer),
  )
  const closeDialog = atOnce<Commands['editor.v20.panel.close']>((panel, ids) => panel.dialogs.close(ids))

  return {
    'runtime.init': (settings) => view.initRuntime(settings),
    reset: (settings) => view.initRuntime(settings),
    'runtime.resume': () => view.resumeRuntime(),
    'runtime.suspend': () => view.suspendRuntime(),
    'runtime.destroy': () => view.endRuntime(),
    destroy: () => view.endRuntime(),

    'scene.load': (load) => view.loadScene(load),
    'scene.snapshot.request': (request) => view.snapshotScene(request),
    'export.png': (request) => view.exportPng(request),
    'host.localImageBase64.result': (answer) => view.applyLocalImageBase64Result(answer),
    'viewport.resize': (payload) => view.resizeViewport(payload),
    'viewport.zoom': (payload) => view.zoomViewport(payload),
    'editor.line.preview.set': (payload) => view.setLinePreviewMode(payload),

    'editor.symbol.add': needed((wanted) => view.addSymbol(wanted)),
    'editor.symbol.update': needed(inOrder((panel, wanted) => panel.updateSymbol(wanted))),
    'selection.remove': needed(inOrder((panel) => panel.removeSelection())),
    'selection.clear': atOnce((panel) => panel.selection.clear()),
    'line.clear': clearLines,
    'editor.line.clear': clearLines,
    'line.beautify': inOrder((panel) => panel.beautifyLines()),
    'editor.line.switchPicked': atOnce((panel) => panel.selection.switchPicked()),
    'history.undo': inOrder(async (panel) => void (await panel.scenes.undo())),
    'history.redo': inOrder(async (panel) => void (await panel.scenes.redo())),

    'editor.symbol.lockMove.set': atOnce((panel, { locked }) => panel.setMoveLocked(locked === true)),
    'editor.mode.manual.set': atOnce((panel, { enabled }) => panel.setManualLineMode(enabled === true)),
    'mode.readonly.set': atOnce((panel, { readonly }) => panel.setReadonlyMode(readonly === true)),
    'audio.set': setAudioState,
    'editor.audio.set': setAudioState,

    'editor.traceback.start': inOrder((panel, payload) => panel.traceback.start(payload)),
    'editor.traceback.replay': inOrder((panel, payload) => panel.traceback.replay(payload)),
    'editor.traceback.pause': atOnce((panel) => panel.traceback.pause()),
    'editor.traceback.resume': atOnce((panel) => panel.traceback.resume()),
    'editor.traceback.finish': atOnce((panel) => panel.traceback.finish()),
    'editor.traceback.stop': atOnce((panel) => panel.traceback.stop()),
    'editor.traceback.rate.set': atOnce((panel, { rate }) => panel.traceback.setRate(rate)),

    'editor.verify.run': inOrder((panel, request) => panel.runVerify(request)),
    'editor.verify.focus': atOnce((panel, finding) => panel.focusVerifyDetail(finding)),
    'editor.verify.clearHighlight': atOnce((panel) => panel.clearVerifyHighlight()),

    'editor.picker.apply': inOrder((panel, answer) => panel.dialogs.applyPickerSelection(answer)),
    'editor.picker.close': closeDialog,
    'editor.plc.program.apply': inOrder((panel, { callbackId, program }) => panel.dialogs.answer(callbackId, program)),
    'editor.plc.library.newProgram': atOnce((panel, { callbackId }) => panel.dialogs.run(callbackId)),
    'editor.plc.library.viewCurrent': atOnce((panel, { callbackId }) => panel.dialogs.run(callbackId)),
    'editor.plc.live.close': atOnce((panel, payload) => panel.ladderLive(payload)?.closeLadderLive?.(payload ?? {})),
    'editor.plc.live.requestTrace': atOnce((panel, payload) =>
      panel.ladderLive(payload)?.requestTrace?.(payload ?? {}),
    ),
    'editor.vfd.config.apply': inOrder((panel, answer) => panel.dialogs.applyVfdConfig(answer)),
    'editor.acs510.panel.apply': applyDrivePanel,
    'editor.acs510.panel.close': closeDialog,
    'editor.acs510.terminals.close': closeDialog,
    'editor.v20.panel.apply': applyDrivePanel,
    'editor.v20.panel.close': closeDialog,
    'editor.ms300.panel.apply': applyDrivePanel,
    'editor.ms300.panel.close': closeDialog,
    'editor.md200.panel.apply': applyDrivePanel,
    'editor.md200.panel.close': closeDialog,
  }
}
