import { shallowRef } from 'vue'

export type ToastIcon = 'none' | 'success' | 'error'

export interface Toast {
  text: string
  icon: ToastIcon
}

/** The toast in sight. A new one takes the place of the last; the same again only stays longer. */
export const currentToast = shallowRef<Toast | null>(null)

let timer: ReturnType<typeof setTimeout> | undefined

export function showToast(toast: Toast, duration: number) {
  const shown = currentToast.value
  if (shown?.text !== toast.text || shown.icon !== toast.icon) currentToast.value = toast
  clearTimeout(timer)
  timer = setTimeout(() => {
    currentToast.value = null
  }, duration)
}

/** The loading marks that are open, the newest last. Each is taken off by whoever put it on. */
export const loadingMarks = shallowRef<readonly { text: string; masked: boolean }[]>([])

export function showLoading(text: string, masked: boolean): () => void {
  const mark = { text, masked }
  loadingMarks.value = [...loadingMarks.value, mark]
  return () => {
    loadingMarks.value = loadingMarks.value.filter((other) => other !== mark)
  }
}
