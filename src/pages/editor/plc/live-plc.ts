import { computed, shallowReactive } from 'vue'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import { normalizeDialect } from '#plc/address.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { engineProgramToDocument } from '#plc/engine-program.ts'
import type { PlcEngineProgram } from '#plc/types.ts'
import { noSequence } from '#plc-runtime/kernel-types.ts'
import { watchLists } from '#plc-runtime/watch-lists.ts'
import type { LiveScan } from '#view/wiring/commands.ts'

export type LivePlc = ReturnType<typeof followLivePlc>

/** The running program of a PLC on the panel, for whoever shows it. */
export function followLivePlc(line: PanelLine) {
  const state = shallowReactive({
    /** The PLC that is shown; none while nothing is. */
    spriteId: null as string | null,
    dialect: 'fx',
    program: undefined as PlcEngineProgram | undefined,
    scan: null as LiveScan | null,
  })
  function close() {
    const { spriteId } = state
    Object.assign(state, { spriteId: null, scan: null })
    if (spriteId) line.send('editor.plc.live.close', { spriteId })
  }

  line.on('editor.plc.ladderLive.open', ({ spriteId, program, dialect }) => {
    if (state.spriteId !== spriteId) close()
    Object.assign(state, { spriteId, program, dialect, scan: null })
    line.send('editor.plc.live.requestTrace', { spriteId })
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

  const document = computed(() =>
    state.program
      ? engineProgramToDocument(state.program)
      : { ...createEmptyPlcDocument(normalizeDialect(state.dialect) ?? 'fx'), rungs: [] },
  )
  const fill = computed(() => watchLists(document.value))
  const lists = computed(() => {
    const { scan } = state
    if (!scan) return fill.value(undefined)
    const { stateSnapshot, runtimeSnapshot, wordValues: watchedValues } = scan
    const { dialect } = document.value
    const nothingForced = { forcedValues: {}, sequenceSnapshot: noSequence() }
    return fill.value({ dialect, stateSnapshot, runtimeSnapshot, watchedValues, ...nothingForced })
  })
  const title = computed(() => state.program?.metadata?.name || '实时状态')

  return { state, lists, title, close }
}
