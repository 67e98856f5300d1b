/*
 * Holds the conversion between documents and engine programs to its promises, for whole programs
 * and for single conditions, actions and operands. Most cases lay a few fields over the one rung
 * of an empty document, convert it and look at the first engine rung. Round trips compare the
 * result with the document they began with. Tables hold the timer presets and the inputs that must
 * be refused, each with a part of the expected message.
 */
import { expect, test } from 'vitest'
import { createDefaultAction, makeDefaultContact } from './defaults.ts'
import { createEmptyPlcDocument } from './document.ts'
import { actionToEngine, logicToEngine, numericToEngine, siemensLogicToEngine } from './engine-adapters.ts'
import { engineProgramToDocument, engineRungs, toEngineProgram } from './engine-program.ts'
import { getSupportedActions } from './instructions/index.ts'
import { DIALECTS, type Dialect, type LadderAction, type LadderRung, type PlcProgramDocument } from './types.ts'
import { validateLadderDocument } from './validate/index.ts'

/**
 * Fields given here replace those of the empty document's first rung; its id and the other fields
 * stay, so a case names only what it is about.
 */
function program(dialect: Dialect, rung: Partial<LadderRung>): PlcProgramDocument {
  const empty = createEmptyPlcDocument(dialect)
  return { ...empty, rungs: [{ ...empty.rungs[0]!, ...rung }] }
}
/**
 * Reading through engineRungs hides whether the dialect keeps its rungs under rungs or networks.
 */
const engineRung = (document: PlcProgramDocument) => engineRungs(toEngineProgram(document))[0]!

test.each(DIALECTS)(
  'every new %s instruction passes the checks and comes back from the engine form as it was',
  (dialect) => {
    // The document grows by one action per pass, so each default action is created against a rung
    // that already holds the earlier ones.
    let document = createEmptyPlcDocument(dialect)
    for (const type of getSupportedActions(dialect)) {
      const [rung] = document.rungs
      document = program(dialect, { actions: [...rung!.actions, createDefaultAction(document, rung!, type)] })
    }
    // All supported actions make the round trip together, including those that the validation
    // below leaves out.
    expect(engineProgramToDocument(toEngineProgram(document))).toEqual(document)
    const [rung] = document.rungs
    const condition = makeDefaultContact(document, rung!)
    // Steps need a whole sequence, and a division asks for its divisor.
    const complete = rung!.actions.filter(({ type }) => !/^(step|div|mod)/.test(type))
    // Validation needs a real condition, so the default contact is put in only here, after the
    // round trip has been compared.
    const { errors } = validateLadderDocument(program(dialect, { condition, actions: complete }))
    expect(errors).toEqual([])
  },
)

test('each dialect has its program form', () => {
  const { rungs, ...fx } = toEngineProgram(createEmptyPlcDocument('fx'))
  // The missing name matters: engineProgramDialect reads a program without a dialect as FX.
  expect(fx).not.toHaveProperty('dialect')
  expect(rungs).toHaveLength(1)
  // The key itself has to be absent, not merely undefined.
  expect(rungs![0]).not.toHaveProperty('outputBranches')
  expect(toEngineProgram(createEmptyPlcDocument('siemens'))).toMatchObject({ version: 'siemens-0.1', networks: [{}] })
  expect(toEngineProgram(createEmptyPlcDocument('inovance-h'))).toMatchObject({
    version: 'inovance-h-0.1',
    dialect: 'inovance-h',
  })
})

test('notes and comments survive the engine form', () => {
  const document = program('fx', { note: '说明', comment: '备注' })
  expect(engineProgramToDocument(toEngineProgram(document)).rungs).toEqual(document.rungs)
})

test('constants stand on the relays that are always on and off', () => {
  const node = (value: boolean) => ({ id: 'n', type: 'const', value }) as const
  // The id must survive, and toEqual also proves that no value field is left on the contact.
  expect(logicToEngine(node(true))).toEqual({ id: 'n', type: 'contact', op: 'NO', ref: { area: 'M', index: 8000 } })
  expect(logicToEngine(node(false))).toMatchObject({ op: 'NO', ref: { area: 'M', index: 8001 } })
  expect(siemensLogicToEngine(node(false))).toMatchObject({ op: 'NC', ref: { area: 'SM', index: 0 } })
})

