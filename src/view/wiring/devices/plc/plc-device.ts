import type { PlcEngineProgram } from '#plc/types.ts'
import type { PlcScan, RunningPlc } from '#plc-runtime/running-plc.ts'
import { Sprite, type SpriteSetup } from '#view/wiring/devices/sprite.ts'
import { findSpoiltSupply, hasDcPlus, hasLowVoltage, isHot } from '#view/wiring/devices/supply.ts'
import { DC_LOAD_24V_POSITIVE_FIRST } from '#view/wiring/run/dc-nets.ts'
import type { LadderLive } from '#view/wiring/run/dialogs.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { PlcFront } from './front.ts'
import { inputFault, inputMode } from './inputs.ts'
import type { PlcModel } from './models.ts'
import { type PinEntry, type PulseOutputSnapshot, pinEntry, pulseChannel, type RuntimeStatus } from './readings.ts'
import { type PlcSettings, readSettings } from './settings.ts'
import { AREAS, type Role, readTerminal, type Terminal } from './terminals.ts'

const FAULT_MS = 2200
/** So many scans are made up for. After a phone call the program goes on from now. */
const MOST_BEHIND = 10
const NOT_SCANNED = { cycle: 0, outputChanges: [] }

const feeds = (live: Pin, neutral: Pin) => isHot(live.reported) && neutral.reported === POTENTIAL.neutral

export interface Wired extends Terminal {
  readonly pin: Pin
}

/**
 * A PLC on the rail: its program runs against what is wired to it. Each scan reads the inputs from the circuit; an output
 * that is on joins its terminal to the common of its group, as a relay does.
 */
export class PlcDevice extends Sprite implements LadderLive {
  protected readonly model: PlcModel
  /** In the order of the pins, and sorted by what they are. */
  protected terminals: readonly Wired[] = []
  private readonly byRole = new Map<Role, Wired[]>()
  private readonly front: PlcFront
  private settings: PlcSettings
  /** Comes with the first program, a moment later. */
  private plc: RunningPlc | null = null
  private starting: Promise<void> | null = null
  private isGone = false
  /** The program in the kernel, as text. */
  private loaded = ''
  private isPowered = false
  private isCarried = false
  private cancelScan: (() => void) | null = null
  private readonly on = new Set<number>()
  /** The kernel has refused the program, or broken down over it. */
  private hasFailed = false
  /** The terminal of its own 24 V that the mains have reached. */
  private spoilt: Pin | undefined
  /** The outputs that were on then: one of them may have let the mains in. */
  private onWhenSpoilt: readonly number[] = []
  private inputFault = ''
  private inputFaultOfScan = ''
  private isWatched = false
  private lastTrace: PlcScan['trace']
  private readonly glowing = new Map<number, () => void>()
  private lastScan: Pick<PlcScan, 'cycle' | 'outputChanges'> = NOT_SCANNED
  private runtimeListener: ((status: RuntimeStatus) => void) | undefined

  constructor(setup: SpriteSetup, model: PlcModel) {
    super(setup)
    this.model = model
    this.settings = readSettings(this.data.extInfo, model)
    this.front = new PlcFront(this.record)
    this.node.add(this.front.node)
  }

  protected all(role: Role): readonly Wired[] {
    return this.byRole.get(role) ?? []
  }

  /** The terminal of which there is one. */
  private one(role: Role): Wired {
    return this.byRole.get(role)![0]!
  }

  protected readonly tell = (title: string) => this.circuit.requestToast({ icon: 'none', title, duration: FAULT_MS })

  // ---- Program and settings ----------------------------------------------------------------------------------------

  protected override onPlaced() {
    this.terminals = this.pins.map((pin) => ({ ...readTerminal(pin.label, this.model.groups), pin }))
    for (const terminal of this.terminals) this.byRole.set(terminal.role, [...this.all(terminal.role), terminal])
    this.onData()
  }

