import { inflateSync } from 'node:zlib'
import { isRecord, Refusal } from '#records/parse.ts'
import { MAX_CONFIG_UNPACKED } from '#records/work.ts'
import type { WorkKindName } from '#records/work-kinds.ts'
import { WORK_GATES } from './gates.ts'

const RAW = 'RAW:'

/** Lists and records within each other: more than any drawn work has, and few enough for every reader. */
const MAX_DEPTH = 250

/**
 * Refuses a stored document that its readers could not open: it must unpack to a JSON record of bearable size. A few
 * bytes can unpack to gigabytes, so unpacking stops at the limit.
 */
export function checkContent(kind: WorkKindName, config: string): void {
  const content = unpack(config)
  if (content === undefined || content.length > MAX_CONFIG_UNPACKED) {
    throw new Refusal('作品内容过大，无法保存', 'CONFIG_TOO_LARGE')
  }
  if (!isDeeperThan(MAX_DEPTH, content) && canOpen(kind, content)) return
  throw new Refusal('作品内容无法读取，请重新保存', 'CONFIG_INVALID')
}

function canOpen(kind: WorkKindName, text: string): boolean {
  try {
    const content: unknown = JSON.parse(text)
    return isRecord(content) && WORK_GATES[kind].canOpen(content)
  } catch {
    return false
  }
}

/** Undefined when it is too much. What can't be unpacked stays as it is, and is then no JSON. */
function unpack(config: string): string | undefined {
  if (config.startsWith(RAW)) return config.slice(RAW.length)
  if (config.startsWith('{')) return config
  try {
    return inflateSync(Buffer.from(config, 'base64'), { maxOutputLength: MAX_CONFIG_UNPACKED }).toString('utf8')
  } catch (error) {
    return (error as { code?: string }).code === 'ERR_BUFFER_TOO_LARGE' ? undefined : config
  }
}

const [QUOTE, BACKSLASH, OPEN, CLOSE] = [...'"\\[]'].map((char) => char.charCodeAt(0))
/** By this bit "{" differs from "[", and "}" from "]". */
const CURLY = 0x20

/** Looks at the text alone: to read such a thing first would be the harm. */
function isDeeperThan(most: number, json: string): boolean {
  let depth = 0
  let inText = false
  for (let at = 0; at < json.length; at++) {
    const char = json.charCodeAt(at)
    if (inText && char === BACKSLASH) at++
    else if (char === QUOTE) inText = !inText
    else if (inText) continue
    else if ((char & ~CURLY) === OPEN && ++depth > most) return true
    else if ((char & ~CURLY) === CLOSE) depth--
  }
  return false
}
