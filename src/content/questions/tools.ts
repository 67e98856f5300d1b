/*
 * Supplies one exam field's key and display name, both question lists empty.
 */
import type { FieldText } from './question.ts'

export const tools: FieldText = {
  key: 'tools',
  name: '工具与移动设备',
  judgments: [],
  choices: [],
}