  protected override onRemoved() {
    this.isGone = true
    if (this.isWatched) this.circuit.openDialog?.('plc:gone', { spriteId: this.id })
  }

  /** Once; after a failure the next program tries again. */
  private start(): Promise<void> {
    this.starting ??= this.makePlc().catch((error) => {
      console.error(`[${this.type}] PLC engine init failed`, error)
      this.starting = null
      if (this.settings.program && !this.isGone) this.tell('PLC 未能启动，请检查网络后重新打开')
    })
    return this.starting
  }

  private async makePlc() {
    // The kernel is large, and most panels have no PLC.
    const { startPlc } = await import('#plc-runtime/running-plc.ts')
    const { dialect, hasRelays } = this.model
    const areas = AREAS[dialect]
    const terminals = {
      inputs: this.all('input').map((input) => ({
        ref: { area: areas.input, index: input.index },
        read: () => this.readInput(input),
      })),
      outputs: this.all('output').map(({ index }) => ({ area: areas.output, index })),
      hasPulses: !hasRelays,
    }
    const plc = await startPlc(dialect, terminals, this.settings.scanMs)
    if (this.isGone) return
    this.plc = plc
    plc.watch(this.isWatched)
    this.onData()
  }

  protected override onData() {
    this.settings = readSettings(this.data.extInfo, this.model)
    this.data.extInfo = this.settings
    const { program, scanMs } = this.settings
    this.plc?.setScanMs(scanMs)
    // After an undo the same program comes as new data, and runs on.
    if (program && !this.plc) void this.start()
    if (this.plc && textOf(program) !== this.loaded)
      try {
        this.load(program)
      } catch (error) {
        // It stays in the work: a newer app may be able to run it.
        this.load(undefined)
        this.loaded = textOf(program)
        this.hasFailed = true
        this.tell(reasonOf(error))
      }
    this.follow()
  }

  /** Throws when the program can't run here; the one before it is then in its place again. */
  private load(program: PlcEngineProgram | undefined) {
    this.stop()
    this.lastScan = NOT_SCANNED
    this.plc!.load(program ?? null)
    this.loaded = textOf(program)
    this.hasFailed = false
    if (this.isWatched) this.showUnscanned(program)
  }

  /** Whoever watches sees the program without any states. */
  private showUnscanned(program: PlcEngineProgram | undefined) {
    this.lastTrace = undefined
    this.circuit.openDialog?.('plc:programUpdated', { spriteId: this.id, program })
  }

  /** What the user has chosen. Rejects with the reason when it isn't taken. */
  private async takeProgram(chosen: unknown): Promise<void> {
    await this.start()
    if (this.isGone) throw new Error('PLC 已不在面板上')
    if (!this.plc) throw new Error('PLC 未能启动，程序没有下载')
    const extInfo = readSettings({ ...this.settings, program: chosen }, this.model)
    if (!extInfo.program) throw new Error('程序格式错误')
    try {
      this.load(extInfo.program)
    } catch (error) {
      this.follow()
      throw new Error(reasonOf(error))
    }
    this.takeData({ ...this.data, extInfo })
  }

  // ---- Fingers and the page ----------------------------------------------------------------------------------------

  override onTap(at: Point) {
    const { dialect } = this.model
    const { program, autoStart } = this.settings
    const part = this.partAt(at)
    if (part === 'monitor') {
      this.setWatched(true)
      this.circuit.openDialog?.('show.plcLadderLive', { spriteId: this.id, program, dialect })
    } else if (part === 'download') {
      this.circuit.openDialog?.('show.plcLibrary', {
        dialect,
        sprites: dialect,
        ...(program && { holds: String(program.metadata?.name ?? '') }),
        cb: (chosen) => this.takeProgram(chosen),
        onNewProgram: () => this.openEditor(null),
        onViewCurrentProgram: () => this.openEditor(this.settings.program ?? null),
      })
    } else
      this.circuit.changeSetting(() =>
        this.takeData({ ...this.data, extInfo: { ...this.settings, autoStart: !autoStart } }),
      )
  }

