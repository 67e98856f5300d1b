import type { Clock } from '#clock.ts'
import type { HostEvents } from '#view/bridge/host-events.ts'
import { rememberCircuit } from '#view/schematic/circuit/sheet.ts'
import { UNSETTLED } from '#view/schematic/circuit/simulate.ts'
import { StepPlayer, type StepStatus } from '#view/schematic/circuit/steps/player.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { HeldButtons } from '#view/schematic/runtime/touch/held-buttons.ts'
import { trigger, type Workbench } from '#view/schematic/symbols/hands.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import type { AdapterMode } from './adapter-mode.ts'
import { CircuitRun } from './circuit-run.ts'
import { FaultPrompts } from './fault-prompts.ts'
import type { SheetSounds } from './sounds.ts'
import { TimerCoils } from './timer-coils.ts'

export interface RunningHost {
  readonly sheet: Sheet
  readonly clock: Clock
  readonly sounds: SheetSounds
  adapterMode(): AdapterMode
  toast(options: HostEvents['host.toast.request']): void
  /** Powers, loads or switches stand otherwise than before. */
  onChange(): void
  /** Symbols that the present step is about. */
  highlight(symbolIds: readonly string[]): void
  clearSelection(): void
  onStatus(status: StepStatus): void
}

/** The user is told to finish the present step at most this often. */
const REMINDER_MS = 500

/** The sheet's circuit at work: hands on its switches, its runs, timers and sounds, at full speed or step by step. */
export class RunningSheet {
  readonly steps: StepPlayer
  readonly buttons: HeldButtons
  readonly timers: TimerCoils
  private readonly host: RunningHost
  private readonly circuit: CircuitRun
  private readonly prompts: FaultPrompts
  private readonly bench: Workbench
  private remindedAt = Number.NEGATIVE_INFINITY

  constructor(host: RunningHost) {
    const { sheet, clock, sounds, adapterMode } = host
    this.host = host
    this.prompts = new FaultPrompts(host.toast, sounds.shortCircuit)
    this.timers = new TimerCoils({ sheet, clock, run: () => this.run(), onTick: host.onChange })
    this.steps = new StepPlayer({
      sheet,
      exportScene: () => sheet.export(),
      heldDeviceId: () => this.buttons.symbol?.deviceId,
      endHold: (isReleased) => this.endHold(isReleased),
      setClockPaused: (isPaused) => this.timers.setPaused(isPaused),
      clearSelection: host.clearSelection,
      show: (_, highlighted, isStable) => {
        host.highlight(highlighted)
        this.settled(isStable)
      },
      onStatus: host.onStatus,
    })
    this.circuit = new CircuitRun({
      sheet,
      clock,
      mode: adapterMode,
      stepInstead: () => this.steps.run(),
      show: host.onChange,
      afterRun: (isStable) => {
        if (!isStable) host.toast({ title: UNSETTLED, icon: 'none' })
        this.timers.follow()
        this.settled(true)
      },
    })
    this.bench = {
      deviceRegistry: sheet.deviceRegistry,
      // Step by step, the moment in which nothing conducts is a step of its own.
      runOpen: () => !this.steps.isStepping && this.run(),
    }
    const isStepping = () => this.steps.isStepping
    const remember = () => this.remember()
    this.buttons = new HeldButtons({ ...this.bench, sheet, clock, isStepping, remember, onMove: this.moved })
  }

  run = () => this.circuit.run()

  /** A tap on a switch. */
  trigger(symbol: SchemaSymbol) {
    if (trigger(symbol, this.bench)) this.moved(symbol, true)
  }

  private remember(): () => void {
    const circuit = rememberCircuit(this.host.sheet)
    const timers = this.timers.remember()
    return () => {
      circuit()
      timers()
      this.host.onChange()
      this.run()
    }
  }

  private moved = (symbol: SchemaSymbol, isByHand: boolean) => {
    if (isByHand) this.host.sounds.click(symbol)
    this.host.onChange()
    this.run()
  }

  /** Whether steps are left, before which nothing new may be pressed. */
  refusesPress(): boolean {
    if (!this.steps.isPending) return false
    const now = this.host.clock.now()
    if (now - this.remindedAt >= REMINDER_MS) {
      this.remindedAt = now
      this.host.toast({ title: '请先完成当前步骤', icon: 'none' })
    }
    return true
  }

  setStepping(enabled: boolean) {
    if (enabled) this.buttons.releaseAll()
    else this.steps.complete()
    if (!this.steps.setEnabled(enabled) || enabled) return
    this.buttons.releaseAll()
    this.run()
  }

  /** The steps have let the button go; or it goes up now, which changes the circuit again. */
  private endHold(isReleased: boolean) {
    const { symbol } = this.buttons
    this.buttons.forget()
    if (!isReleased && symbol) this.host.clock.after(0, () => this.buttons.lift(symbol))
  }

  private settled(isStable: boolean) {
    const { sheet, sounds } = this.host
    if (isStable) this.prompts.follow(sheet)
    sounds.follow(sheet.symbols.values())
    this.host.onChange()
  }

  /** Another scene comes: nothing of the old one is held, heard or reported. */
  reset() {
    this.buttons.forget()
    this.prompts.forget()
  }

  destroy() {
    this.buttons.forget()
    this.circuit.destroy()
    this.timers.destroy()
    this.host.sounds.stop()
  }
}
