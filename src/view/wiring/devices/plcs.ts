import type { PlcScan } from '#plc-runtime/running-plc.ts'
import { DC_LOAD_24V_POSITIVE_FIRST } from '#view/wiring/run/dc-nets.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { FX_48MR, FX_48MT, SR40, ST40 } from './plc/models.ts'
import { PlcDevice, type Wired } from './plc/plc-device.ts'
import { PulseTotals } from './plc/pulse-totals.ts'
import { isHot, sideOf } from './supply.ts'

/** Outputs that switch 24 V DC only, some of them fast enough for a stepper driver. */
abstract class TransistorPlc extends PlcDevice {
  private readonly sent = new PulseTotals()
  /** They conduct for one more run, which brings the last pulses of a train to its driver. */
  private readonly ending = new Set<number>()
  /** By group, its terminal that a wire joins to the mains. No transistor survives that. */
  private readonly onMains = new Map<number, Wired>()

  protected override conducts(output: number, group: number) {
    return !this.onMains.has(group) && (this.ending.has(output) || super.conducts(output, group))
  }

  override onCircuitSettled() {
    const before = new Map(this.onMains)
    this.onMains.clear()
    const terminals = [...this.all('outputCommon'), ...this.all('output')]
    // As a rule none of them is, and one look at all together tells.
    if (this.findSupplies(terminals).length > 0)
      for (const terminal of terminals)
        if (!this.onMains.has(terminal.group) && this.isOnMains(terminal)) this.onMains.set(terminal.group, terminal)
    for (const [group, { role, mark }] of this.onMains)
      if (role === 'output' && before.get(group)?.mark !== mark) this.tell(`端子“${mark}”接到了主电源，这组输出已断开`)
    if (before.size !== this.onMains.size || [...before.keys()].some((group) => !this.onMains.has(group)))
      this.switched()
    this.judgeSupplies()
    super.onCircuitSettled()
  }

  /** Those of its groups. */
  protected abstract judgeSupplies(): void

  /** Whatever its own outputs join: else a group would switch for ever. */
  private findSupplies(terminals: readonly Wired[]): readonly Pin[] {
    const starts = terminals.map(({ pin }) => pin)
    return [...this.circuit.walk(starts, ({ owner }) => owner !== this)].filter(({ isOrigin }) => isOrigin)
  }

  private isOnMains(terminal: Wired): boolean {
    // A common may lie at neutral where its 0 V does.
    const mayBeNeutral = terminal.role === 'output' || sideOf(this.voltageAt(terminal.pin)) !== 'other'
    const isWrong = ({ pinType }: Pin) => isHot(pinType) || (pinType === POTENTIAL.neutral && !mayBeNeutral)
    if (this.findSupplies([terminal]).some(isWrong)) return true
    // A common that lies at 0 V would let that through the load.
    return terminal.role === 'output' && this.isLoadedByMains(terminal.pin)
  }

  protected override get hasFault() {
    return super.hasFault || this.onMains.size > 0
  }

  /** Of a group's supply. Without a wire the group is only dead. */
  protected readonly isWrong = ({ role, pin, group }: Wired) => {
    const side = sideOf(this.voltageAt(pin))
    // What has come in over an output is told of that.
    return role in POLES && side !== null && side !== POLES[role] && this.onMains.get(group)?.role !== 'output'
  }

  protected override evaluate(pin: Pin) {
    super.evaluate(pin)
    pin.pulseSignal = this.pulsesSent(pin) ?? pin.pulseSignal
  }

  override pulsesSent(pin: Pin) {
    const { role, index } = this.terminals[pin.index - 1]!
    return role === 'output' && this.model.pulseOutputs.includes(index) ? this.sent.of(index) : undefined
  }

  protected override takeScan({ outputs, pulses }: PlcScan) {
    const on = this.outputsIn(outputs)
    const busy = this.model.pulseOutputs.filter((output, channel) => {
      const train = pulses[`PLS${channel}`]
      // There a channel takes its output away from the program.
      if (train && this.model.dialect === 'siemens') set(on, output, train.active)
      return this.sent.follow(output, train)
    })
    for (const output of busy) if (!on.has(output)) this.ending.add(output)
    try {
      // They came before the program switched anything: their driver still turns the way it did.
      if (this.ending.size > 0 || (busy.length > 0 && !this.hasOutputs(on))) this.circuit.run()
    } finally {
      this.ending.clear()
    }
    this.setOutputs(on)
    if (busy.length > 0) this.circuit.runSoon()
  }
}

/** Its groups have both poles of their supply, and conduct only while these are right. */
class LargerTransistorPlc extends TransistorPlc {
  private fault = ''
  private readonly fed = new Set<number>()

  protected override conducts(output: number, group: number) {
    return this.fed.has(group) && super.conducts(output, group)
  }

  protected override judgeSupplies() {
    for (const plus of this.all('outputCommon')) {
      const minus = this.all('outputReturn').find(({ group }) => group === plus.group)!
      const isFed = this.circuit.has24V(plus.pin, minus.pin, DC_LOAD_24V_POSITIVE_FIRST)
      const before = this.fed.has(plus.group)
      set(this.fed, plus.group, isFed)
      if (isFed !== before) this.switched()
    }
  }

  protected override beforeScan() {
    const wrong = this.terminals.find(this.isWrong)
    const pole = wrong?.role === 'outputCommon' ? '正极' : '负极'
    this.fault = this.tellOnce(wrong ? `${wrong.mark} 仅支持 DC 24V ${pole}` : '', this.fault)
  }

  protected override get hasFault() {
    return super.hasFault || this.fault !== ''
  }
}

function set<Item>(items: Set<Item>, item: Item, isIn: boolean) {
  if (isIn) items.add(item)
  else items.delete(item)
}

const POLES: Readonly<Record<string, string>> = { outputCommon: 'plus', outputReturn: 'minus' }

/** Passes on whatever its commons get, and complains of what is no +24 V. */
class SmallerTransistorPlc extends TransistorPlc {
  private faults: ReadonlySet<string> = new Set()

  protected override judgeSupplies() {
    const faults = this.all('outputCommon').filter(this.isWrong)
    for (const { mark } of faults) if (!this.faults.has(mark)) this.tell(`${mark} 只能接 +24VDC`)
    this.faults = new Set(faults.map(({ mark }) => mark))
  }

  protected override get hasFault() {
    return super.hasFault || this.faults.size > 0
  }
}

export const plcs = {
  Plc2Sprite: of(PlcDevice, SR40),
  Plc2ST40Sprite: of(LargerTransistorPlc, ST40),
  Plc3umrSprite: of(PlcDevice, FX_48MR),
  Plc3umtSprite: of(SmallerTransistorPlc, FX_48MT),
} satisfies Family
