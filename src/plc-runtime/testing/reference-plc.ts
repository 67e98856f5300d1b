// A second PLC beside the kernel: it interprets the program's JSON directly, one node and one cell at a time. Tests run
// both on the same programs; where they differ, one of them is wrong.
import { effectiveTimeBase, isFx32BitCounter } from '#plc/timers-counters.ts'
import type {
  DeviceRef,
  Dialect,
  EngineAction,
  EngineLogicNode,
  EngineOutputBranch,
  EngineRung,
  PlcEngineProgram,
} from '#plc/types.ts'
import type {
  DeviceValue,
  PulseState,
  RuntimeSnapshot,
  StateSnapshot,
  StepTransition,
} from '#plc-runtime/kernel-types.ts'
import { DATA_INSTRUCTIONS, DataInstruction } from './reference-data.ts'
import { ReferenceMemory } from './reference-memory.ts'

interface Timer {
  /**
   * Milliseconds counted up to the last evaluation; the time since then is added when the timer is
   * next evaluated.
   */
  elapsed: number
  /** The time at which it was last seen running, and what it does then. */
  since?: number
  run?: () => void
  /**
   * Milliseconds in one step of the current value.
   */
  base: number
  /**
   * Set for devices that the program mentions. Others are created on first access and stay out of
   * the snapshot.
   */
  named?: boolean
}
interface Counter {
  named?: boolean
  count: number
  /**
   * False until a down counter has run once, which makes it take its preset without a load signal.
   */
  loaded: boolean
}

/**
 * Wraps like a 16-bit register: 32768 becomes -32768.
 */
const signed16 = (value: number) => (value << 16) >> 16

/** SM66.7, SM76.7 and SM566.7. */
const IDLE_BITS = [535, 615, 4535]

/**
 * The constructor prepares timers, counters and real operands from the program; after that, each
 * call of scan moves the clock, refreshes the special bits, runs the rungs in order and finally
 * moves the steps. Devices live in memory, while times, counts and pulse trains live here, and
 * memory asks back for current values through currentValue.
 */
export class ReferencePlc {
  readonly memory: ReferenceMemory
  private readonly dialect: Dialect
  private rungs: EngineRung[] = []
  private readonly timers = new Map<number, Timer>()
  private readonly counters = new Map<number, Counter>()
  /**
   * Keyed by the output's index for plsy and by the channel for pls.
   */
  private readonly pulses = new Map<number, Pulse>()
  private time = 0
  cycle = 0

  /** Power on either side of each node, and what each part remembers from the scan before. */
  private readonly arriving = new Map<string, boolean>()
  readonly leaving = new Map<string, boolean>()
  /**
   * Shared by contacts, power edges and instructions, so an id must not serve two of them. A
   * contact stores its device's state here, the others store power.
   */
  private readonly before = new Map<string, boolean>()
  readonly rungStates: Record<string, boolean> = {}
  readonly branchStates: Record<string, Record<string, boolean>> = {}
  stepTransitions: StepTransition[] = []
  /**
   * Step changes requested during the scan; moveSteps carries them out and empties the list.
   */
  private moves: EngineAction[] = []

  constructor(dialect: Dialect, program: PlcEngineProgram) {
    this.dialect = dialect
    this.memory = new ReferenceMemory(dialect)
    // Gives whole steps, capped at 32767: 250 ms on a base of 100 ms reads as 2.
    this.memory.currentValue = ({ area, index }) =>
      area === 'C' ? this.counter(index).count : Math.min(32767, Math.floor(this.steps(index)))
    this.rungs = program.networks ?? program.rungs ?? []
    const moves: EngineAction[] = []
    // Serves as a tree walk: the replacer sees values at every depth, returns them unchanged so
    // that the walk goes on, and the resulting text is dropped.
    JSON.stringify(this.rungs, (_key, value) => {
      if (value?.type === 'mov') moves.push(value)
      if (value?.area === 'T' && this.memory.has(value)) this.timer(value.index).named = true
      if (value?.area === 'C' && this.memory.has(value)) this.counter(value.index).named = true
      // Overrides the base that timer() derived from the number. If several instructions share a
      // timer, the last one with a base of its own decides.
      if (value?.timeBaseMs && this.dialect !== 'siemens') this.timer(value.timer.index).base = value.timeBaseMs
      if (value?.dataType === 'real')
        for (const operand of [value.left, value.right, value.target]) this.memory.markReal(operand)
      if (value?.type === 'round' || value?.type === 'trunc') this.memory.markReal(value.source)
      return value
    })
    // However long a chain of copies is, each turn finds one more.
    for (const _ of moves)
      for (const { source, target } of moves) if (this.memory.isReal(source!)) this.memory.markReal(target!)
  }

