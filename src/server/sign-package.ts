import { createHash, sign } from 'node:crypto'
import { signedText } from '#records/app-update.ts'

/** The two fields by which installed apps recognise a package as ours. The key stays with whoever makes releases. */
export function signPackage(content: Uint8Array, versionCode: number, key: string | Buffer) {
  const packageHash = createHash('sha256').update(content).digest('hex')
  const text = Buffer.from(signedText({ packageHash, versionCode }))
  return { packageHash, signature: sign('sha256', text, { key, dsaEncoding: 'ieee-p1363' }).toString('base64') }
}
