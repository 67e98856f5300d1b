/** Words for the user out of whatever went wrong: an error, a text, or an answer of a foreign service. */
import { isRecord } from '#records/parse.ts'

/** What opens an account must not be read off a screen, nor off the photo of it that someone sends to support. */
const SECRET = /token|ticket|nonce|authorization|flowid|^(code|user|email|verificationCode)$/i
const MAX_LENGTH = 1200

/** A record as text, without what is secret in it, cut to a length that still fits a screen. */
function shownJson(value: unknown): string {
  const text = JSON.stringify(value, (key, part) => (SECRET.test(key) ? undefined : part)) ?? String(value)
  return text.length > MAX_LENGTH ? `${text.slice(0, MAX_LENGTH)}...` : text
}

const texts = (value: unknown, ...fields: string[]) =>
  fields.map((field) => (isRecord(value) ? value[field] : undefined)).filter((text) => typeof text === 'string' && text)

/** The words that came with a failure; empty when it has none. */
export function errorMessage(error: unknown): string {
  if (typeof error === 'string') return error.trim()
  const [message = ''] = texts(error, 'errMsg', 'message', 'error_description')
  return String(message).trim()
}

/** The words that came with a failure, or else the failure itself. */
export const errorText = (error: unknown): string => errorMessage(error) || shownJson(error)

/** People who turn back on their own need no message. */
export const isCancel = (error: unknown): boolean => /cancel|取消/i.test(errorText(error))

/** The words of a reply that was no success. */
export function replyText(reply: { message?: unknown } | null): string {
  if (!reply) return '网络连接失败，请检查网络后重试'
  return typeof reply.message === 'string' && reply.message ? reply.message : shownJson(reply)
}
