/*
 * Runs uploadPictures on a scene with a single picture and compares the picture's data afterwards
 * with what was sent. The cloud upload and fetch are both replaced, so the tests need no network,
 * and every case also fails if fetch is called at all.
 */
import { afterEach, expect, test, vi } from 'vitest'
import * as cloud from '#common/cloud-files.ts'
import { pngInWork } from '#records/testing.ts'
import { uploadPictures } from './scene-pictures.ts'

const picture = (data: object) => ({ id: 'p', data: { meta: { type: 'ImageSprite' }, ...data } })
const OWN = `image-sprite/img-sprite-${'a'.repeat(32)}.png`

// afterUpload spies on the same two functions in every test. Without this, paths noted in one test
// could still be counted in the next.
afterEach(() => vi.restoreAllMocks())

async function afterUpload(data: object) {
  const sent = vi.spyOn(cloud, 'uploadCloudFile').mockResolvedValue({ fileID: '', download_url: '', requestId: '' })
  // It rejects as well, so code that did fetch would get no content to go on with.
  const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('must not be read'))
  const scene = await uploadPictures(JSON.stringify({ name: 'frame', children: [picture(data)] }))
  expect(fetched).not.toHaveBeenCalled()
  return { data: JSON.parse(scene).children[0].data, sent: sent.mock.calls.map(([path]) => path) }
}

test('a picture of the user goes to the cloud, and the scene names it there', async () => {
  const { data, sent } = await afterUpload({ imgUrl: pngInWork(), uploaded: false })
  // The path is made during the upload, so it is compared with the one in the scene and not with a
  // fixed text.
  expect(sent).toEqual([data.cloudImgUrl])
  expect(data).toMatchObject({ uploaded: true, imgUrl: `/files/${data.cloudImgUrl}` })
})

test('one that lies there already only gets its address anew', async () => {
  const { data, sent } = await afterUpload({ cloudImgUrl: OWN, imgUrl: 'https://elsewhere.example/x.png' })
  expect([data.imgUrl, data.uploaded, sent]).toEqual([`/files/${OWN}`, true, []])
})

for (const imgUrl of ['file:///data/private.jpg', '/storage/DCIM/1.jpg', 'http://192.168.1.1/x.png', '/files/../api/x'])
  test(`a stranger's scene can't have ${imgUrl} read`, async () => {
    // The picture keeps its address and nothing is sent. What becomes of cloudImgUrl is not
    // compared here.
    expect(await afterUpload({ imgUrl, cloudImgUrl: '../secret' })).toMatchObject({ data: { imgUrl }, sent: [] })
  })

for (const imgUrl of [pngInWork(16_000, 16_000), 'data:image/svg+xml,<svg/>', 'blob:https://elsewhere.example/1'])
  test(`a work with ${imgUrl.slice(0, 40)} in it, which no upload would take, is saved without that`, async () => {
    // Here both addresses must be emptied, whereas the addresses above stay as they were.
    expect(await afterUpload({ imgUrl, cloudImgUrl: '../secret' })).toMatchObject({
      data: { imgUrl: '', cloudImgUrl: '' },
      sent: [],
    })
  })
