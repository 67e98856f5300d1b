/** How the app is recommended to others. */
import { nativeHost } from '#kit/host.ts'
import { onPageHide, onPageShow, onPageUnload } from '#kit/pages.ts'

export const APP_SHARE = {
  title: 'Voltrune| 智能电路仿真软件',
  path: '/pages/index/index?isShare=1',
  imageUrl: '/static/img/share.png',
}

/** While the page is in sight, the menu of the app around this one recommends the app. */
export function useAppShare() {
  const offer = (share: typeof APP_SHARE | null) => nativeHost().weChat?.offerToFriends?.(share)
  onPageShow(() => offer(APP_SHARE))
  onPageHide(() => offer(null))
  onPageUnload(() => offer(null))
}
