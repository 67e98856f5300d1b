/*
 * Fits the general `ViewLine` to the wiring panel: its commands, its events, and the questions
 * that expect an answer.
 */
import { type Questions, ViewLine } from '#pages/editing/line/view-line.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'

/**
 * Pairs each command with the event that answers it. `satisfies` checks the names against
 * `Commands` and `Events`, while `as const` keeps them literal for the type that `PanelLine`
 * passes on.
 */
const QUESTIONS = {
  'scene.load': { answer: 'scene.loaded', prefix: 'scene-load', timeout: 60_000, late: '加载作品失败' },
  'scene.snapshot.request': {
    answer: 'scene.snapshot.result',
    prefix: 'scene-snapshot',
    timeout: 5000,
    late: '获取保存快照超时',
  },
  'export.png': { answer: 'export.png.result', prefix: 'export-png', timeout: 10_000, late: '导出图片超时' },
  'editor.plc.program.apply': {
    answer: 'editor.plc.program.applied',
    prefix: 'plc-program',
    timeout: 15_000,
    late: '下载超时，请重试',
  },
  'editor.verify.run': { answer: 'editor.verify.result', prefix: 'verify', timeout: 5000, late: '校验超时' },
} as const satisfies Questions<Commands, Events>

/** The page's line to the wiring panel. */
export class PanelLine extends ViewLine<Commands, Events, typeof QUESTIONS> {
  constructor() {
    super(QUESTIONS, 'scene.load')
  }
}
