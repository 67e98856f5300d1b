import { PaletteIndex } from '#catalogue/devices/palette.ts'
import type { PackedWork } from '#pages/editing/works/work-saver.ts'
import { uploadPictures } from './scene-pictures.ts'
import { countDevices } from './scene-text.ts'

/** The panel as the cloud keeps it: with its own pictures there too, and a list of what stands on it. */
export async function packScene(drawn: string, sceneType: string): Promise<PackedWork> {
  const config = await uploadPictures(drawn)
  const counts = [...countDevices(config)]
  const sprites = counts.map(([type, num]) => [type, { title: PaletteIndex.get(type)?.title ?? '', num }])
  return {
    config,
    sprites: JSON.stringify(Object.fromEntries(sprites)),
    spriteCount: counts.reduce((sum, [, num]) => sum + num, 0),
    sceneType,
  }
}