  private openEditor(program: PlcEngineProgram | null) {
    const { dialect } = this.model
    this.circuit.openDialog?.('show.plcEditor', { program, dialect, cb: (chosen) => this.takeProgram(chosen) })
  }

  private setWatched(isWatched: boolean) {
    this.isWatched = isWatched
    this.lastTrace = undefined
    this.plc?.watch(isWatched)
  }

  closeLadderLive() {
    this.setWatched(false)
  }

  requestTrace() {
    if (this.lastTrace) this.sendTrace(this.lastTrace)
  }

  private sendTrace(trace: NonNullable<PlcScan['trace']>) {
    this.lastTrace = trace
    this.circuit.openDialog?.('plc:scanTrace', { spriteId: this.id, ...trace })
  }

  // ---- Scans -------------------------------------------------------------------------------------------------------

  /** Starts or ends the scans, as power, switch and program say. */
  private follow() {
    if (!this.isCarried) {
      const mayRun = this.isPowered && this.settings.autoStart && this.plc?.program
      if (!mayRun) this.stop()
      else if (!this.cancelScan) this.scanAt(this.circuit.clock.now() + this.settings.scanMs)
    }
    this.show()
  }

  private scanAt(due: number) {
    const { clock } = this.circuit
    const cancel = this.after(due - clock.now(), () => {
      const { scanMs } = this.settings
      // In step with the clock, so that the program's times are right: a long frame holds up a scan or two.
      let next = Math.max(due, clock.now() - MOST_BEHIND * scanMs)
      for (; next <= clock.now(); next += scanMs) {
        this.scan()
        // It may have switched off its own supply.
        if (this.cancelScan !== cancel) return
      }
      this.scanAt(next)
    })
    this.cancelScan = cancel
  }

  private pause() {
    this.cancelScan?.()
    this.cancelScan = null
  }

  /** As after a power cut: the outputs fall, and the program will begin anew. */
  private stop() {
    this.pause()
    this.plc?.reset()
    this.setOutputs(new Set())
    if (this.lastTrace) this.showUnscanned(this.settings.program)
  }

  /** The program waits meanwhile: it would redraw the device with each step of the finger. */
  override onCarried(isCarried: boolean) {
    this.isCarried = isCarried
    this.front.isCarried = isCarried
    if (isCarried) this.pause()
    else this.follow()
  }

  private scan() {
    this.inputFaultOfScan = ''
    try {
      this.beforeScan()
      const scan = this.plc!.scan()
      this.inputFault = this.tellOnce(this.inputFaultOfScan, this.inputFault)
      this.takeScan(scan)
      this.lastScan = scan
      if (scan.trace) this.sendTrace(scan.trace)
    } catch (error) {
      if (!this.hasFailed) console.error(`[${this.type}] scan failed`, error)
      this.hasFailed = true
    }
    this.show()
  }

  /** Answers the fault that stands now. */
  protected tellOnce(fault: string, before: string): string {
    if (fault && fault !== before) this.tell(fault)
    return fault
  }

  protected beforeScan() {}

  protected takeScan({ outputs }: PlcScan) {
    this.setOutputs(this.outputsIn(outputs))
  }

  protected outputsIn(outputs: PlcScan['outputs']): Set<number> {
    const { output } = AREAS[this.model.dialect]
    return new Set(this.all('output').flatMap(({ index }) => (outputs[output + index] ? [index] : [])))
  }

  protected hasOutputs(on: ReadonlySet<number>): boolean {
    return on.size === this.on.size && [...on].every((output) => this.on.has(output))
  }

  /** The circuit runs once more when one has changed. */
  protected setOutputs(on: ReadonlySet<number>) {
    if (this.hasOutputs(on)) return
    this.on.clear()
    for (const output of on) this.on.add(output)
    this.circuit.runSoon()
  }