  private timer(number: number): Timer {
    // The number picks the type from which the base is derived: 5 and 70 count as 'tonr' (70 % 64
    // = 6), 37 as 'ton'.
    const type = number % 64 < 32 ? 'tonr' : 'ton'
    const base = effectiveTimeBase({ area: 'T', index: number }, type, this.dialect)
    const timer = this.timers.get(number) ?? { elapsed: 0, base }
    this.timers.set(number, timer)
    return timer
  }
  private steps = (number: number) => this.timer(number).elapsed / this.timer(number).base
  private counter(number: number): Counter {
    const counter = this.counters.get(number) ?? { count: 0, loaded: false }
    this.counters.set(number, counter)
    return counter
  }

  /** Whether something has just come on, asked once a scan. */
  private rises(id: string, on: boolean): boolean {
    // The state is stored on each call, so callers must ask even when they don't need the answer;
    // a skipped scan would leave an old state to compare with.
    const was = this.before.get(id) ?? false
    this.before.set(id, on)
    return on && !was
  }

  scan(ms: number): void {
    this.time += ms
    this.cycle++
    // Pulses come before the special bits, because the idle bits are read from them and should
    // show a train that ends in this scan.
    this.advancePulses(ms)
    this.refreshSpecials(ms)
    // The larger make's quick timers don't wait for their instruction.
    for (const { base, since, run } of this.timers.values())
      if (this.dialect === 'siemens' && base < 100 && since !== undefined) run?.()
    for (const rung of this.rungs) this.run(rung)
    // Waits until the rungs are done, so that they all see the steps as they stood during the
    // scan.
    this.moveSteps()
  }

  private refreshSpecials(ms: number): void {
    // Off in the first half of the period and on in the second: with 1000, on from 500 to 999.
    const half = (period: number) => this.time % period >= period / 2
    // Scans of half a period or longer would sample the clock unevenly, so the bit changes with
    // each scan instead: fast(10) toggles at 5 ms a scan, while fast(100) still follows the clock.
    const fast = (period: number) => (ms * 2 < period ? half(period) : this.cycle % 2 === 1)
    const rows: [string, number, boolean][] =
      this.dialect === 'siemens'
        ? [
            ['SM', 0, true],
            ['SM', 1, this.cycle === 1],
            ['SM', 3, this.cycle === 1],
            ['SM', 4, half(60_000)],
            ['SM', 5, half(1000)],
            ['SM', 6, this.cycle % 2 === 1],
            ...[0, 1, 2].map((channel): [string, number, boolean] => ['SM', IDLE_BITS[channel]!, this.isIdle(channel)]),
          ]
        : [
            ['M', 8000, true],
            ['M', 8001, false],
            ['M', 8002, this.cycle === 1],
            ['M', 8003, this.cycle !== 1],
            ['M', 8011, fast(10)],
            ['M', 8012, fast(100)],
            ['M', 8013, half(1000)],
            ['M', 8014, half(60_000)],
          ]
    for (const [area, index, on] of rows) this.memory.turn({ area, index }, on)
  }

  // Conditions

  /** The larger make has nothing yet to compare with. */
  private get isBlind() {
    // Edges are held back in this scan, but the states are still recorded, so the second scan has
    // something to compare with.
    return this.dialect === 'siemens' && this.cycle === 1
  }

  private flow(node: EngineLogicNode, power: boolean): boolean {
    // Both ends are kept by node id, because branches and later rungs may start from either.
    this.arriving.set(node.id, power)
    const out = this.through(node, power)
    this.leaving.set(node.id, out)
    return out
  }

