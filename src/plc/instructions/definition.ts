// What the catalogue says about an instruction. One row for each type; editor, view, conversion, checks, export and
// kernel tests read it from here.
//
// To add an instruction:
// 1. Write its row in the file of its family (coils.ts, timers.ts ...). Stored programs carry the key: never rename it.
//    The editor offers it at once, in its `group` and in the order of the rows.
// 2. `params` say what each field takes and how far it reaches. Keypad, checks, free addresses and the debug run go by it.
// 3. `picture` gives the texts of its box and, with `inline`, a single line between brackets. Only what looks different
//    from both needs a `drawing` (src/plc/drawing/).
// 4. `rules` are put together from src/plc/validate/checks.ts. A new message stands in messages.ts with its advice.
// 5. `source` is how programming tools write it.
// 6. The PLC runs it from a row in kernel/assembly/instructions.ts.
// 7. Show what it does in src/plc-runtime/kernel-instructions.test.ts, and teach it to the plain interpreter that random
//    programs are compared with: testing/random-programs.ts and testing/reference-data.ts beside that test.
import type { PlcDialectProfile } from '#plc/dialects.ts'
import type { DisplayFormat, VisualFormatContext } from '#plc/display.ts'
import type { BoxLayout, RenderArtifacts } from '#plc/drawing/drawn.ts'
import type { Drawer } from '#plc/drawing/parts.ts'
import type { SourceForms } from '#plc/export/statement-forms.ts'
import type {
  DataType,
  DeviceRef,
  Dialect,
  EngineAction,
  EngineOperand,
  LadderAction,
  LadderOperand,
  PlcProgramDocument,
} from '#plc/types.ts'
import type { InstructionVisual, Picture } from './picture.ts'

/** A text that is the same in every dialect, or one for each. */
export type ByDialect<Value> = Value | Readonly<Record<Dialect, Value>>

export interface ParamSpec {
  /** The field of the action. */
  key: keyof LadderAction
  label: string
  /** movTarget: an address, or a group of bits in the FX family. */
  kind: 'numericOperand' | 'deviceRef' | 'movTarget' | 'bitCount' | 'preset'
  areaKind?: 'bit' | 'word' | 'all'
  role?: 'read' | 'write'
  min?: number
  max?: number
  /** FX programs may put a group of bits here (K4M0). */
  fxBitGroup?: true
  /** The Siemens data type that decides about the areas: the action's own, or always the same one. */
  dataType?: 'own' | DataType
  /** In FX programs the value always takes two words. */
  fxLong?: true
  /** How many values are taken from this address upward: a number, or the field that holds it. */
  span?: ByDialect<number> | keyof LadderAction
}

export interface DefaultContext {
  dialect: Dialect
  document: PlcProgramDocument
  /** The timer or counter in whose place it comes. `nextRef` gives it for its area. */
  kept: string | undefined
  nextId: (prefix: string) => string
  /** The next free address of an area. */
  nextRef: (area: string, start?: number, end?: number) => string
  /** The same for words, by default in the dialect's first word area. */
  nextWordRef: (area?: string) => string
}

export interface InstructionAdapterContext {
  dialect: Dialect
  parseDeviceRef: (text: unknown) => DeviceRef
  formatDeviceRef: (ref: DeviceRef) => string
  toNumeric: (operand: LadderOperand) => EngineOperand
  fromNumeric: (operand: EngineOperand) => LadderOperand
}

/** The Siemens data types of an instruction, the default first named apart. */
export interface TypedForms {
  allowed: readonly DataType[]
  default: DataType
  /** The mnemonic of each data type; absent: the plain one. */
  mnemonics?: Readonly<Partial<Record<DataType, string>>>
}

export interface ValidationContext {
  dialect: Dialect
  profile: PlcDialectProfile
  bitAreas: ReadonlySet<string>
  deviceBounds: PlcDialectProfile['deviceBounds']
  /** What every message of the action begins with. */
  path: string
  validateDeviceRef: (ref: DeviceRef | undefined, path: string) => void
  validateNumericOperand: (operand: EngineOperand | undefined, path: string) => void
}
/** The check of an engine action; a type may have a different one in each group of dialects. */
export interface InstructionRule {
  dialects: readonly Dialect[]
  validate: (action: EngineAction, context: ValidationContext, errors: string[]) => void
}

