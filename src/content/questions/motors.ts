import type { FieldText } from './question.ts'

export const motors: FieldText = {
  key: 'motors',
  name: '异步电动机',
  judgments: [],
  choices: [],
}