  private through(node: EngineLogicNode, power: boolean): boolean {
    switch (node.type) {
      case 'series':
        // Children are visited even without power, since their edge memory must be updated in each
        // scan. An empty series passes power on.
        return node.children.reduce((arriving, child) => this.flow(child, arriving), power)
      case 'parallel':
        // Uses map and not some, which would stop at the first way with power and leave the edge
        // memory of the rest out of date. A group without ways gives no power.
        return node.children.map((child) => this.flow(child, power)).includes(true)
      case 'contact': {
        const on = this.memory.on(node.ref)
        const was = this.before.get(node.id) ?? false
        // Records the device and not the power: if the bit came on while the contact had no power,
        // power arriving in the next scan finds no rising edge.
        this.before.set(node.id, on)
        const edges = { RISING: on && !was, FALLING: !on && was }
        return power && { NO: on, NC: !on, ...(this.isBlind ? {} : edges) }[node.op] === true
      }
      case 'rlo': {
        const was = this.before.get(node.id) ?? false
        this.before.set(node.id, power)
        if (node.op === 'NOT') return !power
        return !this.isBlind && (node.op === 'RISE' ? power && !was : !power && was)
      }
      case 'compare': {
        // One real side makes the whole comparison real; an integer on the other side keeps its
        // numeric value.
        const real = this.memory.isReal(node.left) || this.memory.isReal(node.right)
        const left = real ? this.memory.real(node.left) : this.memory.number(node.left)
        const right = real ? this.memory.real(node.right) : this.memory.number(node.right)
        const { op } = node
        const holds = { GT: left > right, GE: left >= right, EQ: left === right }[op]
        return power && (holds ?? { LT: left < right, LE: left <= right, NE: left !== right }[op]!)
      }
      default:
        throw new Error(`no such node in an engine program: ${node.type}`)
    }
  }

  private run(rung: EngineRung): void {
    const { branchFrom: from, outputBranches: branches = [] } = rung
    // Only a rung further up has been run in this scan. When the origin comes later or its node
    // can't be found, the rung starts with full power.
    const earlier = this.rungs.slice(0, this.rungs.indexOf(rung)).some(({ id }) => id === from?.rungId)
    const ends = from?.side === 'right' ? this.leaving : this.arriving
    const origin = this.rungs.find(({ id }) => id === from?.rungId)
    const end = from && origin && this.junction(origin, from.nodeId)
    const start = earlier && end ? (ends.get(end) ?? true) : true
    const power = this.flow(rung.condition, start)
    this.rungStates[rung.id] = power
    const states: Record<string, boolean> = {}
    if (branches.length > 0) this.branchStates[rung.id] = states

    // Pin conditions start from full power, independent of the rung, and must be settled before
    // the actions that ask for them. A pin branch without a condition counts as off.
    for (const branch of branches.filter(({ kind }) => kind === 'pinInput'))
      states[branch.id] = branch.extraCondition ? this.flow(branch.extraCondition, true) : false
    const pins = (action: EngineAction, ...names: string[]) =>
      branches.some(({ id, target }) => target?.actionId === action.id && names.includes(target.pin) && states[id])
    for (const action of rung.actions) this.act(action, power, (...names) => pins(action, ...names))

    // Goes depth first, so a parent's state is known before its children need it; undefined stands
    // for the rung itself.
    const follow = (parent: EngineOutputBranch | undefined) => {
      for (const branch of branches) {
        if (branch.kind === 'pinInput' || branch.parentBranchId !== parent?.id) continue
        const junction = branch.junctionNodeId && this.junction(rung, branch.junctionNodeId)
        // Power comes from the junction if one is found, otherwise from the parent branch,
        // otherwise from the rung.
        const arriving = junction ? this.leaving.get(junction)! : parent ? states[parent.id]! : power
        states[branch.id] = branch.extraCondition ? this.flow(branch.extraCondition, arriving) : arriving
        for (const action of branch.actions) this.act(action, states[branch.id]!, () => false)
        follow(branch)
      }
    }
    follow(undefined)
  }

  /** The node whose right end counts: for a way of a parallel group, the group. */
  private junction(rung: EngineRung, id: string): string | undefined {
    const search = (node: EngineLogicNode): string | undefined => {
      if (node.id === id) return id
      if (!('children' in node)) return undefined
      // Must be tested before the recursion, which would find the child itself and return its own
      // id instead of the group's.
      if (node.type === 'parallel' && node.children.some((child) => child.id === id)) return node.id
      return node.children.map(search).find(Boolean)
    }
    const roots = [rung.condition, ...(rung.outputBranches ?? []).flatMap((branch) => branch.extraCondition ?? [])]
    return roots.map(search).find(Boolean)
  }

