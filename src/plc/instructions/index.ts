// The instruction catalogue. Everything that the app knows about an instruction type is in its row.
import { provideSupportedActions } from '#plc/dialects.ts'
import { artifactsOf, boxLayoutOf } from '#plc/drawing/index.ts'
import { type DataType, DIALECTS, type LadderAction } from '#plc/types.ts'
import { COILS } from './coils.ts'
import { COMPARES } from './compares.ts'
import { recordFromEngine, recordToEngine } from './convert.ts'
import { COUNTERS } from './counters.ts'
import type { InstructionDefinition, InstructionRow, ParamSpec } from './definition.ts'
import { MATH } from './math.ts'
import { dataTypeOf, mnemonicOf, typedMnemonicOf } from './mnemonics.ts'
import { MOVES } from './moves.ts'
import { SHIFTS } from './shifts.ts'
import { STEPS_PULSES } from './steps-pulses.ts'
import { TIMERS } from './timers.ts'
import { inlineTextOf, visualOf } from './visual.ts'

export type * from './definition.ts'

const ROWS = { ...COILS, ...TIMERS, ...COUNTERS, ...MOVES, ...MATH, ...COMPARES, ...SHIFTS, ...STEPS_PULSES }

function define(type: string, row: InstructionRow): InstructionDefinition {
  const { primary, optionalRefs = [], params } = row
  const addresses = primary ? [primary, ...optionalRefs] : optionalRefs
  const definition: InstructionDefinition = {
    ...row,
    type,
    otherAddresses: [...new Set(addresses)].filter((key) => !params.some((param) => param.key === key)),
    createDefault: (context) => ({ id: context.nextId(type), type, ...row.defaults(context) }),
    toEngineAction: row.toEngine ?? ((action, context) => recordToEngine(definition, action, context)),
    fromEngineAction: row.fromEngine ?? ((action, context) => recordFromEngine(definition, action, context)),
    getPrimaryRef(action) {
      if (!primary) return ''
      const ref = action[primary]
      return typeof ref === 'string' ? ref : null
    },
    getParams: () => params,
    getVisual: (action, context) => visualOf(definition, action, context),
    getInlineRenderText: (action, context) => inlineTextOf(definition, action, context),
    getBoxLayout: (action, format) => boxLayoutOf(definition, action, format),
    getRenderArtifacts: (action, format, box) => artifactsOf(definition, action, format, box),
  }
  return definition
}

const registry = new Map<string, InstructionDefinition>()

export function registerInstruction(definition: InstructionDefinition) {
  for (const dialect of definition.dialects) {
    const key = `${definition.type}:${dialect}`
    if (registry.has(key)) throw new Error(`[instruction-registry] duplicate instruction registration: ${key}`)
    registry.set(key, definition)
  }
}

const definitions = new Map(Object.entries(ROWS).map(([type, row]) => [type, define(type, row)]))
for (const definition of definitions.values()) registerInstruction(definition)

/** All types, whatever the dialect. */
export const instructionDefinitions: ReadonlyMap<string, InstructionDefinition> = definitions

/** The definition of a type in exactly this dialect. */
export const getInstructionDefinition = (type: string, dialect: string) => registry.get(`${type}:${dialect}`)
export const findInstructionDefinition = (type: string) => definitions.get(type)

export const findParam = (type: string, key: string): ParamSpec | undefined =>
  definitions.get(type)?.params.find((param) => param.key === key)

const typesOf = (dialect: string) =>
  [...definitions.values()].filter((row) => row.dialects.some((known) => known === dialect)).map(({ type }) => type)
const supported = new Map(DIALECTS.map((dialect) => [dialect as string, typesOf(dialect)]))
export const getSupportedActions = (dialect: string): readonly string[] =>
  supported.get(dialect) ?? supported.get('fx')!
provideSupportedActions(getSupportedActions)

export function getInstructionMnemonic(dialect: string, type: string): string {
  const row = definitions.get(type)
  return row ? mnemonicOf(row, dialect) : type.toUpperCase()
}
export interface ActionChoice {
  /** What `insertRungAction` and `replaceRungAction` take. */
  key: string
  title: string
  desc: string
  group: string
}

/** What the editor's picker offers; SET and RST follow the coil as instructions of their own. */
export function actionChoices(dialect: string): ActionChoice[] {
  const isSiemens = dialect === 'siemens'
  const operation = (op: string, desc: string): ActionChoice => ({
    key: `${isSiemens ? 'coilrange' : 'coil'}-${op}`,
    title: op.toUpperCase(),
    desc: isSiemens ? `位/位范围${desc}` : `位${desc}`,
    group: '位操作',
  })
  return getSupportedActions(dialect).flatMap((key) => {
    const row = definitions.get(key)!
    if (row.notOffered) return []
    const choice = { key, title: mnemonicOf(row, dialect), desc: row.description, group: row.group }
    return key === 'coil' ? [choice, operation('set', '置位'), operation('rst', '复位')] : choice
  })
}

export const getInstructionCategory = (type: string) => definitions.get(type)?.group ?? '其他'
export const getInstructionDescription = (type: string) => definitions.get(type)?.description ?? type

/** What stands over an instruction: the op of a coil, in Siemens the mnemonic of the data type. */
export function getActionMnemonic(dialect: string, action: Pick<LadderAction, 'type' | 'op' | 'dataType'>): string {
  if (action.type === 'coil' || action.type === 'coilRange') return String(action.op ?? 'out').toUpperCase()
  return dialect === 'siemens' ? siemensTypedMnemonic(action) : getInstructionMnemonic(dialect, action.type)
}

export const allowedDataTypes = (type: string) => definitions.get(type)?.typed?.allowed ?? []
export const effectiveDataType = (action: Pick<LadderAction, 'type' | 'dataType'>) =>
  dataTypeOf(definitions.get(action.type) ?? {}, action)
/** The Siemens data type that an instruction reads or writes in this place. */
export function dataTypeAt(action: Pick<LadderAction, 'type' | 'dataType'>, key: string): DataType {
  const own = findParam(action.type, key)?.dataType ?? 'own'
  return own === 'own' ? effectiveDataType(action) : own
}
function siemensTypedMnemonic(action: Pick<LadderAction, 'type' | 'dataType'>): string {
  const row = definitions.get(action.type)
  return row ? typedMnemonicOf(row, action) : action.type.toUpperCase()
}

export const hasFxDoubleForm = (type: string) => definitions.get(type)?.fxDouble === true

/** How many groups of four bits an operand may take in the place of a word: K1 to K4, in 32-bit instructions to K8. */
export function maxNibbles(dialect: string, { type, fxDouble }: LadderAction, key: string): number {
  const param = findParam(type, key)
  if (dialect !== 'fx' || !(param?.fxBitGroup || param?.kind === 'movTarget')) return 0
  return fxDouble && hasFxDoubleForm(type) ? 8 : 4
}

/** The Siemens box inputs, besides the first, that a branch of the rung may feed. */
export const getPinInputNames = (type: string): readonly string[] => definitions.get(type)?.pins ?? []
export const hasPinInputs = (type: string, dialect: string) =>
  dialect === 'siemens' && getPinInputNames(type).length > 0
export const pinAcceptsOperand = (type: string, pin: string) => getPinInputNames(type).includes(pin.toUpperCase())
