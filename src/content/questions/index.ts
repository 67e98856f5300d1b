import { apparatus } from './apparatus.ts'
import { basics } from './basics.ts'
import { capacitors } from './capacitors.ts'
import { fire } from './fire.ts'
import { gear } from './gear.ts'
import { guard } from './guard.ts'
import { law } from './law.ts'
import { lighting } from './lighting.ts'
import { lightning } from './lightning.ts'
import { lines } from './lines.ts'
import { meters } from './meters.ts'
import { motors } from './motors.ts'
import type { FieldText } from './question.ts'
import { shock } from './shock.ts'
import { tools } from './tools.ts'

/** In the order of the exam's outline. */
export const QUESTION_FIELDS: readonly FieldText[] = [
  law,
  shock,
  guard,
  fire,
  lightning,
  basics,
  meters,
  gear,
  tools,
  apparatus,
  motors,
  lines,
  lighting,
  capacitors,
]
