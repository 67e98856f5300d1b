import { type Component, markRaw, shallowReactive } from 'vue'

export interface OpenDialog {
  id: number
  component: Component
  props: Record<string, unknown>
  show: boolean
  settle(result: unknown): void
}

/** What `DialogHost` shows, the newest on top. */
export const openDialogs = shallowReactive<OpenDialog[]>([])

let lastId = 0

/**
 * Shows a dialog over everything and waits for its answer. The component takes `show` beside its props, emits
 * `settle` with the answer and `closed` once it is out of sight.
 */
export function openDialog<Result>(component: Component, props: Record<string, unknown>): Promise<Result> {
  return new Promise((resolve) => {
    lastId += 1
    const dialog: OpenDialog = shallowReactive({
      id: lastId,
      component: markRaw(component),
      props,
      show: true,
      settle(result: unknown) {
        dialog.show = false
        resolve(result as Result)
      },
    })
    openDialogs.push(dialog)
  })
}

export function forgetDialog(dialog: OpenDialog) {
  const at = openDialogs.indexOf(dialog)
  if (at >= 0) openDialogs.splice(at, 1)
}
