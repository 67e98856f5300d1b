import { type Input, isRecord, Refusal } from '#records/parse.ts'
import { logFault } from '#server/log.ts'

const TIMEOUT_MS = 10_000

/** The system's code, such as ECONNREFUSED: `fetch` keeps it in the cause. Where there is none, the error's name. */
export const failureOf = (error: Error) => (error.cause as { code?: string } | undefined)?.code ?? error.name

/**
 * Asks another service for JSON. What went wrong is logged by name, code and status only: addresses and replies of these
 * services carry keys and tokens.
 */
export async function askService(fetcher: typeof fetch, name: string, url: string, init?: RequestInit): Promise<Input> {
  let problem: string
  try {
    const reply = await fetcher(url, { ...init, signal: AbortSignal.timeout(TIMEOUT_MS) })
    problem = `status ${reply.status}`
    // Some answers are empty when all went well.
    const body: unknown = reply.status < 500 ? JSON.parse((await reply.text()) || '{}') : undefined
    if (isRecord(body)) return body
  } catch (error) {
    problem = error instanceof Error ? failureOf(error) : 'unknown'
  }
  logFault(`${name} does not answer as agreed: ${problem}`)
  throw new Refusal(`${name}服务暂时不可用，请稍后重试`, 'SERVICE_UNAVAILABLE')
}

export const form = (fields: Record<string, string>): RequestInit => ({
  method: 'POST',
  body: new URLSearchParams(fields),
})
