import { inflateSync } from 'node:zlib'
import { type Input, isRecord, Refusal } from '#records/parse.ts'
import { MAX_CONFIG_UNPACKED, MAX_RECORDS } from '#records/work.ts'
import type { WorkKindName } from '#records/work-kinds.ts'
import { unstorableFields } from '#records/work-pictures.ts'
import { WORK_GATES, type WorkGate } from './gates.ts'

const RAW = 'RAW:'

/** Lists and records within each other: more than any drawn work has, and few enough for every reader. */
const MAX_DEPTH = 250

/**
 * Refuses a stored document that its readers could not open: it must unpack to a JSON record of bearable size. A few
 * bytes can unpack to gigabytes, so unpacking stops at the limit.
 */
export function checkContent(kind: WorkKindName, config: string): void {
  const text = unpack(config)
  if (text === undefined || text.length > MAX_CONFIG_UNPACKED) throw tooLarge()
  const { lists, mostParts, canOpen, pictures }: WorkGate = WORK_GATES[kind]
  const { depth, parts } = measure(text)
  if (parts > mostParts) throw tooLarge()
  const content = depth > MAX_DEPTH ? undefined : parse(text)
  if (lists.some((name) => lengthOf(content?.[name]) > MAX_RECORDS)) throw tooLarge()
  if (!content || !succeeds(() => canOpen(content))) throw new Refusal('作品内容无法读取，请重新保存', 'CONFIG_INVALID')
  if (pictures?.(content).some((picture) => unstorableFields(picture).length)) {
    throw new Refusal('作品中有图片未能上传，请删除该图片后再保存', 'PICTURE_INVALID')
  }
}

const tooLarge = () => new Refusal('作品内容过大，无法保存', 'CONFIG_TOO_LARGE')
const lengthOf = (list: unknown) => (Array.isArray(list) ? list.length : 0)

function succeeds(check: () => boolean): boolean {
  try {
    return check()
  } catch {
    return false
  }
}

function parse(text: string): Input | undefined {
  try {
    const content: unknown = JSON.parse(text)
    return isRecord(content) ? content : undefined
  } catch {
    return undefined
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

const [QUOTE, BACKSLASH, COMMA, OPEN, CLOSE] = [...'"\\,[]'].map((char) => char.charCodeAt(0))
/** By this bit "{" differs from "[", and "}" from "]". */
const CURLY = 0x20

/** Looks at the text alone: to read such a thing first would be the harm. */
function measure(json: string): { depth: number; parts: number } {
  let [deepest, depth, parts] = [0, 0, 0]
  let inText = false
  for (let at = 0; at < json.length; at++) {
    const char = json.charCodeAt(at)
    if (inText && char === BACKSLASH) at++
    else if (char === QUOTE) inText = !inText
    else if (inText) continue
    else if (char === COMMA) parts++
    else if ((char & ~CURLY) === CLOSE) depth--
    else if ((char & ~CURLY) === OPEN) {
      parts++
      deepest = Math.max(deepest, ++depth)
    }
  }
  return { depth: deepest, parts }
}
