// Makes the scenes and pictures of exercises from their texts, in the editors in which trainees will meet them.
// `node scripts/exercises.mjs` runs it.
import sharp from 'sharp'
import { JsonCompressor } from '#common/json-compressor.ts'
import { EXERCISE_SOURCES } from '#content/exercises/sources.ts'
import { openPublisher } from './publishing.ts'
import { keepMade, LYING, panelScene, schematicScene, UPRIGHT, wantedOf } from './written-scenes.ts'

/** A list shows fifteen of them at a time, on a building site's line. */
const MOST_BYTES = 32_000

async function small(picture: Buffer): Promise<Buffer> {
  for (let quality = 60; ; quality -= 10) {
    const made = await sharp(picture).webp({ quality, effort: 6 }).toBuffer()
    if (made.length <= MOST_BYTES || quality <= 30) return made
  }
}

/** Whoever taps a picture that is much higher than broad sees only its top: white at the sides makes it whole. */
async function broadEnough(picture: Buffer): Promise<Buffer> {
  const { width, height } = await sharp(picture).metadata()
  const side = Math.ceil((height / 2.5 - width) / 2)
  return side > 0 ? sharp(picture).extend({ left: side, right: side, background: '#fff' }).toBuffer() : picture
}

const publisher = await openPublisher()
for (const { key, title, panel, schematic } of wantedOf(EXERCISE_SOURCES)) {
  // What the editor publishes is the scene that it was given; its picture suits lists in broad rows.
  const config = JsonCompressor.compress(await panelScene(panel, UPRIGHT))
  const broad = await publisher.publish('wiring', key, title, await panelScene(panel, LYING))
  const drawn = await publisher.publish('schematic', key, title, schematicScene(schematic))
  const pictures = {
    [`${key}-panel`]: await small(broad.picture),
    [`${key}-schematic`]: await small(await broadEnough(drawn.picture)),
  }
  await keepMade('exercises', key, { config, broadConfig: broad.config, schemaConfig: drawn.config }, pictures)
}
await publisher.close()
