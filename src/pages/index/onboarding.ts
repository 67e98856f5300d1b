import { ref } from 'vue'
import { onPageHide, onPageShow, onPageUnload, setTabBarVisible } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'

const COMPLETED_KEY = 'app_onboarding_completed_version'
/** Grows when the slides show something that people who know the app should see too. */
const VERSION = 1

/** Off unless the build asks for it. */
const isWanted = () => import.meta.env.VITE_ONBOARDING === 'true' && storage.get(COMPLETED_KEY) !== VERSION

/** The slides for people who open the app for the first time. They take the whole screen; the app starts after them. */
export function useOnboarding(start: () => void) {
  const shown = ref(isWanted())
  if (shown.value) setTabBarVisible(false)
  onPageShow(() => shown.value && setTabBarVisible(false))
  onPageHide(() => shown.value && setTabBarVisible(true))
  onPageUnload(() => shown.value && setTabBarVisible(true))

  function complete() {
    if (!shown.value) return
    storage.set(COMPLETED_KEY, VERSION).catch((error) => console.warn('[app-onboarding] 保存首次引导状态失败', error))
    shown.value = false
    setTabBarVisible(true)
    start()
  }
  return { shown, complete }
}
