import { mkdir, open, readdir, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Context } from 'hono'
import { pictureType } from '#records/picture-type.ts'
import { randomId } from '#records/random-id.ts'
import { type FileStore, FOR_GOOD } from './file-store.ts'
import { sendFile } from './send-file.ts'
import { syncFolder } from './sync.ts'

/** A folder on this machine's disk. */
export class FolderStore implements FileStore {
  private readonly dataDir: string
  private readonly folder: string

  constructor(dataDir: string) {
    this.dataDir = dataDir
    this.folder = join(dataDir, 'files')
  }

  /** Written under another name first: nobody ever reads half a file. */
  async put(path: string, bytes: Uint8Array) {
    const target = join(this.folder, path)
    const unfinished = join(this.folder, 'unfinished', randomId())
    await mkdir(dirname(unfinished), { recursive: true })
    const isNewFolder = await mkdir(dirname(target), { recursive: true })
    try {
      await writeFile(unfinished, bytes, { flush: true })
      await rename(unfinished, target)
      await syncFolder(dirname(target))
      if (isNewFolder) for (const above of [this.folder, this.dataDir]) await syncFolder(above)
    } finally {
      await rm(unfinished, { force: true })
    }
  }

  remove = (path: string) => rm(join(this.folder, path), { force: true })

  async send(c: Context, path: string) {
    const file = join(this.folder, path)
    const type = pictureType(await firstBytes(file))
    return type ? sendFile(c, file, { 'Content-Type': type, 'Cache-Control': FOR_GOOD }) : undefined
  }

  async clearUnfinished(before: number) {
    const begun = join(this.folder, 'unfinished')
    for (const name of await readdir(begun).catch(() => [])) {
      const { mtimeMs } = await stat(join(begun, name)).catch(() => ({ mtimeMs: Number.POSITIVE_INFINITY }))
      if (mtimeMs < before) await rm(join(begun, name), { force: true })
    }
  }
}

async function firstBytes(file: string): Promise<Uint8Array> {
  const handle = await open(file).catch(() => undefined)
  if (!handle) return new Uint8Array()
  try {
    return (await handle.read(new Uint8Array(16), 0, 16)).buffer
  } finally {
    await handle.close()
  }
}
