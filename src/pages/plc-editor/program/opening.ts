import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { toast } from '#kit/dialogs.ts'
import { pageStack, type Query } from '#kit/pages.ts'
import { handOver, storage } from '#kit/storage.ts'
import type { DraftForm } from '#pages/editing/works/draft-shelf.ts'
import {
  begunWork,
  changedWork,
  type FirstWork,
  offerDraft,
  openedOrNew,
  savedWork,
} from '#pages/editing/works/first-work.ts'
import { draftOfWork } from '#pages/editing/works/opened-drafts.ts'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import { normalizeDialect } from '#plc/address.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { openPlcDocument } from '#plc/opening.ts'
import type { Dialect, PlcProgramDocument } from '#plc/types.ts'
import { PLC_PROGRAM_INPUT, type ProgramHandoff, readProgramHandoff } from '#records/hand-overs.ts'
import { isRecord } from '#records/parse.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'

/** What the address and the page before say about the program to open. */
export interface Opening {
  dialect: Dialect
  /** A PLC on the wiring panel asks for it, and gets it back. */
  fromHardware: boolean
  /** The name of the program that the PLC has now, if there is one. */
  holds?: string | undefined
  handedOver: ProgramHandoff | null
  identity: WorkKeeper['identity']
  /** Where its draft is kept. */
  draftKey: string
}

export function readOpening(query: Query): Opening {
  const { id = '', workName = '', isRefWork, fromHardware, visit, dialect, holds } = query
  const isAsked = fromHardware === '1'
  const isHandedOver = id !== '' || isRefWork !== undefined
  const handedOver = isAsked ? readOwnOf(visit) : isHandedOver ? takeHandoff(id) : null
  const wanted = normalizeDialect(handedOver?.dialect) ?? normalizeDialect(dialect) ?? 'fx'
  const identity = { id, isRefWork: isRefWork === '1', title: workName, lastSavedAt: handedOver?.lastSavedAt }
  return {
    dialect: wanted,
    // After a reload no panel lies below: what is drawn then could reach no PLC, and is kept like any other program.
    fromHardware: isAsked && pageStack().length > 1,
    holds,
    handedOver,
    identity,
    draftKey: id
      ? draftOfWork('ladder', identity)
      : DRAFTS + wanted + (handedOver?.visit ? `:${handedOver.visit}` : ''),
  }
}

/** It is for this page alone. One that closed too early leaves it behind: the next work must not open with it. */
function takeHandoff(id: string): ProgramHandoff | null {
  const stored = storage.get(PLC_PROGRAM_INPUT)
  storage.remove(PLC_PROGRAM_INPUT)
  const handoff = readHandoff(stored)
  return (handoff?.id ?? '') === id ? handoff : null
}

/** A PLC's own program. Phones reload a page by themselves, after a call for example: it finds the same one again. */
function readOwnOf(visit: string | undefined): ProgramHandoff | null {
  const handoff = readHandoff(handOver.read(PLC_PROGRAM_INPUT))
  return handoff && !handoff.id && handoff.visit === visit ? handoff : null
}

function readHandoff(stored: unknown): ProgramHandoff | null {
  try {
    const handoff = readProgramHandoff(stored)
    const isTheirs = !handoff?.owner || handoff.owner === getCurrentUserId()
    return isTheirs && normalizeDialect(handoff?.dialect) ? handoff : null
  } catch (error) {
    console.error('The program that was handed over could not be read', error)
    return null
  }
}

const DRAFTS = 'plc-editor:draft:'
const DRAFT_VERSION = 1
const PAGE = 'plc-editor'

export const draftForm: DraftForm = {
  pack(text) {
    const document: PlcProgramDocument = JSON.parse(text)
    return { version: DRAFT_VERSION, savedAt: Date.now(), page: PAGE, dialect: document.dialect, document }
  },
  unpack(stored) {
    const { version, page, document } = isRecord(stored) ? stored : {}
    if (version !== DRAFT_VERSION || page !== PAGE) return null
    try {
      return JSON.stringify(openPlcDocument(document))
    } catch (error) {
      console.warn('[plc-editor] 草稿恢复失败', error)
      return null
    }
  },
}

/**
 * New programs lie where they were begun, and that page may have been opened for another family. What was changed in a
 * PLC's own program is offered among them, but none of them in its place.
 */
export const draftFormFor = ({ identity, dialect, handedOver }: Opening): DraftForm =>
  identity.id || handedOver?.visit
    ? draftForm
    : { ...draftForm, others: { start: DRAFTS, fit: (stored) => isRecord(stored) && stored.dialect === dialect } }

const asWork = (program: unknown): FirstWork => ({
  text: JSON.stringify(openPlcDocument(program)),
  fitView: true,
  restored: false,
})

/** The program that the page opens with. */
export async function firstProgram(opening: Opening, keeper: WorkKeeper): Promise<FirstWork> {
  const { handedOver, fromHardware, dialect } = opening
  const isWork = keeper.identity.id !== ''
  const changed = isWork && (await changedWork(keeper, WORK_KINDS.ladder))
  if (changed) return changed
  // The page was reloaded over a PLC's own program.
  const changedOwn = handedOver?.visit && !fromHardware && (await changedWork(keeper, null, '打开机内程序'))
  if (changedOwn) return changedOwn
  if (handedOver) {
    try {
      return asWork(handedOver.program)
    } catch (error) {
      console.error('程序转换为文档失败:', error)
      // What is drawn now is another program than the one that the PLC has.
      opening.handedOver = null
      if (!isWork) toast('程序无法读取，已打开空程序', { duration: 3000 })
    }
  }
  const empty = () => asWork(createEmptyPlcDocument(dialect))
  if (isWork) {
    const fetchWork = async () => asWork(JSON.parse((await savedWork(WORK_KINDS.ladder, keeper)).text))
    return (await openedOrNew(keeper, fetchWork, '新建程序')) ?? empty()
  }
  if (handedOver) return empty()
  return (await begunWork('ladder', keeper, (draft) => offerDraft(draft, '梯形图'))) ?? empty()
}
