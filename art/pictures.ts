import { DEVICES } from '#catalogue/devices/index.ts'
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import { DRAWINGS } from './devices/index.ts'
import { drawDevice, type Picture, toSvg } from './engine/drawing.ts'
import type { Svg } from './engine/svg.ts'
import { LOOSE } from './loose.ts'
import { banners } from './shell/banners.ts'
import { icons } from './shell/icons.ts'
import { macroDiagrams } from './shell/macros.ts'
import { onboarding } from './shell/onboarding.ts'
import { symbolPictures } from './symbols.ts'

/** Where a picture's path leads below the folder that the app is served from. */
const fileOf = (path: string) => path.replace(/^\//, '')

/** Every picture by the path that the tables give for it. */
export const drawAll = (): Map<string, Picture> => {
  const pictures = new Map(
    Object.entries({ ...icons, ...onboarding, ...banners, ...macroDiagrams, ...symbolPictures(), ...LOOSE }),
  )
  for (const [type, device] of Object.entries<DeviceRecord>(DEVICES)) {
    const drawing = DRAWINGS[type]
    if (!drawing) continue
    for (const [image, path] of Object.entries(device.images))
      if (!pictures.has(path)) pictures.set(path, drawDevice(device, drawing, image))
  }
  return pictures
}

/** All files with their SVG: the pictures, and the study centre's copies of the palette thumbnails. */
export const pictureFiles = (): Map<string, Svg> => {
  const files = new Map([...drawAll()].map(([path, picture]) => [fileOf(path), toSvg(picture)]))
  for (const device of Object.values<DeviceRecord>(DEVICES)) {
    const path = fileOf(device.images[device.thumb]!)
    const svg = files.get(path)
    if (svg) files.set(`sprite-thumb/${path.split('/').at(-1)}`, svg)
  }
  return files
}
