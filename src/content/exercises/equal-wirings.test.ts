/*
 * Tests where the checker draws the line between another valid wiring and a wrong one. First it
 * takes single wires out of contactor circuits to show that none is superfluous. Then it edits
 * solutions by short change lists, "-" for a wire removed and "+" for one drawn, and expects
 * either acceptance and a working circuit or exactly the named wrong wires. The last table leaves
 * such wirings unfinished and expects the wires still to be drawn. The helpers in between build
 * the change lists that touch all three phases.
 */
import { expect, test } from 'vitest'
import { collectBridgedPinEdges } from '#catalogue/devices/pin-labels.ts'
import { isSameWire, type PinWire } from '#catalogue/devices/wire-sets.ts'
import { nameOf, openExercise } from '#content/testing/open-exercise.ts'
import { expected } from '#content/testing/play.ts'
import { watchWork } from '#view/wiring/checker/same-work.ts'
import { STAR_DELTA } from './common/star-delta.ts'
import { EXERCISE_SOURCES } from './sources.ts'

// Limited to panels with a contactor, picked by the sprite names of their devices.
test.for(EXERCISE_SOURCES.filter(({ panel }) => Object.values(panel.devices).includes('AcContactorSprite')))(
  '$key: without any of its wires it does not do the same',
  async ({ key }) => {
    const { circuit, originalLines } = await openExercise(key)
    const doesSame = watchWork(originalLines, circuit, collectBridgedPinEdges(circuit))
    // Needed as a baseline: a comparison that refused everything would also leave idle empty and
    // let the test pass.
    expect(doesSame(originalLines)).toBe(true)
    // Removes one wire at a time, by identity, and keeps those whose absence goes unnoticed.
    const idle = originalLines.filter((wire) => doesSame(originalLines.filter((other) => other !== wire)))
    expect(idle.map(nameOf)).toEqual([])
  },
)

/**
 * The solution exchanges L1 and L3 behind KM2. This exchanges L1 and L2 instead, which reverses a
 * three-phase motor just as well, so all three wires are replaced.
 */
const CROSSED_L1_L2 =
  '-KM2.2/T1 KM1.6/T3, -KM2.4/T2 KM1.4/T2, -KM2.6/T3 KM1.2/T1, ' +
  '+KM2.2/T1 KM1.4/T2, +KM2.4/T2 KM1.2/T1, +KM2.6/T3 KM1.6/T3'
/**
 * Moves the overload contact from the head of the control line to its return. The coil of KM2
 * returns through KM1.A2, so the contact still interrupts both coils.
 */
const OVERLOAD_IN_NEUTRAL =
  '-QF.2 FR.95/NC, -FR.96/NC SB1.11/NC, -KM1.A2 N, +QF.2 SB1.11/NC, +KM1.A2 FR.95/NC, +FR.96/NC N'

/** The three phases that go from one device to another, by the marks of their terminals. */
const phases = (sign: '+' | '-', from: string, to: string) => {
  // Turns 'QF:2,4,6' into QF.2, QF.4 and QF.6.
  const terminalsOf = (side: string) => {
    const [device, marks = ''] = side.split(':')
    return marks.split(',').map((mark) => `${device}.${mark}`)
  }
  const ends = terminalsOf(to)
  // Pairs by position, so both lists need the same length and phase order: from 'QF:2,4,6' to
  // 'KM1:1/L1,3/L2,5/L3' the first wire is QF.2 KM1.1/L1.
  return terminalsOf(from)
    .map((start, at) => `${sign}${start} ${ends[at]}`)
    .join(', ')
}
/**
 * Entries at the same place here and in BELOW belong to one pole; pairing by position and turning
 * a contactor both rest on that.
 */
const ABOVE = '1/L1,3/L2,5/L3'
const BELOW = '2/T1,4/T2,6/T3'
/**
 * Replaces the chain QF, contactor, FR, motor by QF, FR, contactor, motor. Wires it does not name
 * stay, so a second contactor branching off the upper terminals of this one comes to lie behind
 * the relay as well. The motor terminals are passed in because they differ: U1,V1,W1 for
 * star-delta, U,V,W for reversing.
 */
const overloadFirst = (contactor: string, ends: string) =>
  [
    phases('-', 'QF:2,4,6', `${contactor}:${ABOVE}`),
    phases('-', `${contactor}:${BELOW}`, `FR:${ABOVE}`),
    phases('-', `FR:${BELOW}`, `M:${ends}`),
    phases('+', 'QF:2,4,6', `FR:${ABOVE}`),
    phases('+', `FR:${BELOW}`, `${contactor}:${ABOVE}`),
    phases('+', `${contactor}:${BELOW}`, `M:${ends}`),
  ].join(', ')