  private readInput({ pin, mark }: Wired): boolean {
    const common = this.one('inputCommon')
    const fault = inputFault(this.voltageAt(common.pin), this.voltageAt(pin))
    if (fault)
      this.inputFaultOfScan ||= fault === 'common' ? `${common.mark} 只能接 24VDC 电源` : `${mark} 只能接 24VDC 信号`
    return this.isInputOn(pin)
  }

  /** As a class. An earthed minus may be reached over the earth bar. */
  protected voltageAt(pin: Pin): number {
    return this.circuit.isMinus(pin) ? VOLTAGE.minus24 : pin.reportedVoltage
  }

  /** Current flows between it and the common, whichever way round. */
  private isInputOn(input: Pin): boolean {
    return this.circuit.has24V(this.one('inputCommon').pin, input)
  }

  // ---- In the circuit ----------------------------------------------------------------------------------------------

  override neighbours(pin: Pin): readonly Pin[] {
    const { role, index, group } = this.terminals[pin.index - 1]!
    switch (role) {
      case 'live':
        return this.isPowered ? this.pinsOf('plus24') : []
      case 'neutral':
        return this.isPowered ? this.pinsOf('minus24') : []
      case 'output':
        return this.conducts(index, group) ? this.pinsOf('outputCommon', group) : []
      case 'outputCommon':
        return this.pinsOf('output', group, (output) => this.conducts(output, group))
      default:
        return []
    }
  }

  private pinsOf(role: Role, ofGroup?: number, takes: (index: number) => boolean = () => true): Pin[] {
    return this.all(role).flatMap(({ pin, index, group }) =>
      (ofGroup === undefined || group === ofGroup) && takes(index) ? [pin] : [],
    )
  }

  protected conducts(output: number, _group: number): boolean {
    return this.on.has(output)
  }

  protected override evaluate(pin: Pin) {
    const { role } = this.terminals[pin.index - 1]!
    if (!this.isPowered || pin.reported === POTENTIAL.none) return
    if (role === 'plus24') pin.voltageType = VOLTAGE.plus24
    if (role === 'minus24') pin.voltageType = VOLTAGE.minus24
  }

  override onCircuitSettled() {
    const [live, neutral] = [this.one('live'), this.one('neutral')]
    const { takesDc, model } = this.model
    const has24V = (plus: Pin, minus: Pin) => this.circuit.has24V(plus, minus, DC_LOAD_24V_POSITIVE_FIRST)
    const [is24V, isTurned24V] = [has24V(live.pin, neutral.pin), has24V(neutral.pin, live.pin)]
    const isLow = is24V || isTurned24V ? !takesDc : hasLowVoltage(live.pin, neutral.pin)
    // Not by the potentials alone: those of a minus are a drive's once it is joined to that.
    const isFed = !isLow && (is24V || (!isTurned24V && feeds(live.pin, neutral.pin)))
    // The plus of a supply whose minus is elsewhere drives no current, whatever the potentials say.
    const isPowered = isFed && !this.isSpoilt(live.pin) && (is24V || !hasDcPlus(live.pin))
    if (!isFed) this.spoilt = undefined
    if (isPowered !== this.isPowered) {
      this.isPowered = isPowered
      this.switched()
      if (isPowered && takesDc && !is24V) this.tell(`真实的 ${model} 用 24V DC 供电，接 220V 会烧坏`)
    }
    const [from, back] = [live.pin.reported, neutral.pin.reported]
    if (isFed) this.hideMsg()
    else if (!isLow && (isTurned24V || feeds(neutral.pin, live.pin)))
      this.showMsg({ text: `${live.mark}、${neutral.mark} 接反`, ...this.middle })
    else if (isLow || (isHot(from) && isHot(back) && from !== back))
      this.showMsg({ text: takesDc ? '请接DC24V' : '仅支持AC220', ...this.middle })
    else this.hideMsg()
    this.follow()
  }

