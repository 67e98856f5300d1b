import type { Settings } from '#server/settings.ts'
import { makeDataFolder } from './data-folder.ts'
import type { FileStore } from './file-store.ts'
import { FolderStore } from './folder-store.ts'

/** Only the one that is used is loaded. */
export async function openFileStore({ dataDir, objectStore }: Settings): Promise<FileStore> {
  if (!objectStore) {
    await makeDataFolder(dataDir)
    return new FolderStore(dataDir)
  }
  const { ObjectStore } = await import('./object-store.ts')
  const store = new ObjectStore(objectStore)
  await store.check()
  return store
}
