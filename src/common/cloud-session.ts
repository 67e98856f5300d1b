/** The one way to the cloud's functions: it says who is calling, and notices when another device has taken over. */
import { callFunction, type Reply, signOut } from '#kit/cloud.ts'
import { showModal } from '#kit/dialogs.ts'
import { pushPage, relaunch } from '#kit/pages.ts'
import {
  type Answered,
  type Asked,
  type CloudAction,
  type CloudFunction,
  NAMES_IN_CLOUD,
} from '#records/cloud-calls.ts'
import { isRecord } from '#records/parse.ts'
import { loginUrl } from './accounts/login-page.ts'
import { readLogin, removeLogin } from './accounts/login-record.ts'
import { hasUnsavedWork } from './unsaved-work.ts'

export type { Reply } from '#kit/cloud.ts'

/** The whole reply to a question: `data` holds the answer, or why there is none. */
export interface ReplyWith<Answer> extends Reply {
  data?: Answer | Refused | null
}
interface Refused {
  reasonCode: string
}

const namesInCloud: Readonly<Record<string, string>> = NAMES_IN_CLOUD

/**
 * Calls an action of a cloud function. Gives what it answered, or null: it failed, or there was nothing to say. With
 * `raw` it gives the whole reply, also a refusal, and null only when there was none. It never throws.
 */
async function call<Name extends CloudFunction, Type extends CloudAction<Name>>(
  name: Name,
  type: Type,
  ...data: Asked<Name, Type>
): Promise<Answered<Name, Type> | null>
async function call<Name extends CloudFunction, Type extends CloudAction<Name>>(
  name: Name,
  type: Type,
  data: Asked<Name, Type> extends [infer Data] ? Data : Record<string, never>,
  raw: true,
): Promise<ReplyWith<Answered<Name, Type>> | null>
async function call(name: string, type: string, data: object = {}, raw = false): Promise<unknown> {
  try {
    const sessionToken = currentToken()
    const reply = await callFunction(namesInCloud[name] ?? name, {
      type,
      data: { ...data, sessionProtocolVersion: 1, ...(sessionToken && { sessionToken }) },
      weRunData: {},
    })
    await noticeReplaced(reply, sessionToken)
    return raw ? reply : answerOf(reply)
  } catch (error) {
    console.error('cloud function call failed', name, type, error)
    return null
  }
}

export const CloudSession = { call }

const isZero = (value: unknown) =>
  value === 0 || (typeof value === 'string' && value.trim() !== '' && Number(value) === 0)

export const succeeded = <Answer>(reply: ReplyWith<Answer> | null): reply is ReplyWith<Answer> & { data: Answer } =>
  reply !== null && (isZero(reply.success) || isZero(reply.code))

/** What a reply has to say; null for a refusal, and where there is nothing. */
export function answerOf<Answer>(reply: ReplyWith<Answer> | null): Answer | null {
  if (!succeeded(reply) || !reply.data) return null
  const data: unknown = reply.data
  const isPlaceholder = isRecord(data) && data.type === 'object' && data.data === null && Object.keys(data).length === 2
  return isPlaceholder ? null : reply.data
}

/** What a reply says to the user, or else the caller's own words. */
export function resultMessageOr(reply: Reply | null, fallback: string): string {
  const message = reply?.message
  return typeof message === 'string' && message.trim() ? message : fallback
}

/** Why a call was refused, for the app to act upon; empty when the cloud gave no reason. */
export function reasonOf(reply: Reply | null): string {
  const reason = isRecord(reply?.data) ? reply.data.reasonCode : ''
  return typeof reason === 'string' ? reason : ''
}

/** Nobody is signed in any more, or may be. */
export const isShutOut = (reply: Reply | null) => ['NOT_SIGNED_IN', 'LOGIN_BLOCKED'].includes(reasonOf(reply))

/** What the app says who is calling with. */
export const currentToken = () => readLogin()?.sessionToken?.trim()

/** For every reply of the cloud to somebody who was signed in with `sentToken` when it was asked. */
export async function noticeReplaced(reply: Reply, sentToken: string | undefined) {
  if (reasonOf(reply) === 'SESSION_REPLACED') await handleSessionReplaced(sentToken)
}

let handling: Promise<void> | null = null

/**
 * Tells the user once that another device has taken over. What the cloud says of a token that has since been given up
 * is old news, however many calls bring it.
 */
async function handleSessionReplaced(sentToken: string | undefined) {
  const isCurrent = sentToken !== undefined && currentToken() === sentToken
  if (!handling && isCurrent) {
    handling = tellReplaced().finally(() => {
      handling = null
    })
  }
  await handling
}

async function tellReplaced() {
  endSession()
  await showModal({
    title: '登录已失效',
    content: '账号已在其他设备登录，请重新登录',
    cancelText: null,
    confirmText: '重新登录',
  })
  // Over a page with unsaved work, which waits there for its user.
  if (hasUnsavedWork()) pushPage(loginUrl())
  else relaunch('/pages/login/login')
}

/** Signs out on this device at once. The cloud hears of it meanwhile: on a bad line that may take a minute. */
export function endSession() {
  removeLogin()
  signOut().catch((error) => console.warn('The cloud could not be told of the sign-out', error))
}
