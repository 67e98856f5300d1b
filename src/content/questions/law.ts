import type { FieldText } from './question.ts'

export const law: FieldText = {
  key: 'law',
  name: '安全生产法规',
  judgments: [],
  choices: [],
}