/**
 * Removes the branch that feeds delta from the top of KM1; a row using it has to draw another feed
 * for KM2.
 */
const DELTA_FED = phases('-', `KM1:${ABOVE}`, `KM2:${ABOVE}`)

/** Star and delta with these contactors fed from below. */
const turned = (...contactors: string[]) => {
  // Three upper marks, then three lower ones, so a step of three leads to the other end of the
  // same pole.
  const marks = [...ABOVE.split(','), ...BELOW.split(',')]
  // Index 0, 1/L1, becomes 3, 2/T1, and index 3 becomes 6 % 6 = 0 again. This works for main
  // terminals alone, so the wires passed through may name no auxiliary contact or coil of a turned
  // contactor.
  const turn = (wire: string) =>
    wire.replace(/(\w+)\.(\S+)/g, (end, device, mark) =>
      contactors.includes(device) ? `${device}.${marks[(marks.indexOf(mark) + 3) % 6]}` : end,
    )
  // Wires that touch no turned contactor yield nothing. One that joins two of them is rewritten at
  // both ends in a single replacement, which is why both names are given in one call.
  return STAR_DELTA.flatMap((wire) => (turn(wire) === wire ? [] : [`-${wire}`, `+${turn(wire)}`])).join(', ')
}

/** "-" takes a wire of the solution away, "+" draws one. */
function redraw(solution: readonly PinWire[], changes: string, wireOf: (text: string) => PinWire) {
  // Works on a copy, so the solution can be compared and edited again.
  const wires = [...solution]
  // Changes apply in the order written, and a "-" may take back what an earlier "+" drew. The row
  // with control on L3 does so: OVERLOAD_IN_NEUTRAL draws QF.2 SB1.11/NC, which is then removed in
  // favour of QF.6 SB1.11/NC. A "-" must name a wire that is present at that point. The separator
  // is a comma and a space, so joined lists need it between them too.
  for (const change of changes.split(', ')) {
    const wire = wireOf(change.slice(1))
    if (change.startsWith('+')) wires.push(wire)
    else
      wires.splice(
        wires.findIndex((other) => isSameWire(wire, other)),
        1,
      )
  }
  return wires
}

