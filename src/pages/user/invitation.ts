import { APP_SHARE } from '#common/app-share.ts'
import { miniProgramId } from '#common/build-settings.ts'
import { copyText, share } from '#kit/device.ts'
import { toast } from '#kit/dialogs.ts'
import { nativeHost } from '#kit/host.ts'

const SUMMARY = '邀请好友，一起学习电工接线'

/** Lets the user recommend the app to a friend, by whatever the device has for it. */
export async function inviteFriend() {
  const href = webLink()
  const { title, path, imageUrl } = APP_SHARE
  const openMenu = nativeHost().openShareMenu
  if (!openMenu) {
    if (await share({ title, text: SUMMARY, url: href })) return
    await copyText(href)
    toast('邀请链接已复制，快发给好友吧')
    return
  }
  const miniProgram = { id: miniProgramId, path, webUrl: href, type: 0 }
  const toFriend = {
    provider: 'weixin',
    scene: 'WXSceneSession',
    type: 5,
    title,
    summary: SUMMARY,
    imageUrl,
    miniProgram,
  }
  await openMenu({
    type: 0,
    href,
    title,
    summary: SUMMARY,
    imageUrl,
    menus: [{ text: '微信好友', img: '/static/app/icon/wechat-share.png', share: toFriend }],
    cancelText: '取消分享',
    needs: 'weixin',
  }).then(
    (outcome) => console.log('The invitation was shared', outcome),
    (error) => console.warn('The invitation was not shared', error),
  )
}

/** An installed app has no address that others could open: there it is the page's path. */
const webLink = () =>
  location.protocol.startsWith('http') ? `${location.origin}${location.pathname}#${APP_SHARE.path}` : APP_SHARE.path
