// Programs come from storage, examples and other people in three forms; the editor knows one.
import { formatFxAddress } from './address.ts'
import { DOCUMENT_VERSION } from './document.ts'
import { engineProgramToDocument, toEngineProgram } from './engine-program.ts'
import { readProgramDocument, refuseDeepNesting } from './gate.ts'
import { toPresetOperand } from './operands.ts'
import type { LadderAction, PlcEngineProgram, PlcProgramDocument } from './types.ts'

/** The editor's first documents: FX programs, with addresses as records or as texts. */
const FIRST_VERSION = 'ui-1.0'

/** The same value with every address as a text. */
function withAddressTexts(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(withAddressTexts)
  const { area, index } = value as { area?: unknown; index?: unknown }
  if (typeof area === 'string' && typeof index === 'number') return formatFxAddress({ area, index })
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, withAddressTexts(member)]))
}

/** Old timers say their time in ms, or count their time bases in a bare number. */
const withPreset = (action: LadderAction): LadderAction =>
  typeof action.preset === 'number' && action.presetMs === undefined
    ? { ...action, preset: toPresetOperand(action.preset) }
    : action

function fromFirstVersion(old: PlcProgramDocument): PlcProgramDocument {
  const document = readProgramDocument({ ...old, dialect: 'fx', rungs: withAddressTexts(old.rungs) })
  const rungs = document.rungs.map((rung) => ({ ...rung, actions: rung.actions.map(withPreset) }))
  return { ...document, rungs }
}

function toDocument(value: unknown): unknown {
  const program = (typeof value === 'object' && value !== null ? value : {}) as PlcProgramDocument
  const version: unknown = Array.isArray(program.rungs) && program.version
  if (version === DOCUMENT_VERSION) return program
  const isOld = version === FIRST_VERSION
  return engineProgramToDocument(
    isOld ? toEngineProgram(fromFirstVersion(program)) : (program as unknown as PlcEngineProgram),
  )
}

/** Any stored program as a document. Throws on an address or instruction that its dialect doesn't know. */
export function normalizePlcDocument(value: unknown): PlcProgramDocument {
  refuseDeepNesting(value)
  return readProgramDocument(toDocument(value))
}
