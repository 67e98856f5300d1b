// Random ladder programs for tests: every instruction type of a dialect, few devices so that rungs meet often, and now
// and then an address at the end of its area or beyond.
import { Random } from '#plc/testing/random.ts'
import type {
  DeviceRef,
  Dialect,
  EngineAction,
  EngineLogicNode,
  EngineOperand,
  EngineOutputBranch,
  EngineRung,
  PlcEngineProgram,
} from '#plc/types.ts'

interface Devices {
  bits: readonly [area: string, last: number, end: number][]
  words: readonly [area: string, last: number, end: number][]
  specials: readonly [area: string, index: number][]
}

const REGISTER_BITS: Devices['bits'] = [
  ['X', 7, 255],
  ['Y', 9, 255],
  ['M', 20, 8511],
  ['S', 9, 4095],
  ['T', 5, 255],
  ['C', 5, 255],
]
const REGISTERS: Devices = {
  bits: REGISTER_BITS,
  words: [['D', 12, 8511]],
  specials: [
    ['M', 8000],
    ['M', 8002],
    ['M', 8003],
    ['M', 8011],
    ['M', 8012],
    ['M', 8029],
    ['M', 8013],
    ['M', 8022],
    ['M', 8201],
  ],
}
const DEVICES: Readonly<Record<Dialect, Devices>> = {
  fx: REGISTERS,
  'inovance-h': {
    ...REGISTERS,
    bits: [...REGISTER_BITS, ['B', 9, 32767]],
    words: [...REGISTERS.words, ['R', 5, 32767], ['W', 5, 32767]],
  },
  siemens: {
    bits: [
      ['I', 15, 255],
      ['Q', 15, 255],
      ['M', 20, 255],
      ['V', 60, 65535],
      ['S', 9, 255],
      ['T', 5, 255],
      ['C', 5, 255],
    ],
    words: ['V', 'M', 'Q', 'I', 'SM'].flatMap((area) =>
      ['B', 'W', 'D'].map((size): [string, number, number] => [
        area + size,
        area === 'SM' ? 80 : 9,
        area === 'V' ? 8191 : area === 'SM' ? 2047 : 31,
      ]),
    ),
    specials: [
      ['SM', 0],
      ['SM', 1],
      ['SM', 5],
      ['SM', 535],
    ],
  },
}

const VALUES = [0, 1, 2, 5, 7, 9, 100, 255, 1234, 9999, 32767, -1, -5, -32768, 65536, 100_000, 2 ** 31 - 1, -(2 ** 31)]
const SIZES = { byte: 'B', word: 'W', int: 'W', dword: 'D', dint: 'D', real: 'D' } as const

class Writer {
  private readonly random: Random
  private readonly dialect: Dialect
  private readonly devices: Devices
  private ids = 0

  constructor(seed: number, dialect: Dialect) {
    this.random = new Random(seed)
    this.dialect = dialect
    this.devices = DEVICES[dialect]
  }

  private id = (prefix: string) => `${prefix}${this.ids++}`

  private place([area, last, end]: readonly [string, number, number]): DeviceRef {
    return { area, index: this.random.chance(4) ? end - this.random.below(4) + 1 : this.random.below(last + 1) }
  }
  bit = (): DeviceRef => {
    if (!this.random.chance(8)) return this.place(this.random.pick(this.devices.bits))
    const [area, index] = this.random.pick(this.devices.specials)
    return { area, index }
  }
  private output = (): DeviceRef => this.place(this.random.pick(this.devices.bits.slice(1, 4)))
  /** A word, in Siemens programs of that size. */
  word = (size = ''): DeviceRef =>
    this.place(
      this.random.pick(this.devices.words.filter(([area]) => this.dialect !== 'siemens' || area.endsWith(size))),
    )

  number = (size?: string): EngineOperand => {
    const kind = this.random.below(10)
    if (kind < 4) return { kind: 'const', value: this.random.pick(VALUES) }
    if (kind < 8) return { kind: 'device', ref: this.word(size) }
    if (kind < 9) return { kind: 'device', ref: { area: this.random.pick(['T', 'C']), index: this.random.below(6) } }
    return this.dialect === 'siemens' ? { kind: 'device', ref: this.word(size) } : this.group()
  }
  private group = () => ({
    kind: 'bitGroup' as const,
    ref: { area: this.random.pick(['X', 'Y', 'M', 'S']), index: this.random.below(40) },
    nibbleCount: this.random.between(1, 8),
  })

