import { generateKeyPairSync, type KeyObject, webcrypto } from 'node:crypto'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { signedText } from '#records/app-update.ts'
import { readReleases } from '#server/releases.ts'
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
  ...(mode === 'wgt' && { packageHash: 'a'.repeat(64), signature: `${'A'.repeat(86)}==` }),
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

test('a browser is offered nothing: it has the newest pages already', async () => {
  const report = { platform: 'android', packageVersionCode: 1, installed: false }
  expect((await cloud.call('app-update', 'check', report)).data).toMatchObject({ mode: 'none', hasUpdate: false })
})

const faulty: [string, object][] = [
  ['platform must be "ios" or "android"', { platform: 'Android' }],
  ['mode must be "native" or "wgt"', { mode: 'WGT' }],
  ['versionCode must be a whole number', { versionCode: '12' }],
  ['forceUpdate must be true or false', { forceUpdate: 'no' }],
  ['packageUrl must begin with https://', { mode: 'wgt', packageUrl: 'http://example.com/12.wgt' }],
  ['packageUrl must be a link to a store or begin with https://', { packageUrl: undefined }],
  ['packageHash must be what sign-package.mjs prints', { mode: 'wgt' }],
]
test('a faulty entry is named and costs only itself', async () => {
  const file = join(cloud.settings.dataDir, 'faulty.json')
  const sound = release('ios', 'native', 3)
  await writeFile(file, JSON.stringify([...faulty.map(([, fields]) => ({ ...sound, ...fields })), null, sound]))
  const { releases, faults } = await readReleases(file)
  expect(releases).toMatchObject([sound])
  const told = [...faulty.map(([fault]) => fault), 'it must be a record']
  expect(faults).toEqual(told.map((fault, index) => `Entry ${index + 1} of ${file} is offered to nobody: ${fault}`))

  for (const content of ['[', '{}']) {
    await writeFile(file, content)
    expect(await readReleases(file)).toMatchObject({ releases: [], faults: { length: 1 } })
  }
})

test('only versions and keys that installed apps understand are signed', () => {
  const pem = (key: KeyObject) => key.export({ type: 'pkcs8', format: 'pem' })
  const good = pem(generateKeyPairSync('ec', { namedCurve: 'P-256' }).privateKey)
  for (const code of [Number('abc'), 1.5, -1])
    expect(() => signPackage(Buffer.from('x'), code, good)).toThrow('version')
  const rsa = generateKeyPairSync('rsa', { modulusLength: 2048 }).privateKey
  const p384 = generateKeyPairSync('ec', { namedCurve: 'P-384' }).privateKey
  for (const key of [rsa, p384]) expect(() => signPackage(Buffer.from('x'), 1, pem(key))).toThrow('P-256')
})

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
