import { shallowReactive } from 'vue'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import type { Events } from '#view/wiring/commands.ts'

type Preview = Extract<Events['editor.line.preview.changed'], { visible: true }>

/** What the panel tells of itself and the page's controls show. */
export interface PanelState {
  selection: Events['selection.changed']
  /** Devices keep their place under the finger. */
  moveLocked: boolean
  history: Events['editor.history.state']
  /** From the start of a replay until it is stopped: the panel is locked that long. */
  replay: Events['editor.traceback.state'] | null
  /** Nothing but the supply stands there. */
  blank: boolean
  /** The panel doesn't need its lower edge for a bar of its own. */
  lowerEdgeFree: boolean
  /** Enlarged view of what the finger hides while it draws a wire. */
  preview: Preview | null
}

export function followPanel(line: PanelLine): PanelState {
  const state: PanelState = shallowReactive<PanelState>({
    selection: { type: 'empty', canDelete: false, canDuplicate: false, canRotate: false, canEdit: false },
    moveLocked: false,
    history: { canUndo: false, canRedo: false },
    replay: null,
    blank: false,
    lowerEdgeFree: true,
    preview: null,
  })
  line.on('editor.line.stats', ({ symbolCount, lineCount }) => {
    state.blank = symbolCount + lineCount === 0
  })
  line.on('selection.changed', (selection) => {
    state.selection = selection
  })
  line.on('editor.history.state', (history) => {
    state.history = history
  })
  line.on('editor.symbol.lockMove.changed', ({ locked }) => {
    state.moveLocked = locked === true
  })
  line.on('editor.traceback.state', (replay) => {
    state.replay = replay.reason === 'stop' ? null : replay
  })
  line.on('editor.assistiveTouch.visibility', ({ visible }) => {
    state.lowerEdgeFree = visible !== false
  })
  line.on('editor.line.preview.changed', (preview) => {
    state.preview = preview.visible && preview.dataUrl ? preview : null
  })
  return state
}
