import type { Context } from 'hono'
import { Refusal } from '#records/parse.ts'

/** How much of a body that is refused we still take in, and throw away. */
const MOST_DISCARDED = 64 * 1024 * 1024

interface Limits {
  most: number
  /** From `few` bytes on, `beforeMore` may refuse the rest. */
  few?: number
  beforeMore?(): Promise<unknown>
}

/** Reads a request's body. A browser hears a refusal only when it has sent everything, so the rest is let in first. */
export async function readBody(c: Context, { most, few = most, beforeMore }: Limits): Promise<Uint8Array<ArrayBuffer>> {
  const reader = c.req.raw.body?.getReader()
  const parts: Uint8Array[] = []
  let size = 0
  const next = async () => {
    const { value } = (await reader?.read()) ?? {}
    size += value?.length ?? 0
    return value
  }
  try {
    let mayBeLarge = false
    for (let part = await next(); part; part = await next()) {
      if (size > few && !mayBeLarge) {
        await beforeMore?.()
        mayBeLarge = true
      }
      if (size > most) throw new Refusal('内容过大，无法处理', 'TOO_LARGE')
      parts.push(part)
    }
    return new Uint8Array(Buffer.concat(parts))
  } catch (error) {
    while (size < MOST_DISCARDED && (await next().catch(() => undefined)));
    throw error instanceof Refusal ? error : new Refusal('请求没有传完', 'REQUEST_MALFORMED')
  }
}
