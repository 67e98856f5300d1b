import { fileURLToPath } from 'node:url'
import { writePictures } from './engine/raster.ts'
import { pictureFiles } from './pictures.ts'
import { writeSounds } from './sounds/index.ts'

const build = fileURLToPath(new URL('../build/', import.meta.url))

/** Writes what the app carries but nobody commits into build/public/. */
export default async function buildArt() {
  const pictures = writePictures(`${build}public`, `${build}pictures.json`, pictureFiles())
  await Promise.all([pictures, writeSounds(`${build}public`, `${build}sounds.txt`)])
}
