import type { FieldText } from './question.ts'

export const lighting: FieldText = {
  key: 'lighting',
  name: '照明',
  judgments: [],
  choices: [],
}
