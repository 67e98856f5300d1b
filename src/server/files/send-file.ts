import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { Readable } from 'node:stream'
import type { Context } from 'hono'

/** Packed copies lie beside a file under these endings; the first that the browser takes is sent. */
const PACKED = [
  { encoding: 'br', ending: '.br' },
  { encoding: 'gzip', ending: '.gz' },
]

const sizeOf = async (path: string) => {
  const found = await stat(path).catch(() => undefined)
  return found?.isFile() ? found : undefined
}

/**
 * Answers with a file: with a mark by which the browser asks whether its copy still holds, and in parts where
 * a player asks for them. Undefined when there is no such file; the caller has made sure that the path may be read.
 */
export async function sendFile(c: Context, path: string, headers: Record<string, string>) {
  const file = await sizeOf(path)
  if (!file) return undefined
  const tag = `${file.size.toString(36)}-${Math.trunc(file.mtimeMs).toString(36)}`
  const common = { ...headers, ETag: `"${tag}"`, 'X-Content-Type-Options': 'nosniff', 'Accept-Ranges': 'bytes' }
  if (c.req.header('If-None-Match')?.includes(`"${tag}`)) return c.body(null, 304, common)

  const part = partOf(c.req.header('Range'), file.size)
  if (part) {
    const range = `bytes ${part.start}-${part.end}/${file.size}`
    return respond(c, path, { ...common, 'Content-Range': range }, part.end - part.start + 1, part)
  }
  const accepted = c.req.header('Accept-Encoding') ?? ''
  for (const { encoding, ending } of PACKED) {
    if (!accepted.includes(encoding)) continue
    const packed = await sizeOf(path + ending)
    if (!packed) continue
    const packedHeaders = {
      ...common,
      ETag: `"${tag}-${encoding}"`,
      'Content-Encoding': encoding,
      Vary: 'Accept-Encoding',
    }
    return respond(c, path + ending, packedHeaders, packed.size)
  }
  return respond(c, path, common, file.size)
}

type Part = { start: number; end: number }

function respond(c: Context, path: string, headers: Record<string, string>, size: number, part?: Part) {
  const all = { ...headers, 'Content-Length': String(size) }
  const status = part ? 206 : 200
  if (c.req.method === 'HEAD' || size === 0) return c.body(null, status, all)
  return c.body(Readable.toWeb(createReadStream(path, part)) as ReadableStream, status, all)
}

/** The asked-for part of a file; undefined (the whole file) for what we don't understand, as the standard allows. */
function partOf(range: string | undefined, size: number): Part | undefined {
  const [, from, to] = range?.match(/^bytes=(\d*)-(\d*)$/) ?? []
  if (!from && !to) return undefined
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  return start <= end ? { start, end } : undefined
}
