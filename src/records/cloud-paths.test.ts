/*
 * Checks that `cloudPath` keeps only a plausible file ending, and that `folderOf` recognises what
 * it makes for each folder.
 */
import { expect, test } from 'vitest'
import { CLOUD_FOLDERS, type CloudFolder, cloudPath, folderOf } from './cloud-paths.ts'

/**
 * Without a dot the whole name counts as ending; in 'a.p/../x' it is '/x', which falls back to
 * jpg.
 */
const endings = {
  'a.png': 'png',
  'photo.old.JPEG': 'JPEG',
  png: 'png',
  '': 'jpg',
  'a.': 'jpg',
  'a.p/../x': 'jpg',
  'a.图': 'jpg',
}
for (const [name, ending] of Object.entries(endings)) {
  test(`a picture named "${name}" is kept under a path that ends in .${ending}`, () => {
    expect(cloudPath('image-sprite', name)).toMatch(new RegExp(`^image-sprite/img-sprite-[0-9A-Za-z]{32}\\.${ending}$`))
  })
}

test('every path that is made is one that the cloud takes', () => {
  for (const folder of Object.keys(CLOUD_FOLDERS) as CloudFolder[])
    expect(folderOf(cloudPath(folder, 'x.png'))).toBe(folder)
})
