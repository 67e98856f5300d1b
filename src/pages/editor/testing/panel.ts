import { opened } from '#pages/editing/testing/opened-line.ts'
import { PanelLine } from '#pages/editor/panel/panel-line.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'

/** A line to a panel that answers as the test says, already open. Everything sent is noted. */
export const panelLine = (answers: Parameters<typeof opened<Commands, Events, PanelLine>>[1]) =>
  opened<Commands, Events, PanelLine>(new PanelLine(), answers, [
    {
      type: 'runtime.ready',
      payload: { runtime: '', platform: '', canvasCount: 1, renderer: '' },
    },
    { type: 'scene.loaded', payload: { ok: true, symbolCount: 0, lineCount: 0, pinCount: 0, rawCount: 0 } },
  ])