// A row without trailing wires is a valid alternative: nothing may be marked wrong, and it must
// work. Trailing entries are the wires to be marked, in the order in which the checker reports
// them. For example, moving KM.A2 from N to QF.4 puts the coil between two phases, and that one
// wire has to be named.
test.for<[key: string, what: string, changes: string, ...wrong: string[]]>([
  ['exam-reversing', 'the control circuit on L2', '-QF.2 FR.95/NC, +KM1.3/L2 FR.95/NC'],
  [
    'exam-reversing',
    'all at once: the overload contact in neutral, L1 and L2 crossed, control on L3',
    `${CROSSED_L1_L2}, ${OVERLOAD_IN_NEUTRAL}, -QF.2 SB1.11/NC, +QF.6 SB1.11/NC`,
  ],
  ['exam-meters-and-motor', 'the voltmeter behind the transformer', '-PV.2 TA.P1, +PV.2 KM.5/L3'],
  ['exam-meters-and-lamps', 'the voltmeter between L1 and neutral', '-KM.3/L2 PV.1, +KM.1/L1 PV.1'],
  ['common-run-lamps', 'both lamps on L2', '-FR.95/NC KM.83/NO, +QF.4 KM.83/NO'],
  ['common-street-lamps', 'the time switch on L3', '-QF.2 KT.#1, +QF.6 KT.#1'],
  ['exam-reversing', 'the supply in turn', '-L1 QF.1, -L2 QF.3, -L3 QF.5, +L2 QF.1, +L3 QF.3, +L1 QF.5'],
  ['common-two-floats', 'the supply in turn', '-L1 QF.1, -L2 QF.3, -L3 QF.5, +L2 QF.1, +L3 QF.3, +L1 QF.5'],
  [
    'common-start-in-order',
    'the second motor behind the holding contact of the first one',
    '-SB1.12/NC SB3.23/NO, -KM1.53/NO KM2.53/NO, -KM2.54/NO KM1.83/NO, -KM1.84/NO KM2.A1, ' +
      '+KM1.A1 SB3.23/NO, +SB3.23/NO KM2.53/NO, +KM2.54/NO KM2.A1',
  ],
  [
    'common-start-in-order',
    'the second contactor holding itself past its condition, which only starts it',
    '-SB3.24/NO KM2.54/NO, -KM2.54/NO KM1.83/NO, +SB3.24/NO KM1.83/NO, +KM2.54/NO KM2.A1',
  ],
  [
    'common-run-lamps',
    'a lamp fed from the holding contact',
    '-FR.95/NC KM.83/NO, -KM.83/NO KM.71/NC, +FR.95/NC KM.71/NC, +KM.53/NO KM.83/NO',
  ],
  [
    'common-run-lamps',
    'a lamp behind the main contacts',
    '-KM.84/NO HL1.X1, -FR.95/NC KM.83/NO, -KM.83/NO KM.71/NC, +FR.95/NC KM.71/NC, +KM.2/T1 HL1.X1',
  ],
  [
    'exam-jog-and-run',
    'the jog button also parting the start button from the coil',
    '-SB2.24/NO SB3.24/NO, -KM.54/NO SB3.11/NC, +SB2.24/NO KM.54/NO, +KM.54/NO SB3.11/NC',
  ],
  [
    'common-delayed-start',
    'the contactor also holding itself',
    '-KT.6/NO KM.A1, +KT.6/NO KM.53/NO, +KM.53/NO KM.A1, +KM.54/NO KT.2/A1',
  ],
  ['common-hold', 'two wires that meet on an idle terminal', '-QF.2 FR.95/NC, +QF.2 FR.97/NO, +FR.97/NO FR.95/NC'],
  [
    'common-street-lamps',
    'the coil on both outputs of the time switch',
    '-KM.A2 N, -EL1.N KM.A2, +EL1.N N, +KM.A2 KT.#3',
  ],
  [
    'common-three-way-lamp',
    'the intermediate switch the other way round',
    '-SA1.L1 SA2.L1, -SA1.L2 SA2.L2, -SA2.L11 SA3.L1, -SA2.L12 SA3.L2, ' +
      '+SA1.L1 SA2.L11, +SA1.L2 SA2.L12, +SA2.L1 SA3.L1, +SA2.L2 SA3.L2',
  ],
  [
    'common-star-delta-by-timer',
    'delta behind the overload relay',
    `${DELTA_FED}, ${phases('+', `FR:${BELOW}`, `KM2:${ABOVE}`)}`,
  ],
  ['common-star-delta-by-timer', 'star fed from below', turned('KM3')],
  ['common-star-delta-by-timer', 'delta fed from below', turned('KM2')],
  ['common-star-delta-by-timer', 'both fed from below', turned('KM2', 'KM3')],
  [
    'common-star-delta-by-timer',
    'delta fed from below, behind the overload relay',
    [turned('KM2'), phases('-', `KM1:${ABOVE}`, `KM2:${BELOW}`), phases('+', `FR:${BELOW}`, `KM2:${BELOW}`)].join(', '),
  ],
  [
    'common-star-delta-by-timer',
    'delta fed from below, behind the first contactor and an overload relay before both',
    `${overloadFirst('KM1', 'U1,V1,W1')}, ${turned('KM2')}`,
  ],
  [
    'common-star-delta-by-timer',
    'delta fed from below, with two phases exchanged',
    `${turned('KM2')}, -KM2.1/L1 M.W2, -KM2.3/L2 M.U2, +KM2.1/L1 M.U2, +KM2.3/L2 M.W2`,
    ...['KM2.1/L1 M.U2', 'KM2.3/L2 M.W2'],
  ],
  ['common-star-delta-by-timer', 'the overload relay before star and delta', overloadFirst('KM1', 'U1,V1,W1')],
  [
    'common-star-delta-by-timer',
    'the overload relay only before the first contactor',
    `${overloadFirst('KM1', 'U1,V1,W1')}, ${DELTA_FED}, ${phases('+', 'QF:2,4,6', `KM2:${ABOVE}`)}`,
  ],
  ['exam-reversing', 'the overload relay before both contactors', overloadFirst('KM1', 'U,V,W')],
  [
    'common-star-delta-by-timer',
    'delta holding itself and letting go of the timer',
    '-KT.8/COM KT.2/A1, -KT.2/A1 KM1.54/NO, +KM1.54/NO KT.8/COM, +KT.8/COM KM2.71/NC, +KM2.72/NC KT.2/A1, ' +
      '+KT.8/COM KM2.53/NO, +KM2.54/NO KT.6/NO',
  ],
  [
    'common-star-delta-by-timer',
    'star pulling in before the first contactor',
    '-KT.2/A1 KM1.54/NO, +KT.2/A1 KM3.53/NO, +KM3.53/NO KM1.83/NO, +KM3.54/NO KM1.A1, +KM1.84/NO KM1.A1',
  ],

  [
    'common-run-lamps',
    'the lamp for standstill dark after an overload',
    '-FR.95/NC KM.83/NO, +FR.96/NC KM.83/NO',
    'FR.96/NC KM.83/NO',
  ],
  ['common-hold', 'one phase past the overload relay', '-KM.6/T3 FR.5/L3, -FR.6/T3 M.W, +KM.6/T3 M.W', 'KM.6/T3 M.W'],
  [
    'common-hold',
    'holding itself past the stop button',
    '-SB2.23/NO KM.53/NO, +SB1.11/NC KM.53/NO',
    'SB1.11/NC KM.53/NO',
  ],
  ['common-hold', 'a coil between two phases', '-KM.A2 N, +KM.A2 QF.4', 'KM.A2 QF.4'],
  ['common-hold', 'the motor earthed by neutral', '-E M.PE, +N M.PE', 'N M.PE'],
  ['common-float-pump', 'neutral past the residual-current device', '-KM.A2 QF.#8, +KM.A2 N', 'KM.A2 N'],
  [
    'common-delayed-stop',
    'the motor going on in spite of an overload',
    '-SB1.11/NC KT.8/COM, +FR.95/NC KT.8/COM',
    'FR.95/NC KT.8/COM',
  ],
  [
    'common-star-delta-by-timer',
    'one phase of delta behind the overload relay',
    '-KM1.1/L1 KM2.1/L1, +FR.2/T1 KM2.1/L1',
    'FR.2/T1 KM2.1/L1',
  ],
  [
    'common-star-delta-by-timer',
    'delta waiting for star to open, which may be the slower one at the start',
    '-KT.6/NO KM3.61/NC, +KT.2/A1 KM1.83/NO, +KM1.84/NO KM3.61/NC',
    ...['KT.2/A1 KM1.83/NO', 'KM1.84/NO KM3.61/NC'],
  ],
  [
    'common-hold',
    'an idle contact with both ends before the breaker',
    '+QF.1 KM.61/NC, +QF.1 KM.62/NC',
    ...['QF.1 KM.61/NC', 'QF.1 KM.62/NC'],
  ],
  [
    'common-two-places',
    'a contact that closes after an overload beside a start button',
    '+FR.97/NO SB3.23/NO, +FR.98/NO SB3.24/NO',
    ...['FR.97/NO SB3.23/NO', 'FR.98/NO SB3.24/NO'],
  ],
  [
    'common-jog-and-run',
    'a contact that closes after an overload beside a jog button',
    '+FR.97/NO SB3.23/NO, +FR.98/NO SB3.24/NO',
    ...['FR.97/NO SB3.23/NO', 'FR.98/NO SB3.24/NO'],
  ],
  [
    'common-start-in-order',
    'both motors behind one overload relay',
    [phases('-', `KM1:${ABOVE}`, `KM2:${ABOVE}`), phases('+', `FR1:${BELOW}`, `KM2:${ABOVE}`)].join(', '),
    ...['FR1.2/T1 KM2.1/L1', 'FR1.4/T2 KM2.3/L2', 'FR1.6/T3 KM2.5/L3'],
  ],
  [
    'exam-reversing',
    'an interlock in neutral',
    '-KM1.62/NC KM2.A1, -KM2.54/NO KM1.61/NC, -KM2.A2 KM1.A2, +KM2.54/NO KM2.A1, +KM2.A2 KM1.61/NC, +KM1.62/NC KM1.A2',
    ...['KM2.54/NO KM2.A1', 'KM1.62/NC KM1.A2'],
  ],
  [
    'exam-reversing',
    'other phases crossed, and a coil past its interlock',
    `${CROSSED_L1_L2}, -KM1.62/NC KM2.A1, +KM1.61/NC KM2.A1`,
    'KM1.61/NC KM2.A1',
  ],
  [
    'exam-reversing',
    'the overload contact left out, neutral to come',
    '-QF.2 FR.95/NC, -FR.96/NC SB1.11/NC, -KM1.A2 N, +QF.2 SB1.11/NC',
    'QF.2 SB1.11/NC',
  ],
  [
    'common-start-in-order',
    'the second motor waiting for nothing',
    '-KM2.54/NO KM1.83/NO, -KM1.84/NO KM2.A1, +KM2.54/NO KM2.A1',
    'KM2.54/NO KM2.A1',
  ],
  [
    'exam-reversing',
    'the second contactor behind the first one, which never pulls in with it',
    '-KM1.1/L1 KM2.1/L1, -KM1.3/L2 KM2.3/L2, -KM1.5/L3 KM2.5/L3, ' +
      '+KM1.2/T1 KM2.1/L1, +KM1.4/T2 KM2.3/L2, +KM1.6/T3 KM2.5/L3',
    ...['KM1.2/T1 KM2.1/L1', 'KM1.4/T2 KM2.3/L2', 'KM1.6/T3 KM2.5/L3'],
  ],
  ['exam-reversing', 'control before the breaker', '-QF.2 FR.95/NC, +QF.1 FR.95/NC', 'QF.1 FR.95/NC'],
  [
    'common-jog',
    'the button in neutral',
    '-KM.A2 N, -SB.24/NO KM.A1, -QF.2 SB.23/NO, +QF.2 KM.A1, +KM.A2 SB.23/NO, +SB.24/NO N',
    'QF.2 KM.A1',
    'SB.24/NO N',
  ],
  ['exam-meters-and-motor', 'the voltmeter on L2 where L3 is asked for', '-PV.2 TA.P1, +PV.2 QF.4', 'PV.2 QF.4'],
  ['exam-meters-and-lamps', 'a lamp past the fuse', '-FU.2 HL1.X1, +QF.4 HL1.X1', 'QF.4 HL1.X1'],
  ['common-street-lamps', 'two lamps on one phase', '-KM.2/T1 EL1.L, +KM.4/T2 EL1.L', 'KM.4/T2 EL1.L'],
])('%s, %s', async ([key, , changes, ...wrong]) => {
  const { wireOf, originalLines, check, run } = await openExercise(key)
  const wires = redraw(originalLines, changes, wireOf)
  // Findings without a lineId drop out here. They matter in rows that are unfinished on purpose,
  // such as the one whose neutral side is still to come.
  const named = check(wires).flatMap(({ lineId = [] }) => lineId)
  // An exact comparison: an extra marked wire fails the row just as a missed one does. Both sides
  // go through nameOf, so they are compared in the same form.
  expect(named).toEqual(wrong.map((text) => nameOf(wireOf(text))))
  // Wirings with an expected error are not operated.
  if (wrong.length > 0) return
  const { proof } = EXERCISE_SOURCES.find((source) => source.key === key)!
  // An accepted wiring also has to pass the exercise's own steps, which would show up a missing
  // connection that the filter above passes over.
  expect(await run(wires, proof)).toEqual(expected(proof))
})

