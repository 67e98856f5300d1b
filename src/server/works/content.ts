import { promisify } from 'node:util'
import { inflate } from 'node:zlib'
import { isRecord, Refusal } from '#records/parse.ts'
import { MAX_CONFIG_UNPACKED } from '#records/work.ts'
import type { WorkKindName } from '#records/work-kinds.ts'
import { WORK_GATES } from './gates.ts'

const RAW = 'RAW:'

/**
 * Refuses a stored document that its readers could not open: it must unpack to a JSON record of bearable size. A few
 * bytes can unpack to gigabytes, so unpacking stops at the limit.
 */
export async function checkContent(kind: WorkKindName, config: string): Promise<void> {
  const unreadable = new Refusal('作品内容无法读取，请重新保存', 'CONFIG_INVALID')
  try {
    const content: unknown = JSON.parse(await unpack(config))
    if (!isRecord(content) || !WORK_GATES[kind].canOpen(content)) throw unreadable
  } catch {
    throw unreadable
  }
}

async function unpack(config: string): Promise<string> {
  if (config.startsWith(RAW)) return config.slice(RAW.length)
  if (config.startsWith('{')) return config
  const unpacked = await promisify(inflate)(Buffer.from(config, 'base64'), { maxOutputLength: MAX_CONFIG_UNPACKED })
  return unpacked.toString('utf8')
}
