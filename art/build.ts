import { cp } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { writePictures } from './engine/raster.ts'
import { pictureFiles } from './pictures.ts'
import { writeSounds } from './sounds/index.ts'

const build = fileURLToPath(new URL('../build/', import.meta.url))
/** What the editors have drawn and what was filmed there: committed, since that takes a browser. */
const DRAWN = {
  'starter-works': 'works/made/pictures',
  exercises: 'exercises/made/pictures',
  films: 'exercises/films',
}

/** Writes what the app carries but nobody commits into build/public/. */
export default async function buildArt() {
  const pictures = writePictures(`${build}public`, `${build}pictures.json`, pictureFiles())
  const copied = Object.entries(DRAWN).map(([name, from]) =>
    cp(new URL(`../src/content/${from}`, import.meta.url), `${build}public/${name}`, {
      recursive: true,
      filter: (file) => !file.endsWith('.json'),
    }),
  )
  await Promise.all([pictures, ...copied, writeSounds(`${build}public`, `${build}sounds.txt`)])
}
