/**
 * Files that the app has picked or made, by a path of the kit's own, for code that passes files on as texts.
 * They live as long as the app runs.
 */
const PREFIX = 'kit-file://'
const files = new Map<string, File>()
let count = 0

/** Gives the path under which the file can be read from now on; it ends with the file's name. */
export function keepFile(content: Blob, name: string): string {
  const path = `${PREFIX}${++count}/${name.replace(/[/?#]/g, '_')}`
  files.set(path, new File([content], name, { type: content.type }))
  return path
}

export function removeFile(path: string) {
  files.delete(path)
}

export const isKeptFile = (path: string) => path.startsWith(PREFIX)

/** The file behind a path: one that was kept, or one that comes with the app. */
export async function readFile(path: string): Promise<Blob> {
  if (isKeptFile(path)) {
    const file = files.get(path)
    if (!file) throw new Error('文件不存在或已失效')
    return file
  }
  const response = await fetch(path)
  if (!response.ok) throw new Error(`文件读取失败：${response.status}`)
  return response.blob()
}

export function blobToDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}

/** Reads no network: a policy on connections can't refuse it. */
export function dataUrlToBlob(dataUrl: string): Blob {
  const match = /^data:([^;,]*)(;base64)?,(.*)$/.exec(dataUrl)
  if (!match) throw new Error('导出图片数据格式不正确')
  const [, type, base64, body = ''] = match
  const bytes = base64 ? base64ToBytes(body) : new TextEncoder().encode(decodeURIComponent(body))
  return new Blob([bytes], { type: type || 'image/png' })
}

/** Letter by letter: `Uint8Array.from` takes twenty times as long, and a phone stands still meanwhile. */
export function base64ToBytes(base64: string): Uint8Array<ArrayBuffer> {
  const letters = atob(base64)
  const bytes = new Uint8Array(letters.length)
  for (let at = 0; at < letters.length; at++) bytes[at] = letters.charCodeAt(at)
  return bytes
}
