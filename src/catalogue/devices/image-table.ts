import { DEVICES } from './index.ts'
import { PANEL_PICTURES } from './panel-pictures.ts'
import type { DeviceRecord } from './record.ts'

const devices = Object.entries<DeviceRecord>(DEVICES)

/** Pictures of the static store are named relative to its base address; the app carries the others itself. */
const isStorePicture = (path: string) => path.startsWith('sprite/') || path.startsWith('sprite-v2/')

/** Image sets by key: image name to path, the thumbnail last. */
export const SpriteImageTable: Readonly<Record<string, Readonly<Record<string, string>>>> = Object.fromEntries(
  devices.flatMap(([, { imageSet, images, thumb }]) =>
    imageSet ? [[imageSet, { ...images, thumb: images[thumb]! }]] : [],
  ),
)

/** For each type that draws from the static store, the pictures to fetch before it is added or loaded. */
export const remoteSpriteImages: Readonly<Record<string, readonly string[]>> = Object.fromEntries(
  devices.flatMap(([type, { images, states }]) => {
    const paths = [...new Set(Object.values(images))].filter(isStorePicture)
    return paths.length > 0 && Object.keys(states).length > 0 ? [[type, paths]] : []
  }),
)

/** Everything that a panel and its palette can show. */
export const panelImages: ReadonlySet<string> = new Set([
  ...Object.values(PANEL_PICTURES),
  ...devices.flatMap(([, { images }]) => Object.values(images)),
])

/** The pictures that the app carries, which the panel loads when it starts. */
export const editorPreloadImages: readonly string[] = (() => {
  const folders = ['/static/img/sprites/', 'pages/editor/static/sprites/', 'pages/editor/static/']
  const folderOf = (path: string) => path.slice(0, path.lastIndexOf('/') + 1)
  return folders.flatMap((folder) => [...panelImages].filter((path) => folderOf(path) === folder).sort())
})()
