import type { FieldText } from './question.ts'

export const guard: FieldText = {
  key: 'guard',
  name: '防触电技术',
  judgments: [],
  choices: [],
}
