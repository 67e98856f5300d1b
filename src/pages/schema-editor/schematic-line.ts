/*
 * Sets up the typed line between the page and the schematic view. The table pairs a command that
 * expects an answer with the event that brings it, and `SchematicLine` hands the table to
 * `ViewLine`, so that callers just name the command in `ask`.
 */
import { type Questions, ViewLine } from '#pages/editing/line/view-line.ts'
import type { Commands, Events } from '#view/schematic/commands.ts'

/** The view answers at once; a user who waits for a dialog is told soon. */
const SHORT = 1000

/**
 * A key is the command that asks and `answer` the event that replies; `late` is the text for a
 * reply that doesn't come within `timeout`. `as const` keeps the names as literal types for
 * `typeof QUESTIONS`, while `satisfies` still checks them against the commands and events.
 */
const QUESTIONS = {
  'scene.load': { answer: 'scene.loaded', prefix: 'schema-app-load', timeout: 60_000, late: '加载作品失败' },
  'scene.snapshot.request': {
    answer: 'scene.snapshot.result',
    prefix: 'schema-app-snapshot',
    timeout: 5000,
    late: '获取保存快照超时',
  },
  'scene.export.request': {
    answer: 'scene.export.result',
    prefix: 'schema-app-export',
    timeout: 5000,
    late: '导出原理图超时',
  },
  'export.png': {
    answer: 'export.png.result',
    prefix: 'schema-app-export-png',
    timeout: 12_000,
    late: '导出图片超时',
  },
  'viewport.center.request': {
    answer: 'viewport.center.result',
    prefix: 'schema-app-viewport-center',
    timeout: SHORT,
    late: '获取添加位置超时',
  },
  'schema.symbol.suggestTag.request': {
    answer: 'schema.symbol.suggestTag.result',
    prefix: 'schema-app-suggest-tag',
    timeout: SHORT,
    late: '获取建议编号超时',
  },
  'schema.selection.rename.options.request': {
    answer: 'schema.selection.rename.options.result',
    prefix: 'schema-app-rename-options',
    timeout: SHORT,
    late: '获取编号选项超时',
  },
  'schema.selection.text.options.request': {
    answer: 'schema.selection.text.options.result',
    prefix: 'schema-app-text-edit',
    timeout: SHORT,
    late: '获取文本编辑信息超时',
  },
  'schema.selection.configurableSwitch.options.request': {
    answer: 'schema.selection.configurableSwitch.options.result',
    prefix: 'schema-app-config-edit',
    timeout: SHORT,
    late: '获取开关配置超时',
  },
  'schema.selection.bind.options.request': {
    answer: 'schema.selection.bind.options.result',
    prefix: 'schema-app-bind-options',
    timeout: SHORT,
    late: '获取绑定选项超时',
  },
} as const satisfies Questions<Commands, Events>

/** The page's line to the schematic. */
export class SchematicLine extends ViewLine<Commands, Events, typeof QUESTIONS> {
  /**
   * `scene.load` is a key of the table as well, so the two have to be renamed together.
   */
  constructor() {
    super(QUESTIONS, 'scene.load')
  }
}
