// Three small machines for the tests of the export. One runs a ladder rung as the document describes it, the others run
// the exported texts. They share nothing but the names of the devices.
import type { LadderAction, LadderLogicNode, LadderOperand, LadderRung } from '#plc/types.ts'

/** Bits, and the values of words and counters, by their name. */
export type Memory = Map<string, number>

const truth = (condition: boolean) => (condition ? 1 : 0)
/** Four bits for each nibble, the named one being the lowest; of areas that are counted in tens. */
function groupValue(memory: Memory, nibbles: number, first: string): number {
  const [, area, number] = /^([A-Z]+)(\d+)$/.exec(first)!
  const bits = Array.from({ length: 4 * nibbles }, (_, bit) => memory.get(`${area}${Number(number) + bit}`) ?? 0)
  return bits.reduce((sum, on, bit) => sum + on * 2 ** bit, 0)
}
const compare = (op: string, left: number, right: number): boolean => {
  const results: Record<string, boolean> = {
    eq: left === right,
    ne: left !== right,
    gt: left > right,
    ge: left >= right,
    lt: left < right,
    le: left <= right,
  }
  return results[op]!
}
const SIGNS: Readonly<Record<string, string>> = { '=': 'eq', '<>': 'ne', '>': 'gt', '>=': 'ge', '<': 'lt', '<=': 'le' }

/** Remembers, for each place in a program, what it last saw there. */
class Edges {
  private readonly seen = new Map<unknown, boolean>()
  /** True when the value has just come on (or gone off). */
  changed(place: unknown, value: boolean, to: boolean): boolean {
    const before = this.seen.get(place) ?? false
    this.seen.set(place, value)
    return before !== value && value === to
  }
}

/** The ladder as it is drawn: power flows from the left rail through every node, in every scan. */
export class LadderMachine {
  private readonly edges = new Edges()
  readonly memory: Memory
  constructor(memory: Memory) {
    this.memory = memory
  }

  scan({ condition, actions, outputBranches = [] }: LadderRung) {
    const ends = new Map<string, boolean>()
    const power = this.flow(condition, true, ends)
    const pins = new Map<string, boolean>()
    for (const { kind, target, extraCondition } of outputBranches) {
      if (kind === 'pinInput') pins.set(`${target!.actionId} ${target!.pin}`, this.flow(extraCondition!, true, ends))
    }
    for (const action of actions) this.act(action, power, pins)
    const run = (branch: (typeof outputBranches)[0]) => {
      const start = branch.junctionNodeId ? ends.get(branch.junctionNodeId)! : power
      const arrives = branch.extraCondition ? this.flow(branch.extraCondition, start, ends) : start
      for (const action of branch.actions) this.act(action, arrives, pins)
      for (const child of outputBranches) if (child.parentBranchId === branch.id) run(child)
    }
    for (const branch of outputBranches) if (branch.kind !== 'pinInput' && !branch.parentBranchId) run(branch)
  }

  private flow(node: LadderLogicNode, power: boolean, ends: Map<string, boolean>): boolean {
    const result = this.through(node, power, ends)
    ends.set(node.id, result)
    return result
  }

  private through(node: LadderLogicNode, power: boolean, ends: Map<string, boolean>): boolean {
    if ('children' in node) {
      const { type, children } = node
      if (type === 'series') return children.reduce((arrives, child) => this.flow(child, arrives, ends), power)
      return children.map((child) => this.flow(child, power, ends)).includes(true)
    }
    if (node.type === 'const') return power && node.value
    if (node.type === 'compare') return power && compare(node.op, this.value(node.left), this.value(node.right))
    if (node.type === 'rlo') {
      return node.op === 'not' ? !power : this.edges.changed(node, power, node.op === 'rise')
    }
    const on = this.memory.get(node.ref) === 1
    if (node.op === 'rising' || node.op === 'falling') {
      // Every node is looked at in every scan, whether power arrives or not.
      const edge = this.edges.changed(node, on, node.op === 'rising')
      return power && edge
    }
    return power && on === (node.op === 'no')
  }

  private value(operand: LadderOperand): number {
    if (operand.kind === 'bitGroup') return groupValue(this.memory, operand.nibbleCount, operand.ref)
    return operand.kind === 'const' ? operand.value : (this.memory.get(operand.ref) ?? 0)
  }

  private act(action: LadderAction, power: boolean, pins: ReadonlyMap<string, boolean>) {
    const { memory } = this
    const target = (action.target ?? action.bit ?? action.counter) as string
    const pin = (name: string) => pins.get(`${action.id} ${name}`) ?? false
    if (action.type === 'coil') {
      if (action.op === 'out') memory.set(target, truth(power))
      else if (power) memory.set(target, truth(action.op === 'set'))
    } else if (action.type === 'sr') memory.set(target, truth(power || (!pin('R') && memory.get(target) === 1)))
    else if (action.type === 'rs') memory.set(target, truth(!pin('R1') && (power || memory.get(target) === 1)))
    else if (action.type === 'ctu') {
      const count = memory.get(`${target} count`) ?? 0
      const next = pin('R') ? 0 : count + truth(this.edges.changed(action, power, true))
      if (pin('R')) this.edges.changed(action, power, true)
      memory.set(`${target} count`, next)
      memory.set(target, truth(next >= this.value(action.preset as LadderOperand)))
    } else throw new Error(`no such action: ${action.type}`)
  }
}

