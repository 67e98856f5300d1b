import { cp } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { writePictures } from './engine/raster.ts'
import { pictureFiles } from './pictures.ts'
import { writeSounds } from './sounds/index.ts'

const build = fileURLToPath(new URL('../build/', import.meta.url))
/** Thumbnails that the editors have drawn: committed, since that takes a browser. */
const thumbnails = fileURLToPath(new URL('../src/content/works/pictures', import.meta.url))

/** Writes what the app carries but nobody commits into build/public/. */
export default async function buildArt() {
  const pictures = writePictures(`${build}public`, `${build}pictures.json`, pictureFiles())
  const copied = cp(thumbnails, `${build}public/starter-works`, { recursive: true })
  await Promise.all([pictures, copied, writeSounds(`${build}public`, `${build}sounds.txt`)])
}
