// Makes the scenes and pictures of exercises from their texts, in the editors in which trainees will meet them.
// `node scripts/exercises.mjs` runs it.
import sharp from 'sharp'
import { EXERCISE_SOURCES } from '#content/exercises/sources.ts'
import { openPublisher } from './publishing.ts'
import { keepMade, panelScene, schematicScene, wantedOf } from './written-scenes.ts'

/** A list shows fifteen of them at a time, on a building site's line. */
const MOST_BYTES = 32_000

async function small(picture: Buffer): Promise<Buffer> {
  for (let quality = 60; ; quality -= 10) {
    const made = await sharp(picture).webp({ quality, effort: 6 }).toBuffer()
    if (made.length <= MOST_BYTES || quality <= 30) return made
  }
}

const publisher = await openPublisher()
for (const { key, title, panel, schematic } of wantedOf(EXERCISE_SOURCES)) {
  const wired = await publisher.publish('wiring', key, title, await panelScene(panel))
  const drawn = await publisher.publish('schematic', key, title, schematicScene(schematic))
  const pictures = { [`${key}-panel`]: await small(wired.picture), [`${key}-schematic`]: await small(drawn.picture) }
  await keepMade('exercises', key, { config: wired.config, schemaConfig: drawn.config }, pictures)
}
await publisher.close()
