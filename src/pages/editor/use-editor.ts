import { onMounted, onScopeDispose, shallowReactive } from 'vue'
import { useAppShare } from '#common/app-share.ts'
import { usePageLife } from '#common/page-life.ts'
import { guardUnsavedWork } from '#common/unsaved-work.ts'
import { onWindowResize, platform, windowInfo } from '#kit/device.ts'
import { showModal } from '#kit/dialogs.ts'
import { goBack, onPageBack, onPageHide, onPageShow, onPageUnload, usePage } from '#kit/pages.ts'
import { serveHostRequests } from '#pages/editing/line/host-requests.ts'
import { PanelSounds } from '#pages/editing/line/sounds.ts'
import { PanelLine } from '#pages/editing/line/view-line.ts'
import { WorkSaver } from '#pages/editing/works/work-saver.ts'
import { Checking } from './panel/checking.ts'
import { DrawingMode } from './panel/drawing-mode.ts'
import { DrivePanels } from './panel/drive-panels.ts'
import { followPanel } from './panel/panel-state.ts'
import { PlcExchange } from './panel/plc-exchange.ts'
import { Replay } from './panel/replay.ts'
import { DeviceAdder } from './picker/device-adder.ts'
import { OpenWork } from './scene/open-work.ts'

const RESIZE_MS = 300
const MAX_SAFE_AREA = 80

export type Editor = ReturnType<typeof useEditor>

/** The editor behind the page: its parts, joined, and how they live with the page. */
export function useEditor() {
  const line = new PanelLine()
  const work = new OpenWork(line, usePage().query)
  const { practice, keeper } = work
  guardUnsavedWork(() => work.unsaved)
  const panel = followPanel(line)
  const sounds = new PanelSounds(line)
  const drawing = new DrawingMode(line)
  const replay = new Replay(line, practice)
  const checking = practice && !work.isDemonstration ? new Checking(line, practice) : null
  const adder = new DeviceAdder(line)
  const saver = new WorkSaver(line, work, usePageLife())
  const plcs = new PlcExchange(line)
  const sheets = shallowReactive({ picker: false })
  useAppShare()
  serveHostRequests(line)
  new DrivePanels(line, {}, sounds.playKeyClick)

  const tellSettings = () => {
    drawing.tellPanel()
    sounds.tellPanel()
    line.send('mode.readonly.set', { readonly: work.isDemonstration })
  }
  line.on('runtime.ready', () => {
    tellSettings()
    line.send('editor.line.preview.set', { enabled: platform() !== 'desktop' })
  })
  line.on('editor.traceback.state', ({ running }) => {
    if (!running) return
    sheets.picker = false
    checking?.close()
  })
  let demonstrate = work.isDemonstration
  line.on('scene.loaded', ({ ok }) => {
    if (!ok) return
    tellSettings()
    if (demonstrate) replay.start()
    demonstrate = false
  })

  const startPanel = () =>
    line.send('runtime.init', {
      runtimePlatform: platform() === 'desktop' ? 'android' : platform(),
      linePreviewEnabled: platform() !== 'desktop',
      bottomSafeAreaHeight: bottomSafeAreaHeight(),
    })
  onMounted(startPanel)
  followWindow(line)

  onPageShow(() => {
    sounds.readSetting()
    if (!line.state.ready) return
    line.send('runtime.resume')
    tellSettings()
    plcs.takeDownload()
  })
  onPageHide(() => {
    void keeper.flush()
    if (line.state.ready) line.send('runtime.suspend')
    sounds.stop()
  })
  onPageUnload(() => {
    work.close()
    checking?.close()
    line.close(keeper.flush().then(() => keeper.end()))
    sounds.end()
  })
  onPageBack(() => {
    // Whoever only wants to see no more of the replay must not be asked whether to give up the work.
    if (panel.replay && !work.isDemonstration) {
      line.send('editor.traceback.stop')
      return true
    }
    if (!work.unsaved) return false
    void leaveUnsaved()
    return true
  })
  async function leaveUnsaved() {
    if (!(await showModal({ title: '提示', content: '作品还未保存，是否直接退出？' }))) return
    keeper.forgetDraft()
    keeper.end()
    goBack()
  }

  return {
    line,
    work,
    panel,
    sounds,
    drawing,
    replay,
    checking,
    adder,
    sheets,
    openAgain: () => (line.state.ready ? void work.open() : startPanel()),
    save: () => void saver.save(),
    togglePicker: () => {
      sheets.picker = !sheets.picker
    },
  }
}

/** A phone's home bar lies over the panel only where the tools stand beside it: on a phone held sideways. */
function bottomSafeAreaHeight(): number {
  const toolsBeside = matchMedia('(orientation: landscape) and (max-height: 500px)').matches
  return toolsBeside ? Math.min(MAX_SAFE_AREA, windowInfo().safeArea.bottom) : 0
}

function followWindow(line: PanelLine) {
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
