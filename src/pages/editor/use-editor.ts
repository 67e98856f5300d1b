/*
 * Builds everything the editor page works with around one PanelLine and one OpenWork made from the
 * page's query. The parts don't call one another much: they listen on the line, and its events
 * start the settings, the replay and the closing of sheets. Whether the work is an exercise, and
 * whether that is a demonstration, decides which parts exist and what leaving the page asks. The
 * listeners are registered during this call, and the page's own course is then handed to
 * useEditorPage.
 */
import { shallowReactive, watch } from 'vue'
import { usePageLife } from '#common/page-life.ts'
import { onWindowResize, platform } from '#kit/device.ts'
import { toast } from '#kit/dialogs.ts'
import { tellMissingCode } from '#kit/late-code.ts'
import { onPageLoad, onPageShow, onPageUnload, replacePage, usePage } from '#kit/pages.ts'
import { serveHostRequests } from '#pages/editing/line/host-requests.ts'
import { ViewSounds } from '#pages/editing/line/sounds.ts'
import { useEditorPage } from '#pages/editing/use-editor-page.ts'
import { lateSaver } from '#pages/editing/works/late-saver.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { Checking } from './panel/checking.ts'
import { DrawingMode } from './panel/drawing-mode.ts'
import { DrivePanels } from './panel/drive-panels.ts'
import { servePicker } from './panel/option-picker.ts'
import { PanelLine } from './panel/panel-line.ts'
import { followPanel } from './panel/panel-state.ts'
import { Replay } from './panel/replay.ts'
import { DeviceAdder } from './picker/device-adder.ts'
import { followLivePlc } from './plc/live-plc.ts'
import { PlcExchange } from './plc/plc-exchange.ts'
import { OpenWork } from './scene/open-work.ts'
import { packScene } from './scene/pack-scene.ts'

export type Editor = ReturnType<typeof useEditor>

/** The editor behind the page: its parts, joined. */
export function useEditor() {
  const line = new PanelLine()
  const work = new OpenWork(line, usePage().query)
  const { practice, keeper } = work
  // Its address was copied to where no exercise has been opened yet.
  if (practice && !practice.sceneJson)
    onPageLoad(() => {
      // The rest of the editor is still set up; this only waits for the page to load before
      // leaving it.
      toast('练习不存在')
      replacePage('/pages/practice/practice')
    })
  const panel = followPanel(line)
  const sounds = new ViewSounds(line)
  const drawing = new DrawingMode(line)
  const replay = new Replay(line, () => work.demonstrated)
  // Null for free work and for a demonstration, which is why it is reached with "?." further down.
  const checking = practice && !work.isDemonstration ? new Checking(line, practice, keeper) : null
  const adder = new DeviceAdder(line)
  const plcs = new PlcExchange(line, keeper)
  const livePlc = followLivePlc(line, keeper)
  const sheets = shallowReactive({ picker: false })
  // Runs on changes only, so not at the start. It calls tellHow whenever the picker closes, also
  // when a starting replay closes it below.
  watch(
    () => sheets.picker,
    (isOpen) => isOpen || adder.tellHow(),
  )
  serveHostRequests(line)
  servePicker(line)
  new DrivePanels(line, keeper, sounds.playKeyClick)
  line.on('editor.code.missing', () => void tellMissingCode(() => keeper.flush()))

  const save = lateSaver({
    kind: WORK_KINDS.wiring,
    keeper,
    ready: () => line.isLoadedOrSays(),
    // The scene type comes from the address and is stored with the work, since the drawn text is
    // all that pack is given.
    pack: (drawn) => packScene(drawn, work.opening.sceneType),
    thumbnail: () => line.ask('export.png', { pixelRatio: 1.2, quality: 0.82, clearSelectionBeforeExport: true }),
    pageStands: usePageLife(),
  })

  // Sent after every successful load, and also handed to useEditorPage, so it must bear being
  // repeated.
  const tellSettings = () => {
    drawing.tellPanel()
    sounds.tellView()
    line.send('mode.readonly.set', { readonly: work.isDemonstration })
    if (practice) line.send('mode.exercise.set')
  }
  line.on('runtime.ready', () => line.send('editor.line.preview.set', { enabled: platform() !== 'desktop' }))
  line.on('editor.traceback.state', ({ running }) => {
    // The event also comes when a replay ends; only its start closes what lies over the panel.
    if (!running) return
    sheets.picker = false
    checking?.close()
  })
  // Tells the first load of a demonstration from later ones: the first starts the replay, each
  // later one goes on with it.
  let isBegun = false
  line.on('scene.loaded', ({ ok }) => {
    if (!ok) return
    // Comes before the replay, so that the panel has its read-only mode when the first wire is
    // drawn.
    tellSettings()
    if (!work.isDemonstration) return
    // The panel comes again when the phone is turned.
    if (isBegun) replay.goOn()
    else replay.start()
    isBegun = true
  })

  // May be called at any time: work.turn returns at once unless an exercise is open in the
  // arrangement that suits the window less.
  const turn = () => void work.turn(panel)
  const stopTurning = onWindowResize(turn)
  // It may have been turned while the exercise was opening.
  watch(() => work.state.phase, turn)
  // The resize listener belongs to the window and not to this page, so it has to be taken off
  // here.
  onPageUnload(() => {
    stopTurning()
    checking?.close()
  })
  const { openAgain } = useEditorPage({
    line,
    keeper,
    opener: work.opener,
    sounds,
    tellSettings,
    // While an exercise is being solved or checked, checking alone answers, even with false.
    // Otherwise work.unsaved does, and for a demonstration that is false.
    unsaved: () => checking?.isUndone ?? work.unsaved,
    ...(practice && { endsOffline: true, leaveQuestion: '退出后，画好的接线不会保留。' }),
    // True means that leaving was used up by stopping the replay. In a demonstration the replay is
    // the whole page, so leaving isn't held up there.
    endsFirst() {
      // Whoever only wants to see no more of the replay must not be asked whether to give up the work.
      const ends = panel.replay !== null && !work.isDemonstration
      if (ends) line.send('editor.traceback.stop')
      return ends
    },
  })
  // Pages are also shown before the panel is ready; the download is then not taken up here.
  onPageShow(() => line.state.ready && plcs.takeDownload())

  return {
    line,
    work,
    panel,
    sounds,
    drawing,
    replay,
    checking,
    adder,
    livePlc,
    sheets,
    openAgain,
    save,
    togglePicker: () => {
      sheets.picker = !sheets.picker
    },
  }
}
