import { SOUNDS, type SoundId } from '#catalogue/sounds.ts'
import { RECIPES } from './clips.ts'
import { toMp3 } from './mp3.ts'

/** The sound files by their address in the app. */
export function* sounds(): Generator<{ file: string; bytes: Uint8Array }> {
  const made = new Set<string>()
  for (const [id, { file }] of Object.entries(SOUNDS)) {
    if (made.has(file)) continue
    made.add(file)
    yield { file, bytes: toMp3(RECIPES[id as unknown as SoundId]()) }
  }
}
