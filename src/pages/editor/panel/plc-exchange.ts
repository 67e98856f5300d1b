import { toast } from '#kit/dialogs.ts'
import { buildQueryUrl, pushPage } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import { PLC_DOWNLOAD_CACHE, PLC_PROGRAM_INPUT, readProgramHandoff, writeProgramHandoff } from '#records/hand-overs.ts'

/** Takes the program of a PLC on the panel to the PLC editor, and back into the device when it was downloaded there. */
export class PlcExchange {
  private readonly line: PanelLine
  private callbackId: string | undefined

  constructor(line: PanelLine) {
    this.line = line
    line.on('editor.plc.editor.open', ({ callbackId, program, dialect }) => {
      this.callbackId = callbackId
      storage
        .set(PLC_PROGRAM_INPUT, writeProgramHandoff({ program, dialect }))
        .catch((error) => console.error('[plcEditor] 程序输入缓存写入失败', error))
      pushPage(buildQueryUrl('/pages/plc-editor/index', { fromHardware: 1, dialect }))
    })
  }

  /** The page is back in sight: has the other one left a program? */
  takeDownload() {
    const { callbackId } = this
    this.callbackId = undefined
    if (!callbackId) return
    try {
      const stored = storage.get(PLC_DOWNLOAD_CACHE)
      storage.remove(PLC_DOWNLOAD_CACHE)
      const download = readProgramHandoff(stored)
      if (!download) return
      this.line.send('editor.plc.program.apply', { callbackId, program: download.program })
      toast('下载成功', { icon: 'success' })
    } catch (error) {
      console.error('[plcEditor cache] 读取失败', error)
    }
  }
}
