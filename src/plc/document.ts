import { topLevelNodes } from './logic-tree.ts'
import type { LadderRung, PlcProgramDocument } from './types.ts'

export const DOCUMENT_VERSION = 'ladder-ui-0.1'
/** Of a new program's first rung; no longer true once something is on it. */
export const EMPTY_RUNG_NOTE = '默认空梯级，可先编辑触点再添加动作。'

const NEW_PROGRAM = { name: '新建工程', description: '点击添加工程描述' }
export const newRungTitle = (number: number) => `新增梯级 ${number}`

export function createEmptyPlcDocument(dialect: PlcProgramDocument['dialect']): PlcProgramDocument {
  const rung: LadderRung = {
    id: 'rung-initial-1',
    title: newRungTitle(1),
    note: EMPTY_RUNG_NOTE,
    condition: { id: 'series-initial-1', type: 'series', children: [] },
    actions: [],
  }
  return {
    version: DOCUMENT_VERSION,
    dialect,
    metadata: { ...NEW_PROGRAM },
    scanDefaultMs: 100,
    rungs: [rung],
  }
}

const isWritten = (text: string, given: string) => text !== '' && text !== given

/** Whether nothing has been drawn or written yet: no element, no name of an address, no text but those it began with. */
export const isBlankDocument = ({ rungs, metadata }: PlcProgramDocument): boolean =>
  !metadata.symbolTable?.length &&
  !isWritten(metadata.name, NEW_PROGRAM.name) &&
  !isWritten(metadata.description, NEW_PROGRAM.description) &&
  rungs.every(
    ({ title, condition, actions, outputBranches = [] }) =>
      topLevelNodes(condition).length + actions.length + outputBranches.length === 0 &&
      !isWritten(title.replace(/\d+$/, '1'), newRungTitle(1)),
  )
