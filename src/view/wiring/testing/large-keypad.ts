import type { testPanel } from './test-panel.ts'

/** Opens a drive's large keypad. The answer gives the state that it shows by then. */
export function openLargeKeypad<State>(panel: ReturnType<typeof testPanel>, drive: string): () => State {
  let shown: State | undefined
  panel.panel.circuit.openDialog = (_type, request) => {
    const { value, bindSync } = request as { value: State; bindSync: (push: (state: State) => void) => void }
    shown = value
    bindSync((state) => {
      shown = state
    })
  }
  panel.tap(drive, 'screen')
  return () => shown!
}
