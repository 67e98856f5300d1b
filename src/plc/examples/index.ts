// The editor's library of teaching programs: 53 circuits, each for the FX family and for Siemens. The editor loads this
// module when someone opens the library.
import type { PlcEngineProgram } from '#plc/types.ts'
import { APPLICATIONS } from './applications.ts'
import { LOGIC } from './logic.ts'
import { MOTORS } from './motors.ts'
import { exampleProgram } from './program.ts'
import { TIMERS_COUNTERS } from './timers-counters.ts'

export interface ExampleItem {
  /** Names the program in the log when its import fails; no file is read from it. */
  path: string
  name: string
  data: PlcEngineProgram
}

export function createExampleItem(fileName: string, data: PlcEngineProgram): ExampleItem {
  return { path: `../../plc-kernel/examples/${fileName}`, name: data.metadata?.name ?? fileName, data }
}

export const builtInExampleItems: readonly ExampleItem[] = [
  ...LOGIC,
  ...TIMERS_COUNTERS,
  ...MOTORS,
  ...APPLICATIONS,
].flatMap((example) =>
  (['fx', 'siemens'] as const).map((dialect) =>
    createExampleItem(`${example.slug}-${dialect}.json`, exampleProgram(example, dialect)),
  ),
)
