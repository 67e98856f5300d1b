import type { Context } from 'hono'

/** Where the bytes of uploads lie. Paths are cloud paths that were checked before. */
export interface FileStore {
  /** The file is there as a whole and safe when this ends, or not at all. One that is there gives way. */
  put(path: string, bytes: Uint8Array): Promise<void>
  remove(path: string): Promise<void>
  /** Answers with a file; undefined when there is none. */
  send(c: Context, path: string): Promise<Response | undefined>
  /** Removes what a killed process had begun to write before `before`. */
  clearUnfinished(before: number): Promise<void>
}

/** Uploads are written once: whoever has seen one may keep it for good. */
export const FOR_GOOD = 'public, max-age=31536000, immutable'
