import type { SoundId } from '#catalogue/sounds.ts'
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { Clock } from '#clock.ts'
import type { AudioRequest } from '#view/bridge/host-events.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

const CLICKS = { contactor: 1, lever: 3, button: 4, breaker: 7 } as const satisfies Record<string, SoundId>
const HUMS = { buzzer: 5, motor: 'motor-steady' } as const satisfies Record<string, SoundId>
const SHORT_CIRCUIT: SoundId = 8

/** What one hears of a hand on a symbol. */
function clickOf(symbol: SchemaSymbol): SoundId | undefined {
  const { sound, guard, role } = SYMBOLS[symbol.symbolType]
  if (sound === 'none') return undefined
  if (sound === 'lever') return CLICKS.lever
  if (guard) return CLICKS.breaker
  return role === 'main' ? CLICKS.contactor : CLICKS.button
}

/** What one hears of a symbol as long as it works. */
function humOf(symbol: SchemaSymbol): SoundId | undefined {
  const { loadResult } = symbol
  if (loadResult?.motorState?.running) return HUMS.motor
  return SYMBOLS[symbol.symbolType].sound === 'buzz' && loadResult?.lit ? HUMS.buzzer : undefined
}

/** The same sound twice within this time is heard once. */
const DEBOUNCE_MS = 50

/** Decides what is to be heard; the page plays it. */
export class SheetSounds {
  private readonly clock: Pick<Clock, 'now'>
  private readonly send: (request: AudioRequest) => void
  private readonly lastPlayed = new Map<SoundId, number>()
  private readonly humming = new Set<SoundId>()
  private enabled = false

  constructor(clock: Pick<Clock, 'now'>, send: SheetSounds['send']) {
    this.clock = clock
    this.send = send
  }

  setEnabled(enabled: boolean, symbols: Iterable<SchemaSymbol>) {
    this.enabled = enabled
    if (!enabled) this.stop()
    this.follow(symbols)
  }

  click(symbol: SchemaSymbol) {
    const sound = clickOf(symbol)
    if (sound) this.play(sound)
  }

  shortCircuit = () => this.play(SHORT_CIRCUIT)

  /** Cuts off the one before it. */
  private play(sound: SoundId) {
    const now = this.clock.now()
    if (!this.enabled || now - (this.lastPlayed.get(sound) ?? Number.NEGATIVE_INFINITY) < DEBOUNCE_MS) return
    this.lastPlayed.set(sound, now)
    this.send({ action: 'stop', audioId: '' })
    this.send({ action: 'play', audioId: String(sound) })
  }

  /** After each run: motors and buzzers hum as long as one of them works. */
  follow(symbols: Iterable<SchemaSymbol>) {
    const wanted = new Set(this.enabled ? Array.from(symbols, humOf).filter((sound) => sound !== undefined) : [])
    for (const sound of this.humming) {
      if (wanted.has(sound)) continue
      this.humming.delete(sound)
      this.send({ action: 'stopLoop', audioId: String(sound) })
    }
    for (const sound of wanted) {
      if (this.humming.has(sound)) continue
      this.humming.add(sound)
      this.send({ action: 'startLoop', audioId: String(sound) })
    }
  }

  /** Silence at once. */
  stop() {
    this.send({ action: 'stop', audioId: '' })
    this.follow([])
    this.send({ action: 'stopAllLoop', audioId: '' })
  }
}
