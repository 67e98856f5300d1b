// Programs come from storage, examples and other people in three forms; the editor knows one.
import { formatFxAddress } from './address.ts'
import { DOCUMENT_VERSION } from './document.ts'
import { actionToEngine, logicToEngine } from './engine-adapters.ts'
import { engineProgramToDocument } from './engine-program.ts'
import { toPresetOperand } from './operands.ts'
import type { EngineRung, LadderAction, LadderLogicNode, PlcEngineProgram, PlcProgramDocument } from './types.ts'

/** The editor's first documents: FX programs, with addresses as records or as texts. */
const FIRST_VERSION = 'ui-1.0'

interface OldDocument {
  metadata?: PlcEngineProgram['metadata']
  scanDefaultMs?: number
  rungs: unknown[]
}

/** The same record with every address as a text. */
function withAddressTexts(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(withAddressTexts)
  const { area, index } = value as { area?: unknown; index?: unknown }
  if (typeof area === 'string' && typeof index === 'number') return formatFxAddress({ area, index })
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, withAddressTexts(member)]))
}

function legacyActionToEngine(action: LadderAction) {
  // Old timers say their time in ms or count their time bases in a bare number.
  const counted = typeof action.preset === 'number' && action.presetMs === undefined
  return actionToEngine(counted ? { ...action, preset: toPresetOperand(action.preset) } : action, 'fx')
}

function legacyRungToEngine(rung: unknown): EngineRung {
  const { condition, actions, ...rest } = withAddressTexts(rung) as EngineRung & {
    condition: LadderLogicNode
    actions?: LadderAction[]
  }
  return { ...rest, condition: logicToEngine(condition), actions: (actions ?? []).map(legacyActionToEngine) }
}

/** Any stored program as a document. Throws on an instruction that its dialect doesn't know. */
export function normalizePlcDocument(value: unknown): PlcProgramDocument {
  const program = (typeof value === 'object' && value !== null ? value : {}) as { version?: unknown; rungs?: unknown }
  const hasRungs = Array.isArray(program.rungs)
  if (program.version === DOCUMENT_VERSION && hasRungs) return value as PlcProgramDocument
  if (program.version !== FIRST_VERSION || !hasRungs) return engineProgramToDocument(program as PlcEngineProgram)
  const { metadata, scanDefaultMs, rungs } = program as OldDocument
  return engineProgramToDocument({
    version: '1.0',
    metadata,
    scanDefaultMs,
    rungs: rungs.map(legacyRungToEngine),
  } as PlcEngineProgram)
}
