// The words in which the example programs are written. A circuit stands there once, with the devices of the FX family;
// the Siemens program is the same circuit with its devices renamed, in the rungs as well as in the texts.
import { parseOperandAddress } from '#plc/address.ts'
import type {
  DeviceRef,
  EngineAction,
  EngineLogicNode,
  EngineOperand,
  EngineOutputBranch,
  EngineRung,
  PlcEngineProgram,
} from '#plc/types.ts'

type ExampleDialect = 'fx' | 'siemens'
type ContactOp = 'NO' | 'NC' | 'RISING' | 'FALLING'
type CompareOp = 'EQ' | 'GT' | 'GE' | 'LT' | 'LE'

/** A device alone is its normally open contact. */
type Condition =
  | string
  | { op: ContactOp; device: string }
  | { op: CompareOp; device: string; value: number }
  | { join: 'series' | 'parallel'; of: Condition[] }

interface Action {
  type: string
  /** The field that holds the device, and what the action's id says about it. */
  at: 'target' | 'timer' | 'counter'
  device: string
  /** What the rung's title says. */
  does: string
  fields?: Partial<EngineAction>
  source?: string | number
  /** Side inputs of a Siemens box: the pin and the device whose contact feeds it. */
  pins?: Record<string, string>
}

const contact = (op: ContactOp) => (device: string) => ({ op, device })
export const nc = contact('NC')
export const rising = contact('RISING')
export const falling = contact('FALLING')
const compare = (op: CompareOp) => (device: string, value: number) => ({ op, device, value })
export const eq = compare('EQ')
export const gt = compare('GT')
export const ge = compare('GE')
export const lt = compare('LT')
export const le = compare('LE')
export const all = (...of: Condition[]): Condition => ({ join: 'series', of })
export const any = (...of: Condition[]): Condition => ({ join: 'parallel', of })

const coil =
  (op: 'OUT' | 'SET' | 'RST') =>
  (device: string): Action => ({
    type: 'coil',
    at: 'target',
    device,
    does: op === 'OUT' ? device : `${op} ${device}`,
    fields: { op },
  })
export const out = coil('OUT')
export const set = coil('SET')
export const rst = coil('RST')

const timer =
  (type: 'ton' | 'tof' | 'tonr') =>
  (device: string, presetMs: number): Action => ({
    type,
    at: 'timer',
    device,
    does: `${type.toUpperCase()} ${device} ${presetMs} ms`,
    fields: { presetMs },
  })
export const ton = timer('ton')
export const tof = timer('tof')
export const tonr = timer('tonr')

const counter =
  (type: 'ctu' | 'ctd' | 'ctud') =>
  (device: string, preset: number, pins?: Record<string, string>): Action => ({
    type,
    at: 'counter',
    device,
    does: `${type.toUpperCase()} ${device} 预设 ${preset}`,
    fields: { preset },
    pins,
  })
export const ctu = counter('ctu')
export const ctd = counter('ctd')
export const ctud = counter('ctud')

export const mov = (source: string | number, device: string): Action => ({
  type: 'mov',
  at: 'target',
  device,
  does: `MOV ${source}, ${device}`,
  source,
})
export const inc = (device: string): Action => ({ type: 'inc', at: 'target', device, does: `INC ${device}` })
export const dec = (device: string): Action => ({ type: 'dec', at: 'target', device, does: `DEC ${device}` })

interface Rung {
  /** What the rung is for, in hyphenated words; empty: rungs are counted. */
  slug: string
  note: string
  when: Condition
  actions: Action[]
}
export const rung = (slug: string, note: string, when: Condition, ...actions: Action[]): Rung => ({
  slug,
  note,
  when,
  actions,
})

export interface Example {
  /** Number and topic, as the file is called. */
  slug: string
  topic: string
  /** Which devices do what, what the program does, what to try. */
  text: string
  /** Where such a circuit is used or what it teaches; only the FX text ends with it. Warnings belong in `text`. */
  remark?: string
  rungs: Rung[]
  /** What is different in Siemens, still with FX names for inputs, outputs and data. */
  siemens?: Partial<Pick<Example, 'topic' | 'text' | 'rungs'>>
}

/** T0 to T9 become on-delay timers with the same time base; the numbers above already are Siemens timers. */
const FIRST_SIEMENS_TIMER = 37
const FX_DEVICE = /\b([XYMTD])(\d+)\b/g
const siemensDevice = ({ area, index }: DeviceRef): DeviceRef => {
  if (area === 'X') return { area: 'I', index }
  if (area === 'Y') return { area: 'Q', index }
  if (area === 'T' && index < 10) return { area, index: index + FIRST_SIEMENS_TIMER }
  return area === 'D' ? { area: 'VW', index: index * 2 } : { area, index }
}
const siemensName = (name: string) => {
  const { area, index } = siemensDevice(parseOperandAddress(name)!)
  return /^[IQM]$/.test(area) ? `${area}${Math.floor(index / 8)}.${index % 8}` : `${area}${index}`
}

/** Texts and devices of one dialect. */
const NAMING = {
  fx: { mark: '(三菱FX)', device: (ref: DeviceRef) => ref, text: (text: string) => text },
  siemens: {
    mark: '(西门子S7-200 SMART)',
    device: siemensDevice,
    text: (text: string) => text.replace(FX_DEVICE, siemensName),
  },
} as const

