import type { FieldText } from './question.ts'

export const capacitors: FieldText = {
  key: 'capacitors',
  name: '电力电容器',
  judgments: [],
  choices: [],
}
