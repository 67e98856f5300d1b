/*
 * Records for annotations and the wire junction; the junction alone has a pin, so it is written
 * out while the others go through one helper.
 */
import type { SymbolRecord } from './record.ts'

/**
 * Having no `images`, these need a `preview`, or the picker would have no file name to show.
 * ImageSprite's own preview is passed over there, since previewOf returns a fixed path for that
 * type.
 */
const mark = (name: string, width: number, height: number, desc: string, preview: string) =>
  ({ name, role: 'other', width, height, pins: [], picker: { desc, preview } }) satisfies SymbolRecord

/** Drawing aids. The sizes are those of a new one. */
export const MARKS = {
  wire_node: {
    name: '连接点',
    role: 'other',
    width: 42,
    height: 42,
    pins: [{ x: 21, y: 21, hitSize: 12 }],
    picker: { desc: '连接点，用于多根导线汇接', preview: 'wire-node-0' },
  },
  dashed_box: mark('虚线框', 84, 56, '虚线框，用于标示功能区域，可调整大小', 'dash-box-0'),
  dashed_line: mark('虚线直线', 84, 28, '虚线直线，用于辅助标注，可调整长度和角度', 'dash-line-0'),
  solid_line: mark('实线直线', 84, 28, '实线直线，用于辅助标注，可调整长度和角度', 'solid-line-0'),
  solid_box: mark('实线框', 84, 56, '实线框，用于标示功能区域，可调整大小', 'solid-box-0'),
  TextSprite: mark('文本标注', 84, 28, '文本标注，用于添加说明文字', 'text'),
  ImageSprite: mark('图片', 100, 100, '图片，用于插入参考图片', 'picture'),
} satisfies Record<string, SymbolRecord>
