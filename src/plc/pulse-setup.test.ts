/*
 * Checks which moves a pulse setup writes, in what order, and what else in the rung survives. The
 * tests build on one shared Siemens document with a PLS, so a setup has to return a new document
 * instead of changing the one it gets. `setUp` finds the PLS by its id, which must therefore
 * outlast an earlier setup, and `written` flattens the rung into short texts to compare.
 */
import { expect, test } from 'vitest'
import { insertRungAction } from './action-edits.ts'
import { createDefaultAction, makeDefaultContact } from './defaults.ts'
import { createEmptyPlcDocument } from './document.ts'
import { applyPulseOutputSetup, type PulseOutputSetup } from './pulse-setup.ts'
import { allActions } from './rungs.ts'
import { validateLadderDocument } from './validate/index.ts'

const start = insertRungAction(createEmptyPlcDocument('siemens'), 'rung-initial-1', 'pls').document
const pls = start.rungs[0]!.actions[0]!
const setUp = (document: typeof start, setup: PulseOutputSetup) =>
  applyPulseOutputSetup(document, 'rung-initial-1', pls.id, setup)
const written = (document: typeof start) =>
  allActions(document.rungs[0]!).map((action) =>
    action.type === 'mov' ? `${action.target}=${(action.source as { value: number }).value}` : action.type,
  )

test('a pulse train is set up before it starts', () => {
  const document = setUp(start, { mode: 'pto', frequency: 0, channel: 1 })
  // Frequency 0 is raised to 1, and the missing pulse count becomes 100.
  expect(written(document)).toEqual(['SMB77=197', 'SMW78=1', 'SMD82=100', 'pls'])
  // Only the control byte's move stays in the rung's own actions; the others follow in output
  // branches.
  expect(document.rungs[0]!.actions).toHaveLength(1)
})

test('another setup takes the place of the first', () => {
  // The period of 1 is raised to 2, the least that PWM takes.
  const document = setUp(setUp(start, { mode: 'pto' }), { mode: 'pwm', timebaseMs: false, period: 1 })
  expect(written(document)).toEqual(['SMB67=131', 'SMW68=2', 'SMW70=500', 'pls'])
})

test('a counter in the same rung keeps its side input', () => {
  const document = setUp(insertRungAction(start, 'rung-initial-1', 'ctu').document, { mode: 'pto' })
  expect(written(document)).toEqual(['ctu', 'SMB67=197', 'SMW68=1000', 'SMD72=100', 'pls'])
  expect(validateLadderDocument(document).errors).toEqual([])
})

test('pulses that wait for a contact of their own still do', () => {
  const [rung] = start.rungs
  const gated = { id: 'b', extraCondition: makeDefaultContact(start, rung!), actions: [pls] }
  const lamp = createDefaultAction(start, rung!, 'coil')
  const document = { ...start, rungs: [{ ...rung!, actions: [lamp], outputBranches: [gated] }] }
  const once = setUp(document, { mode: 'pto' })
  expect(written(once)).toEqual(['coil', 'SMB67=197', 'SMW68=1000', 'SMD72=100', 'pls'])
  // The moves join the PLS in its own branch, behind the same contact.
  expect(once.rungs[0]!.outputBranches).toMatchObject([{ id: 'b', extraCondition: gated.extraCondition }])
  expect(written(setUp(once, { mode: 'pwm' }))).toEqual(['coil', 'SMB67=139', 'SMW68=1000', 'SMW70=500', 'pls'])
})

test('a channel that the device lacks changes nothing', () => {
  // `toBe` asks for the same object, not merely an equal one; channels are indexed from 0 to 2.
  expect(setUp(start, { mode: 'pto', channel: 3 })).toBe(start)
})
