import { cp, mkdir, stat } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { writePictures } from './engine/raster.ts'
import { pictureFiles } from './pictures.ts'
import { writeSounds } from './sounds/index.ts'

const build = fileURLToPath(new URL('../build/', import.meta.url))
const content = fileURLToPath(new URL('../src/content/', import.meta.url))
/** What the editors have drawn and what was filmed there: committed, since that takes a browser. */
const DRAWN = {
  'starter-works': 'works/made/pictures',
  exercises: 'exercises/made/pictures',
  films: 'exercises/films',
}

/** Another build may be reading what lies there: what hasn't changed is left alone. */
async function isWanted(from: string, to: string): Promise<boolean> {
  const [drawn, last] = await Promise.all([stat(from), stat(to).catch(() => undefined)])
  if (drawn.isDirectory()) return true
  const isSame = drawn.size === last?.size && drawn.mtime.getTime() === last.mtime.getTime()
  return !from.endsWith('.json') && !isSame
}

async function copyDrawn(from: string, to: string) {
  await mkdir(to, { recursive: true })
  await cp(from, to, { recursive: true, preserveTimestamps: true, filter: isWanted })
}

/** Writes what the app carries but nobody commits into build/public/. */
export default async function buildArt() {
  const pictures = writePictures(`${build}public`, `${build}pictures.json`, pictureFiles())
  const copied = Object.entries(DRAWN).map(([name, from]) => copyDrawn(`${content}${from}`, `${build}public/${name}`))
  await Promise.all([pictures, ...copied, writeSounds(`${build}public`, `${build}sounds.txt`)])
}
