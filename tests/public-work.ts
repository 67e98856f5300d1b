import type { Page } from 'playwright-core'
import { JsonCompressor } from '#common/json-compressor.ts'
import { WORK_KINDS, type WorkKindName } from '#records/work-kinds.ts'
import { press } from './browser.ts'

interface PublicWork {
  _id: string
  title: string
  sprites: string
  spriteCount: number
  /** Its scene or program, as JSON text. */
  config: string
}

/** A work as the cloud at this address gives it to any visitor. */
export async function publicWork(url: string, kind: WorkKindName, id: string): Promise<PublicWork> {
  const body = JSON.stringify({ type: 'getWorkById', data: { id } })
  const reply = await fetch(`${url}/api/functions/${WORK_KINDS[kind].cloudFunction}-app`, { method: 'POST', body })
  const work = (await reply.json()).data
  return { ...work, config: JsonCompressor.decompress(work.config) }
}

/** Presses a button that saves a work in the cloud; gives the work's id. */
export async function savedBy(page: Page, button: string): Promise<string> {
  // The page may have asked for other things that are answered meanwhile.
  const saves = /"type":"(add|update)"/
  const answer = page.waitForResponse((reply) => saves.test(reply.request().postData() ?? ''))
  const [reply] = await Promise.all([answer, press(page, button)])
  return (await reply.json()).data.id
}
