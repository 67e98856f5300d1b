import { type Tick, vibrate } from './device.ts'
import { type NativeRuntime, nativeHost } from './host.ts'
import { type Platform, platform } from './platform.ts'

export interface HapticOptions {
  /** "selection" is the tick of a dial; anything else a knock. */
  kind?: string
  type?: Tick
}

/** The styles of UIImpactFeedbackGenerator. */
const IMPACT_STYLES: Readonly<Record<Tick, number>> = { light: 0, medium: 1, heavy: 2, soft: 3, rigid: 4 }
const SELECTION = 'selection'
/** Closer ticks would be one long buzz. */
const PAUSE_MS = 100

/** Ticks on iOS, whose browser has none: by the system's own generators, each made once. */
export class IosHaptics {
  private readonly generators = new Map<string | number, unknown>()
  private lastAt = Number.NEGATIVE_INFINITY

  /** False where no tick was started; that doesn't hold back the next one. */
  trigger({ kind, type = 'light' }: HapticOptions, runtime: NativeRuntime, now: number): boolean {
    const { osName = 'ios', newObject, invoke } = runtime
    if (osName.toLowerCase() !== 'ios' || !newObject || !invoke || now - this.lastAt < PAUSE_MS) return false
    const style = kind === SELECTION ? SELECTION : (IMPACT_STYLES[type] ?? IMPACT_STYLES.light)
    try {
      const generator = this.generators.get(style) ?? this.prepare(style, runtime)
      if (!generator) return false
      runtime.invoke!(generator, style === SELECTION ? 'selectionChanged' : 'impactOccurred')
    } catch {
      return false
    }
    this.lastAt = now
    return true
  }

  private prepare(style: string | number, runtime: NativeRuntime): unknown {
    const isDial = style === SELECTION
    const generator = runtime.newObject!(isDial ? 'UISelectionFeedbackGenerator' : 'UIImpactFeedbackGenerator')
    if (!generator) return null
    if (!isDial) runtime.invoke!(generator, 'initWithStyle:', style)
    this.generators.set(style, generator)
    runtime.invoke!(generator, 'prepare')
    return generator
  }
}

const ios = new IosHaptics()

/** A short tick under the finger, as the device does it best. False where there was none. */
export function triggerHapticFeedback(
  options: HapticOptions = {},
  runtime: NativeRuntime | undefined = nativeHost().runtime,
  system: Platform = platform(),
): boolean {
  if (system === 'harmonyos') return false
  const isIos = runtime && (runtime.osName?.toLowerCase() ?? system) === 'ios'
  return isIos ? ios.trigger(options, runtime, performance.now()) : vibrate(options.type)
}
