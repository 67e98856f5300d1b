// Makes the stored programs from the circuits. Each circuit stands for two programs: the one for Siemens is the same with
// its devices renamed, in the rungs as well as in the texts.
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
import { type Action, all, type Condition, type Example, type Rung } from './circuit.ts'

type ExampleDialect = 'fx' | 'siemens'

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