/** The stack machine of the S7-200. */
export class StatementListMachine {
  private readonly edges = new Edges()
  readonly memory: Memory
  constructor(memory: Memory) {
    this.memory = memory
  }

  /** The first scan after the power has come sees no edges. */
  scan(text: string, isFirst = false) {
    // What lies under a network isn't known, and neither is what a counter leaves on the stack.
    let stack: (boolean | undefined)[] = []
    const top = () => {
      if (stack[0] === undefined) throw new Error(`nothing on the stack\n${text}`)
      return stack[0]
    }
    const pop = () => {
      const value = top()
      stack.shift()
      return value
    }
    const bit = (name: string) => name === 'SM0.0' || this.memory.get(name) === 1
    const word = (name: string) => (/^-?\d+$/.test(name) ? Number(name) : (this.memory.get(name) ?? 0))

    for (const [place, line] of text.split('\n').entries()) {
      const [operation = '', ...operands] = line.replace(/\s*\/\/.*/, '').split(/,? /)
      const [first = '', second = ''] = operands
      const load = /^(LD|A|O)(N|[BWD]([=<>]+))?$/.exec(operation)
      if (load && first) {
        const [, joint, how, sign] = load
        const value = sign ? compare(SIGNS[sign]!, word(first), word(second)) : bit(first) !== (how === 'N')
        if (joint === 'LD') stack.unshift(value)
        else stack[0] = joint === 'A' ? top() && value : top() || value
      } else if (operation === 'ALD') stack.unshift([pop(), pop()].every(Boolean))
      else if (operation === 'OLD') stack.unshift([pop(), pop()].some(Boolean))
      else if (operation === 'LPS') stack.unshift(top())
      else if (operation === 'LRD') stack[0] = stack[1]
      else if (operation === 'LPP') pop()
      else if (operation === 'NOT') stack[0] = !top()
      else if (operation === 'EU' || operation === 'ED')
        stack[0] = this.edges.changed(place, top(), operation === 'EU') && !isFirst
      else if (operation === '=') this.memory.set(first, truth(top()))
      else if (operation === 'S' || operation === 'R') {
        if (top()) this.memory.set(first, truth(operation === 'S'))
      } else if (operation === 'CTU') {
        const [reset, up] = [pop(), pop()]
        const rises = this.edges.changed(place, up, true)
        const count = reset ? 0 : (this.memory.get(`${first} count`) ?? 0) + truth(rises)
        this.memory.set(`${first} count`, count)
        this.memory.set(first, truth(count >= word(second)))
        stack = []
      } else if (operation === 'NETWORK') stack = []
      else if (operation) throw new Error(`no such statement: ${line}`)
    }
  }
}

/** Evaluates the Structured Text that rungs of coils and counters are written in. */
export class StructuredTextMachine {
  private readonly edges = new Edges()
  private tokens: string[] = []
  private position = 0
  readonly memory: Memory
  constructor(memory: Memory) {
    this.memory = memory
  }

  scan(text: string) {
    const code = text.replace(/\(\*.*?\*\)/g, '')
    this.tokens = code.match(/:=|<>|[<>]=|[-\w]+|\S/g) ?? []
    this.position = 0
    while (this.position < this.tokens.length) this.statement()
  }

  private next = () => this.tokens[this.position++]!
  private accept(token: string): boolean {
    if (this.tokens[this.position] !== token) return false
    this.position++
    return true
  }
  private expect(token: string) {
    if (!this.accept(token)) throw new Error(`${token} expected: ${this.tokens.slice(this.position - 5).join(' ')}`)
  }

  private statement() {
    const name = this.next()
    if (this.accept(':=')) this.memory.set(name, truth(this.or()))
    else {
      this.expect('(')
      const power = this.or()
      this.expect(',')
      const target = this.next()
      if (name === 'SET' || name === 'RST') {
        if (power) this.memory.set(target, truth(name === 'SET'))
      } else throw new Error(`no such statement: ${name}`)
      this.expect(')')
    }
    this.expect(';')
  }

  // Every operand is evaluated, as the target does.
  private or(): boolean {
    let value = this.and()
    while (this.accept('OR')) value = [value, this.and()].includes(true)
    return value
  }
  private and(): boolean {
    let value = this.not()
    while (this.accept('AND')) value = [value, this.not()].every(Boolean)
    return value
  }
  private not(): boolean {
    return this.accept('NOT') ? !this.not() : this.primary()
  }
  private primary(): boolean {
    const place = this.position
    const token = this.next()
    if (token === '(') {
      const sign = SIGNS[this.tokens[this.position + 1]!]
      const value = sign ? this.comparison(sign) : this.or()
      this.expect(')')
      return value
    }
    if (token === 'TRUE' || token === 'FALSE') return token === 'TRUE'
    if (!this.accept('(')) return this.memory.get(token) === 1
    if (token === 'LDP' || token === 'LDF') {
      this.expect('TRUE')
      this.expect(',')
    }
    const value = this.or()
    this.expect(')')
    return this.edges.changed(place, value, token.endsWith('P'))
  }
  private comparison(sign: string): boolean {
    const word = () => {
      const name = this.next()
      const [, nibbles, first] = /^K(\d)(\w+)$/.exec(name) ?? []
      if (first) return groupValue(this.memory, Number(nibbles), first)
      return /^-?\d+$/.test(name) ? Number(name) : (this.memory.get(name) ?? 0)
    }
    const left = word()
    this.next()
    return compare(sign, left, word())
  }
}
