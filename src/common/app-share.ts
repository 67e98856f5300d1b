/** What the menu of the app around this one recommends to others. */
import { watch } from 'vue'
import { nativeHost } from '#kit/host.ts'
import { onPageHide, onPageShow, onPageUnload } from '#kit/pages.ts'

export interface PageShare {
  title: string
  path: string
  imageUrl: string
}

export const APP_SHARE: PageShare = {
  title: 'Voltrune| 智能电路仿真软件',
  path: '/pages/index/index?isShare=1',
  imageUrl: '/static/img/share.png',
}

/** While the page is in sight, that menu recommends the app, or what the page has to offer. */
export function useAppShare(share: () => PageShare = () => APP_SHARE) {
  const offer = (page: PageShare | null) => nativeHost().weChat?.offerToFriends?.(page)
  let inSight = false
  onPageShow(() => {
    inSight = true
    offer(share())
  })
  const takeBack = () => {
    inSight = false
    offer(null)
  }
  onPageHide(takeBack)
  onPageUnload(takeBack)
  watch(share, (page) => inSight && offer(page))
}
