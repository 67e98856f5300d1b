/*
 * Runs the update check, the prompt for the store and the install of new scripts against a mocked
 * cloud, mocked dialogs and a stubbed host package. `offer` builds a reply that passes as valid,
 * which the tests change field by field, and `answer` lets the cloud return it. Hashes, keys and
 * signatures are real, so the check of a package runs as it does in the app. The pending offer is
 * module state and outlives a test, so it is cleared along with the mocks before the next.
 */
import { webcrypto } from 'node:crypto'
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { openExternal } from '#kit/device.ts'
import { showModal, toast } from '#kit/dialogs.ts'
import { signedText, type UpdateReply } from '#records/app-update.ts'
import {
  applyResourceUpdate,
  checkAppUpdate,
  collectVersionInfo,
  promptPackageUpdate,
  updatePrompt,
} from './app-update.ts'
import { APP_VERSION } from './app-version.ts'

// Vitest lifts these calls above the imports, so app-update.ts gets the mocks as it loads.
vi.mock('#kit/dialogs.ts', () => ({ showModal: vi.fn(), toast: vi.fn(), showLoading: () => () => {} }))
vi.mock('#kit/device.ts', () => ({ openExternal: vi.fn(), platform: () => 'android' }))
vi.mock('#common/cloud-session.ts', () => ({ CloudSession: { call: vi.fn() } }))

const call = vi.mocked(CloudSession.call)
/**
 * `applyResourceUpdate` catches what goes wrong and shows the same toast for it all; only the log
 * tells one reason from another.
 */
const errors = vi.spyOn(console, 'error')
const installed = { installResources: vi.fn(), restart: vi.fn() }

const offer = (fields: Partial<UpdateReply>): UpdateReply => ({
  mode: 'native',
  hasUpdate: true,
  versionCode: 12,
  versionName: '1.2',
  packageUrl: 'https://example.com/app',
  forceUpdate: false,
  updateTitle: '',
  releaseNotes: '',
  packageHash: '',
  signature: '',
  ...fields,
})
/**
 * The cast lets through replies that break the type, which the tests of refusal need.
 */
const answer = (reply: unknown) => call.mockResolvedValue(reply as never)

beforeEach(() => {
  vi.mocked(showModal).mockReset().mockResolvedValue(true)
  for (const mock of [toast, openExternal, call, ...Object.values(installed)]) vi.mocked(mock).mockReset()
  errors.mockReset().mockReturnValue()
  updatePrompt.pending = null
  // Without `openUrl` here the store link goes to the mocked `openExternal`. Without `resources`
  // the installed scripts count as version 1, that of `APP_VERSION`, so an offer of 12 is newer.
  vi.stubGlobal('window', { nativeHost: { package: installed } })
})
afterEach(() => vi.unstubAllGlobals())

test('the app reports the package it runs in, and the scripts that have replaced its own', async () => {
  const resources = async () => ({ version: '1.3', versionCode: '13' })
  // Version codes may come as text and with a fraction: '12.9' is cut to 12, not rounded to 13.
  vi.stubGlobal('window', { nativeHost: { package: { appId: 'it', version: '1.2', versionCode: '12.9', resources } } })
  expect(await collectVersionInfo()).toEqual({
    appId: 'it',
    installed: true,
    platform: 'android',
    packageVersionName: '1.2',
    packageVersionCode: 12,
    resourceVersionName: '1.3',
    resourceVersionCode: 13,
  })
})

describe('what the cloud may answer', () => {
  const invalid: [string, unknown][] = [
    ['no answer', null],
    ['an update of no kind', offer({ mode: 'none' })],
    ['an unknown kind', { ...offer({}), mode: 'exe' }],
    ['plain http', offer({ packageUrl: 'http://example.com/app' })],
    ['a script as a link', offer({ packageUrl: 'javascript:alert(1)//https://' })],
    ['no version', { ...offer({}), versionCode: undefined }],
    ['a negative version', offer({ versionCode: -1 })],
  ]
  for (const [name, reply] of invalid) {
    test(`${name} is refused`, async () => {
      answer(reply)
      await expect(checkAppUpdate()).rejects.toThrow('更新检查返回数据无效')
      expect(showModal).not.toHaveBeenCalled()
    })
  }

  test('nothing new: false, without a word', async () => {
    answer({ mode: 'none', hasUpdate: false })
    expect(await checkAppUpdate()).toBe(false)
    expect(showModal).not.toHaveBeenCalled()
  })

  test('two who ask at once share one question', async () => {
    answer({ mode: 'none', hasUpdate: false })
    // The second call comes while the first is still under way and gets its promise. Once that
    // settles it is forgotten, so the later check asks the cloud again: two calls for three
    // checks.
    await Promise.all([checkAppUpdate(), checkAppUpdate()])
    expect(call).toHaveBeenCalledTimes(1)
    await checkAppUpdate()
    expect(call).toHaveBeenCalledTimes(2)
  })
})

