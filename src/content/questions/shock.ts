/*
 * Supplies an exam field's key and display name, with both question lists empty.
 */
import type { FieldText } from './question.ts'

export const shock: FieldText = {
  key: 'shock',
  name: '触电与急救',
  judgments: [],
  choices: [],
}
