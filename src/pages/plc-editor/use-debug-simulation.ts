import { computed, shallowReactive, watchEffect } from 'vue'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { DebugSimulation, type DebugSimulationOptions } from '#plc-runtime/debug-simulation.ts'
import { watchLists } from '#plc-runtime/watch-lists.ts'

const TICK_MS = 33

/**
 * The debug run of the page: its states and commands, and the lists of the panel, all reactive. Commands are called on
 * the simulation itself.
 */
export function useDebugSimulation(options: Omit<DebugSimulationOptions, 'dialogs'>) {
  const simulation = shallowReactive(new DebugSimulation({ ...options, dialogs: { toast, showLoading, showModal } }))
  const program = computed(() => watchLists(options.document()))
  const lists = computed(() => program.value(simulation.snapshot))
  watchEffect((onCleanup) => {
    if (simulation.simMode !== 'running') return
    let last = performance.now()
    const timer = setInterval(() => {
      const now = performance.now()
      simulation.advance(now - last)
      last = now
    }, TICK_MS)
    onCleanup(() => clearInterval(timer))
  })
  return { simulation, lists }
}
