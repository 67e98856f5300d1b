import type { LadderRung, PlcProgramDocument } from './types.ts'

export const DOCUMENT_VERSION = 'ladder-ui-0.1'
/** Of a new program's first rung; no longer true once something is on it. */
export const EMPTY_RUNG_NOTE = '默认空梯级，可先编辑触点再添加动作。'

export function createEmptyPlcDocument(dialect: PlcProgramDocument['dialect']): PlcProgramDocument {
  const rung: LadderRung = {
    id: 'rung-initial-1',
    title: '新增梯级 1',
    note: EMPTY_RUNG_NOTE,
    condition: { id: 'series-initial-1', type: 'series', children: [] },
    actions: [],
  }
  return {
    version: DOCUMENT_VERSION,
    dialect,
    metadata: { name: '新建工程', description: '点击添加工程描述' },
    scanDefaultMs: 100,
    rungs: [rung],
  }
}
