import { PaletteIndex } from '#catalogue/devices/palette.ts'
import { uploadCloudFile } from '#common/cloud-files.ts'
import { CloudSession, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { JsonCompressor } from '#common/json-compressor.ts'
import { UserStore } from '#common/user.ts'
import { openDialog, showLoading, toast } from '#kit/dialogs.ts'
import { buildQueryUrl, pageExists, relaunch } from '#kit/pages.ts'
import InputDialog, { type SaveAnswer } from '#pages/editing/dialogs/InputDialog.vue'
import type { PanelLine } from '#pages/editing/line/view-line.ts'
import type { OpenWork } from '#pages/editor/scene/open-work.ts'
import { uploadPictures } from '#pages/editor/scene/scene-pictures.ts'
import { countDevices } from '#pages/editor/scene/scene-text.ts'
import { cloudPath } from '#records/cloud-paths.ts'

const WORKS_PAGE = 'pages/workssquare/works-square'

/** Keeps the work in the cloud, for its author alone or for everybody, and shows it among the author's works. */
export class WorkSaver {
  private readonly line: PanelLine
  private readonly work: OpenWork
  private readonly pageStands: () => boolean
  private id: string
  /** What was opened is somebody else's: the first save makes a work of its own. */
  private isRefWork: boolean
  private title: string
  private asking = false

  constructor(line: PanelLine, work: OpenWork, pageStands: () => boolean) {
    this.line = line
    this.work = work
    this.pageStands = pageStands
    const { id, isRefWork, title } = work.opening
    this.id = id
    this.isRefWork = isRefWork
    this.title = title
  }

  async save(): Promise<void> {
    if (this.asking) return
    this.asking = true
    await this.askAndSave().finally(() => {
      this.asking = false
    })
  }

  private async askAndSave(): Promise<void> {
    const hideChecking = showLoading('', { masked: false })
    const maySave = await UserStore.checkBindPhone().finally(hideChecking)
    if (!this.pageStands()) return
    if (!maySave) return UserStore.gotoLogin()
    if (!this.line.isLoadedOrSays()) return
    const answer = await openDialog<SaveAnswer | null>(InputDialog, {
      title: '保存作品',
      placeholder: '请输入作品标题',
      maxLength: 30,
      value: this.title,
    })
    if (!answer) return
    this.title = answer.text
    const hideLoading = showLoading('保存中')
    try {
      await this.send(answer)
      hideLoading()
      if (this.pageStands()) this.showAmongWorks(answer.isPublish)
    } catch (error) {
      console.error('保存失败:', error)
      hideLoading()
      // Whoever was signed out by another device has been told so, and stands before the login page.
      if (UserStore.isSignedIn()) toast((error as Error).message || '保存失败, 请重试', { duration: 3000 })
    }
  }

  private async send({ text: title, isPublish }: SaveAnswer) {
    const { keeper, opening } = this.work
    const drawn = await keeper.snapshot('save')
    const isNew = !this.id || this.isRefWork
    const requestId = isNew ? await keeper.nameForCloud() : undefined
    const sceneJson = await uploadPictures(drawn)
    const counts = [...countDevices(sceneJson)]
    const sprites = Object.fromEntries(
      counts.map(([type, num]) => [type, { title: PaletteIndex.get(type)?.title ?? '', num }]),
    )
    const payload = {
      isPublished: isPublish,
      title,
      imageUrl: await this.uploadThumbnail(),
      config: JsonCompressor.compress(sceneJson),
      sprites: JSON.stringify(sprites),
      spriteCount: counts.reduce((sum, [, num]) => sum + num, 0),
      sceneType: opening.sceneType,
      ...(this.id && { id: this.isRefWork ? '' : this.id }),
      requestId,
    }
    const reply = await CloudSession.call('works', isNew ? 'add' : 'update', payload, true)
    if (!succeeded(reply)) throw new Error(resultMessageOr(reply, '保存失败, 请重试'))
    this.id = (reply.data as { id: string }).id
    this.isRefWork = false
    // Until there is a page that saved works are opened from, the draft is the only way back to this one.
    if (pageExists(WORKS_PAGE)) keeper.forgetDraft()
    else keeper.state.unsaved = false
  }

  private async uploadThumbnail(): Promise<string> {
    const { dataUrl, message } = await this.line.ask('export.png', {
      pixelRatio: 1.2,
      quality: 0.82,
      clearSelectionBeforeExport: true,
    })
    if (!dataUrl) throw new Error(message || '生成电路缩略图失败, 请重试')
    if (!dataUrl.startsWith('data:image/')) throw new Error('导出图片数据为空')
    const path = cloudPath('work-thumb', `work-thumb-${Date.now()}.png`)
    await uploadCloudFile(path, dataUrl).catch((error) => {
      throw new Error('上传电路缩略图失败, 请重试', { cause: error })
    })
    return path
  }

  private showAmongWorks(isPublish: boolean) {
    const query = { productType: 2, productStatus: isPublish ? 'publish' : 'created' }
    const shown = relaunch(buildQueryUrl(`/${WORKS_PAGE}`, query))
    if (!shown) toast(isPublish ? '发布成功' : '保存成功', { icon: 'success' })
  }
}
