import type { FieldText } from './question.ts'

export const apparatus: FieldText = {
  key: 'apparatus',
  name: '低压电器',
  judgments: [],
  choices: [],
}
