import { reactive } from 'vue'

/** One line under a form that tells how it goes. */
export function useStatusLine() {
  const status = reactive({ text: '', isError: false })
  const show = (isError: boolean) => (text: string) => void Object.assign(status, { text, isError })
  return { status, say: show(false), fail: show(true) }
}
