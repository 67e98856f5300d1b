import { toEngineProgram } from '#plc/engine-program.ts'
import type { PlcEngineProgram, PlcProgramDocument } from '#plc/types.ts'
import { MESSAGES } from './messages.ts'
import { validateEngineProgram, validateInovanceProgram, validateSiemensProgram } from './program.ts'

export { friendlyValidationMessages } from './advice.ts'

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
