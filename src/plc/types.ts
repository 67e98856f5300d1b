// A ladder program in its two forms. The document is what people edit and store: addresses are texts ("X10"), ops are
// lower case. The engine program is what the kernel runs: addresses are parsed, ops are capitals. Both have the same
// shape, so the records are written once and take the form of an address as their parameter.

export const DIALECTS = ['fx', 'siemens', 'inovance-h'] as const
export type Dialect = (typeof DIALECTS)[number]

/**
 * A device as the kernel counts it: bits by their flat number (I1.0 is 8, the octal X10 is 8 too), Siemens bytes, words
 * and double words by their first byte.
 */
export interface DeviceRef {
  area: string
  index: number
}

export type DataType = 'byte' | 'word' | 'dword' | 'int' | 'dint' | 'real'

interface ConstOperand {
  kind: 'const'
  value: number
}
/** `nibbleCount` times four bits from `ref` upward, written K4M0. */
export interface BitGroupOf<Ref> {
  kind: 'bitGroup'
  ref: Ref
  nibbleCount: number
}
export type OperandOf<Ref> = ConstOperand | { kind: 'device'; ref: Ref } | BitGroupOf<Ref>

/** Every field that some instruction has; which ones a type uses is in its row of the instruction catalogue. */
export interface ActionOf<Ref> {
  id: string
  type: string
  comment?: string
  /** The 32-bit form of an FX instruction (DMOV). */
  fxDouble?: boolean
  dataType?: DataType
  op?: string

  timer?: Ref
  counter?: Ref
  bit?: Ref
  start?: Ref
  input?: Ref
  output?: Ref
  current?: Ref
  next?: Ref
  first?: Ref
  second?: Ref
  reset?: Ref
  cd?: Ref
  r?: Ref

  source?: OperandOf<Ref> | Ref
  target?: BitGroupOf<Ref> | Ref
  left?: OperandOf<Ref>
  right?: OperandOf<Ref>
  lower?: OperandOf<Ref>
  upper?: OperandOf<Ref>
  value?: OperandOf<Ref>
  count?: OperandOf<Ref>
  freq?: OperandOf<Ref>
  pulses?: OperandOf<Ref>
  /** Stored programs also hold a bare number. */
  preset?: OperandOf<Ref> | number

  presetMs?: number
  timeBaseMs?: number
  length?: number
  bits?: number
  shiftWords?: number
  shiftCount?: number
  priority?: number
  channel?: number
}

interface NodeFields {
  id: string
  comment?: string
}
type ContactOf<Ref> = NodeFields & { type: 'contact'; op: string; ref: Ref }
type CompareOf<Ref> = NodeFields & {
  type: 'compare'
  op: string
  left: OperandOf<Ref>
  right: OperandOf<Ref>
}
export type RloNode = NodeFields & { type: 'rlo'; op: string }
type ConstNode = NodeFields & { type: 'const'; value: boolean }
type GroupOf<Ref> = NodeFields & { type: 'series' | 'parallel'; children: LogicNodeOf<Ref>[] }
export type LogicNodeOf<Ref> = ContactOf<Ref> | CompareOf<Ref> | RloNode | ConstNode | GroupOf<Ref>

export interface OutputBranchOf<Ref> {
  id: string
  /** "pinInput": the branch feeds an input pin of a Siemens box and has no actions of its own. */
  kind?: 'coil' | 'pinInput'
  target?: { actionId: string; pin: string }
  /** The condition node at whose right end the branch leaves; without it, the end of the whole condition. */
  junctionNodeId?: string
  /** The output branch whose extra condition holds the junction. */
  parentBranchId?: string
  extraCondition?: LogicNodeOf<Ref>
  actions: ActionOf<Ref>[]
}

/** Where a branch rung hangs: at one end of a node in another rung's condition. */
export interface BranchFrom {
  rungId: string
  nodeId: string
  side?: 'left' | 'right'
}

export interface RungOf<Ref> {
  id: string
  title: string
  note?: string
  comment?: string
  branchFrom?: BranchFrom
  condition: LogicNodeOf<Ref>
  /** The last one is the rung's drawn output. */
  actions: ActionOf<Ref>[]
  outputBranches?: OutputBranchOf<Ref>[]
}

export interface SymbolEntry {
  /** In the normalised form of `normalizeSymbolAddress`. */
  address: string
  symbol: string
  comment?: string
}
export interface ProgramMetadata {
  name: string
  description: string
  symbolTable?: SymbolEntry[]
}

export type LadderOperand = OperandOf<string>
export type LadderBitGroup = BitGroupOf<string>
export type LadderAction = ActionOf<string>
export type LadderContact = ContactOf<string>
export type LadderCompare = CompareOf<string>
export type LadderGroup = GroupOf<string>
export type LadderLogicNode = LogicNodeOf<string>
export type LadderOutputBranch = OutputBranchOf<string>
export type LadderRung = RungOf<string>

export interface PlcProgramDocument {
  version: 'ladder-ui-0.1'
  dialect: Dialect
  metadata: ProgramMetadata
  scanDefaultMs: number
  rungs: LadderRung[]
}

export type EngineOperand = OperandOf<DeviceRef>
/** `presetRef`: a timer whose preset stands in a device; `presetMs` then holds the time base. */
export type EngineAction = ActionOf<DeviceRef> & { presetRef?: DeviceRef }
export type EngineLogicNode = LogicNodeOf<DeviceRef>
export type EngineOutputBranch = OutputBranchOf<DeviceRef>
export type EngineRung = RungOf<DeviceRef>

/** Siemens programs hold `networks`, the others `rungs`; FX programs name no dialect. */
export interface PlcEngineProgram {
  version: string
  dialect?: 'siemens' | 'inovance-h'
  metadata: ProgramMetadata
  scanDefaultMs: number
  rungs?: EngineRung[]
  networks?: EngineRung[]
}
