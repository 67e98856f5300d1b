import { computed, shallowReactive } from 'vue'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import { normalizeDialect } from '#plc/address.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { engineProgramToDocument } from '#plc/engine-program.ts'
import type { PlcEngineProgram } from '#plc/types.ts'
import { noSequence } from '#plc-runtime/kernel-types.ts'
import { watchLists } from '#plc-runtime/watch-lists.ts'
import type { LiveScan } from '#view/wiring/commands.ts'

/** Fifty scans a second are more than anybody reads, and than a phone draws. */
const SHOW_MS = 100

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
  let latest: LiveScan | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  const show = () => {
    timer = undefined
    state.scan = latest
  }
  function forget() {
    clearTimeout(timer)
    timer = undefined
    latest = null
    state.scan = null
  }
  function close() {
    const { spriteId } = state
    forget()
    state.spriteId = null
    if (spriteId) line.send('editor.plc.live.close', { spriteId })
  }

  line.on('editor.plc.ladderLive.open', ({ spriteId, program, dialect }) => {
    if (state.spriteId !== spriteId) close()
    forget()
    Object.assign(state, { spriteId, program, dialect })
    line.send('editor.plc.live.requestTrace', { spriteId })
  })
  line.on('editor.plc.programUpdated', ({ spriteId, program }) => {
    if (spriteId !== state.spriteId) return
    forget()
    state.program = program
  })
  line.on('editor.plc.scanTrace', (scan) => {
    if (scan.spriteId !== state.spriteId) return
    latest = scan
    timer ??= setTimeout(show, state.scan ? SHOW_MS : 0)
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
