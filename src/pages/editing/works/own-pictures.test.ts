/*
 * Checks how a picture gets from the user's choice into the cloud folder of the work that shows
 * it. Files, media and the upload are mocked, so each test decides what reading yields and then
 * looks at the fields returned, the upload and the message shown.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { uploadCloudFile } from '#common/cloud-files.ts'
import { toast } from '#kit/dialogs.ts'
import { blobToDataUrl, readFile } from '#kit/files.ts'
import { pickPictures, pictureSize, shrinkPicture } from '#kit/media.ts'
import { pngInWork } from '#records/testing.ts'
import { pickOwnPicture, uploadPicture } from './own-pictures.ts'

// The rest of the module stays real, because `uploadPicture` also needs `failWith` from it.
vi.mock('#common/cloud-files.ts', async (original) => ({ ...(await original<object>()), uploadCloudFile: vi.fn() }))
vi.mock('#kit/dialogs.ts', () => ({ toast: vi.fn() }))
vi.mock('#kit/files.ts', async (original) => ({
  ...(await original<object>()),
  readFile: vi.fn(),
  blobToDataUrl: vi.fn(),
}))
vi.mock('#kit/media.ts', () => ({ pickPictures: vi.fn(), pictureSize: vi.fn(), shrinkPicture: vi.fn() }))

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.mocked(uploadCloudFile).mockReset().mockResolvedValue({ fileID: '', download_url: '', requestId: '' })
  vi.mocked(readFile).mockReset().mockResolvedValue(new Blob())
  vi.mocked(blobToDataUrl).mockReset().mockResolvedValue(pngInWork())
})

/**
 * This path lies in another folder than the one asked for below, so it may not be returned as it
 * stands: the picture is read and uploaded again under a new path.
 */
const ON_SCHEMATIC = `image-symbol/img-symbol-${'a'.repeat(32)}.png`
const SOURCES = [
  ['picked just now', { imgUrl: 'kit-file://1/a.png' }],
  ['uploaded for a schematic', { cloudImgUrl: ON_SCHEMATIC, imgUrl: `/files/${ON_SCHEMATIC}` }],
] as const
for (const [name, picture] of SOURCES)
  test(`a picture that was ${name} goes with the panel that shows it`, async () => {
    const { cloudImgUrl } = await uploadPicture(picture, 'image-sprite')
    expect(cloudImgUrl).toMatch(/^image-sprite\//)
    expect(uploadCloudFile).toHaveBeenCalledWith(cloudImgUrl, pngInWork())
  })

test('a work is not saved with a picture that could not be read', async () => {
  // A failed read becomes an empty text and the second case is data of another type; neither
  // begins with `data:image/`, so both end in the same error before the upload.
  for (const fails of [
    () => vi.mocked(readFile).mockRejectedValueOnce(new Error('404')),
    () => vi.mocked(blobToDataUrl).mockResolvedValueOnce('data:text/html,<p>'),
  ]) {
    fails()
    await expect(uploadPicture({ imgUrl: 'kit-file://1/a.png' }, 'image-sprite')).rejects.toThrow(
      '读取图片失败，请重试',
    )
  }
  expect(uploadCloudFile).not.toHaveBeenCalled()
})

test('a picked picture comes in a size that a panel has room for; whoever picks none hears nothing', async () => {
  vi.mocked(pickPictures).mockResolvedValueOnce([])
  // No test before this one may cause a toast, since `beforeEach` does not clear that mock.
  expect([await pickOwnPicture(), vi.mocked(toast).mock.calls]).toEqual([null, []])
  vi.mocked(pickPictures).mockResolvedValue([{ file: new File([], 'a.png') }] as never)
  vi.mocked(shrinkPicture).mockResolvedValue(new Blob())
  // The scale is 280 / 840, a third, for the first picture, which gives 280 by 140. For the second
  // it would be 2.8 but is capped at 1, so a small picture is not blown up.
  for (const [size, shown] of [
    [
      { width: 840, height: 420 },
      { width: 280, height: 140 },
    ],
    [
      { width: 100, height: 50 },
      { width: 100, height: 50 },
    ],
  ] as const) {
    vi.mocked(pictureSize).mockResolvedValueOnce(size)
    expect(await pickOwnPicture()).toMatchObject({ ...shown, imgUrl: pngInWork(), uploaded: false })
  }
  vi.mocked(shrinkPicture).mockRejectedValueOnce(new Error('no picture'))
  expect(await pickOwnPicture()).toBe(null)
  expect(toast).toHaveBeenLastCalledWith('读取图片失败，请重试')
})
