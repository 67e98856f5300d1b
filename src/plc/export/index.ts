import type { PlcProgramDocument } from '#plc/types.ts'
import { exportStatementList } from './statement-list.ts'
import { exportStructuredText, type StructuredTextOptions } from './structured-text.ts'

export { exportStructuredText } from './structured-text.ts'

/** The program as text for a real programming tool: a statement list for Siemens, Structured Text for the others. */
export const exportPlcSource = (document: PlcProgramDocument, options: StructuredTextOptions = {}) =>
  document.dialect === 'siemens' ? exportStatementList(document, options) : exportStructuredText(document, options)