describe('a whole new package', () => {
  test('leads to the store, whose link may have blanks and capitals', async () => {
    answer(offer({ packageUrl: ' ITMS-APPS://example.com/app' }))
    expect(await checkAppUpdate()).toBe(true)
    expect(openExternal).toHaveBeenCalledWith('ITMS-APPS://example.com/app')
  })

  test('can be put off unless it is forced; then it stays pending', async () => {
    // The modal is confirmed here, yet the offer stays pending: opening the store doesn't prove
    // that anything was installed.
    await promptPackageUpdate(offer({ forceUpdate: true }))
    expect(showModal).toHaveBeenLastCalledWith(expect.objectContaining({ cancelText: null }))
    expect(updatePrompt).toMatchObject({ pending: { versionCode: 12 }, showing: false })
    // Putting off the second offer clears what the forced one left pending.
    vi.mocked(showModal).mockResolvedValue(false)
    await promptPackageUpdate(offer({}))
    expect(showModal).toHaveBeenLastCalledWith(expect.objectContaining({ cancelText: '稍后更新' }))
    expect(updatePrompt.pending).toBeNull()
  })
})

describe('new scripts for the installed package', () => {
  const content = new TextEncoder().encode('new scripts')
  const ALGORITHM = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' }
  let signed: Pick<UpdateReply, 'packageHash' | 'signature'>
  let status = 200

  beforeAll(async () => {
    const { privateKey, publicKey } = await webcrypto.subtle.generateKey(ALGORITHM, true, ['sign', 'verify'])
    const spki = Buffer.from(await webcrypto.subtle.exportKey('spki', publicKey)).toString('base64')
    // `bytesOf` has to strip the first and last line and the breaks before it decodes the key. The
    // key is read at each install, so setting it after the import is early enough.
    vi.stubEnv('VITE_UPDATE_PUBLIC_KEY', `-----BEGIN PUBLIC KEY-----\n${spki}\n-----END PUBLIC KEY-----`)
    const packageHash = Buffer.from(await webcrypto.subtle.digest('SHA-256', content)).toString('hex')
    // The signature covers hash and version together, so it holds for these bytes as version 12
    // only.
    const text = Buffer.from(signedText({ packageHash, versionCode: 12 }))
    const signature = Buffer.from(await webcrypto.subtle.sign(ALGORITHM, privateKey, text)).toString('base64')
    signed = { packageHash, signature }
  })
  beforeEach(() => {
    status = 200
    // `status` is read when the download starts, so a test can still change it after this setup.
    vi.stubGlobal('fetch', async () => new Response(content, { status }))
  })
  const update = (fields: Partial<UpdateReply> = {}) =>
    applyResourceUpdate(offer({ mode: 'wgt', ...signed, ...fields }))

  test('are installed when they are ours, and run after a restart', async () => {
    await update()
    // Comes first because a failed install doesn't reject: the log would show why the expectations
    // below fail.
    expect(errors).not.toHaveBeenCalled()
    expect(installed.installResources).toHaveBeenCalledWith(expect.any(Blob), { force: false })
    expect(showModal).toHaveBeenCalledWith(expect.objectContaining({ title: '更新完成', confirmText: '立即重启' }))
    expect(installed.restart).toHaveBeenCalled()
  })

  // Version 13 changes the signed text, so the signature made for 12 no longer fits. 'AAAA' is
  // proper base64 and thus fails in the verification, not in the decoding. An equal version is
  // refused too, since the new one must be greater.
  const refused: [string, () => Partial<UpdateReply>, string][] = [
    ['an old package under a new number', () => ({ versionCode: 13 }), '签名无效'],
    ['a signature that is none', () => ({ signature: 'AAAA' }), '签名无效'],
    ['no newer than the installed ones', () => ({ versionCode: APP_VERSION.versionCode }), '不比已安装的版本新'],
    ['plain http', () => ({ packageUrl: 'http://example.com/12.wgt' }), '必须使用 https'],
    [
      'a download that fails',
      () => {
        status = 404
        return {}
      },
      'HTTP 404',
    ],
  ]
  for (const [name, fields, reason] of refused) {
    test(`${name}: nothing is installed`, async () => {
      // `fields()` runs before the update begins, which is how the 404 is in place by the time of
      // the fetch.
      await update(fields())
      expect(installed.installResources).not.toHaveBeenCalled()
      expect(String(errors.mock.calls[0]?.[1])).toContain(reason)
      expect(toast).toHaveBeenCalledWith('资源更新失败，请稍后重试')
    })
  }
})