// Each row is a valid alternative from which some wires are then left out. The checker should ask
// for those wires and not lead back to the solution: with L1 and L2 crossed behind KM2, it asks
// for the three straight feeds of KM2 and leaves the crossing alone.
test.for<[what: string, key: string, changes: string, missing: string[]]>([
  [
    'crossed other phases, pole by pole',
    'exam-reversing',
    CROSSED_L1_L2,
    ['KM1.1/L1 KM2.1/L1', 'KM1.3/L2 KM2.3/L2', 'KM1.5/L3 KM2.5/L3'],
  ],
  [
    'hung a lamp on the coil',
    'common-run-lamps',
    '-FR.95/NC KM.83/NO, -KM.83/NO KM.71/NC, -KM.84/NO HL1.X1, +FR.95/NC KM.71/NC, +KM.A1 HL1.X1',
    ['SB2.23/NO KM.53/NO'],
  ],
  [
    'hung the second motor on the coil of the first one',
    'common-start-in-order',
    '-SB1.12/NC SB3.23/NO, -KM1.53/NO KM2.53/NO, -KM2.54/NO KM1.83/NO, -KM1.84/NO KM2.A1, ' +
      '+KM1.A1 SB3.23/NO, +SB3.23/NO KM2.53/NO, +KM2.54/NO KM2.A1',
    ['SB2.24/NO KM1.54/NO'],
  ],
  [
    'led the start button through a contact that opens before the contactor holds itself',
    'common-hold',
    '-SB2.24/NO KM.54/NO, +SB2.24/NO KM.61/NC, +KM.62/NC KM.A1, +KM.A1 KM.54/NO',
    ['SB2.24/NO KM.A1'],
  ],
])('whoever has %s so far is told to go on from there', async ([, key, changes, missing]) => {
  const { wireOf, originalLines, check } = await openExercise(key)
  // The missing wires go last, as "-" entries, so they are taken from the altered wiring.
  const wires = redraw(originalLines, [changes, ...missing.map((wire) => `-${wire}`)].join(', '), wireOf)
  // Reads the two ends of a suggested wire. A finding without them becomes a pair of empty names
  // and makes the comparison fail.
  const found = check(wires).map(({ startPinId: start = '', endPinId: end = '' }) => ({ start, end }))
  // The list must match in full and in order, so a complaint about wires already drawn would fail
  // too.
  expect(found.map(nameOf)).toEqual(missing.map((wire) => nameOf(wireOf(wire))))
})
