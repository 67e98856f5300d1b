import type { FieldText } from './question.ts'

export const meters: FieldText = {
  key: 'meters',
  name: '仪表与测量',
  judgments: [],
  choices: [],
}
