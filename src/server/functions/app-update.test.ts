import { generateKeyPairSync, webcrypto } from 'node:crypto'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { signedText } from '#records/app-update.ts'
import { signPackage } from '#server/sign-package.ts'
import { testCloud } from '#server/testing.ts'

let cloud: Awaited<ReturnType<typeof testCloud>>
const release = (platform: string, mode: string, versionCode: number, minPackageVersionCode = 0) => ({
  platform,
  mode,
  versionCode,
  minPackageVersionCode,
  versionName: `v${versionCode}`,
  packageUrl: 'https://example.com/package',
})
beforeAll(async () => {
  cloud = await testCloud()
  cloud.settings.releasesFile = join(cloud.settings.dataDir, 'releases.json')
  const releases = [
    release('android', 'native', 20),
    release('android', 'wgt', 25, 20),
    release('android', 'wgt', 27, 20),
    release('android', 'wgt', 30, 40),
    release('ios', 'native', 10),
  ]
  await writeFile(cloud.settings.releasesFile, JSON.stringify(releases))
})
afterAll(() => cloud.close())

const cases: [string, string, number, number | undefined, string, number][] = [
  ['an old package gets a whole new one', 'android', 19, 26, 'native', 20],
  ['a new package gets the newest scripts that run in it', 'android', 20, 25, 'wgt', 27],
  ['scripts are never replaced by older ones', 'android', 20, 28, 'none', 28],
  ['without installed scripts those of the package count', 'android', 26, undefined, 'wgt', 27],
  ['other platforms have their own packages', 'ios', 10, 10, 'none', 10],
]
for (const [name, platform, packageVersionCode, resourceVersionCode, mode, versionCode] of cases) {
  test(name, async () => {
    const { data } = await cloud.call('app-update', 'check', { platform, packageVersionCode, resourceVersionCode })
    expect(data).toMatchObject({ mode, versionCode, hasUpdate: mode !== 'none' })
  })
}

test('the signature of a package is one that a browser can verify, for this version only', async () => {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const pem = privateKey.export({ type: 'pkcs8', format: 'pem' })
  const { packageHash, signature } = signPackage(Buffer.from('package'), 7, pem)
  const algorithm = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' }
  const spki = publicKey.export({ type: 'spki', format: 'der' })
  const key = await webcrypto.subtle.importKey('spki', spki, algorithm, false, ['verify'])
  const verify = (versionCode: number) => {
    const text = Buffer.from(signedText({ packageHash, versionCode }))
    return webcrypto.subtle.verify(algorithm, key, Buffer.from(signature, 'base64'), text)
  }
  expect([await verify(7), await verify(8)]).toEqual([true, false])
})
