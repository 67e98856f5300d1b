/*
 * Builds the table that turns commands of the page into calls on the view or on the controller of
 * its wiring panel. Scene commands go to the view's own methods, while panel commands are wrapped
 * with `on` or `needed`, which hand the controller to the function as its first argument. The
 * table keeps no state of its own. It spreads the frame's handlers first, so an entry of the same
 * name further down replaces theirs, and it ends with two generated commands for each drive brand.
 */
import { forEachDrive } from '#drives/brands.ts'
import type { Handlers } from '#view/bridge/messages.ts'
import type { EditorView } from '#view/frame/editor-view.ts'
import type { Commands, DriveAnswer, Events } from '#view/wiring/commands.ts'
import type { WiringEditorController } from './wiring-editor-controller.ts'

type Frame = EditorView<Commands, Events, WiringEditorController>

/** What the view does beside its panel. */
interface View extends Pick<Frame, 'on' | 'needed' | 'frameHandlers' | 'setLinePreviewMode'> {
  loadScene: Handlers<Commands>['scene.load']
  snapshotScene: Handlers<Commands>['scene.snapshot.request']
  addSymbol(panel: WiringEditorController, wanted: Commands['editor.symbol.add']): Promise<void>
}

/** What each command does. Those of the panel itself do nothing while there is none. */
export function handlersOf(view: View): Handlers<Commands> {
  // Both are called without the view in front of them, so neither may depend on `this`. The scene
  // methods below are called as `view.loadScene(...)` and keep it.
  const { on, needed } = view
  // A missing `enabled` counts as on: undefined and true both give true, and only false switches
  // the sound off. The other flags below work the other way round and need exactly true.
  const setAudioState = on<Commands['audio.set']>((panel, { enabled }) => panel.setAudioState(enabled !== false))
  // Shared by the picker, the terminals and the panels of the drive brands: the payload's ids are
  // all that `dialogs.close` gets, not which command closed it.
  const closeDialog = on<{ callbackId?: string; syncId?: string }>((panel, ids) => panel.dialogs.close(ids))

  // Undo and redo await the step but drop its result, so their handlers end no earlier than the
  // step does. The live PLC commands do nothing when there is no live ladder or it lacks the
  // method. `line.clear` bears a missing payload.
  return {
    ...view.frameHandlers,

    'scene.load': (load) => view.loadScene(load),
    'scene.snapshot.request': (request) => view.snapshotScene(request),
    'editor.line.preview.set': ({ enabled }) => view.setLinePreviewMode(enabled === true),

    'editor.symbol.add': needed((panel, wanted) => view.addSymbol(panel, wanted)),
    'editor.symbol.update': needed((panel, wanted) => panel.updateSymbol(wanted)),
    'editor.symbol.name': needed((panel, wanted) => panel.nameSymbol(wanted)),
    'selection.remove': needed((panel) => panel.touch.removeSelected()),
    'selection.clear': on((panel) => panel.selection.clear()),
    'selection.edit': on((panel) => panel.editSelected()),
    'line.clear': on((panel, wanted) => panel.clearLines(wanted?.given)),
    'editor.line.clear': on((panel) => panel.clearLines()),
    'line.beautify': on((panel) => panel.beautifyLines()),
    'editor.line.switchPicked': on((panel) => panel.selection.switchPicked()),
    'history.undo': on(async (panel) => void (await panel.scenes.undo())),
    'history.redo': on(async (panel) => void (await panel.scenes.redo())),

    'editor.symbol.lockMove.set': on((panel, { locked }) => panel.setMoveLocked(locked === true)),
    'editor.mode.manual.set': on((panel, { enabled }) => panel.setManualLineMode(enabled === true)),
    'mode.readonly.set': on((panel, { readonly }) => panel.setReadonlyMode(readonly === true)),
    'mode.exercise.set': on((panel) => panel.beExercise()),
    'audio.set': setAudioState,
    'editor.audio.set': setAudioState,

    'editor.traceback.start': on((panel, payload) => panel.traceback.start(payload)),
    'editor.traceback.replay': on((panel, payload) => panel.traceback.replay(payload)),
    'editor.traceback.pause': on((panel) => panel.traceback.pause()),
    'editor.traceback.resume': on((panel) => panel.traceback.resume()),
    'editor.traceback.finish': on((panel) => panel.traceback.finish()),
    'editor.traceback.stop': on((panel) => panel.traceback.stop()),
    'editor.traceback.rate.set': on((panel, { rate }) => panel.traceback.setRate(rate)),

    'editor.verify.run': on((panel, request) => panel.runVerify(request)),
    'editor.verify.focus': on((panel, finding) => panel.focusVerifyDetail(finding)),
    'editor.verify.clearHighlight': on((panel) => panel.clearVerifyHighlight()),

    'editor.picker.apply': on((panel, answer) => panel.dialogs.applyPickerSelection(answer)),
    'editor.picker.close': closeDialog,
    'editor.plc.program.apply': on((panel, download) => panel.dialogs.download(download)),
    'editor.plc.library.newProgram': on((panel, { callbackId }) => panel.dialogs.run(callbackId)),
    'editor.plc.library.viewCurrent': on((panel, { callbackId }) => panel.dialogs.run(callbackId)),
    'editor.plc.live.close': on((panel, plc) => panel.ladderLive(plc)?.closeLadderLive?.()),
    'editor.plc.live.requestTrace': on((panel, plc) => panel.ladderLive(plc)?.requestTrace?.()),
    'editor.vfd.config.apply': on((panel, answer) => panel.dialogs.applyVfdConfig(answer)),
    'editor.acs510.terminals.close': closeDialog,
    ...forEachDrive(
      (brand) => `editor.${brand}.panel.apply` as const,
      () => on<DriveAnswer>((panel, answer) => panel.dialogs.applyDrivePanel(answer)),
    ),
    ...forEachDrive(
      (brand) => `editor.${brand}.panel.close` as const,
      () => closeDialog,
    ),
  }
}
