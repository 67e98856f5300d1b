import { randomInt } from 'node:crypto'
import { type Input, Refusal, text } from '#records/parse.ts'
import type { Call } from '#server/cloud.ts'
import type { Database, Queries } from '#server/database/database.ts'
import { hash, newToken, sameHash } from '#server/secrets.ts'
import { usersWith } from './users.ts'

/** What someone may do who proves that a phone is theirs: sign in, or bind it to the account they are signed in to. */
type Purpose = 'login' | 'bind'

const MINUTE = 60 * 1000
const CODE_MS = 5 * MINUTE
/** Time to choose between several accounts of one phone. */
const CHOICE_MS = 5 * MINUTE
const MAX_TRIES = 5

interface Limit {
  columns: readonly ('phone_number' | 'address')[]
  within: number
  most: number
  message: string
  /** Codes that somebody has signed in with don't count. */
  unused?: boolean
}

/**
 * How often codes may be asked for one phone. The app allows one a minute, counted from the tap, so we count a little
 * less. What a stranger asks for from elsewhere hardly counts against the phone's owner; and whoever goes back and forth
 * between a phone and a tablet signs in each time.
 */
const OF_PHONE: readonly Limit[] = [
  { columns: ['phone_number', 'address'], within: 50 * 1000, most: 1, message: '验证码发送过于频繁' },
  {
    columns: ['phone_number', 'address'],
    within: 60 * MINUTE,
    most: 5,
    message: '该手机号获取验证码次数过多',
    unused: true,
  },
  {
    columns: ['phone_number', 'address'],
    within: 24 * 60 * MINUTE,
    most: 10,
    message: '该手机号今日获取验证码次数已达上限',
    unused: true,
  },
  { columns: ['phone_number'], within: 60 * MINUTE, most: 20, message: '该手机号获取验证码次数过多' },
  { columns: ['phone_number'], within: 24 * 60 * MINUTE, most: 50, message: '该手机号今日获取验证码次数已达上限' },
]

/** An address may be a whole school behind one line. */
const ofAddress = (most: number): Limit => ({
  columns: ['address'],
  within: 60 * MINUTE,
  most,
  message: '当前网络获取验证码次数过多',
  unused: true,
})

/** "32 秒", "12 分钟", "3 小时" */
function inWords(seconds: number): string {
  if (seconds < 100) return `${seconds} 秒`
  const minutes = Math.ceil(seconds / 60)
  return minutes < 100 ? `${minutes} 分钟` : `${Math.ceil(minutes / 60)} 小时`
}

/** Sends a code to a phone and opens the flow that it belongs to. The flow's id is a secret too: we keep only its hash. */
export async function sendPhoneCode(call: Call, purpose: Purpose, phoneNumber: string, userId?: string) {
  const now = call.now()
  const flowId = newToken()
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  const expiresAt = now + CODE_MS
  await call.db.tx(async (queries) => {
    await checkLimits(queries, call, phoneNumber)
    await openFlow(queries, call, { flowId, purpose, phoneNumber, userId, secret: codeHash(flowId, code), expiresAt })
  })
  try {
    const verificationHint = await call.sendCode(phoneNumber, code)
    return { flowId, phoneNumber, expiresAt, expiresIn: CODE_MS / 1000, verificationHint }
  } catch (error) {
    // Nothing arrived, so it doesn't count and may be tried again at once.
    await call.db.query('delete from phone_flows where id_hash = $1', [hash(flowId)])
    throw error
  }
}

interface NewFlow {
  flowId: string
  purpose: Purpose | 'select'
  phoneNumber: string
  userId?: string
  /** The hash of what must be brought. */
  secret: string
  candidates?: PhoneFlow['candidates']
  expiresAt: number
}

const openFlow = ({ query }: Queries, { address, now }: Call, flow: NewFlow) =>
  query(
    `insert into phone_flows
       (id_hash, purpose, phone_number, address, user_id, code_hash, candidates, created_at, expires_at)
     values ($1, $2, $3, $4, $5, $6, $7::jsonb, $8, $9)`,
    [
      hash(flow.flowId),
      flow.purpose,
      flow.phoneNumber,
      address,
      flow.userId,
      flow.secret,
      flow.candidates && JSON.stringify(flow.candidates),
      new Date(now()),
      new Date(flow.expiresAt),
    ],
  )

/** Opens the flow in which the owner of a phone chooses one of several accounts. */
export async function openChoice(
  queries: Queries,
  call: Call,
  phoneNumber: string,
  candidates: NonNullable<PhoneFlow['candidates']>,
) {
  const [flowId, flowNonce] = [newToken(), newToken()]
  const expiresAt = call.now() + CHOICE_MS
  await openFlow(queries, call, {
    flowId,
    purpose: 'select',
    phoneNumber,
    secret: hash(flowNonce),
    candidates,
    expiresAt,
  })
  return { flowId, flowNonce, expiresAt, expiresIn: CHOICE_MS / 1000 }
}

