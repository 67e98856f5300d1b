import type { FieldText } from './question.ts'

export const gear: FieldText = {
  key: 'gear',
  name: '安全用具与标志',
  judgments: [],
  choices: [],
}
