import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { openDialog, toast } from '#kit/dialogs.ts'
import { fetchCode } from '#kit/late-code.ts'
import { buildQueryUrl, pushPage } from '#kit/pages.ts'
import { handOver, storage } from '#kit/storage.ts'
import { removeDraft } from '#pages/editing/works/draft-shelf.ts'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import {
  PLC_DOWNLOAD_CACHE,
  PLC_PROGRAM_INPUT,
  type ProgramHandoff,
  readProgramHandoff,
  writeProgramHandoff,
} from '#records/hand-overs.ts'
import { randomId } from '#records/random-id.ts'
import type { Events } from '#view/wiring/commands.ts'
import type { LibraryChoice } from './ProgramLibrary.vue'

const EDITOR = '/pages/plc-editor/index'

/** Brings programs to a PLC on the panel, from the user's library and from the ladder editor, and its own one there. */
export class PlcExchange {
  private readonly line: PanelLine
  private readonly keeper: Pick<WorkKeeper, 'flush'>
  /** The PLC whose editor was opened last: its user may go back without a program, and forward again for one. */
  private callbackId: string | undefined
  /** Names the program in the PLC whose library was opened last, if there is one. */
  private held: { holds?: string } = {}

  constructor(line: PanelLine, keeper: Pick<WorkKeeper, 'flush'>) {
    this.line = line
    this.keeper = keeper
    line.on('editor.plc.editor.open', ({ callbackId, program, dialect }) => {
      this.callbackId = callbackId
      const visit = randomId(8)
      this.openEditor({ visit, program, dialect }, { fromHardware: 1, visit, dialect, ...this.held })
    })
    line.on('editor.plc.library.open', (request) => void this.openLibrary(request))
  }

  private async openLibrary(request: Events['editor.plc.library.open']) {
    const { callbackId, newProgramCallbackId, viewCurrentCallbackId, dialect, holds } = request
    this.held = holds === undefined ? {} : { holds }
    const library = await fetchCode(
      () => import('./ProgramLibrary.vue'),
      () => this.keeper.flush(),
    )
    const choice = library && (await openDialog<LibraryChoice | null>(library.default, { dialect, holds }))
    if (choice?.kind === 'download' && callbackId) await this.download(callbackId, choice)
    if (choice?.kind === 'new' && newProgramCallbackId)
      this.line.send('editor.plc.library.newProgram', { callbackId: newProgramCallbackId })
    if (choice?.kind === 'current' && viewCurrentCallbackId)
      this.line.send('editor.plc.library.viewCurrent', { callbackId: viewCurrentCallbackId })
    if (choice?.kind !== 'view') return
    const { program, lastSavedAt, work } = choice
    const { _id: id, title: workName } = work
    const query: Record<string, string | number> = { id, workName, dialect }
    // Of somebody else's program the editor saves a copy.
    if (work.creatorUserId !== getCurrentUserId()) query.isRefWork = 1
    this.openEditor({ id, program, dialect, lastSavedAt }, query)
  }

  private openEditor(handoff: ProgramHandoff, query: Record<string, string | number>) {
    // A program that no PLC has fetched must not reach this one when its user comes back without any.
    storage.remove(PLC_DOWNLOAD_CACHE)
    handOver.leave(PLC_PROGRAM_INPUT, writeProgramHandoff({ ...handoff, owner: getCurrentUserId() }))
    pushPage(buildQueryUrl(EDITOR, query))
  }

  /** The page is back in sight: has the other one left a program? */
  takeDownload() {
    const { callbackId } = this
    if (!callbackId) return
    try {
      const stored = storage.get(PLC_DOWNLOAD_CACHE)
      storage.remove(PLC_DOWNLOAD_CACHE)
      const download = readProgramHandoff(stored)
      if (download) void this.download(callbackId, download)
    } catch (error) {
      console.error('[plcEditor cache] 读取失败', error)
    }
  }

  /** Said to have gone well once it outlives the page; until then the program's own draft stays. */
  private async download(callbackId: string, { program, draft }: Pick<ProgramHandoff, 'program' | 'draft'>) {
    try {
      const { ok, message } = await this.line.ask('editor.plc.program.apply', { callbackId, program })
      if (!ok) return toast(message ?? '下载失败', { duration: 3000 })
      const outlives = await this.keeper.flush('plc.program')
      if (draft && outlives) removeDraft(draft)
      toast('下载成功', { icon: 'success' })
    } catch (error) {
      toast((error as Error).message, { duration: 3000 })
    }
  }
}
