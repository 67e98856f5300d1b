import { createHash, createPrivateKey, sign } from 'node:crypto'
import { signedText } from '#records/app-update.ts'

/** The two fields by which installed apps recognise a package as ours. The key stays with whoever makes releases. */
export function signPackage(content: Uint8Array, versionCode: number, pem: string | Buffer) {
  if (!Number.isSafeInteger(versionCode) || versionCode < 0) throw new Error('The version code must be a whole number.')
  const key = createPrivateKey(pem)
  if (key.asymmetricKeyDetails?.namedCurve !== 'prime256v1') {
    throw new Error('The key must be an EC key on the curve P-256: installed apps know no others.')
  }
  const packageHash = createHash('sha256').update(content).digest('hex')
  const text = Buffer.from(signedText({ packageHash, versionCode }))
  return { packageHash, signature: sign('sha256', text, { key, dsaEncoding: 'ieee-p1363' }).toString('base64') }
}
