import type { Dialect, LadderRung, PlcProgramDocument, ProgramMetadata } from '#plc/types.ts'
import type { FrameCommands, FrameEvents } from '#view/frame/commands.ts'

/**
 * What the page tells the ladder view. Every request with a `requestId` gets an answer that repeats it. The view never
 * changes a document: the page owns it and sends it whole or as a patch.
 */
export interface Commands extends FrameCommands {
  'plc.document.load': DocumentLoad
  'plc.document.patch': DocumentPatch

  /** Preview shows the whole program, zooms and takes no edits. Answered by "plc.preview.changed". */
  'plc.preview.set': { requestId?: string; enabled: boolean }
  /** Only in preview, as "viewport.zoom". "page" fits the whole program, "width" its width. Padding: top, right, bottom, left. */
  'viewport.fit': { mode?: FitMode; padding?: readonly [number, number, number, number] } | undefined
  /** Up and down; sideways each condition scrolls by itself. */
  'plc.viewport.scroll': { preset?: 'origin' | 'top' | 'bottom' | 'left' | 'right'; x?: number; y?: number }

  /** From the first state to "plc.simulation.clear" taps select nothing. */
  'plc.simulation.state.set': SimulationState
  'plc.simulation.clear': undefined
}

/** What the ladder view tells the page. */
export interface Events extends FrameEvents {
  'plc.document.loaded': {
    requestId?: string
    dialect: Dialect
    rungCount: number
    /** "patch-fallback": the change could not be drawn alone, so everything was drawn anew. */
    updateMode: 'full' | 'patch' | 'patch-fallback'
    patchKind?: DocumentPatch['kind']
  }
  /** Without a `requestId` when the change came with a load. */
  'plc.preview.changed': { requestId?: string; enabled: boolean }

  /** After every load, patch and tap that may have changed it; always before the slot event of the same tap. */
  'plc.selection.changed': Selection
  /** The same again, under the name that all views share. */
  'selection.changed': Selection
  /** Only in the rung that was selected before the tap; a tap on another rung selects that first. */
  'plc.slot.clicked': GridSlot

  // One tap on each of these texts.
  'plc.rungComment.doubleClick': { rungId: string }
  'plc.documentTitle.doubleClick': undefined
  'plc.documentDescription.doubleClick': undefined
}

export type FitMode = 'page' | 'width'

/** What the page asks to be selected. */
export type SelectedTarget =
  | { kind: 'rung'; rungId: string }
  | { kind: 'action'; rungId: string; actionId: string }
  | { kind: 'contact' | 'logic'; rungId: string; nodeId: string }

export interface DocumentLoad {
  requestId?: string
  reason?: string
  document: PlcProgramDocument
  previewMode?: boolean
  /** Only heeded in preview. */
  fitView?: boolean
  fitMode?: FitMode
  /** `null` selects nothing. Without the key what was selected stays, or else the first rung is selected. */
  selectedTarget?: SelectedTarget | null
}

/** One edit. The fields of each kind say what the last document becomes; only that is laid out and drawn anew. */
export type DocumentPatch = PatchOptions &
  (
    | { kind: 'metadata'; metadata: ProgramMetadata }
    | { kind: 'rung-title'; rungId: string; title: string }
    | { kind: 'rung'; rungId: string; rung: LadderRung }
    | { kind: 'append-rung'; rungId: string; rung: LadderRung }
    | { kind: 'remove-rung'; rungId: string }
    /** `rungIds`: the two neighbours in their new order; `rungId` is one of them. */
    | { kind: 'move-adjacent-rung'; rungId: string; rungIds: readonly [string, string] }
    | { kind: 'rungs'; rungIds: readonly string[]; rungs: readonly LadderRung[]; metadata?: ProgramMetadata }
    /** Anything else: it is compared with what is drawn. */
    | { kind: 'document'; document: PlcProgramDocument }
  )

interface PatchOptions {
  requestId?: string
  reason?: string
  /** The whole new document, where the page has it at hand: it is then taken as it is. */
  document?: PlcProgramDocument
  /** As in a load. What is selected comes into sight. */
  selectedTarget?: SelectedTarget | null
  /** Brings the selected rung's outputs into sight, where they are too wide for the view. */
  autoScrollToRight?: boolean
  /** Brings the right end of this rung's condition into sight. */
  autoScrollConditionRungId?: string
}

export interface Selection {
  kind: 'document' | 'rung' | 'contact' | 'logic' | 'action'
  rungId?: string
  /** Of a contact or another element of a condition. */
  nodeId?: string
  actionId?: string
  title: string
  detail: string
  metaLines: string[]
}

/** A place where something can be inserted. */
export type GridSlot =
  /** At the end of the rung's condition. */
  | { role: 'front'; rungId: string; insertIndex: number }
  /** Beside the `nodeId`, an element that stands in a parallel group (in that output branch's condition). */
  | { role: 'front'; rungId: string; nodeId: string; branchId?: string }
  /** The rung's output, or that of an output branch. */
  | { role: 'output'; rungId: string; insertIndex: number; branchId?: string }
  | { role: 'branchCondition'; rungId: string; branchId: string }
  /** A new output branch behind this element. */
  | { role: 'branchFrom'; rungId: string; nodeId: string }

/** The running program after a scan. What is missing counts as off. */
export interface SimulationState {
  rungStates?: Record<string, boolean>
  logicTraces?: Record<string, LogicTrace> | null
  /** Rung id → branch id → power. */
  outputBranchStates?: Record<string, Record<string, boolean>>
  /** "T37" → elapsed ms. */
  timerElapsedMsByRef?: Record<string, number>
}

/** `result`: the power at the node's right end. */
export interface LogicTrace {
  id: string
  result: boolean
  children?: LogicTrace[]
}
