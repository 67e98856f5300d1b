import { usePageLife } from '#common/page-life.ts'
import { openDialog, showModal, toast } from '#kit/dialogs.ts'
import { goBack } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import { mayReplaceProgram } from '#pages/editing/dialogs/replace-program.ts'
import { lateSaver } from '#pages/editing/works/late-saver.ts'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import { toEngineProgram } from '#plc/engine-program.ts'
import type { Dialect, PlcProgramDocument } from '#plc/types.ts'
import { refusalOf } from '#plc/validate/index.ts'
import { PLC_DOWNLOAD_CACHE, writeProgramHandoff } from '#records/hand-overs.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import SaveDialog, { type ProgramSaveAnswer } from './dialogs/SaveDialog.vue'
import type { PlcLine } from './plc-line.ts'
import type { OpenProgram } from './program/open-program.ts'
import type { Stage } from './stage.ts'

const OTHER_PLC = '程序类型与此 PLC 不符'

interface Parts {
  line: PlcLine
  stage: Stage
  program: OpenProgram
  keeper: WorkKeeper
  /** The PLC on the wiring panel that gets the program; null when there is none. */
  plc: WaitingPlc | null
}

interface WaitingPlc {
  dialect: Dialect
  /** The name of its present program, unless that is the one which is open here. */
  loses(): string | undefined
}

/** Saves the program as a work, shown as a whole meanwhile, or gives it to the PLC that it came from. */
export function useSaving({ line, stage, program, keeper, plc }: Parts): () => Promise<void> {
  let wasEditing = false
  /** The PLC would refuse the program, which the user puts aside as it is. */
  let isUnfinished = false
  const backToEdit = () => {
    if (wasEditing) stage.leavePreview()
  }

  async function ready(): Promise<boolean> {
    if (program.document.rungs.length === 0) {
      toast('当前工程无梯级，无法保存')
      return false
    }
    wasEditing = stage.isEditing
    return stage.enterPreview()
  }

  async function ask(): Promise<ProgramSaveAnswer | null> {
    const value = program.document.metadata.name || keeper.identity.title
    const showDownload = plc !== null
    const answer = await openDialog<ProgramSaveAnswer | null>(SaveDialog, { value, showDownload })
    if (!answer || !(await goesOn(answer))) {
      backToEdit()
      return null
    }
    if (answer.downloadOnly) {
      await download()
      return null
    }
    program.rename(answer.text)
    return answer
  }

  /** Whether the PLC takes the program, or the user puts it aside. */
  async function goesOn({ downloadOnly }: ProgramSaveAnswer): Promise<boolean> {
    isUnfinished = false
    if (!plc) return true
    const reasons = refusal(program.document, plc.dialect)
    if (reasons !== null) {
      isUnfinished = await keepsRefused(reasons, downloadOnly)
      return isUnfinished
    }
    const lost = plc.loses()
    return lost === undefined || mayReplaceProgram(lost)
  }

  async function download() {
    const { document } = program
    const draft = await keeper.draftToHandOver()
    // The panel finds it on a full device, too.
    storage.set(
      PLC_DOWNLOAD_CACHE,
      writeProgramHandoff({ program: toEngineProgram(document), dialect: document.dialect, draft }),
    )
    keeper.end()
    goBack()
  }

  const save = lateSaver({
    kind: WORK_KINDS.ladder,
    keeper,
    ready,
    ask,
    pack: () => {
      const { document } = program
      return {
        config: JSON.stringify(toEngineProgram(document)),
        sprites: document.dialect,
        spriteCount: document.rungs.length,
        sceneType: '1',
      }
    },
    thumbnail: () => line.ask('export.png', { pixelRatio: 1.2, quality: 0.82, scale: 1.5, background: '#ffffff' }),
    pageStands: usePageLife(),
    ...(plc && {
      saved: () => (isUnfinished ? toast('已存草稿，没有下载', { icon: 'success' }) : void download()),
    }),
  })
  return async () => {
    wasEditing = false
    await save()
    // What could not be saved stays in sight with the button to try again.
    if (!keeper.state.unsaved) backToEdit()
  }
}

/** Why this PLC would refuse the program; null when it wouldn't. */
const refusal = (document: PlcProgramDocument, dialect: Dialect) =>
  document.dialect === dialect ? refusalOf(document) : OTHER_PLC

/** Tells the reasons. Whoever wanted to save as well can still do that. */
async function keepsRefused(content: string, downloadOnly = false): Promise<boolean> {
  const title = '程序有错误，无法下载'
  if (!downloadOnly) return showModal({ title, content, cancelText: '关闭', confirmText: '只存草稿' })
  await showModal({ title, content, cancelText: null, confirmText: '关闭' })
  return false
}
