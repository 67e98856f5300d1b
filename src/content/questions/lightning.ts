import type { FieldText } from './question.ts'

export const lightning: FieldText = {
  key: 'lightning',
  name: '防雷防静电',
  judgments: [],
  choices: [],
}