/**
 * A constant preset counts in the timer's own time base: 5 gives 500 ms on T37, 5 ms on T32 and 50
 * ms on T200. A presetMs of 700 is already in milliseconds and stays. A preset from a device is
 * kept as presetRef, with presetMs at 100.
 */
const timers: [dialect: Dialect, action: Partial<LadderAction>, engine: object][] = [
  ['siemens', { timer: 'T37', preset: { kind: 'const', value: 5 } }, { presetMs: 500 }],
  ['siemens', { timer: 'T32', preset: { kind: 'const', value: 5 } }, { presetMs: 5 }],
  ['fx', { timer: 'T200', preset: { kind: 'const', value: 5 } }, { presetMs: 50, timeBaseMs: 10 }],
  ['fx', { timer: 'T0', presetMs: 700 }, { presetMs: 700, timeBaseMs: 100 }],
  ['fx', { timer: 'T0', preset: { kind: 'device', ref: 'D5' } }, { presetMs: 100, presetRef: { area: 'D', index: 5 } }],
]
test.each(timers)('%s timer %o runs with %o', (dialect, fields, engine) => {
  const action = engineRung(program(dialect, { actions: [{ id: 'a', type: 'ton', ...fields }] })).actions[0]
  expect(action).toMatchObject(engine)
  // The engine gets the preset only in its converted fields, never beside them.
  expect(action).not.toHaveProperty('preset')
})

// The pin is written as 'r' and must come out as 'R'. The plain number 3 must also become a
// constant operand.
test('a Siemens side input keeps its pin, in capitals', () => {
  const document = program('siemens', {
    actions: [{ id: 'c', type: 'ctu', counter: 'C0', preset: 3 }],
    outputBranches: [{ id: 'b', kind: 'pinInput', target: { actionId: 'c', pin: 'r' }, actions: [] }],
  })
  expect(engineRung(document)).toMatchObject({
    actions: [{ preset: { kind: 'const', value: 3 } }],
    outputBranches: [{ id: 'b', kind: 'pinInput', target: { actionId: 'c', pin: 'R' }, actions: [] }],
  })
})

/**
 * The cast lets a reference of the wrong shape, such as null, past the type checker, as a stored
 * program could hold one.
 */
const contact = (ref: unknown) => ({ id: 'n', type: 'contact', op: 'no', ref }) as never
/**
 * Each message is only a part of the full text, since toThrow looks for a given string inside it.
 * The conversions are functions, so nothing throws while the table is built.
 */
const refused: [what: string, convert: () => unknown, message: string][] = [
  ['an address of another family', () => engineRung(program('fx', { condition: contact('VW0') })), '设备地址: VW0'],
  ['a missing address', () => engineRung(program('siemens', { condition: contact(null) })), '非法西门子设备地址: '],
  ['a bit group on words', () => numericToEngine({ kind: 'bitGroup', ref: 'D0', nibbleCount: 1 }), '位组基地址: D0'],
  ['an FX retentive timer', () => actionToEngine({ id: 'a', type: 'tonr' }), '未注册的 fx 指令导出转换: tonr'],
  ['an inherited name', () => actionToEngine({ id: 'a', type: 'toString' }), '指令导出转换: toString'],
  ['no action at all', () => actionToEngine(null as never), '指令导出转换: undefined'],
  [
    'a Siemens bit group',
    () =>
      engineRung(
        program('siemens', {
          condition: {
            id: 'n',
            type: 'compare',
            op: 'eq',
            left: { kind: 'bitGroup', ref: 'M0', nibbleCount: 1 },
            right: { kind: 'const', value: 1 },
          },
        }),
      ),
    '暂不支持 FX 位组格式',
  ],
]
test.each(refused)('%s is refused by name', (_, convert, message) => {
  expect(convert).toThrow(message)
})

// The null network is dropped, the title falls back to the id, and name, description and scan time
// get their defaults.
test('a program with nothing but its form becomes a document', () => {
  expect(engineProgramToDocument({ networks: [{ id: 'n1' }, null], dialect: 'siemens' } as never)).toMatchObject({
    dialect: 'siemens',
    metadata: { name: '未命名工程', description: '' },
    scanDefaultMs: 10,
    rungs: [{ id: 'n1', title: 'n1', actions: [] }],
  })
})
