// The ladder programs that a user has in the cloud.
import { answerOf, CloudSession, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { JsonCompressor } from '#common/json-compressor.ts'
import { toEngineProgram } from '#plc/engine-program.ts'
import { normalizePlcDocument } from '#plc/legacy.ts'
import type { PlcEngineProgram } from '#plc/types.ts'
import { refusalOf } from '#plc/validate/index.ts'
import type { Shelf, WorkCard } from '#records/work.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'

const { cloudFunction } = WORK_KINDS.ladder

const MOST = 50

/** Those of one dialect, the newest first. Null when the cloud doesn't answer. */
export async function listPrograms(statusType: Shelf, sprites: string): Promise<readonly WorkCard[] | null> {
  const wanted = { statusType, sprites, pageSize: MOST, pageNumber: 1 }
  const reply = await CloudSession.call(cloudFunction, 'myWorksList', wanted, true)
  return succeeded(reply) ? (answerOf(reply)?.records ?? []) : null
}

export interface SavedProgram {
  program: PlcEngineProgram
  /** Why a PLC would refuse it; null when it wouldn't. */
  refusal: string | null
  lastSavedAt: number
}

/** Rejects with a text for the user. */
export async function fetchProgram(id: string): Promise<SavedProgram> {
  const reply = await CloudSession.call(cloudFunction, 'getWorkById', { id }, true)
  if (!succeeded(reply)) throw new Error(resultMessageOr(reply, '加载失败，请检查网络后重试'))
  const { config, lastSavedAt } = reply.data
  if (!config) throw new Error('程序数据为空')
  const text = JsonCompressor.decompress(config)
  // What can't be unpacked comes back as it was.
  if (text === config && !config.startsWith('{')) throw new Error('程序解析失败')
  try {
    const document = normalizePlcDocument(JSON.parse(text))
    return { program: toEngineProgram(document), refusal: refusalOf(document), lastSavedAt }
  } catch (error) {
    console.error('The saved program could not be read', error)
    throw new Error('程序格式错误')
  }
}
