import { toEngineProgram } from '#plc/engine-program.ts'
import type { PlcEngineProgram, PlcProgramDocument } from '#plc/types.ts'
import { friendlyValidationMessages } from './advice.ts'
import { MESSAGES } from './messages.ts'
import { validateEngineProgram, validateInovanceProgram, validateSiemensProgram } from './program.ts'

export { friendlyValidationMessages }

export interface DocumentCheck {
  ok: boolean
  errors: string[]
  /** What the kernel can run; none when an address doesn't parse. */
  program: PlcEngineProgram | null
}

export function validateLadderDocument(document: PlcProgramDocument): DocumentCheck {
  let program: PlcEngineProgram
  try {
    program = toEngineProgram(document)
  } catch (error) {
    const detail = error instanceof Error ? error.message : String(error)
    return { ok: false, errors: [MESSAGES.unreadable.text({ detail })], program: null }
  }
  if (document.dialect === 'siemens') return { ...validateSiemensProgram(program), program }
  if (document.dialect === 'inovance-h') return { ...validateInovanceProgram(program), program }
  return { ...validateEngineProgram(program), program }
}

const SHOWN_ERRORS = 5

/** Why a PLC would refuse the program, as people are told it; null when it wouldn't. */
export function refusalOf(document: PlcProgramDocument): string | null {
  const { ok, errors } = validateLadderDocument(document)
  return ok ? null : friendlyValidationMessages(document, errors).slice(0, SHOWN_ERRORS).join('\n')
}