  node = (depth: number): EngineLogicNode => {
    const { pick, chance, many, between } = this.random
    const kind = depth > 2 ? 0 : this.random.below(10)
    if (kind < 5) {
      const op = pick(['NO', 'NO', 'NC', 'NC', 'RISING', 'FALLING'])
      return { id: this.id('c'), type: 'contact', op, ref: this.bit() }
    }
    if (kind === 5) {
      const op = pick(['GT', 'GE', 'EQ', 'LT', 'LE', 'NE'])
      return { id: this.id('c'), type: 'compare', op, left: this.number(), right: this.number() }
    }
    if (kind === 6) return { id: this.id('c'), type: 'rlo', op: pick(['RISE', 'FALL', 'NOT']) }
    const children = many(chance(5) ? 0 : between(1, 3), () => this.node(depth + 1))
    return { id: this.id('c'), type: chance(50) ? 'series' : 'parallel', children }
  }

  action(type: string): EngineAction {
    const { random } = this
    const siemens = this.dialect === 'siemens'
    const dataType = siemens ? random.pick(dataTypesOf(type)) : undefined
    const size = dataType && SIZES[dataType]
    const fxDouble = this.dialect === 'fx' && DOUBLES.has(type) && random.chance(30)
    const wide = (type === 'mov' || type === 'cml') && !siemens && random.chance(20)
    return {
      id: this.id('a'),
      type,
      ...(dataType && { dataType }),
      ...(fxDouble && { fxDouble }),
      ...this.operands(type, size, wide),
    }
  }

  private operands(type: string, size: string | undefined, wide: boolean): Partial<EngineAction> {
    const { random, number, word, bit } = this
    const { between, chance, pick } = random
    const source = number(size)
    const target = wide ? this.group() : word(size)
    const timer = { area: 'T', index: pick([0, 1, 2, 33, 40, 97, 200, 201, 246, 250]) }
    const counter = { area: 'C', index: pick([0, 1, 2, 3, 201, 202]) }
    const length = between(1, 12)
    switch (type) {
      case 'coil':
        return { op: pick(['OUT', 'SET', 'RST']), target: chance(20) ? bit() : this.output() }
      case 'coilRange':
        return { op: pick(['OUT', 'SET', 'RST']), start: bit(), length }
      case 'sr':
      case 'rs':
        return { bit: this.output() }
      case 'ton':
      case 'tonr':
      case 'tof':
      case 'tpr':
      case 'tacr': {
        const preset = chance(20) ? { presetRef: word('W'), presetMs: 10 } : { presetMs: 10 * between(1, 30) }
        return { timer, ...preset, ...(type === 'tacr' && { reset: bit() }) }
      }
      case 'ctu':
      case 'ctd':
      case 'ctud': {
        const reset = this.dialect !== 'siemens' && chance(20) ? { reset: bit() } : {}
        return { counter, preset: chance(80) ? between(1, 6) : number('W'), ...reset }
      }
      case 'bmov':
      case 'blkmov':
        return { source: word(size), target, count: { kind: 'const', value: length } }
      case 'fmov':
        return { source, target, count: { kind: 'const', value: length } }
      case 'xch':
        return { first: word(), second: word() }
      case 'cmp':
        return { left: source, right: number(), target: this.output() }
      case 'between':
        return { lower: source, upper: number(), value: number(), target: this.output() }
      case 'sft':
      case 'sftr':
        return { start: this.output(), input: bit(), length, ...(chance(50) && { shiftCount: between(1, length) }) }
      case 'wsfl':
      case 'wsfr':
        return { source: word(), target, length, shiftWords: between(1, length) }
      case 'stepInit':
      case 'stepEnd':
        return { target: { area: 'M', index: between(0, 4) } }
      case 'step': {
        const current = between(0, 4)
        const next = { area: 'M', index: (current + between(1, 4)) % 5 }
        return { current: { area: 'M', index: current }, next, priority: between(0, 3) }
      }
      case 'plsy': {
        const pulses = { kind: 'const' as const, value: pick([0, 3, 50]) }
        return {
          freq: chance(20) ? { kind: 'device', ref: word() } : { kind: 'const', value: pick([0, 1, 60, 999]) },
          pulses,
          output: { area: 'Y', index: random.below(3) },
        }
      }
      case 'pls':
        return { channel: random.below(3) }
      default:
        if (BINARY.has(type)) return { left: source, right: number(size), target }
        return { ...(!IN_PLACE.has(type) && { source }), target, ...(SHIFTS.has(type) && { bits: between(0, 17) }) }
    }
  }

