/** The device's menu for sending the app, or a work, to others. */
import { APP_SHARE } from '#common/app-share.ts'
import { miniProgramId } from '#common/build-settings.ts'
import { staticUrl } from '#kit/cloud.ts'
import { copyText, share } from '#kit/device.ts'
import { toast } from '#kit/dialogs.ts'
import { nativeHost, type ShareMenu } from '#kit/host.ts'
import { blobToDataUrl, readFile } from '#kit/media.ts'
import { buildQueryUrl } from '#kit/pages.ts'

/** What is sent, and where it leads. */
interface SharePayload {
  title: string
  summary: string
  /** The page within the app, also within its mini-program. */
  pagePath: string
  href: string
  /** An address, or a picture of the app's own. */
  imageUrl: string
}

export interface WorkShare {
  id: string
  title: string
  /** The page that shows such works. */
  detailPath: string
  imageUrl: string
  /** The picture of the card in a chat, if that has one of its own. */
  miniProgramImageUrl?: string
}

export const buildShareTitle = (title: string) => `【Voltrune】${title || '作品'}`

/** An installed app has no address that others could open: there it is the page's path. */
export const buildShareHref = (pagePath: string) =>
  location.protocol.startsWith('http') ? `${location.origin}${location.pathname}#${pagePath}` : pagePath

function buildSharePayload({ id, title, detailPath, imageUrl }: WorkShare): SharePayload {
  const pagePath = buildQueryUrl(detailPath, { id, isShare: 1 })
  return {
    pagePath,
    href: buildShareHref(pagePath),
    title: buildShareTitle(title),
    summary: `我在Voltrune制作了${title || '一个'}作品，你也来看看吧`,
    imageUrl: imageUrl || APP_SHARE.imageUrl,
  }
}

/** The picture that a work is shared with; one without a thumbnail goes with the app's own. */
export const resolveShareImageUrl = (path: string) => (path ? staticUrl(path) : APP_SHARE.imageUrl)

export async function openWorkShare(work: WorkShare): Promise<void> {
  const payload = buildSharePayload(work)
  if (!nativeHost().openShareMenu) return shareByDevice(payload, '作品链接已复制，快发给好友吧', payload.imageUrl)
  const card = work.miniProgramImageUrl || payload.imageUrl
  await openMenu('work share menu', payload, [await toChat(payload, card), TO_TIMELINE])
}

export async function openMiniProgramShare(invitation: Omit<SharePayload, 'href'>): Promise<void> {
  const imageUrl = invitation.imageUrl || APP_SHARE.imageUrl
  const payload = { ...invitation, imageUrl, href: buildShareHref(invitation.pagePath) }
  if (!nativeHost().openShareMenu) return shareByDevice(payload, '邀请链接已复制，快发给好友吧')
  await openMenu('mini program share menu', payload, [await toChat(payload, imageUrl)])
}

/** A browser has its device's own sheet, or else the link to paste anywhere. */
async function shareByDevice({ title, summary, href }: SharePayload, copied: string, picture?: string) {
  const files = picture ? await asFiles(picture) : undefined
  if (await share({ title, text: summary, url: href, files })) return
  await copyText(href).then(
    () => toast(copied),
    () => toast('链接没有复制成功，请再试一次'),
  )
}

async function asFiles(picture: string): Promise<File[] | undefined> {
  try {
    const content = await readFile(picture)
    return [new File([content], `voltrune.${content.type.split('/')[1] ?? 'jpg'}`, { type: content.type })]
  } catch (error) {
    console.warn('The picture is left out of what is shared', error)
  }
}

type MenuEntry = ShareMenu['menus'][number]

const toChat = async ({ pagePath, href }: SharePayload, picture: string): Promise<MenuEntry> => ({
  text: '微信好友',
  img: '/static/app/icon/wechat-share.png',
  share: {
    provider: 'weixin',
    scene: 'WXSceneSession',
    type: 5,
    imageUrl: await forHost(picture),
    miniProgram: { id: miniProgramId, path: pagePath, webUrl: href, type: 0 },
  },
})

const TO_TIMELINE: MenuEntry = {
  text: '微信朋友圈',
  img: '/static/app/icon/timeline-share.png',
  share: { provider: 'weixin', scene: 'WXSceneTimeline', type: 2 },
}

/** The native side can't read the files that the app holds. */
const forHost = async (picture: string) =>
  picture.startsWith('kit-file:') ? blobToDataUrl(await readFile(picture)) : picture

let menuIsOpen = false

async function openMenu(name: string, { title, summary, href, imageUrl }: SharePayload, menus: MenuEntry[]) {
  if (!/^https?:\/\//.test(href)) {
    console.warn('作品分享缺少 workShareH5BaseUrl，微信好友/朋友圈链接分享可能失败')
  }
  const picture = await forHost(imageUrl)
  menuIsOpen = true
  try {
    const content = { type: 0, href, title, summary, imageUrl: picture } as const
    const outcome = await nativeHost().openShareMenu!({ ...content, menus, cancelText: '取消分享', needs: 'weixin' })
    console.log(name, outcome)
  } catch (error) {
    console.warn(name, error)
  } finally {
    menuIsOpen = false
  }
}

/** True when the menu was open and is gone now: then "back" has done its work. */
export function closeShareMenu(): boolean {
  const hide = nativeHost().closeShareMenu
  if (!menuIsOpen || !hide) return false
  hide()
  menuIsOpen = false
  return true
}
