/** What people change about themselves, from whichever page: their name and their picture. */

import { uploadCloudFile } from '#common/cloud-files.ts'
import { errorMessage, isCancel } from '#common/shown-error.ts'
import { UserStore } from '#common/user.ts'
import { promptText, showLoading, toast } from '#kit/dialogs.ts'
import { type PickedFile, pickPictures, removeFile, shrinkPicture } from '#kit/media.ts'
import { cloudPath, MAX_AVATAR_BYTES } from '#records/cloud-paths.ts'
import { MAX_NAME } from '#records/user.ts'

/** Asks for a new nickname and saves it. Gives it, or null when the user keeps the old one. */
export async function changeNickname(current: string): Promise<string | null> {
  const name = await promptText({
    title: '修改昵称',
    placeholder: '请输入昵称',
    value: current,
    maxLength: MAX_NAME,
    accept: saveNickname,
  })
  return name?.trim() ?? null
}

async function saveNickname(typed: string): Promise<boolean> {
  const userName = typed.trim()
  if (!userName) {
    toast('昵称不能为空')
    return false
  }
  const hideLoading = showLoading('保存中...')
  try {
    await UserStore.updateUserBaseInfo({ userName })
    toast('昵称修改成功', { icon: 'success' })
    return true
  } catch (error) {
    console.error('更新昵称失败:', error)
    toast(errorMessage(error) || '更新失败，请重试')
    return false
  } finally {
    hideLoading()
  }
}

/** As large as an avatar is ever shown, in pixels. */
const LONGEST_SIDE = 800
const QUALITY = 0.7

/** Lets the user choose a picture and makes it their avatar. Gives its cloud path, or null when nothing changed. */
export async function changeAvatar(): Promise<string | null> {
  try {
    const [picked] = await pickPictures()
    if (!picked) return null
    const picture = await prepare(picked).finally(() => removeFile(picked.path))
    return picture && (await save(picture))
  } catch (error) {
    if (isCancel(error)) return null
    console.error('选择头像失败:', error)
    toast(errorMessage(error) || '选择头像失败，请重试')
    return null
  }
}

/** A small JPEG without what the camera wrote into it; null when the picture is too large. */
async function prepare({ path, size }: PickedFile): Promise<Blob | null> {
  if (!(size > 0)) throw new Error('无法读取头像大小，请重新选择图片')
  const options = { longestSide: LONGEST_SIDE, type: 'image/jpeg', quality: QUALITY, background: '#ffffff' } as const
  const jpeg = await shrinkPicture(path, options).catch((error) => {
    console.error('The picked file could not be drawn:', error)
    throw new Error('读取头像图片失败')
  })
  if (jpeg.type !== 'image/jpeg') throw new Error('导出 JPEG 头像失败')
  return fits(jpeg.size) ? jpeg : null
}

function fits(bytes: number): boolean {
  const small = bytes <= MAX_AVATAR_BYTES
  if (!small) toast('头像图片不能超过 3MB')
  return small
}

async function save(picture: Blob): Promise<string | null> {
  const hideLoading = showLoading('上传中...')
  try {
    const avatar = cloudPath('image-avatar', 'avatar.jpg')
    await uploadCloudFile(avatar, picture)
    await UserStore.updateUserBaseInfo({ avatar })
    toast('头像更新成功', { icon: 'success' })
    return avatar
  } catch (error) {
    console.error('上传头像失败:', error)
    toast(errorMessage(error) || '上传失败，请重试')
    return null
  } finally {
    hideLoading()
  }
}
