/**
 * Works come from strangers, and whoever opens one must not call at addresses of their choice: only pictures that lie
 * in the work itself or among our own files are shown.
 */
export function pictureAddress({ cloudImgUrl, imgUrl }: Readonly<Record<string, unknown>>): string {
  if (typeof cloudImgUrl === 'string' && cloudImgUrl)
    return `/files/${cloudImgUrl.split('/').map(encodeURIComponent).join('/')}`
  return typeof imgUrl === 'string' && /^(data:image\/|blob:|\/(?![/\\]))/.test(imgUrl) ? imgUrl : ''
}
