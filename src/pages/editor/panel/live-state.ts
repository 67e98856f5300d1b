import { onBeforeUnmount, type Ref, shallowRef } from 'vue'

/** What a drive shows, live for as long as its dialog is open. */
export function useLiveState<State>(
  value: State,
  subscribe: (listener: (value: unknown) => void) => () => void,
): Readonly<Ref<State>> {
  const state = shallowRef(value)
  const end = subscribe((next) => {
    state.value = next as State
  })
  onBeforeUnmount(end)
  return state
}
