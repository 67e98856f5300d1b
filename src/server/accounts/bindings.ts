/*
 * Tells which phone number, WeChat and Apple identity an account has, and binds new ones. Each
 * kind is first proved, by a code sent to the phone or through the service, and only then does a
 * transaction begin in which `bind` decides whether the account may have it. Nothing is replaced:
 * an account that has another identity of that kind is refused.
 */
import { Refusal } from '#records/parse.ts'
import { parsePhoneNumber } from '#records/user.ts'
import { type Actions, Answer, active, signedIn } from '#server/actions.ts'
import type { Queries } from '#server/database/database.ts'
import { appleIdentity } from '#server/services/apple.ts'
import { weChatIdentity } from '#server/services/wechat.ts'
import { checkPhoneCode, sendPhoneCode, useFlow } from './phone-flows.ts'
import { type Identity, lockIdentity, type User, usersWith } from './users.ts'

/** Why an identity can't be bound: another account has it, or this account has another. */
const REFUSALS = {
  phone_number: {
    taken: () => new Refusal('该手机号已绑定其他账号', 'PHONE_ALREADY_BOUND'),
    full: () => new Refusal('当前账号已绑定手机号，暂不支持更换', 'PHONE_REBIND_NOT_SUPPORTED'),
  },
  wechat_id: {
    taken: () => new Refusal('该微信已绑定其他账号', 'WECHAT_ALREADY_BOUND'),
    full: () => new Refusal('当前账号已绑定微信，暂不支持更换', 'WECHAT_REBIND_NOT_SUPPORTED'),
  },
  apple_id: {
    taken: () => new Refusal('该 Apple 账户已绑定其他账号', 'APPLE_ALREADY_BOUND'),
    full: () => new Refusal('当前账号已绑定其他 Apple 账户，暂不支持更换', 'APPLE_REBIND_NOT_SUPPORTED'),
  },
}

/** What an account can be entered with. */
export const bindings = {
  getBindings: signedIn(async (_data, { user }) => ({
    bindings: {
      phone: { phoneNumber: user.phoneNumber ?? '' },
      wechat: { bound: user.weChatId !== null },
      apple: { bound: user.appleId !== null },
    },
  })),

  bindPhoneSendCode: active(async (data, call) => {
    const phoneNumber = parsePhoneNumber(data)
    if (call.user.phoneNumber) throw REFUSALS.phone_number.full()
    // Spares a message to a number that can't be bound. It holds no lock, so `bind` looks again
    // later.
    const owners = await usersWith(call.db, { column: 'phone_number', value: phoneNumber })
    if (owners.length) throw REFUSALS.phone_number.taken()
    return sendPhoneCode(call, 'bind', phoneNumber, call.user.id)
  }),

  bindPhone: active(async (data, call) => {
    const flow = await checkPhoneCode(call, data, 'bind')
    // A flow that was begun by another account is refused even with the right code; one that names
    // no user passes.
    if (flow.userId && flow.userId !== call.user.id) {
      throw new Refusal('验证流程无效，请重新获取验证码', 'AUTH_FLOW_INVALID')
    }
    // One transaction for both, so that the flow is used up only if the number is bound.
    await call.db.tx(async (queries) => {
      await useFlow(queries, flow, call.now())
      await bind(queries, call.user, { column: 'phone_number', value: flow.phoneNumber })
    })
    return new Answer('手机号绑定成功', { phoneNumber: flow.phoneNumber })
  }),

  bindWechat: active(async (data, call) => {
    const { id } = await weChatIdentity(call, data)
    await call.db.tx((queries) => bind(queries, call.user, { column: 'wechat_id', value: id }))
    return new Answer('微信绑定成功', { bound: true })
  }),

  /** Also renews the authorisation of an Apple account that is bound already. */
  bindApple: active(async (data, call) => {
    const { subject, authorisation } = await appleIdentity(call, data)
    await call.db.tx(async (queries) => {
      // Passes as well when this very identity is bound already, and then only the authorisation
      // below changes.
      await bind(queries, call.user, { column: 'apple_id', value: subject })
      await queries.query('update users set apple_authorisation = $2 where id = $1', [call.user.id, authorisation])
    })
    return new Answer('Apple 绑定成功', { bound: true })
  }),
} satisfies Partial<Actions<'usersV2'>>

/** Gives an identity to a user. It must be free or theirs, and they must have no other of its kind. */
async function bind(queries: Queries, user: User, identity: Identity) {
  const { column, value } = identity
  // Locked before looking: otherwise two accounts that claim the same identity at once could both
  // find it free.
  await lockIdentity(queries, identity)
  const owners = await usersWith(queries, identity)
  if (owners.some(({ id }) => id !== user.id)) throw REFUSALS[column].taken()
  // The column can't be a placeholder, so it is written into the query; it comes from the literals
  // above, not from the request. An empty column coalesces to the new value and matches, the same
  // value matches too, and a different one leaves no row to update. The row itself is asked
  // because `user` was read before the transaction.
  const bound = await queries.query(
    `update users set ${column} = $2 where id = $1 and coalesce(${column}, $2) = $2 returning id`,
    [user.id, value],
  )
  if (!bound.length) throw REFUSALS[column].full()
}
