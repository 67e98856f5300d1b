/** Whether a downloaded package of scripts and pages is ours. Nothing is installed that fails here. */
import { signedText, type UpdateReply } from '#records/app-update.ts'

const ALGORITHM = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' }

/** The body of a key in PEM form, with or without its first and last line. */
const bytesOf = (base64: string) =>
  Uint8Array.from(atob(base64.replace(/-----[^-]+-----|\s/g, '')), (char) => char.charCodeAt(0))

export async function checkPackage(
  content: ArrayBuffer,
  offer: Pick<UpdateReply, 'packageHash' | 'signature' | 'versionCode'>,
  publicKey: string,
) {
  if (!publicKey) throw new Error('应用没有更新公钥，无法验证资源包')
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', content))
  const packageHash = Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')
  const key = await crypto.subtle.importKey('spki', bytesOf(publicKey), ALGORITHM, false, ['verify'])
  // The text is made from what was downloaded, not from what the reply says of it.
  const text = new TextEncoder().encode(signedText({ packageHash, versionCode: offer.versionCode }))
  if (!(await crypto.subtle.verify(ALGORITHM, key, bytesOf(offer.signature), text))) {
    throw new Error('资源包签名无效')
  }
}
