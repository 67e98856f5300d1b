import { type DraftForm, PLAIN } from '#pages/editing/works/draft-shelf.ts'
import { draftOfExercise } from '#pages/editing/works/opened-drafts.ts'
import type { Exercise } from './exercise.ts'
import { dataOf, givenJoints, jointsOf } from './scene-text.ts'

type Wires = Pick<Exercise, 'originalLines' | 'givenLines'>

/** Several exercises end in the same panel: the wires that they begin with tell them apart. */
export const draftKeyOf = ({ originalLines, givenLines }: Wires): string =>
  draftOfExercise([originalLines, givenLines.map(dataOf)].map((wires) => jointsOf(wires).join()).join('|'))

/**
 * Drafts from before lie in one place for all exercises that end in the same panel. Each is offered with its own, also
 * where the trainee has taken a given wire away and drawn it anew.
 */
export function draftFormOf({ originalLines, givenLines }: Wires): DraftForm {
  const given = jointsOf(givenLines.map(dataOf))
  function isBegunHere(draft: string) {
    const left = givenJoints(draft)
    if (left.length === 0) return given.length === 0
    return left.every((joint) => given.includes(joint)) && given.length - left.length <= 1
  }
  const start = draftOfExercise(jointsOf(originalLines).join())
  return { ...PLAIN, others: { start, fit: (stored) => typeof stored === 'string' && isBegunHere(stored) } }
}
