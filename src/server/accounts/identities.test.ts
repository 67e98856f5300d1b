import { generateKeyPairSync } from 'node:crypto'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { runJobs } from '#server/jobs.ts'
import { standIns } from '#server/services/stand-ins.ts'
import { type Reply, testCloud } from '#server/testing.ts'
import { CLEARED } from './deletion.ts'

const HOUR = 60 * 60_000

const outside = standIns(() => cloud.now())
let cloud: Awaited<ReturnType<typeof testCloud>>
beforeAll(async () => {
  cloud = await testCloud({ fetch: outside.fetch })
  Object.assign(cloud.settings, outside.settings)
})
afterAll(() => cloud.close())

const users = (type: string, data: object = {}) => cloud.call('users-app', type, data)
const reason = ({ success, data }: Reply) => (success === 0 ? 'ok' : data.reasonCode)
const apple = (subject: string, identityToken = outside.identityToken(subject)) => ({
  identityToken,
  authorizationCode: `code-of-${subject}`,
})

test('WeChat opens an account with name and picture, and finds it again', async () => {
  const first = (await users('loginByWeixin', { code: 'code-of-wang' })).data
  expect(first.userInfo).toMatchObject({ userName: '小王', avatar: expect.stringMatching(/^image-avatar\//) })
  expect((await cloud.request(`/files/${first.userInfo.avatar}`)).headers.get('Content-Type')).toBe('image/jpeg')
  expect((await users('loginByWeixin', { code: 'code-of-wang' })).data.userInfo).toEqual(first.userInfo)
  expect(reason(await users('loginByWeixin', { code: 'guessed' }))).toBe('WECHAT_IDENTITY_INVALID')
})

test('whoever WeChat tells nothing about comes in all the same', async () => {
  const { fetch } = cloud.cloud
  const log = vi.spyOn(console, 'error').mockReturnValue()
  cloud.cloud.fetch = async (url, init) =>
    String(url).includes('/userinfo') ? new Response('down', { status: 503 }) : fetch(url, init)
  const reply = await users('loginByWeixin', { code: 'code-of-silent' })
  cloud.cloud.fetch = fetch
  log.mockRestore()
  expect(reply.data.userInfo).toMatchObject({ userName: expect.stringMatching(/^用户/), avatar: '' })
})

test('two first sign-ins at the same moment open one account and leave one session', async () => {
  const replies = await Promise.all([1, 2, 3].map(() => users('loginByWeixin', { code: 'code-of-twin' })))
  expect(new Set(replies.map(({ data }) => data.userInfo._id)).size).toBe(1)
  const tokens = replies.map(({ data }) => data.sessionToken)
  const seen = await Promise.all(tokens.map((sessionToken) => users('getUserInfo', { sessionToken })))
  expect(seen.map(reason).sort()).toEqual(['SESSION_REPLACED', 'SESSION_REPLACED', 'ok'])
})

test('Apple opens an account for the subject of the token, whatever the request says', async () => {
  const fullName = { familyName: '李', givenName: '雷' }
  const first = (await users('loginByApple', { ...apple('lei'), user: 'somebody else', fullName })).data
  expect(first).toMatchObject({ identityVerified: true, databasePending: false })
  // Not the real name that Apple tells.
  expect(first.userInfo.userName).toMatch(/^用户/)
  const second = (await users('loginByApple', { ...apple('lei'), user: 'x' })).data
  expect(second.userInfo).toEqual(first.userInfo)
})

test('a forged, foreign or stale Apple token opens nothing', async () => {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const [head, , signature] = outside.identityToken('lei').split('.')
  const body = Buffer.from(JSON.stringify({ sub: 'lei' })).toString('base64url')
  const forgeries = {
    'signed by another key': outside.identityToken('lei', {}, privateKey),
    'for another app': outside.identityToken('lei', { aud: 'other.app' }),
    'from another issuer': outside.identityToken('lei', { iss: 'https://example.com' }),
    'past its time': outside.identityToken('lei', { exp: cloud.now() / 1000 - 1 }),
    'with a changed body': `${head}.${body}.${signature}`,
    'without a signature': `${Buffer.from('{"alg":"none"}').toString('base64url')}.${body}.`,
    'that is no token': 'x',
  }
  for (const [what, token] of Object.entries(forgeries)) {
    expect(reason(await users('loginByApple', apple('lei', token))), what).toBe('IDENTITY_INVALID')
  }
  const picked = { identityToken: outside.identityToken('lei'), authorizationCode: 'code-of-thief' }
  expect(reason(await users('loginByApple', picked))).toBe('IDENTITY_INVALID')
})

test('an identity is bound to one account, and an account to one of each kind', async () => {
  const ann = await cloud.signIn('13800000001')
  const ben = await cloud.signIn('13800000002')
  const bind = async (person: typeof ann, type: string, data: object) =>
    reason(await person.call('users-app', type, data))
  expect(await bind(ann, 'bindWechat', { code: 'code-of-ann' })).toBe('ok')
  expect(await bind(ben, 'bindWechat', { code: 'code-of-ann' })).toBe('WECHAT_ALREADY_BOUND')
  expect(await bind(ann, 'bindWechat', { code: 'code-of-other' })).toBe('WECHAT_REBIND_NOT_SUPPORTED')
  expect(await bind(ann, 'bindApple', apple('ann'))).toBe('ok')
  expect(await bind(ann, 'bindApple', apple('ann'))).toBe('ok')
  expect(await bind(ann, 'bindApple', apple('other'))).toBe('APPLE_REBIND_NOT_SUPPORTED')
  expect(await bind(ben, 'bindApple', apple('ann'))).toBe('APPLE_ALREADY_BOUND')
  expect(await bind(ann, 'bindPhoneSendCode', { phoneNumber: '13800000003' })).toBe('PHONE_REBIND_NOT_SUPPORTED')
  expect((await ann.call('users-app', 'getBindings')).data.bindings).toEqual({
    phone: { phoneNumber: '13800000001' },
    wechat: { bound: true },
    apple: { bound: true },
  })
})

test('a phone is bound with a code, and only while nobody else has it', async () => {
  const { sessionToken } = (await users('loginByWeixin', { code: 'code-of-zhao' })).data
  const mine = (type: string, data: object) => users(type, { ...data, sessionToken })
  expect(reason(await mine('bindPhoneSendCode', { phoneNumber: '13800000001' }))).toBe('PHONE_ALREADY_BOUND')
  const phoneNumber = '13800000004'
  const { flowId } = (await mine('bindPhoneSendCode', { phoneNumber })).data
  const proof = { flowId, verificationCode: cloud.codes.get(phoneNumber) }
  // The code is for binding: it doesn't sign anyone in.
  expect(reason(await users('loginBySms', proof))).toBe('AUTH_FLOW_INVALID')
  expect((await mine('bindPhone', { verificationCode: '1234' })).message).toBe('缺少绑定流程标识')
  expect((await mine('bindPhone', proof)).data).toEqual({ phoneNumber })
  expect((await mine('getUserInfo', {})).data).toMatchObject({ phoneNumber, userName: '小王' })
})

test('a code for binding that a stranger asked for serves the account of who has the phone', async () => {
  const [stranger, owner] = await Promise.all(
    ['code-of-qian', 'code-of-sun'].map(async (code) => {
      const { sessionToken } = (await users('loginByWeixin', { code })).data
      return (type: string, data: object) => users(type, { ...data, sessionToken })
    }),
  )
  const phoneNumber = '13800000014'
  const asked = (await stranger!('bindPhoneSendCode', { phoneNumber })).data
  const verificationCode = cloud.codes.get(phoneNumber)
  const known = (await owner!('bindPhoneSendCode', { phoneNumber })).data
  // Nobody else's flow is of use, whoever has the code.
  expect(reason(await owner!('bindPhone', { flowId: asked.flowId, verificationCode }))).toBe('AUTH_FLOW_INVALID')
  expect((await owner!('bindPhone', { flowId: known.flowId, verificationCode })).data).toEqual({ phoneNumber })
  expect(reason(await stranger!('bindPhone', { flowId: asked.flowId, verificationCode }))).toBe('AUTH_FLOW_REPLAYED')
})

test('a deletion waits three days, can be cancelled until then, and clears everything', async () => {
  const { id, call } = await cloud.signIn('13800000005')
  const own = async (type: string, data: object = {}) => call('users-app', type, data)
  const status = async () => (await own('getUserInfo')).data.accountStatus
  await own('bindApple', apple('five'))
  await cloud.db.query(`update users set apple_authorisation = null where id = $1`, [id])
  expect(reason(await own('requestAccountDeletion'))).toBe('APPLE_REAUTH_REQUIRED')
  await own('bindApple', apple('five'))

  const requested = (await own('requestAccountDeletion')).data
  expect(requested.accountStatus).toBe('pending_deletion')
  expect(reason(await own('requestAccountDeletion'))).toBe('ACCOUNT_DELETION_NOT_ALLOWED')
  expect(reason(await own('updateUserBaseInfo', { userName: 'x' }))).toBe('ACCOUNT_NOT_ACTIVE')
  expect((await own('getAccountDeletionStatus')).data).toMatchObject({ canCancel: true })
  expect((await own('cancelAccountDeletion')).success).toBe(0)
  cloud.pass(73 * HOUR)
  await runJobs(cloud.cloud)
  expect(await status()).toBe('active')

  await own('requestAccountDeletion')
  cloud.pass(71 * HOUR)
  await runJobs(cloud.cloud)
  // Whoever changes their mind signs in again, and is told.
  const { userInfo, sessionToken } = (await users('loginByApple', apple('five'))).data
  expect(userInfo).toMatchObject({ _id: id, accountStatus: 'pending_deletion' })

  cloud.pass(HOUR)
  outside.appleDown(true)
  await runJobs(cloud.cloud)
  expect((await users('getUserInfo', { sessionToken })).data).toMatchObject({
    accountStatus: 'deleted',
    phoneNumber: '',
    userName: '',
  })
  expect(reason(await users('cancelAccountDeletion', { sessionToken }))).toBe('ACCOUNT_DELETION_COMPLETED')
  expect(outside.revoked).toEqual([])
  outside.appleDown(false)
  cloud.pass(25 * HOUR)
  await runJobs(cloud.cloud)
  expect(outside.revoked).toEqual(['refresh-five'])
  // The number is free again: it opens a new account.
  expect((await cloud.signIn('13800000005')).id).not.toBe(id)
})

test('an account that can’t be deleted yet does not keep the others', async () => {
  const [stuck, free] = [await cloud.signIn('13800000006'), await cloud.signIn('13800000007')]
  await cloud.db.query(
    `insert into works (id, kind, user_id, title, image_url, config, sprites, sprite_count, scene_type, created_at, updated_at)
     values ('held', 'wiring', $1, '', '', '', '', 0, '1', now(), now())`,
    [stuck.id],
  )
  await cloud.db.query(`create table holds as select 'held' as work_id`)
  await cloud.db.query('alter table holds add foreign key (work_id) references works (id)')
  for (const { call } of [stuck, free]) await call('users-app', 'requestAccountDeletion')
  cloud.pass(73 * HOUR)
  const log = vi.spyOn(console, 'error').mockReturnValue()
  await runJobs(cloud.cloud)
  expect(log).toHaveBeenCalledTimes(1)
  log.mockRestore()
  const states = await Promise.all([stuck, free].map(({ call }) => call('users-app', 'getUserInfo')))
  expect(states.map(({ data }) => data.accountStatus)).toEqual(['deleting', 'deleted'])
  await cloud.db.query('drop table holds')
})

test('every table with rows of users is cleared with their account', async () => {
  const tables = await cloud.db.query<{ name: string }>(
    `select distinct table_name as name from information_schema.columns
     where column_name = 'user_id' and table_schema = current_schema() order by 1`,
  )
  const statements = CLEARED.join('\n')
  const isCleared = ({ name }: { name: string }) =>
    [`delete from ${name} `, `update ${name} set user_id = null`].some((start) => statements.includes(start))
  const left = tables.filter((table) => !isCleared(table)).map(({ name }) => name)
  // Sessions stay for a while, to tell devices that are still signed in.
  expect(left).toEqual(['sessions'])
})
