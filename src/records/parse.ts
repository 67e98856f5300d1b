/** A request that can't be carried out. The message is shown to people as it stands; `reasonCode` tells the app why. */
export class Refusal extends Error {
  reasonCode: string
  /** Seconds until it is worth asking again, where that is known. */
  retryAfter: number | undefined
  constructor(message: string, reasonCode = 'INPUT_INVALID', retryAfter?: number) {
    super(message)
    this.reasonCode = reasonCode
    this.retryAfter = retryAfter
  }
}

/** What came over the wire, before anything is known about it. */
export type Input = Record<string, unknown>

export const isRecord = (value: unknown): value is Input =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Counts characters as people do: an emoji is one, not two. Long texts, where it hardly matters, aren't taken apart. */
const lengthOf = (text: string) => (text.length > 1000 ? text.length : [...text].length)

/** Spaces, and signs that nobody sees: a name of nothing else is none. */
const isInvisible = (text: string) => !/[^\s\p{Default_Ignorable_Code_Point}]/u.test(text)

/** A text of the given length, trimmed. `label` names the field in the refusal. */
export function text(input: Input, field: string, { label = field, min = 0, max }: TextRule): string {
  const value = input[field] ?? ''
  if (typeof value !== 'string') throw new Refusal(`${label}格式不正确`)
  const trimmed = value.trim()
  if (lengthOf(trimmed) > max) throw new Refusal(`${label}不能超过 ${max} 个字`)
  if (lengthOf(trimmed) < min || (min > 0 && isInvisible(trimmed)))
    throw new Refusal(min === 1 ? `${label}不能为空` : `${label}不能少于 ${min} 个字`)
  // PostgreSQL has no room for the character zero, and nobody types it.
  if (trimmed.includes('\0')) throw new Refusal(`${label}格式不正确`)
  return trimmed
}
type TextRule = { label?: string; min?: number; max: number }

/** A whole number, also when it was sent as text; anything else becomes `fallback`, and limits are kept. */
export function wholeNumber(input: Input, field: string, rule: { min: number; max: number; fallback: number }): number {
  const sent = input[field]
  const value = typeof sent === 'number' || (typeof sent === 'string' && sent.trim()) ? Number(sent) : Number.NaN
  if (!Number.isFinite(value)) return rule.fallback
  return Math.min(rule.max, Math.max(rule.min, Math.trunc(value)))
}

/** The number of a kind, also when it was sent as text; NaN when there is none. */
export function kindNumber(input: Input, field: string): number {
  const sent = input[field]
  if (typeof sent === 'object' && sent !== null) throw new Refusal(`${field} 格式不正确`)
  return Number(sent)
}

export function flag(input: Input, field: string): boolean {
  const value = input[field]
  if (typeof value !== 'boolean') throw new Refusal(`${field} 格式不正确`)
  return value
}
