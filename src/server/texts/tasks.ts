import { type Input, isRecord, Refusal } from '#records/parse.ts'
import { checkContent } from '#server/works/content.ts'

export interface FunctionCall {
  type: unknown
  data: Input
}

export function parseRecord(body: Uint8Array): Input {
  try {
    const record: unknown = JSON.parse(new TextDecoder().decode(body))
    if (isRecord(record)) return record
  } catch {}
  throw new Refusal('请求格式不正确', 'REQUEST_MALFORMED')
}

/** Whoever saves a work sends a few texts and numbers; nothing else that came with them is worth carrying on. */
const MAX_FIELDS = 50

function readLargeCall(body: Uint8Array): FunctionCall {
  const { type, data } = parseRecord(body)
  const fields = Object.entries(isRecord(data) ? data : {}).filter(([, value]) => typeof value !== 'object')
  return { type, data: Object.fromEntries(fields.slice(0, MAX_FIELDS)) }
}

/** What takes long when a text is large, or was made to take long. */
export const TASKS = { readLargeCall, checkContent }
type Tasks = typeof TASKS

/** The same for those who may not wait for it. Who asks is told too, so that nobody can keep all others waiting. */
export type Texts = {
  [Name in keyof Tasks]: (userId: string, ...args: Parameters<Tasks[Name]>) => Promise<ReturnType<Tasks[Name]>>
}

/** Does the tasks where it stands. */
export const textsHere: Texts = {
  readLargeCall: async (_userId, ...args) => readLargeCall(...args),
  checkContent: async (_userId, ...args) => checkContent(...args),
}
