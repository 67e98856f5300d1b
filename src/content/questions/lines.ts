import type { FieldText } from './question.ts'

export const lines: FieldText = {
  key: 'lines',
  name: '电气线路',
  judgments: [],
  choices: [],
}
