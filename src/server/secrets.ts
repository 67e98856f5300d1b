import { createCipheriv, createDecipheriv, createHash, hkdfSync, randomBytes, timingSafeEqual } from 'node:crypto'

/** A secret to hand out once; we keep only its hash. */
export const newToken = () => randomBytes(32).toString('base64url')

export const hash = (secret: string) => createHash('sha256').update(secret).digest('base64url')

export const sameHash = (one: string, other: string) =>
  one.length === other.length && timingSafeEqual(Buffer.from(one), Buffer.from(other))

const sealingKey = (secret: string) => Buffer.from(hkdfSync('sha256', secret, '', 'voltrune sealed texts', 32))

/** Encrypts a text that we must be able to read again; it opens only with the same secret. */
export function seal(secret: string, text: string): string {
  const iv = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', sealingKey(secret), iv)
  const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
  return [iv, cipher.getAuthTag(), sealed].map((part) => part.toString('base64url')).join('.')
}

/** Undefined when the text was sealed with another secret, or changed since. */
export function unseal(secret: string, sealed: string): string | undefined {
  const [iv, tag, text] = sealed.split('.').map((part) => Buffer.from(part, 'base64url'))
  if (!iv || !tag || !text) return undefined
  try {
    const decipher = createDecipheriv('aes-256-gcm', sealingKey(secret), iv).setAuthTag(tag)
    return Buffer.concat([decipher.update(text), decipher.final()]).toString('utf8')
  } catch {
    return undefined
  }
}
