import { createHash } from 'node:crypto'
import { mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, extname, join } from 'node:path'
import sharp from 'sharp'
import type { Svg } from './svg.ts'

/** Files that the last run wrote, each with the hash of its SVG. */
type Written = Record<string, string>

const exists = (file: string) =>
  stat(file).then(
    () => true,
    () => false,
  )

/** The form that the name asks for: most are PNG, whose 256 colours nobody can tell from all of them. */
const encode = async (name: string, svg: Svg): Promise<Buffer> => {
  const source = Buffer.from(svg)
  if (name.endsWith('.svg')) return source
  const image = sharp(source)
  return name.endsWith('.jpg')
    ? image.jpeg({ quality: 88 }).toBuffer()
    : image.png({ palette: true, dither: 0.6, effort: 3 }).toBuffer()
}

/**
 * Writes each SVG as a picture under its name. Only what changed since the last run is drawn, and what is no longer
 * wanted is removed.
 */
export const writePictures = async (folder: string, record: string, pictures: ReadonlyMap<string, Svg>) => {
  const before: Written = JSON.parse(await readFile(record, 'utf8').catch(() => '{}'))
  const now: Written = {}
  const drawn = new Map<string, Promise<Buffer>>()

  const write = async (name: string, svg: Svg) => {
    const hash = createHash('sha1').update(svg).digest('base64url')
    now[name] = hash
    const file = join(folder, name)
    if (before[name] === hash && (await exists(file))) return
    const look = hash + extname(name)
    const picture = drawn.get(look) ?? encode(name, svg)
    drawn.set(look, picture)
    await mkdir(dirname(file), { recursive: true })
    await writeFile(file, await picture)
  }
  await Promise.all([...pictures].map(([name, svg]) => write(name, svg)))

  const gone = Object.keys(before).filter((name) => !(name in now))
  await Promise.all(gone.map((name) => rm(join(folder, name), { force: true })))
  await mkdir(dirname(record), { recursive: true })
  await writeFile(record, JSON.stringify(now))
  return drawn.size
}
