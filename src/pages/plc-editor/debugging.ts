import { requireSignIn } from '#common/user.ts'
import { onPageHide, onPageUnload } from '#kit/pages.ts'
import type { PlcLine } from './plc-line.ts'
import type { OpenProgram } from './program/open-program.ts'
import type { Stage } from './stage.ts'
import { useDebugSimulation } from './use-debug-simulation.ts'

const KERNEL = 'static/app/wasm/plc_kernel.wasm'

/** Runs the program on the page, and shows in the ladder where the power goes. */
export function useDebugging(line: PlcLine, stage: Stage, program: OpenProgram) {
  const { simulation, lists } = useDebugSimulation({
    document: () => program.document,
    wasmPath: KERNEL,
    onSimulationState: (state) => line.send('plc.simulation.state.set', state),
    onSimulationClear: () => line.send('plc.simulation.clear'),
    onEnterSim() {},
    onExitSim: () => stage.endDebugging(),
  })

  let starting = false
  async function start() {
    if (starting || stage.isDebugging) return
    starting = true
    try {
      if (!(await requireSignIn())) return
      const from = stage.isEditing ? 'edit' : 'preview'
      if (!(await stage.enterPreview())) return
      await simulation.toggleSimulate()
      if (simulation.simMode !== 'off') stage.startDebugging(from)
      else if (from === 'edit') stage.leavePreview()
    } finally {
      starting = false
    }
  }

  /** True when there was a run to stop. */
  const stop = () => {
    const isOn = stage.isDebugging
    simulation.stopSim()
    return isOn
  }
  onPageHide(stop)
  onPageUnload(stop)

  return { simulation, lists, start, stop }
}