export interface InstructionRow {
  /** Where the editor knows the instruction. */
  dialects: readonly Dialect[]
  /** It comes another way than by the editor's picker, or only in stored programs. */
  notOffered?: true
  displayName: string
  category:
    | 'coil'
    | 'timer'
    | 'counter'
    | 'move'
    | 'convert'
    | 'math'
    | 'logic'
    | 'data'
    | 'compare'
    | 'shift'
    | 'step'
    | 'pulse'
  /** The group of the editor's palette. */
  group: string
  description: string
  mnemonic: ByDialect<string>
  typed?: TypedForms
  /** FX programs know a 32-bit form, its mnemonic begins with D. */
  fxDouble?: true
  /** Siemens input pins that branches of the rung may feed, besides the first. */
  pins?: readonly string[]
  /** The field with the address that names the instruction on the screen. */
  primary?: keyof LadderAction
  params: readonly ParamSpec[]
  /** Addresses that may be missing from a record. */
  optionalRefs?: readonly (keyof LadderAction)[]
  /** The fields of a new instruction, besides `id` and `type`. */
  defaults: (context: DefaultContext) => Partial<LadderAction>
  /** What the ladder shows. */
  picture: (action: LadderAction, dialect: Dialect) => Picture
  /** How the ladder draws it where that is more than these texts: coils, timers, counters. */
  drawing?: Partial<Record<Dialect, Drawer>>
  /** How an action of the engine program is checked. */
  rules: readonly InstructionRule[]
  /** How an action is written for real programming tools. */
  source: SourceForms
  /** Only where the two forms differ by more than the way addresses are written. */
  toEngine?: (action: LadderAction, context: InstructionAdapterContext) => EngineAction
  fromEngine?: (action: EngineAction, context: InstructionAdapterContext) => LadderAction
}

/** A row as the rest of the app asks for it. */
export interface InstructionDefinition extends InstructionRow {
  type: string
  /** Address fields that are no parameters: a timer's number, a counter's reset. */
  otherAddresses: readonly (keyof LadderAction)[]
  createDefault: (context: DefaultContext) => LadderAction
  toEngineAction: (action: LadderAction, context: InstructionAdapterContext) => EngineAction
  fromEngineAction: (action: EngineAction, context: InstructionAdapterContext) => LadderAction
  getPrimaryRef: (action: LadderAction) => string | null
  getParams: (action?: LadderAction) => readonly ParamSpec[]
  getVisual: (action: LadderAction, context: VisualFormatContext) => InstructionVisual
  /** The one-line form of the FX family; nothing for instructions that always show their box. */
  getInlineRenderText: (
    action: LadderAction,
    context: Pick<VisualFormatContext, 'dialect' | 'formatDeviceRef'>,
  ) => string | undefined
  /** The action's size. Names of the symbol table count, so `format` is that of the document. */
  getBoxLayout: (action: LadderAction, format: DisplayFormat) => BoxLayout
  getRenderArtifacts: (action: LadderAction, format: DisplayFormat, box: BoxLayout) => RenderArtifacts
}

export const ALL: readonly Dialect[] = ['fx', 'siemens', 'inovance-h']
export const FX_FAMILY: readonly Dialect[] = ['fx', 'inovance-h']
export const FX: readonly Dialect[] = ['fx']
export const SIEMENS: readonly Dialect[] = ['siemens']
export const INOVANCE: readonly Dialect[] = ['inovance-h']
export const SIEMENS_INOVANCE: readonly Dialect[] = ['siemens', 'inovance-h']

export const rule = (dialects: readonly Dialect[], validate: InstructionRule['validate']): InstructionRule => ({
  dialects,
  validate,
})

export const constant = (value: number): LadderOperand => ({ kind: 'const', value })
