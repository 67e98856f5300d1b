import { type Ref, ref } from 'vue'
import { keepInAddress, usePage } from '#kit/pages.ts'

/** Which of a page's tabs is open; a reload doesn't lead back to the first one. */
export function useTabInAddress(count: number): Ref<number> {
  const named = Number(usePage().query.tab)
  const current = ref(named > 0 && named < count ? Math.floor(named) : 0)
  keepInAddress(() => ({ tab: current.value }))
  return current
}
