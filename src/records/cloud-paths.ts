import { randomId } from './random-id.ts'

/** Where each kind of picture is kept in the cloud: folder, and the word that its file names begin with. */
export const CLOUD_FOLDERS = {
  'image-avatar': 'image-avatar',
  'image-sprite': 'img-sprite',
  'image-symbol': 'img-symbol',
  'ladder-logic-thumb': 'ladder-logic-thumb',
  'schema-thumb': 'schema-thumb',
  'work-thumb': 'work-thumb',
} as const
export type CloudFolder = keyof typeof CLOUD_FOLDERS

const PATH = /^([a-z-]+)\/([a-z-]+)-[0-9A-Za-z]{32}\.[0-9A-Za-z]{1,10}$/

/** A new path for a picture. Of the file's own name only the ending stays, and only if it looks like one. */
export function cloudPath(folder: CloudFolder, fileName: string): string {
  const ending = fileName.slice(fileName.lastIndexOf('.') + 1)
  return `${folder}/${CLOUD_FOLDERS[folder]}-${randomId()}.${/^[0-9A-Za-z]{1,10}$/.test(ending) ? ending : 'jpg'}`
}

/** The folder that a cloud path lies in; undefined for any text that isn't such a path. */
export function folderOf(path: string): CloudFolder | undefined {
  const [, folder, prefix] = PATH.exec(path) ?? []
  const known = folder !== undefined && Object.hasOwn(CLOUD_FOLDERS, folder)
  return known && CLOUD_FOLDERS[folder as CloudFolder] === prefix ? (folder as CloudFolder) : undefined
}

/** The largest picture that the cloud takes, in bytes. */
export const MAX_PICTURE_BYTES = 10 * 1024 * 1024
export const MAX_AVATAR_BYTES = 3 * 1024 * 1024

/**
 * The same in pixels, of which every one takes up memory on each phone that shows the picture, however few bytes it has.
 * Works may be drawn as large as phones can draw; what stands in a list or on a panel beside many others has to be small.
 */
export const MAX_PICTURE_PIXELS = 4096 * 4096
export const MAX_SMALL_PIXELS = 1_000_000