  private branch(rung: EngineRung, earlier: EngineOutputBranch[], types: readonly string[]): EngineOutputBranch {
    const { chance, pick, many, between } = this.random
    const box = rung.actions.find(({ type }) => type in PINS)
    const pins = box && PINS[box.type]
    const extraCondition = chance(70) ? { extraCondition: this.node(1) } : {}
    if (pins && chance(60)) {
      const used = earlier.map(({ target }) => target?.pin)
      const pin = pins.find((name) => !used.includes(name))
      if (pin) {
        const target = { actionId: box.id, pin }
        return { id: this.id('b'), kind: 'pinInput', target, ...extraCondition, actions: [] }
      }
    }
    const parent = chance(30) ? earlier.findLast((branch) => branch.kind !== 'pinInput') : undefined
    const junctions = nodesOf(parent ? parent.extraCondition : rung.condition)
    return {
      id: this.id('b'),
      ...(parent && { parentBranchId: parent.id }),
      ...(junctions.length > 0 && chance(70) && { junctionNodeId: pick(junctions).id }),
      ...extraCondition,
      actions: many(between(1, 2), () => this.action(pick(types))),
    }
  }

  program(types: readonly string[], size: number): PlcEngineProgram {
    const { chance, pick, many, between } = this.random
    const rungs: EngineRung[] = []
    for (let i = 0; i < size; i++) {
      const rung: EngineRung = {
        id: this.id('r'),
        title: '',
        condition: this.node(0),
        actions: many(between(1, 3), () => this.action(chance(30) ? 'coil' : pick(types))),
      }
      if (chance(30)) {
        const branches: EngineOutputBranch[] = []
        for (let count = between(1, 4); count > 0; count--) branches.push(this.branch(rung, branches, types))
        rung.outputBranches = branches
      }
      const from = chance(15) && rungs.length > 0 ? pick(rungs) : undefined
      if (from) {
        const node = pick(nodesOf(from.condition))
        rung.branchFrom = { rungId: from.id, nodeId: node.id, side: pick(['left', 'right']) }
      }
      rungs.push(rung)
    }
    const head = { metadata: { name: '', description: '' }, scanDefaultMs: 10 }
    if (this.dialect === 'siemens') return { ...head, version: 'siemens-0.1', dialect: 'siemens', networks: rungs }
    if (this.dialect === 'inovance-h') return { ...head, version: 'inovance-h-0.1', dialect: 'inovance-h', rungs }
    return { ...head, version: '1.0', rungs }
  }
}

const PINS: Readonly<Record<string, readonly string[]>> = {
  ctu: ['R'],
  ctd: ['LD'],
  ctud: ['CD', 'R'],
  sr: ['R'],
  rs: ['R1'],
}

const BINARY = new Set('add sub mul div mod min max wand wor wxor'.split(' '))
const IN_PLACE = new Set('inc dec swap rol ror sfl sfr'.split(' '))
const SHIFTS = new Set('shl shr srol sror rol ror sfl sfr'.split(' '))
const DOUBLES = new Set(
  'mov cml fmov xch bcd bin plsy wand wor wxor swap add sub inc dec neg cmp between rol ror'.split(' '),
)

function dataTypesOf(type: string): readonly (keyof typeof SIZES)[] {
  if (/^(?:add|sub|mul|div)$/.test(type)) return ['int', 'dint', 'real']
  if (/^(?:inc|dec)$/.test(type)) return ['byte', 'int', 'dint']
  return ['byte', 'word', 'dword']
}

const nodesOf = (node: EngineLogicNode | undefined): EngineLogicNode[] =>
  node ? [node, ...('children' in node ? node.children.flatMap(nodesOf) : [])] : []

/** A program of `size` rungs out of these instruction types. */
export const randomProgram = (seed: number, dialect: Dialect, types: readonly string[], size: number) =>
  new Writer(seed, dialect).program(types, size)
