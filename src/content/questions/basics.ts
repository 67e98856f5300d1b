import type { FieldText } from './question.ts'

export const basics: FieldText = {
  key: 'basics',
  name: '电工基础',
  judgments: [],
  choices: [],
}
