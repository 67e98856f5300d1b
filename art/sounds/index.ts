import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { SOUNDS, type SoundId } from '#catalogue/sounds.ts'
import { RECIPES } from './clips.ts'
import { toMp3 } from './mp3.ts'

/** Changes with every line that shapes a sound. */
const recipeHash = () => {
  const folder = fileURLToPath(new URL('.', import.meta.url))
  const hash = createHash('sha1').update(JSON.stringify(SOUNDS))
  for (const name of readdirSync(folder).sort()) hash.update(readFileSync(join(folder, name)))
  return hash.digest('base64url')
}

/**
 * Writes the sound files, unless the last run wrote the same; `stamp` remembers that. Pictures are drawn in threads at
 * the same time: files are written at once, because a promised write would wait until those threads are free.
 */
export async function writeSounds(folder: string, stamp: string) {
  const hash = recipeHash()
  if ((await readFile(stamp, 'utf8').catch(() => '')) === hash) return
  const recipes = new Map(Object.entries(SOUNDS).map(([id, { file }]) => [file, RECIPES[id as unknown as SoundId]]))
  for (const [file, recipe] of recipes) {
    const path = join(folder, file)
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, toMp3(recipe()))
    await setImmediate()
  }
  writeFileSync(stamp, hash)
}