  // Instructions

  private act(action: EngineAction, power: boolean, pin: (...names: string[]) => boolean): void {
    // Data instructions run in each scan with power, without an edge. The other kinds are called
    // without power too, as they have to notice it going away.
    const data = DATA_INSTRUCTIONS[action.type]
    if (data) {
      if (power) data(new DataInstruction(this.memory, action, this.dialect))
    } else if (action.timer) this.runTimer(action, action.timer, power)
    else if (action.counter) this.runCounter(action, action.counter, power, pin)
    else this.runBit(action, power, pin)
  }

  private runBit(action: EngineAction, power: boolean, pin: (...names: string[]) => boolean): void {
    const { memory } = this
    const { bit, start, length = 0, target, output, op, current, next } = action
    const ref = memory.refOf(target)
    switch (action.type) {
      case 'coil':
        this.drive(ref!, op!, power)
        break
      case 'coilRange':
        // The range is driven whole or not at all: one device past the bound leaves all of them
        // untouched.
        if (length < 1 || length > 255 || !memory.has(start, length)) break
        for (let i = 0; i < length; i++) this.drive({ ...start, index: start.index + i }, op!, power)
        break
      case 'sr':
        // Setting wins: with power and R together the bit comes on. With neither, it keeps its
        // state.
        if (power || pin('R')) memory.turn(bit, power)
        break
      case 'rs':
        // Resetting wins here: with power and R1 together the bit goes off.
        if (power || pin('R1')) memory.turn(bit, !pin('R1'))
        break
      case 'stepInit':
        if (this.rises(action.id, power)) memory.turn(ref, true)
        break
      case 'stepEnd':
        if (power) memory.turn(ref, false)
        break
      case 'step':
        // The step is only queued, so its bit stays on for the rungs that follow.
        if (power && next && memory.on(current)) this.moves.push(action)
        break
      case 'plsy':
        this.runTrain(action, output!, power)
        break
      case 'pls':
        if (this.rises(action.id, power)) this.startChannel(action.channel ?? 0)
        break
      default:
        throw new Error(`no such instruction: ${action.type}`)
    }
  }

  private drive(target: DeviceRef, op: string, power: boolean): void {
    if (op === 'OUT') this.memory.turn(target, power)
    else if (power && op === 'SET') this.memory.turn(target, true)
    else if (power) this.clear(target)
  }

  private clear(ref: DeviceRef): void {
    this.memory.turn(ref, false)
    // Dropping since along with the time makes the next start count from zero instead of adding
    // the time before the reset.
    if (ref.area === 'T') Object.assign(this.timer(ref.index), { elapsed: 0, since: undefined })
    if (ref.area === 'C') this.counter(ref.index).count = 0
  }

  private runTimer(action: EngineAction, ref: DeviceRef, power: boolean): void {
    const timer = this.timer(ref.index)
    const siemens = this.dialect === 'siemens'
    const { presetMs, preset } = action
    const presetRef = this.memory.has(action.presetRef) ? action.presetRef : undefined
    const steps = presetRef ? this.memory.number(presetRef) : this.memory.number(preset)
    // With a preset device, presetMs is the length of one step: 30 steps of 10 ms give 300 ms.
    // Without one, presetMs is the whole time, and if it is missing, the preset counts in steps of
    // the base.
    const due = presetRef || !presetMs ? steps * (presetMs || timer.base) : presetMs
    // The first call only notes the time, so the scan that starts the timer adds nothing; later
    // calls add what has passed since.
    const count = (most = Math.max(due, 0)) => {
      if (timer.since !== undefined) timer.elapsed = Math.min(timer.elapsed + this.time - timer.since, most)
      timer.since = this.time
    }
    const stop = () => {
      timer.since = undefined
    }
    // Keeps the evaluation so that scan can repeat it before the rungs. Such a repeat uses the
    // preset as read when the instruction last ran.
    const run = (turn: () => void) => {
      timer.run = turn
      turn()
    }
    const delay = () => {
      // In the 'siemens' dialect the time runs on past the preset, up to 32767 steps; otherwise it
      // stops at the preset, through the default of count.
      count(siemens ? 32767 * timer.base : undefined)
      this.memory.turn(ref, timer.elapsed >= due)
    }
    const end = () => {
      count()
      if (timer.elapsed < due) return
      stop()
      this.memory.turn(ref, false)
    }
    // These timers hold their time when a 'ton' loses power, and need a reset to start over.
    const keeps = !siemens && ref.index >= 246 && ref.index <= 255
    switch (action.type) {
      case 'ton':
        if (power) run(delay)
        else if (keeps) stop()
        else this.clear(ref)
        break
      case 'tonr':
      case 'tacr':
        // The reset comes first, so it wins over power and holds the timer at zero.
        if (this.memory.on(action.reset)) this.clear(ref)
        else if (power) run(delay)
        else stop()
        break
      case 'tof':
        if (power) {
          // clear also turns the contact off, so it has to come before the line that turns it on.
          this.clear(ref)
          this.memory.turn(ref, true)
        } else if (this.memory.on(ref)) run(end)
        break
      default: {
        // Asked even while the timer runs: a rise during the pulse is used up here and does not
        // restart it. The pulse also finishes when power goes away.
        const rising = this.rises(action.id, power)
        if (timer.since !== undefined) end()
        else if (rising) {
          timer.elapsed = 0
          timer.since = this.time
          this.memory.turn(ref, true)
        } else if (!power) timer.elapsed = 0
      }
    }
  }

