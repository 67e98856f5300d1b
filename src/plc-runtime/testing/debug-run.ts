import type { PlcProgramDocument } from '#plc/types.ts'
import { DebugSimulation, type DrawnState } from '#plc-runtime/debug-simulation.ts'
import { APP_KERNEL_PATH } from '#plc-runtime/kernel-files.ts'
import { platform } from '#plc-runtime/kernel-platform.ts'
import { type WatchLists, watchLists } from '#plc-runtime/watch-lists.ts'

/** A debug run as the editor drives it, with a record of all that people and the ladder are told. */
export class DebugRun {
  readonly told: string[] = []
  readonly drawn: DrawnState[] = []
  readonly simulation: DebugSimulation
  private readonly fill: ReturnType<typeof watchLists>

  constructor(document: PlcProgramDocument) {
    platform.log = () => {}
    const tell = (text: string) => () => void this.told.push(text)
    this.fill = watchLists(document)
    this.simulation = new DebugSimulation({
      document: () => document,
      wasmPath: APP_KERNEL_PATH,
      dialogs: {
        toast: (text) => this.told.push(text),
        showLoading: (text) => {
          this.told.push(text)
          return tell('loaded')
        },
        showModal: ({ title, content }) => this.told.push(title, ...content.split('\n')),
      },
      onSimulationState: (state) => this.drawn.push(state),
      onSimulationClear: tell('clear'),
      onEnterSim: tell('enter'),
      onExitSim: tell('exit'),
    })
  }

  get lists(): WatchLists {
    return this.fill(this.simulation.snapshot)
  }
}