  override isForEarth(pin: Pin) {
    return pin === this.one('earth').pin
  }

  /** It is dark until the wrong wire is gone. */
  private isSpoilt(live: Pin): boolean {
    const { spoilt: before, on } = this
    if (!before) this.onWhenSpoilt = [...on]
    const opened = this.onWhenSpoilt.filter((output) => !on.has(output))
    for (const output of opened) on.add(output)
    this.spoilt = findSpoiltSupply(this.pins, [live.index], this.circuit.lines)
    for (const output of opened) on.delete(output)
    if (this.spoilt && !before) this.tell(`端子“${this.spoilt.label}”接到了主电源，PLC 已断电`)
    return this.spoilt !== undefined
  }

  // ---- Readings ----------------------------------------------------------------------------------------------------

  getRuntimeStatus(): RuntimeStatus {
    const { cycle, outputChanges } = this.lastScan
    return {
      running: this.cancelScan !== null,
      cycle,
      scanMs: this.settings.scanMs,
      outputs: this.all('output').map(({ mark, index }) => ({ address: mark, enabled: this.on.has(index) })),
      outputChanges: [...outputChanges],
    }
  }

  /** Told the status after each scan, and whenever something starts or stops the program. */
  setRuntimeListener(listener: ((status: RuntimeStatus) => void) | undefined) {
    this.runtimeListener = listener
  }

  getPinList = (): PinEntry[] => this.terminals.map((terminal) => pinEntry(terminal, this.model))

  /** Nothing for an output that sends no pulses. */
  getPulseOutputSnapshot(address: string): PulseOutputSnapshot | undefined {
    const { plc, model } = this
    const channel = pulseChannel(address, model)
    if (channel < 0) return undefined
    const isOn = this.on.has(model.pulseOutputs[channel]!)
    if (model.dialect === 'fx') return { address, count: plc?.pulseTotal(channel) ?? 0, active: isOn, level: isOn }
    const train = plc?.pulseState(channel)
    if (!train) return { address, count: 0, active: model.hasRelays && isOn, level: model.hasRelays && isOn }
    const { count, active, level, frequency } = train
    return { address, count, active, level: model.hasRelays ? level : active, frequency }
  }

  // ---- Looks -------------------------------------------------------------------------------------------------------

  protected get hasFault(): boolean {
    return this.hasFailed || this.inputFault !== ''
  }

  private show() {
    const { front } = this
    front.showStatus({ powered: this.isPowered, running: this.cancelScan !== null, error: this.hasFault })
    front.showRunSwitch(this.settings.autoStart)
    front.showMode(inputMode(this.voltageAt(this.one('inputCommon').pin)))
    for (const input of this.all('input')) this.showInput(input)
    for (const { index } of this.all('output')) front.showOutput(index, this.on.has(index))
    this.runtimeListener?.(this.getRuntimeStatus())
  }

  /** With an afterglow, an input that is off only for a moment doesn't make its lamp flicker. */
  private showInput({ index, pin }: Wired) {
    const { front, glowing } = this
    const isOn = () => this.isPowered && this.isInputOn(pin)
    const { afterglow } = this.model
    const wait = glowing.get(index)
    if (isOn()) {
      wait?.()
      glowing.delete(index)
      front.showInput(index, true)
    } else if (!afterglow || !front.isInputLit(index)) front.showInput(index, false)
    else if (!wait)
      glowing.set(
        index,
        this.after(afterglow, () => {
          glowing.delete(index)
          front.showInput(index, isOn())
        }),
      )
  }
}

const textOf = (program: PlcEngineProgram | undefined) => (program ? JSON.stringify(program) : '')
/** The kernel's own words, without its name. */
const reasonOf = (error: unknown) =>
  `程序无法运行：${String((error as Error)?.message ?? error).replace(/^plc-kernel-wasm: /, '')}`