/** Together with the flow's id the few digits can't be found by trying them all on a stolen table. */
const codeHash = (flowId: string, code: string) => hash(`${flowId} ${code}`)

async function checkLimits(queries: Queries, { address, settings, now }: Call, phoneNumber: string) {
  const { query } = queries
  // Requests that come at once wait for each other, or each would find the count too low.
  await query('select pg_advisory_xact_lock(hashtext($1))', [`codes ${address}`])
  await query('select pg_advisory_xact_lock(hashtext($1))', [`codes ${phoneNumber}`])
  const sender = { phone_number: phoneNumber, address }
  for (const limit of OF_PHONE) await checkLimit(queries, limit, sender, now())
  // Nobody at the same address can shut out those who have an account.
  const isKnown = (await usersWith(queries, { column: 'phone_number', value: phoneNumber })).length > 0
  if (!isKnown) await checkLimit(queries, ofAddress(settings.codesPerHour), sender, now())
}

async function checkLimit(
  { query }: Queries,
  { columns, within, most, message, unused }: Limit,
  sender: Record<Limit['columns'][number], string>,
  now: number,
) {
  const matches = columns.map((name, index) => `${name} = $${index + 3}`)
  if (unused) matches.push('used_at is null')
  const [sent] = await query<{ count: number; first: Date | null }>(
    `select count(*) as count, min(created_at) as first from phone_flows
     where created_at > $1 and created_at <= $2 and purpose <> 'select' and ${matches.join(' and ')}`,
    // What a clock that ran ahead has noted doesn't count once it is set back. Those of several servers differ a little.
    [new Date(now - within), new Date(now + MINUTE), ...columns.map((name) => sender[name])],
  )
  if (sent!.count < most) return
  const seconds = Math.ceil(((sent!.first?.getTime() ?? now) + within - now) / 1000)
  throw new Refusal(`${message}，请 ${inWords(seconds)}后再试`, 'PHONE_CODE_SEND_FAILED', seconds)
}

export interface PhoneFlow {
  idHash: string
  purpose: string
  phoneNumber: string
  userId: string | null
  codeHash: string | null
  candidates: { ref: string; userId: string }[] | null
  tries: number
  expiresAt: Date
  usedAt: Date | null
}

const FLOW_COLUMNS = `id_hash as "idHash", purpose, phone_number as "phoneNumber", user_id as "userId",
  code_hash as "codeHash", candidates, tries, expires_at as "expiresAt", used_at as "usedAt"`

/** Counts a try on a flow and gives it, if it may still be used. */
export async function tryFlow(
  db: Database,
  flowId: string,
  purpose: Purpose | 'select',
  now: number,
): Promise<PhoneFlow> {
  const [flow] = await db.query<PhoneFlow>(
    `update phone_flows set tries = tries + 1 where id_hash = $1 and purpose = $2 returning ${FLOW_COLUMNS}`,
    [hash(flowId), purpose],
  )
  if (!flow) throw new Refusal('验证流程无效，请重新获取验证码', 'AUTH_FLOW_INVALID')
  if (flow.usedAt) throw new Refusal('验证码已使用，请重新获取', 'AUTH_FLOW_REPLAYED')
  if (flow.expiresAt.getTime() <= now) {
    throw new Refusal('验证已过期，请重新获取验证码', purpose === 'select' ? 'AUTH_FLOW_EXPIRED' : 'PHONE_CODE_EXPIRED')
  }
  if (flow.tries > MAX_TRIES) throw new Refusal('验证码错误次数过多，请重新获取', 'AUTH_FLOW_INVALID')
  return flow
}

/** Checks the code that a user typed. The flow stays open until `useFlow` ends it. */
export async function checkPhoneCode(call: Call, data: Input, purpose: Purpose): Promise<PhoneFlow> {
  const flowId = text(data, 'flowId', { max: 100 })
  if (!flowId) throw new Refusal('缺少绑定流程标识', 'AUTH_FLOW_INVALID')
  const code = text(data, 'verificationCode', { label: '验证码', max: 20 })
  const flow = await tryFlow(call.db, flowId, purpose, call.now())
  if (!sameHash(flow.codeHash ?? '', codeHash(flowId, code))) throw new Refusal('验证码不正确', 'PHONE_CODE_INVALID')
  return flow
}

/** A flow serves once, also when two requests bring the right code at the same moment. */
export async function useFlow({ query }: Queries, { idHash }: PhoneFlow, now: number) {
  const used = await query('update phone_flows set used_at = $2 where id_hash = $1 and used_at is null returning 1', [
    idHash,
    new Date(now),
  ])
  if (!used.length) throw new Refusal('验证码已使用，请重新获取', 'AUTH_FLOW_REPLAYED')
}
