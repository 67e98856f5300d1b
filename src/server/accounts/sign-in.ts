import { Refusal, text } from '#records/parse.ts'
import { randomId } from '#records/random-id.ts'
import { fittingName, parsePhoneNumber } from '#records/user.ts'
import { type Actions, Answer } from '#server/actions.ts'
import type { Call } from '#server/cloud.ts'
import type { Queries } from '#server/database/database.ts'
import { storeAvatar } from '#server/files/storage.ts'
import { logError } from '#server/log.ts'
import { hash, sameHash } from '#server/secrets.ts'
import { appleIdentity } from '#server/services/apple.ts'
import { weChatIdentity, weChatPicture, weChatProfile } from '#server/services/wechat.ts'
import { checkPhoneCode, openChoice, type PhoneFlow, sendPhoneCode, tryFlow, useFlow } from './phone-flows.ts'
import { openSession } from './sessions.ts'
import { createUser, type Identity, lockIdentity, toRecord, type User, usersWith } from './users.ts'

/** The three ways in. Whoever proves an identity for the first time gets an account: there is nowhere else to register. */
export const signIn = {
  loginBySmsSendCode: (data, call) => sendPhoneCode(call, 'login', parsePhoneNumber(data)),

  async loginBySms(data, call) {
    const flow = await checkPhoneCode(call, data, 'login')
    const phone: Identity = { column: 'phone_number', value: flow.phoneNumber }
    return call.db.tx(async (queries) => {
      await useFlow(queries, flow, call.now())
      await lockIdentity(queries, phone)
      const users = await usersWith(queries, phone)
      if (users.length > 1) return offerChoice(queries, call, flow, users)
      return admit(queries, call, users[0] ?? (await createUser(queries, phone, call.now())))
    })
  },

  async loginBySmsSelect(data, call) {
    const flow = await tryFlow(call.db, text(data, 'flowId', { max: 100 }), 'select', call.now())
    const nonce = text(data, 'flowNonce', { max: 100 })
    const ref = text(data, 'candidateRef', { max: 100 })
    const chosen = flow.candidates?.find((candidate) => candidate.ref === ref)
    if (!chosen || !sameHash(flow.codeHash ?? '', hash(nonce))) {
      throw new Refusal('账号选择信息无效，请重新进行手机登录', 'AUTH_FLOW_INVALID')
    }
    const phone: Identity = { column: 'phone_number', value: flow.phoneNumber }
    return call.db.tx(async (queries) => {
      await useFlow(queries, flow, call.now())
      await lockIdentity(queries, phone)
      const user = (await usersWith(queries, phone)).find(({ id }) => id === chosen.userId)
      if (!user) throw new Refusal('所选账号已不存在，请重新进行手机登录', 'ACCOUNT_NOT_FOUND')
      const admitted = await admit(queries, call, user)
      await queries.query('update users set phone_number = null where phone_number = $1 and id <> $2', [
        phone.value,
        user.id,
      ])
      return admitted
    })
  },

  async loginByWeixin(data, call) {
    const identity = await weChatIdentity(call, data)
    const key: Identity = { column: 'wechat_id', value: identity.id }
    const known = (await usersWith(call.db, key)).length > 0
    const profile = known ? undefined : await weChatProfile(call, identity)
    const answer = await enter(call, key, fittingName(profile?.userName))
    if (profile) answer.userInfo.avatar = await copyPicture(call, answer.userInfo._id, profile.picture)
    return answer
  },

  async loginByApple(data, call) {
    const { subject, authorisation } = await appleIdentity(call, data)
    // The name that Apple tells is the one on the passport; nobody asked to have it shown to strangers.
    const answer = await enter(call, { column: 'apple_id', value: subject })
    await call.db.query('update users set apple_authorisation = $2 where id = $1', [answer.userInfo._id, authorisation])
    return { ...answer, identityVerified: true, databasePending: false }
  },
} satisfies Partial<Actions<'usersV2'>>

/** Signs in whom an identity belongs to; opens their account if there is none. */
const enter = (call: Call, identity: Identity, userName = '') =>
  call.db.tx(async (queries) => {
    await lockIdentity(queries, identity)
    const [user] = await usersWith(queries, identity)
    return admit(queries, call, user ?? (await createUser(queries, identity, call.now(), userName)))
  })

/** An account that waits for its deletion may still come in: that is how it is cancelled. */
async function admit(queries: Queries, call: Call, user: User) {
  if (user.isBlocked) throw new Refusal('用户已被封禁', 'LOGIN_BLOCKED')
  return { ...(await openSession(queries, user.id, call.now())), userInfo: toRecord(user), user_not_found: false }
}

/** Older accounts may share a phone. The user keeps one; which one is asked under names that mean nothing elsewhere. */
async function offerChoice(queries: Queries, call: Call, { phoneNumber }: PhoneFlow, users: User[]) {
  const candidates = users.map((user) => ({ ref: randomId(), userId: user.id }))
  const choice = await openChoice(queries, call, phoneNumber, candidates)
  const accounts = users.map(({ userName, avatar }, index) => ({
    candidateRef: candidates[index]!.ref,
    userName,
    avatar,
  }))
  return new Answer('请选择要保留的历史账号', { needSelect: true as const, ...choice, accounts })
}

/** A picture that can't be had doesn't keep anyone out; the app then shows its own. */
async function copyPicture(call: Call, userId: string, address: string): Promise<string> {
  if (!address) return ''
  try {
    const avatar = await storeAvatar(call, userId, await weChatPicture(call, address))
    await call.db.query('update users set avatar = $2 where id = $1', [userId, avatar])
    return avatar
  } catch (error) {
    logError('The picture of a new account could not be copied', error)
    return ''
  }
}