  private runCounter(action: EngineAction, ref: DeviceRef, power: boolean, pin: (...names: string[]) => boolean): void {
    const counter = this.counter(ref.index)
    const long = this.dialect !== 'siemens' && isFx32BitCounter(ref)
    const held = this.memory.number(action.preset, long)
    // A preset of 0 acts as 1 for these counters, so the contact can't be on before the first
    // count.
    const preset = this.dialect === 'fx' && !long ? Math.max(1, held) : held
    // Both edges are recorded before the resets below can return. An input that comes on during a
    // reset and stays on is therefore not counted afterwards.
    const rising = this.rises(action.id, power)
    const falling = this.rises(`${action.id} down`, pin('CD'))
    if (action.type === 'ctd') {
      // While LD is on, the count follows the preset and counting is blocked. The contact is on
      // when nothing is left to count.
      if (!counter.loaded || pin('LD')) counter.count = preset
      counter.loaded = true
      if (rising && !pin('LD') && counter.count > 0) counter.count--
      this.memory.turn(ref, counter.count <= 0)
      return
    }
    if (pin('R') || this.memory.on(action.reset)) {
      this.clear(ref)
      return
    }
    if (long) {
      if (!rising) return
      // The bit that gives the direction sits at 8000 plus the counter's number: C200 counts down
      // while M8200 is on.
      const down = this.memory.on({ area: 'M', index: 8000 + ref.index })
      const was = counter.count
      // Wraps around at 32 bits: 2147483647 + 1 gives -2147483648.
      counter.count = (was + (down ? -1 : 1)) | 0
      // The contact changes only on steps that touch the preset. With a preset of 5, counting from
      // 4 to 5 turns it on, going up to 6 leaves it on, and counting down from 5 to 4 turns it
      // off.
      if (!down && counter.count === preset) this.memory.turn(ref, true)
      if (down && was === preset) this.memory.turn(ref, false)
      return
    }
    if (action.type === 'ctud') {
      // Both inputs may rise in the same scan, and then cancel each other out.
      if (rising) counter.count = signed16(counter.count + 1)
      if (falling) counter.count = signed16(counter.count - 1)
    } else if (rising && counter.count < (this.dialect === 'fx' ? preset : 32767)) counter.count++
    // Compared in each scan that isn't a reset, so a changed preset takes effect without a new
    // count.
    this.memory.turn(ref, counter.count >= preset)
  }

  private moveSteps(): void {
    const { memory } = this
    const taken: EngineAction[] = []
    // Lower numbers go first; equal ones keep the order of the program, because the sort is
    // stable.
    const order = this.moves.toSorted((a, b) => (a.priority ?? 0) - (b.priority ?? 0))
    for (const move of order) {
      // A step left by an earlier move is off by now, so of two moves out of one step only the
      // first is taken.
      if (!memory.on(move.current)) continue
      memory.turn(move.current, false)
      taken.push(move)
    }
    // Turning on waits until all turning off is done. With steps 1 and 2 both on and moves 1 to 2
    // and 2 to 3, steps 2 and 3 end up on; in a single loop the second move would clear step 2
    // again.
    for (const move of taken) memory.turn(move.next, true)
    this.moves = []
    this.stepTransitions = taken.map(({ current, next }) => ({
      current: `M${current!.index}`,
      next: `M${next!.index}`,
    }))
  }

