/*
 * Joins the parts of the schematic editor and hands them to the page. The line to the view comes
 * first, as modes, sounds, selection editor, adder and keeper all talk through it. The keeper
 * holds the work and its identity, the opener brings the first scene or a stored one, and the
 * saver takes the drawing from the keeper and packs it. Events of the view feed the small reactive
 * state or open the check dialog.
 */
import { shallowReactive, watch } from 'vue'
import { usePageLife } from '#common/page-life.ts'
import { requireSignInToStay } from '#common/user.ts'
import { openDialog, toast } from '#kit/dialogs.ts'
import { onPageLoad, usePage } from '#kit/pages.ts'
import InputDialog, { type SaveAnswer } from '#pages/editing/dialogs/InputDialog.vue'
import { serveHostRequests } from '#pages/editing/line/host-requests.ts'
import { ViewSounds } from '#pages/editing/line/sounds.ts'
import { useEditorPage } from '#pages/editing/use-editor-page.ts'
import { leftWork } from '#pages/editing/works/first-work.ts'
import { lateSaver } from '#pages/editing/works/late-saver.ts'
import { SceneKeeper } from '#pages/editing/works/scene-keeper.ts'
import type { Replacement } from '#pages/editing/works/work-keeper.ts'
import { WorkOpener } from '#pages/editing/works/work-opener.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import type { Events, Selection } from '#view/schematic/commands.ts'
import CheckDialog, { type CheckAnswer } from './panels/CheckDialog.vue'
import { SchematicLine } from './schematic-line.ts'
import { SheetModes } from './sheet-modes.ts'
import { SelectionEditor } from './symbols/selection-editor.ts'
import { SymbolAdder } from './symbols/symbol-adder.ts'
import { draftForm, isBlankSheet } from './works/draft-form.ts'
import { firstScene, readOpening } from './works/opening.ts'
import { packSchematic } from './works/pack-schematic.ts'

/**
 * Derived from what the function returns, so a part added there is at once known to the tools and
 * dialogs that take the editor.
 */
export type SchemaEditor = ReturnType<typeof useSchemaEditor>

type Preview = Extract<Events['line.preview.changed'], { visible: true }>

/** The schematic editor behind the page: its parts, joined. */
export function useSchemaEditor() {
  const opening = readOpening(usePage().query)
  const { identity, isStudy, sceneType, draftKey } = opening
  // Where no page has left the exercise, the cloud is asked, which hands out none to guests.
  if (isStudy && !leftWork(WORK_KINDS.schematic, identity.id)) onPageLoad(requireSignInToStay)
  // One line is shared by the parts below; with a second one they would listen to different views.
  const line = new SchematicLine()
  const sounds = new ViewSounds(line)
  const modes = new SheetModes(line, isStudy)
  const editing = new SelectionEditor(line, modes)
  const adder = new SymbolAdder(line, modes)
  serveHostRequests(line)

  const state = shallowReactive({
    selection: { kind: 'none' } as Selection,
    /** Enlarged view of what the finger hides while it draws a line. */
    preview: null as Preview | null,
    picker: false,
  })
  // Runs on opening and on closing, so the adder's memory of an earlier symbol doesn't outlast
  // either.
  watch(() => state.picker, adder.startAnew)
  line.on('selection.changed', (selection) => {
    state.selection = selection
  })
  line.on('line.preview.changed', (preview) => {
    // A preview without a picture counts as none, so the state is null or something that can be
    // shown.
    state.preview = preview.visible && preview.dataUrl ? preview : null
  })

  // A circuit is kept as it is drawn, not as it runs.
  const atRest = { includeDeviceState: false }
  const keeper = new SceneKeeper(line, draftKey, {
    form: draftForm,
    isBlank: isBlankSheet,
    wanted: atRest,
  })
  // Copied into the keeper's own object instead of replacing it, and done before the opener is
  // given the keeper.
  Object.assign(keeper.identity, identity)
  const opener = new WorkOpener(line, keeper, {
    first: () => firstScene(opening, keeper),
    // `keeper.drawing` is read when the load starts, not when the opener is made, so it names the
    // drawing that is current then.
    load: async ({ text: sceneJson, fitView }) =>
      void (await line.ask('scene.load', { sceneJson, fitView, resetHistory: true, drawing: keeper.drawing })),
  })
  const save = lateSaver({
    kind: WORK_KINDS.schematic,
    keeper,
    // Saving needs a loaded scene, and the modes are left so that the drawing is captured without
    // them. The function that `leaveAll` returns is dropped here: learning and marquee stay off
    // after a save.
    ready() {
      const isLoaded = line.isLoadedOrSays()
      if (isLoaded) modes.leaveAll()
      return isLoaded
    },
    ask: (value) =>
      openDialog<SaveAnswer | null>(InputDialog, { title: '保存', placeholder: '请输入名称', maxLength: 30, value }),
    pack: (drawn) => packSchematic(drawn, sceneType),
    thumbnail: () =>
      line.ask('export.png', {
        pixelRatio: 1.2,
        background: '#ffffff',
        quality: 0.82,
        clearSelectionBeforeExport: true,
      }),
    pageStands: usePageLife(),
  })

  line.on('schema.check.result', async ({ issues }) => {
    const answer = await openDialog<CheckAnswer | null>(CheckDialog, { issues })
    if (!answer) return
    const { issue, action } = answer
    // `editTag` checks the modes itself. An answer without an action just shows the issue, and a
    // `focus` action is let through on a locked sheet because it needs no edit; other actions must
    // pass `mayEdit`, which tells the user when they can't.
    if (action?.type === 'edit_tag') void editing.editTag(action.symbolId ?? issue.symbolId)
    else if (!action) line.send('schema.check.focus', { issue })
    else if (action.type === 'focus' || modes.mayEdit()) line.send('schema.check.action', { issue, action })
  })

  /** What comes now is another work: saving it must not write over the one that was open. */
  async function beginAnew(replacement: Replacement) {
    try {
      // A failure ends in this function, so tools can start it with `void` and leave no rejection
      // unhandled.
      await keeper.replaceWork(replacement)
    } catch (error) {
      console.error('The sheet could not start over', error)
      toast((error as Error).message)
    }
  }

  const { openAgain } = useEditorPage({
    line,
    keeper,
    opener,
    sounds,
    tellSettings: () => sounds.tellView(),
    // A study sheet never counts as unsaved, so leaving it doesn't raise the question below.
    unsaved: () => !isStudy && keeper.state.unsaved,
    leaveQuestion: '原理图还未保存，是否直接退出？',
  })

  return {
    line,
    sceneType,
    sounds,
    modes,
    editing,
    adder,
    state,
    keeper,
    opener,
    openAgain,
    beginAnew,
    save,
  }
}
