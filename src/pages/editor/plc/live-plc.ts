import { type Component, shallowReactive } from 'vue'
import { fetchCode } from '#kit/late-code.ts'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import type { PlcEngineProgram } from '#plc/types.ts'
import type { LiveScan } from '#view/wiring/commands.ts'

export type LivePlc = ReturnType<typeof followLivePlc>

/** The running program of a PLC on the panel, for whoever shows it. */
export function followLivePlc(line: PanelLine, keeper: Pick<WorkKeeper, 'flush'>) {
  const state = shallowReactive({
    /** The PLC that is shown; none while nothing is. */
    spriteId: null as string | null,
    dialect: 'fx',
    program: undefined as PlcEngineProgram | undefined,
    scan: null as LiveScan | null,
    /** What shows it. It reads programs, as no other part of this page does, and comes when it is first wanted. */
    panel: null as Component | null,
  })
  function close() {
    const { spriteId } = state
    Object.assign(state, { spriteId: null, scan: null })
    if (spriteId) line.send('editor.plc.live.close', { spriteId })
  }

  line.on('editor.plc.ladderLive.open', async ({ spriteId, program, dialect }) => {
    if (state.spriteId !== spriteId) close()
    Object.assign(state, { spriteId, program, dialect, scan: null })
    line.send('editor.plc.live.requestTrace', { spriteId })
    if (state.panel) return
    const code = await fetchCode(
      () => import('./LivePanel.vue'),
      () => keeper.flush(),
    )
    if (code) state.panel = code.default
    else close()
  })
  line.on('editor.plc.programUpdated', ({ spriteId, program }) => {
    if (spriteId === state.spriteId) Object.assign(state, { program, scan: null })
  })
  line.on('editor.plc.scanTrace', (scan) => {
    if (scan.spriteId === state.spriteId) state.scan = scan
  })
  // It has left the panel, with whatever stood there before.
  line.on('editor.plc.ladderLive.end', ({ spriteId }) => {
    if (spriteId === state.spriteId) close()
  })

  return { state, close }
}
