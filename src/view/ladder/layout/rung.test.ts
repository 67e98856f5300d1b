/*
 * Lays out small programs with `layoutDocument` and checks the finished pictures by their numbers:
 * heights, the lines of branches and side inputs, room for texts, scrolling and the width of a
 * preview. Most tests start from a fresh layout, and reading `picture` is what lays the rung out.
 * One test hands each layout on to the next, to check what is taken over after an edit.
 */
import { expect, test } from 'vitest'
import { measureTextWidth } from '#plc/drawing/text-width.ts'
import type { LadderAction, LadderLogicNode, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { intersects } from '#view/canvas/index.ts'
import { coil, contact, program, rung, series } from '#view/ladder/testing/test-page.ts'
import { type LadderLayout, layoutDocument } from './document.ts'
import type { RungPicture } from './rung.ts'

const VIEW = { width: 390, isPreview: false }

function picture(more: Partial<LadderRung>, dialect: PlcProgramDocument['dialect'] = 'fx', width = 390): RungPicture {
  return layoutDocument(program([rung('r', more)], dialect), { ...VIEW, width }).rungs[0]!.picture
}

/** Where the lines run on which the branches' outputs stand, from the rung's own. */
function lanes({ outside, centreY }: RungPicture): Record<string, number> {
  // A coil's select area ends 27 below its line, so taking that and `centreY` off leaves the
  // distance between the two lines: 0 for the rung's own coil.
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
  // The lower contact's line runs 70 below the rung's, and its comment ends 18 + 14 further down,
  // at 102. With the gap of 8 the rung has to reach more than 110 below its own line.
  const [lane, contactHalf, note, rowGap] = [70, 18, 14, 8]
  expect(centreY + lane + contactHalf + note).toBeLessThan(height - rowGap)
})

test('branches leave one lane apart, the rightmost on top, below what the condition fills', () => {
  const condition = series(contact('a'), parallel('p', 'b', 'c'), contact('d'))
  const outputBranches = ['a', 'd'].map((id) => ({ id, junctionNodeId: id, actions: [coil(`${id}!`)] }))
  // The lower contact `c` fills the lane at 70, so the first free one is at 140. It goes to `d`,
  // the rightmost: with `a` there instead, the drop from `d` to 210 would cross the line of `a`.
  expect(lanes(picture({ condition, outputBranches }, 'fx', 1024))).toEqual({ 'r-coil': 0, 'd!': 140, 'a!': 210 })
})

test('a branch behind a lower parallel branch runs on its line', () => {
  const outputBranches = [{ id: 'o', junctionNodeId: 'c', actions: [coil('!')] }]
  const result = picture({ condition: parallel('p', 'b', 'c'), outputBranches }, 'fx', 1024)
  expect(lanes(result)).toEqual({ 'r-coil': 0, '!': 70 })
  // The coil shares the line on which `c` already stands, so the rung grows by 9 and not by a
  // whole lane of 70.
  expect(result.height).toBe(picture({ condition: parallel('p', 'b', 'c') }).height + 9)
})

test('a side input ends at its pin, and is open without a condition', () => {
  const counter: LadderAction = { id: 'ctu', type: 'ctu', counter: 'C0', preset: 3 }
  const reset = { id: 'b', kind: 'pinInput' as const, target: { actionId: 'ctu', pin: 'R' }, actions: [] }
  // Gives start and end of each horizontal wire one lane, 70, below the rung's line, from left to
  // right. Parts are placed relative to their drawing, so its x and y are added first. The width
  // of 2 is the default of `line`, which leaves out strokes of another width.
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
  // The open input breaks off at 34 and goes on at 88, with nothing drawn on this line in between.
  expect([first, second![0], more]).toEqual([[10, 34], 88, []])
  const closed = wires({ extraCondition: contact('reset', 'I1') })
  // With the contact in place a wire starts at 34, just where the open input broke off, and two
  // more follow at 74 and 92.
  expect(closed.map(([from]) => from)).toEqual([10, 34, 74, 92])
})

const device = (ref: string) => ({ kind: 'device' as const, ref })
const long = '一号输送带正转接触器'
const timer: LadderAction = { id: 't', type: 'ton', timer: 'T37', preset: { kind: 'const', value: 50 } }
const counter: LadderAction = { id: 'c', type: 'ctu', counter: 'C0', preset: 5 }
const resets = { id: 'r', kind: 'pinInput' as const, target: { actionId: 'c', pin: 'R' }, actions: [] }
/**
 * The branch leaves behind the node with this id. `r-contact` and `r-coil` are what the test
 * page's rung holds where a case gives no condition or actions of its own.
 */
const behind = (id: string) => ({ id: `${id}-branch`, junctionNodeId: id, actions: [coil(`${id}-coil`)] })
/**
 * Each case brings texts close to something that could cover them: a box above a coil, notes
 * between parallel lines, or long names side by side. The first entry goes into the test's title.
 */
