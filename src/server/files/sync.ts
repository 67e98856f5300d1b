import { open, readdir } from 'node:fs/promises'
import { join } from 'node:path'

/** A new or renamed file survives a power cut only when the folder that names it is on the disk too. */
export async function syncFolder(path: string) {
  // Windows opens no folders, and keeps their entries by itself.
  if (process.platform === 'win32') return
  await sync(path)
}

async function sync(path: string) {
  const handle = await open(path)
  try {
    await handle.sync()
  } finally {
    await handle.close()
  }
}

/** A folder with all that lies in it. */
export async function syncTree(folder: string) {
  for (const entry of await readdir(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    await (entry.isDirectory() ? syncTree(path) : sync(path))
  }
  await syncFolder(folder)
}
