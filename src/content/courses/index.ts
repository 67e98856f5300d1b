import { basics } from './basics.ts'
import { circuits } from './circuits.ts'
import { components } from './components.ts'
import { drives } from './drives.ts'
import { faults } from './faults.ts'
import type { LessonText } from './lesson.ts'
import { meters } from './meters.ts'

/** The lessons of each course, by its number. */
export const COURSES: Readonly<Record<number, readonly LessonText[]>> = {
  1000: basics,
  2000: meters,
  3000: components,
  4000: circuits,
  5000: drives,
  6000: faults,
}
