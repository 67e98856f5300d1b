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
export interface BuiltInExample extends ExampleItem {
  /** What it is about, in a few words. */
  group: string
}

export function createExampleItem(fileName: string, data: PlcEngineProgram): ExampleItem {
  return { path: `../../plc-kernel/examples/${fileName}`, name: data.metadata?.name ?? fileName, data }
}

const GROUPS = {
  触点与线圈: LOGIC,
  定时与计数: TIMERS_COUNTERS,
  电机控制: MOTORS,
  综合应用: APPLICATIONS,
}

export const builtInExampleItems: readonly BuiltInExample[] = Object.entries(GROUPS).flatMap(([group, examples]) =>
  examples.flatMap((example) =>
    (['fx', 'siemens'] as const).map((dialect) => {
      const item = createExampleItem(`${example.slug}-${dialect}.json`, exampleProgram(example, dialect))
      return { ...item, group }
    }),
  ),
)
