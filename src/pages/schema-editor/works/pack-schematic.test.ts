/*
 * Packs one schematic with `packSchematic` and checks both results: the counts by symbol type and
 * the picture addresses in the stored scene. The upload is faked, so no file leaves the test.
 */
import { expect, test, vi } from 'vitest'
import * as cloud from '#common/cloud-files.ts'
import { pngInWork } from '#records/testing.ts'
import { packSchematic } from './pack-schematic.ts'

test('a saved schematic tells what it is made of, and its own pictures lie in the cloud', async () => {
  vi.spyOn(cloud, 'uploadCloudFile').mockResolvedValue({ fileID: '', download_url: '', requestId: '' })
  const symbols = [
    { symbolType: 'power', symbolRole: 'origin', originPower: 'L' },
    { symbolType: 'coil', displayTag: 'KM1 正转' },
    { symbolType: 'coil', displayTag: 'KM2' },
    { symbolType: 'fuse' },
    { symbolType: 'ImageSprite', imgUrl: pngInWork(), uploaded: false },
    { symbolType: 'ImageSprite', imgUrl: 'http://192.168.1.1/private.png' },
  ]
  // Six symbols give a count of 5, because the power source has the role `origin`. Both coils fall
  // under the title of the first.
  const packed = await packSchematic(JSON.stringify({ symbols, lines: [] }), '1')
  expect([JSON.parse(packed.sprites), packed.spriteCount]).toEqual([
    {
      coil: { title: 'KM1 正转', num: 2 },
      fuse: { title: expect.any(String), num: 1 },
      ImageSprite: { title: '图片', num: 2 },
    },
    5,
  ])
  // The embedded picture gets a cloud path; the one with a web address keeps it.
  const [own, foreign] = JSON.parse(packed.config).symbols.slice(-2)
  expect(own).toMatchObject({ uploaded: true, imgUrl: expect.stringMatching(/^\/files\/image-symbol\/img-symbol-/) })
  expect(foreign.imgUrl).toBe('http://192.168.1.1/private.png')
})
