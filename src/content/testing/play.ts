import type { ProofStep } from '#content/exercises/exercise.ts'
import { readSchemaScene } from '#view/schematic/model/read-scene.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { openSheet } from '#view/schematic/runtime/testing/test-page.ts'

/** Long enough for every device to settle, too short for a timer to run out. */
export const SETTLED_MS = 500

/** Where a trainee works it: the panel or the schematic. */
export interface Bench {
  tap(device: string, part?: string): unknown
  press(device: string, part?: string): unknown
  release(device: string, part?: string): unknown
  wait(ms: number): unknown
  state(device: string): string
}

const words = (text: string) => text.split(',').map((part) => part.trim())
export const expected = (steps: readonly ProofStep[]) => steps.map(([, shows]) => words(shows).join(', '))

/** "press SB2, 5 s" as what is done, one after the other: a device's deed, or time that passes. */
export const deedsOf = (deeds: string) =>
  words(deeds).map((deed) => {
    const [, verb = 'tap', device = '', part] = /^(?:(press|release) )?([^:]+):?(.*)$/.exec(deed)!
    const seconds = /^\d+ s$/.test(device) ? Number.parseInt(device, 10) : 0
    return { verb: verb as 'tap' | 'press' | 'release', device, part, seconds }
  })

/** What the devices show after each step. `look` is called after every deed. */
export async function play(bench: Bench, steps: readonly ProofStep[], look = () => {}): Promise<string[]> {
  const shown: string[] = []
  for (const [deeds, shows] of steps) {
    for (const { verb, device, part, seconds } of deedsOf(deeds)) {
      if (seconds) await bench.wait(1000 * seconds)
      else await bench[verb](device, part)
      look()
    }
    await bench.wait(SETTLED_MS)
    const devices = words(shows).map((state) => state.split(' ')[0]!)
    shown.push(devices.map((device) => `${device} ${bench.state(device)}`).join(', '))
  }
  return shown
}

/**
 * Only motors look alike on both. Of what else is fed the schematic says whether it works, and of meters in the current's
 * way nothing.
 */
export const drawn = (shown: readonly string[]) =>
  shown.map((row) =>
    words(row)
      .map((state) => (/^P[AJ]/.test(state) ? state.replace(/ .*/, ' missing') : state))
      .map((state) => state.replace(/ (down|on|v\d{2,})$/, ' works').replace(/ (up|off|v0)$/, ' rests'))
      .join(', '),
  )

export async function schematicBench(scene: string): Promise<Bench & { sheet: Sheet }> {
  const page = await openSheet(readSchemaScene(scene))
  return {
    sheet: page.editor.sheet,
    tap: (device) => page.tap(device),
    press: (device) => page.down(device),
    release: (device) => page.up(device),
    wait: (ms) => page.wait(ms),
    state(device) {
      for (const { tagName, loadResult } of page.editor.sheet.symbols.values()) {
        if (tagName !== device || !loadResult) continue
        const { motorState, energized, lit } = loadResult
        if (motorState) return motorState.state.replace(/^.*_/, '')
        return (energized ?? lit) ? 'works' : 'rests'
      }
      return 'missing'
    },
  }
}
