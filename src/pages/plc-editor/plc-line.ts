import { type Questions, ViewLine } from '#pages/editing/line/view-line.ts'
import type { Commands, Events } from '#view/ladder/commands.ts'

const QUESTIONS = {
  'plc.document.load': {
    answer: 'plc.document.loaded',
    prefix: 'plc-doc',
    timeout: 10_000,
    late: 'PLC 文档渲染超时',
  },
  'plc.preview.set': { answer: 'plc.preview.changed', prefix: 'plc-preview', timeout: 5000, late: '预览模式切换超时' },
  'export.png': { answer: 'export.png.result', prefix: 'plc-export-png', timeout: 10_000, late: '导出图片超时' },
} as const satisfies Questions<Commands, Events>

/** The page's line to the ladder. */
export class PlcLine extends ViewLine<Commands, Events, typeof QUESTIONS> {
  constructor() {
    super(QUESTIONS, 'plc.document.load')
  }
}
