import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { type EditKind, PlcEditHistory } from './edit-history.ts'

const documents = Array.from({ length: 60 }, () => createEmptyPlcDocument('fx'))

/** One edit after the other; each time in ms. Gives the documents that "undo" leads through. */
function wayBack(edits: [category: EditKind['category'], field: string | undefined, timestamp: number][]) {
  const history = new PlcEditHistory()
  for (const [at, [category, field, timestamp]] of edits.entries())
    history.push({ before: documents[at]!, after: documents[at + 1]!, category, field, timestamp })
  const way: number[] = []
  while (history.canUndo) way.push(documents.indexOf(history.undo()!))
  return way
}

test('values that change in quick succession make one step, however long a button is held', () => {
  const held = Array.from({ length: 20 }, (_, at) => ['parameter', undefined, at * 90] as const)
  expect(wayBack(held.map((edit) => [...edit]))).toEqual([0])
  expect(
    wayBack([
      ['parameter', 'name', 0],
      ['parameter', 'name', 499],
      ['parameter', 'name', 1000],
    ]),
  ).toEqual([2, 0])
})

test('structure, other fields and the oldest steps', () => {
  expect(
    wayBack([
      ['structure', undefined, 0],
      ['structure', undefined, 1],
    ]),
  ).toEqual([1, 0])
  expect(
    wayBack([
      ['parameter', 'name', 0],
      ['parameter', 'description', 1],
    ]),
  ).toEqual([1, 0])
  expect(wayBack(Array.from({ length: 52 }, () => ['structure', undefined, 0]))).toHaveLength(50)
})

test('a new edit takes the place of what was undone', () => {
  const history = new PlcEditHistory()
  const push = (from: number, to: number) =>
    history.push({ before: documents[from]!, after: documents[to]!, category: 'structure', timestamp: 0 })
  push(0, 1)
  push(1, 2)
  history.undo()
  expect(history.redo()).toBe(documents[2])
  history.undo()
  push(1, 3)
  expect(history.canRedo).toBe(false)
  expect([history.undo(), history.undo(), history.undo()]).toEqual([documents[1], documents[0], undefined])
})
