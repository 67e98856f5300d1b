/** Where pictures of the cloud are found. What people upload is stored as a path and made an address only to be shown. */
import { staticUrl } from '#kit/cloud.ts'

export const DEFAULT_AVATAR = '/static/img/avatar.png'

/** A picture of a user; ones from other services may still be whole addresses. */
export function avatarUrl(avatar: string | undefined): string {
  if (!avatar) return DEFAULT_AVATAR
  return /^https?:\/\//i.test(avatar) ? avatar : staticUrl(avatar)
}

/** The small picture of a component, by its file name. */
export const spriteThumbUrl = (name: string) => staticUrl(`sprite-thumb/${name}`)