  // Pulses

  private runTrain(action: EngineAction, output: DeviceRef, power: boolean): void {
    // Read before rises overwrites it; it is needed below to recognise the first scan without
    // power.
    const was = this.before.get(action.id) ?? false
    const frequency = this.memory.number(action.freq, action.fxDouble)
    const wanted = Math.max(0, this.memory.number(action.pulses, action.fxDouble))
    // rises stands first so that the edge is recorded even at frequency 0; a frequency that turns
    // positive later doesn't start a train by itself.
    if (this.rises(action.id, power) && frequency > 0)
      this.startPulse(output.index, { frequency, wanted, output: `Y${output.index}`, owner: action.id })
    const pulse = this.pulses.get(output.index)
    // An instruction steers the train only while it owns it; one started later on the same output
    // takes over.
    if (pulse?.owner === action.id) {
      if (!power) pulse.active = false
      else if (pulse.active && frequency > 0) pulse.setFrequency(frequency)
    }
    // The first scan without power still switches the bits off. After that the instruction writes
    // nothing, so it doesn't disturb another one on the same output.
    if (!power && !was) return
    this.memory.turn(output, pulse?.active ?? false)
    this.memory.turn({ area: 'M', index: 8029 }, power && (pulse?.state.done ?? false))
  }

  private startChannel(channel: number): void {
    const base = [67, 77, 567][channel]
    if (base === undefined) return
    const read = (area: string, index: number) => this.memory.number({ area, index })
    const control = read('SMB', base)
    // Memory returns signed words; the mask restores the upper half of the range, so 40000 doesn't
    // read as -25536.
    const cycle = read('SMW', base + 1) & 0xffff
    const width = read('SMW', base + 3) & 0xffff
    const wanted = read('SMD', base + 5) >>> 0
    const output = ['Q0.0', 'Q0.1', 'Q0.3'][channel]!
    const running = this.pulses.get(channel)
    // Below 128 the control byte stops the channel. From 128 on, the bit worth 64 chooses a
    // counted train, and zero values leave whatever is running as it is.
    if (control < 128) {
      if (running) running.active = false
    } else if (control & 64) {
      if (cycle > 0 && wanted > 0) this.startPulse(channel, { frequency: cycle, wanted, output })
    } else if (cycle > 0) {
      // Microseconds in one unit of the period and the width.
      const unit = control & 8 ? 1000 : 1
      this.startPulse(channel, { period: cycle, width, unit, output })
    }
    // Updated at once, so that rungs further down see a train that has just started.
    this.memory.turn({ area: 'SM', index: IDLE_BITS[channel]! }, this.isIdle(channel))
  }

  private startPulse(channel: number, setting: PulseSetting): void {
    // The new pulse replaces the old one but carries its total on, so the sum spans successive
    // trains.
    this.pulses.set(channel, new Pulse(setting, this.pulses.get(channel)?.state.total))
  }

  /** No counted train runs. */
  private isIdle(channel: number): boolean {
    const state = this.pulses.get(channel)?.state
    return !state?.active || state.mode === 'PWM'
  }

  private advancePulses(ms: number): void {
    for (const [channel, pulse] of this.pulses) {
      const pulses = pulse.advance(ms)
      const total = { area: 'D', index: 8140 + 2 * channel }
      // Adds to the register pair instead of copying the train's own total, so a number that the
      // program writes there becomes the new base.
      if (this.dialect !== 'siemens') this.memory.store(total, this.memory.number(total, true) + pulses, true)
    }
  }

  // What callers read

  get runtimeSnapshot(): RuntimeSnapshot {
    const table = <Item extends { named?: boolean }, Row>(items: Map<number, Item>, row: (item: Item) => Row) =>
      Object.fromEntries([...items].flatMap(([number, item]) => (item.named ? [[String(number), row(item)]] : [])))
    return {
      timers: table(this.timers, ({ elapsed }) => ({ elapsedMs: elapsed })),
      counters: table(this.counters, ({ count }) => ({ count })),
      pulses: Object.fromEntries([...this.pulses].map(([channel, pulse]) => [`PLS${channel}`, pulse.state])),
    }
  }

