import { join } from 'node:path'
import type { Context } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import { sendFile } from './send-file.ts'

/** The build puts a hash of the content into these names, so a copy never grows old. */
const HASHED = /^\/assets\//

/** Scripts of workers have addresses without an ending; a browser runs them only as what they are. */
const WORKER = /\/workers\/[^/.]+$/

/** Pictures and sounds keep their names: a day without asking, then one question by tag. */
const cacheControl = (path: string) => {
  if (HASHED.test(path)) return 'public, max-age=31536000, immutable'
  return /\.(html|js|json|webmanifest)$/.test(path) || WORKER.test(path) ? 'no-cache' : 'public, max-age=86400'
}

/** A path that can't lead out of its folder, in plain characters; undefined for any other. */
function safePath(sent: string): string | undefined {
  try {
    const path = decodeURIComponent(sent).replace(/\/{2,}/g, '/')
    return /[\\\0]|(^|\/)\.{1,2}(\/|$)/.test(path) ? undefined : path
  } catch {
    return undefined
  }
}

/** The built app and what comes with it. The app's pages stand behind "#", so any other path is a file or nothing. */
export async function sendAppFile(c: Context, folder: string, sent: string) {
  const path = safePath(sent)
  if (path === undefined) return c.notFound()
  const file = path.endsWith('/') ? `${path}index.html` : path
  const headers = {
    'Content-Type': getMimeType(file) ?? (WORKER.test(file) ? 'text/javascript' : 'application/octet-stream'),
    'Cache-Control': cacheControl(file),
  }
  return (await sendFile(c, join(folder, file), headers)) ?? c.notFound()
}
