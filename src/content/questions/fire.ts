import type { FieldText } from './question.ts'

export const fire: FieldText = {
  key: 'fire',
  name: '防火防爆',
  judgments: [],
  choices: [],
}