  get stateSnapshot(): StateSnapshot {
    const siemens = this.dialect === 'siemens'
    // The 'siemens' inputs and outputs are reported under X and Y, so callers find them under the
    // same names in either dialect.
    const areas = { X: siemens ? 'I' : 'X', Y: siemens ? 'Q' : 'Y', M: 'M', S: 'S', SM: 'SM', B: 'B', T: 'T', C: 'C' }
    const bits = Object.fromEntries(Object.entries(areas).map(([name, area]) => [name, this.memory.lit(area)]))
    if (siemens) return bits
    const totals = [8140, 8142, 8144].map((index) => [index, this.memory.number({ area: 'D', index }, true) >>> 0])
    return { ...bits, D: Object.fromEntries(totals) }
  }

  value(ref: DeviceRef): DeviceValue {
    // Timers and counters count as bits here, so they give their contact and not their current
    // value.
    if (this.memory.isBit(ref)) return this.memory.on(ref)
    const value = this.memory.isReal(ref) ? this.memory.real(ref) : this.memory.number(ref)
    return Number.isFinite(value) ? value : 0
  }
}

/**
 * Comes in two forms: frequency and wanted for a counted train, or period, width and unit for a
 * steady signal. A period of 0 marks the first form throughout Pulse.
 */
interface PulseSetting {
  output: string
  /** The instruction whose power it needs. */
  owner?: string
  frequency?: number
  wanted?: number
  period?: number
  width?: number
  unit?: number
}

/** One pulse output, worked out anew from the time since its start. */
class Pulse {
  active = true
  private done = false
  private count = 0
  private micros = 0
  /** Millionths of a pulse before its present frequency, and the time at which that began. */
  private earlier = { pulses: 0, micros: 0 }
  private readonly setting: Required<PulseSetting>
  private readonly ofOthers: number

  /** `ofOthers`: all pulses of the trains before it. */
  constructor(setting: PulseSetting, ofOthers = 0) {
    this.ofOthers = ofOthers
    this.setting = { owner: '', frequency: 0, wanted: 0, period: 0, width: 0, unit: 1, ...setting }
  }

  get owner(): string {
    return this.setting.owner
  }

  /** Of a counted train, all pulses since its start; the last one may be under way. */
  private get sent(): number {
    // Hertz times microseconds gives millionths of a pulse: 1000 Hz for 2500 µs is 2,500,000, or
    // 2.5 pulses.
    return (this.earlier.pulses + (this.micros - this.earlier.micros) * this.setting.frequency) / 1e6
  }

  setFrequency(frequency: number): void {
    // runTrain calls this in each scan of a running train; returning early avoids rounding the sum
    // again each time.
    if (frequency === this.setting.frequency) return
    // Has to be worked out before the frequency changes, or the time already past would be counted
    // at the new rate.
    this.earlier = { pulses: Math.round(this.sent * 1e6), micros: this.micros }
    this.setting.frequency = frequency
  }

  /** Pulses since the last time. */
  advance(ms: number): number {
    if (!this.active) return 0
    const { wanted, period, width, unit } = this.setting
    const was = this.count
    this.micros += ms * 1000
    if (period === 0) this.count = Math.floor(this.sent)
    else if (width > 0 && width < period) this.count = Math.floor(this.micros / (period * unit))
    // A long scan may overshoot: with 10 wanted and 12 due, the count stops at 10 and only the
    // pulses up to there are returned. Without a wanted number the train goes on.
    if (wanted > 0 && this.count >= wanted) {
      this.count = wanted
      this.active = false
      this.done = true
    }
    return this.count - was
  }

  get state(): PulseState {
    const { output, frequency, wanted, period, width, unit } = this.setting
    // Below 1 the output is high: during the first half of a counted pulse, or for the width of a
    // period. With period 100 and width 25, 30 units in give 1.2, which is low; a width of 0 gives
    // NaN or Infinity, also low.
    const place = period === 0 ? (this.sent % 1) * 2 : ((this.micros / unit) % period) / width
    return {
      output,
      mode: period === 0 ? 'PTO' : 'PWM',
      active: this.active,
      done: this.done,
      count: this.count,
      total: this.ofOthers + this.count,
      target: wanted,
      frequency: period === 0 ? frequency : 1e6 / (period * unit),
      period,
      pulseWidth: width,
      level: this.active && place < 1,
    }
  }
}