const SIGNS = { EQ: '=', GT: '>', GE: '≥', LT: '<', LE: '≤' } as const
const CONTACT_TEXTS = { NO: '', NC: 'NOT ', RISING: '↑', FALLING: '↓' } as const
/** The condition as the rung's title tells it: X0 AND (X1 OR X2). */
function conditionText(condition: Condition, inGroup = false): string {
  if (typeof condition === 'string') return condition
  if ('value' in condition) return `${condition.device} ${SIGNS[condition.op]} ${condition.value}`
  if ('device' in condition) return CONTACT_TEXTS[condition.op] + condition.device
  const text = condition.of
    .map((part) => conditionText(part, true))
    .join(condition.join === 'series' ? ' AND ' : ' OR ')
  return inGroup ? `(${text})` : text
}

/** Makes one program; every id in it is unique. */
class ProgramWriter {
  readonly naming
  readonly ids = new Set<string>()
  rungSlug = ''
  actionCount = 0

  constructor(dialect: ExampleDialect) {
    this.naming = NAMING[dialect]
  }

  /** An id that is taken gets the purpose of its rung, then a count. */
  id(wanted: string): string {
    const named = this.ids.has(wanted) && this.rungSlug ? `${wanted}-${this.rungSlug}` : wanted
    let id = named
    for (let count = 2; this.ids.has(id); count++) id = `${named}-${count}`
    this.ids.add(id)
    return id
  }

  ref(device: string): DeviceRef {
    return this.naming.device(parseOperandAddress(device)!)
  }
  idWord(device: string): string {
    const { area, index } = this.ref(device)
    return `${area}${index}`.toLowerCase()
  }
  operand(value: string | number): EngineOperand {
    return typeof value === 'number' ? { kind: 'const', value } : { kind: 'device', ref: this.ref(value) }
  }

  node(condition: Condition): EngineLogicNode {
    if (typeof condition === 'string') return this.node({ op: 'NO', device: condition })
    if ('value' in condition) {
      const { op, device, value } = condition
      return {
        id: this.id(`c-${this.idWord(device)}-${op.toLowerCase()}${value}`),
        type: 'compare',
        left: this.operand(device),
        right: this.operand(value),
        op,
      }
    }
    if ('device' in condition) {
      const { op, device } = condition
      const mark = { NO: '', NC: '-nc', RISING: '-rise', FALLING: '-fall' }[op]
      return { id: this.id(`c-${this.idWord(device)}${mark}`), type: 'contact', op, ref: this.ref(device) }
    }
    const children = condition.of.map((part) => this.node(part))
    const words = children.map((child) => child.id.replace(/^c-/, ''))
    const id = this.id(condition.join === 'series' ? 'c-main-series' : `c-${words.join('-or-')}`)
    return { id, type: condition.join, children }
  }

  action(action: Action): EngineAction {
    this.actionCount++
    const { type, at, device, fields, source } = action
    const op = fields?.op
    const word = op ? `${op === 'OUT' ? '' : `${op.toLowerCase()}-`}${this.idWord(device)}` : type
    return {
      id: this.id(this.rungSlug ? `a-${word}` : `a${this.actionCount}`),
      type,
      ...fields,
      ...(source !== undefined && { source: this.operand(source) }),
      [at]: this.ref(device),
    }
  }

  sideInputs(actions: EngineAction[], circuit: Rung): EngineOutputBranch[] {
    return circuit.actions.flatMap((action, index) =>
      Object.entries(action.pins ?? {}).map(([pin, device]) => ({
        id: this.id(`b-${pin.toLowerCase()}`),
        kind: 'pinInput' as const,
        target: { actionId: actions[index]!.id, pin },
        extraCondition: this.node(device),
        actions: [],
      })),
    )
  }
}

export function exampleProgram(example: Example, dialect: ExampleDialect): PlcEngineProgram {
  const siemens = dialect === 'siemens'
  const { slug, topic, text, remark, rungs } = { ...example, ...(siemens && { remark: '', ...example.siemens }) }
  const writer = new ProgramWriter(dialect)
  const { naming } = writer

  const list = rungs.map((circuit, index): EngineRung => {
    // The devices in a rung's id follow the dialect too: y0-output is q0-output.
    writer.rungSlug = circuit.slug.replace(/\b[xytd]\d+\b/g, (device) => writer.idWord(device))
    const letter = siemens ? 'n' : 'r'
    const id = writer.id(circuit.slug ? `${letter}-${writer.rungSlug}` : `${letter}${index + 1}`)
    const does = circuit.actions.map((action) => action.does).join('、')
    const title = `${conditionText(circuit.when)} → ${does}${circuit.note && `（${circuit.note}）`}`
    const alone = typeof circuit.when === 'object' && 'join' in circuit.when && circuit.when.join === 'parallel'
    const condition = writer.node(alone ? all(circuit.when) : circuit.when)
    const actions = circuit.actions.map((action) => writer.action(action))
    return {
      id,
      title: naming.text(title),
      condition,
      actions,
      ...(siemens && { outputBranches: writer.sideInputs(actions, circuit) }),
    }
  })

  const name = `${slug.slice(0, 2)} ${naming.text(topic)}`
  return {
    version: siemens ? 'siemens-0.1' : '1.0',
    ...(siemens && { dialect }),
    metadata: {
      name: `${name}${name.endsWith('）') ? '' : ' '}${naming.mark}`,
      description: naming.text(text + (remark ?? '')),
    },
    scanDefaultMs: 10,
    [siemens ? 'networks' : 'rungs']: list,
  } as PlcEngineProgram
}
