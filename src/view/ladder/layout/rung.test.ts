import { expect, test } from 'vitest'
import type { LadderAction, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { coil, contact, program, rung, series } from '#view/ladder/testing/test-page.ts'
import { layoutDocument } from './document.ts'
import type { RungPicture } from './rung.ts'

const VIEW = { width: 390, isPreview: false }

function picture(more: Partial<LadderRung>, dialect: PlcProgramDocument['dialect'] = 'fx', width = 390): RungPicture {
  return layoutDocument(program([rung('r', more)], dialect), { ...VIEW, width }).rungs[0]!.picture
}

/** Where the lines run on which the branches' outputs stand, from the rung's own. */
function lanes({ outside, centreY }: RungPicture): Record<string, number> {
  const outputs = outside.targets.flatMap((target) =>
    target.does === 'select' ? [[target.element.id, target.area.y + target.area.height - 27 - centreY] as const] : [],
  )
  return Object.fromEntries(outputs)
}

const parallel = (id: string, ...names: string[]) => ({
  id,
  type: 'parallel' as const,
  children: names.map((name) => contact(name)),
})

test('a plain rung is 126 high, and its line lies 77 below its top', () => {
  expect(picture({ condition: series() })).toMatchObject({ height: 126, centreY: 77, range: 0 })
})

test('the name of the lowest contact ends above the edge of its rung', () => {
  const condition = parallel('p', 'M0', 'M1')
  const { height, centreY } = picture({
    condition: { ...condition, children: condition.children.map((child) => ({ ...child, comment: '点动' })) },
  })
  const [lane, contactHalf, note, rowGap] = [70, 18, 14, 8]
  expect(centreY + lane + contactHalf + note).toBeLessThan(height - rowGap)
})

test('branches leave one lane apart, the rightmost on top, below what the condition fills', () => {
  const condition = series(contact('a'), parallel('p', 'b', 'c'), contact('d'))
  const outputBranches = ['a', 'd'].map((id) => ({ id, junctionNodeId: id, actions: [coil(`${id}!`)] }))
  expect(lanes(picture({ condition, outputBranches }, 'fx', 1024))).toEqual({ 'r-coil': 0, 'd!': 140, 'a!': 210 })
})

test('a branch behind a lower parallel branch runs on its line', () => {
  const outputBranches = [{ id: 'o', junctionNodeId: 'c', actions: [coil('!')] }]
  const result = picture({ condition: parallel('p', 'b', 'c'), outputBranches }, 'fx', 1024)
  expect(lanes(result)).toEqual({ 'r-coil': 0, '!': 70 })
  expect(result.height).toBe(picture({ condition: parallel('p', 'b', 'c') }).height + 9)
})

test('a side input ends at its pin, and is open without a condition', () => {
  const counter: LadderAction = { id: 'ctu', type: 'ctu', counter: 'C0', preset: 3 }
  const reset = { id: 'b', kind: 'pinInput' as const, target: { actionId: 'ctu', pin: 'R' }, actions: [] }
  const wires = (more: object) => {
    const { inside, outside, centreY } = picture(
      { actions: [counter], outputBranches: [{ ...reset, ...more }] },
      'siemens',
    )
    return [...inside.drawings, ...outside.drawings]
      .flatMap(({ x, y, parts }) =>
        parts.flatMap((part) =>
          part.kind === 'line' && part.y1 === part.y2 && part.width === 2 && y + part.y1 === centreY + 70
            ? [[x + part.x1, x + part.x2]]
            : [],
        ),
      )
      .sort(([from], [to]) => from! - to!)
  }
  const [first, second, ...more] = wires({})
  expect([first, second![0], more]).toEqual([[10, 34], 88, []])
  const closed = wires({ extraCondition: contact('reset', 'I1') })
  expect(closed.map(([from]) => from)).toEqual([10, 34, 74, 92])
})

test('an output that leaves no room scrolls together with its condition', () => {
  const value = (ref: string) => ({ kind: 'device' as const, ref })
  const table = 'D100 D200 D300'.split(' ').map((address) => ({ address, symbol: `VeryLongName${address}` }))
  const add: LadderAction = { id: 'add', type: 'add', left: value('D100'), right: value('D200'), target: 'D300' }
  const document = program([rung('r', { actions: [add] })], 'fx', { symbolTable: table })
  const narrow = layoutDocument(document, { width: 250, isPreview: false }).rungs[0]!.picture
  expect(narrow.outside.drawings).toEqual([])
  expect(narrow.range).toBeGreaterThan(0)
})

test('a preview is as wide as its widest rung and scrolls nowhere', () => {
  const condition = series(...'abcdefgh'.split('').map((id) => contact(id)))
  const { rungs, columns } = layoutDocument(program([rung('r', { condition }), rung('s')]), {
    ...VIEW,
    isPreview: true,
  })
  expect(rungs.map((placed) => placed.picture.range)).toEqual([0, 0])
  expect(columns.rightRail).toBeGreaterThan(8 * 66 + 68)
})