const crowded: [name: string, dialect: PlcProgramDocument['dialect'], more: Partial<LadderRung>][] = [
  ['a timer above a coil', 'siemens', { actions: [timer], outputBranches: [behind('r-contact')] }],
  ['a counter above a coil', 'siemens', { actions: [counter], outputBranches: [resets, behind('r-contact')] }],
  [
    'a timer beside a lower parallel branch with a coil',
    'siemens',
    { condition: parallel('p', 'a', 'b'), actions: [timer], outputBranches: [behind('b')] },
  ],
  [
    'two coils behind one lower parallel branch',
    'fx',
    { condition: parallel('p', 'a', 'b'), outputBranches: [behind('b'), { ...behind('b'), id: 'second' }] },
  ],
  [
    'coils behind the lower branches of two parallel groups in a row',
    'fx',
    {
      condition: series(parallel('p', 'a', 'b'), parallel('q', 'c', 'd')),
      outputBranches: [behind('b'), behind('d')],
    },
  ],
  [
    'names and comments in a parallel group',
    'fx',
    {
      condition: { id: 'p', type: 'parallel', children: ['a', 'b'].map((id) => ({ ...contact(id), comment: '按钮' })) },
    },
  ],
  [
    'a comment below a comparison',
    'siemens',
    {
      condition: {
        id: 'p',
        type: 'parallel',
        children: [
          { id: 'a', type: 'compare', op: 'ge', left: device('VW0'), right: device('VW2'), comment: '上限' },
          contact('b', 'I0'),
        ],
      },
    },
  ],
  [
    'comparisons of devices with long names',
    'fx',
    {
      condition: series(
        { id: 'a', type: 'compare', op: 'ge', left: device('D0'), right: device('D0') },
        { id: 'b', type: 'compare', op: 'lt', left: device('D0'), right: device('D0') },
      ),
    },
  ],
]
test.each(crowded)('no text is covered: %s', (_, dialect, more) => {
  const symbolTable = [
    { address: 'X0', symbol: '启动' },
    { address: 'D0', symbol: long },
  ]
  // Wide enough that nothing scrolls.
  const { rungs } = layoutDocument(program([rung('r', more)], dialect, { symbolTable }), { ...VIEW, width: 1024 })
  const { inside, outside, height } = rungs[0]!.picture
  // Brings all boxes and texts to the rung's coordinates and drops the lines, so a wire through a
  // text goes unnoticed here. The index of the drawing stays with each mark, for telling
  // neighbours from parts of the same symbol.
  const marks = [...inside.drawings, ...outside.drawings].flatMap(({ x, y, parts }, drawing) =>
    parts.flatMap((part) => {
      if (part.kind === 'box') return { ...part, x: x + part.x, y: y + part.y, drawing }
      if (part.kind !== 'text') return []
      const width = measureTextWidth(part.text, part.fontSize)
      // A text's x is its anchor, not its left edge: one 40 wide and centred on 100 starts at 80.
      const left = x + part.x - { left: 0, center: width / 2, right: width }[part.align]
      // Letters fill less than their line.
      const top = y + part.y + 0.3 * part.fontSize
      return { kind: 'text', text: part.text, x: left, y: top, width, height: 0.9 * part.fontSize, drawing }
    }),
  )
  const covered = marks.flatMap((text) => {
    // Overlaps within one drawing are meant, such as a label in its own box. Notes are a drawing
    // of their own, so a note that runs into its own element does count.
    const others = marks.filter((other) => other.drawing !== text.drawing && intersects(text, other))
    // Only texts are reported, though boxes count as what covers them. A text must also end at
    // least 8 above the rung's lower edge.
    return text.kind === 'text' && (others.length || text.y + text.height > height - 8) ? [text] : []
  })
  // Comparing with an empty list makes a failure show the covered texts themselves.
  expect(covered).toEqual([])
})

test('a comparison is drawn as one of real numbers for as long as the program computes them there', () => {
  const limit = { kind: 'const' as const, value: 37.5 }
  const compared: LadderLogicNode = { id: 'c', type: 'compare', op: 'lt', left: limit, right: device('VD8') }
  const compare = rung('r', { condition: series(compared) })
  const values = { left: device('VD0'), right: { kind: 'const' as const, value: 0.5 } }
  const add: LadderAction = { id: 'a', type: 'add', dataType: 'real', ...values, target: 'VD0' }
  const copy: LadderAction = { id: 'm', type: 'mov', dataType: 'dword', source: device('VD0'), target: 'VD8' }
  // Four states of one program, in which only the second rung changes. The real sum reaches VD0
  // first, which nobody compares; the copy then carries it to VD8, although its own type is dword;
  // at last the sum is an integer again, and VD8 holds no real number any more.
  const documents = [[], [add], [add, copy], [{ ...add, dataType: 'dint' as const }, copy]].map((actions) =>
    program([compare, rung('s', { actions })], 'siemens'),
  )
  let layout: LadderLayout | undefined
  const shown = documents.map((document) => {
    // The compared rung is the same in every document. Its old picture would therefore be kept if
    // the change in `reals` did not mark VD8 as an address that reads differently.
    layout = layoutDocument(document, VIEW, layout)
    const texts = layout.rungs[0]!.picture.inside.drawings.flatMap(({ parts }) =>
      parts.flatMap((part) => (part.kind === 'text' ? part.text : [])),
    )
    // Keeps just the operator and the constant, as in `<R 37.5`, and drops the operand's address.
    return texts.filter((text) => /^(?:<|37)/.test(text)).join(' ')
  })
  expect(shown).toEqual(['<D 37', '<D 37', '<R 37.5', '<D 37'])
})

test('an output that leaves no room scrolls together with its condition', () => {
  const value = (ref: string) => ({ kind: 'device' as const, ref })
  const table = 'D100 D200 D300'.split(' ').map((address) => ({ address, symbol: `VeryLongName${address}` }))
  const add: LadderAction = { id: 'add', type: 'add', left: value('D100'), right: value('D200'), target: 'D300' }
  const document = program([rung('r', { actions: [add] })], 'fx', { symbolTable: table })
  const narrow = layoutDocument(document, { width: 250, isPreview: false }).rungs[0]!.picture
  // The long names make the box too wide to stand still at a width of 250, so everything is drawn
  // in the scrolling part and nothing stays outside.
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
  // Eight contacts need more than 8 * 66 + 68 = 596, well beyond the view's 390, so the rail must
  // have moved out. The short rung shares that rail.
  expect(columns.rightRail).toBeGreaterThan(8 * 66 + 68)
})
