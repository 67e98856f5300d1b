/*
 * Runs the save function from `useSaving` for a program that a PLC is waiting for, with the save
 * dialog answering that it should be downloaded without being saved. Storage refuses the write,
 * yet the page must still go back, and the handoff must be readable with the dialect of the
 * document.
 */
import { expect, test, vi } from 'vitest'
import { openDialog } from '#kit/dialogs.ts'
import { goBack } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { openPlcDocument } from '#plc/opening.ts'
import { PLC_DOWNLOAD_CACHE, readProgramHandoff } from '#records/hand-overs.ts'
import { useSaving } from './saving.ts'

vi.mock('#common/page-life.ts', () => ({ usePageLife: () => () => true }))
vi.mock('#common/user.ts', () => ({ requireSignIn: async () => true }))
vi.mock('#kit/dialogs.ts', () => ({ openDialog: vi.fn(), showLoading: () => () => {}, toast() {} }))
vi.mock('#kit/pages.ts', () => ({ goBack: vi.fn() }))

test('a PLC gets its program on a full device, too', async () => {
  const document = openPlcDocument(builtInExampleItems[0]!.data)
  const keeper = new WorkKeeper({ ask: async () => JSON.stringify(document), isOpen: () => true }, null)
  const stage = { isEditing: true, enterPreview: async () => true, leavePreview() {} }
  // The dialect is the document's own and no program would be lost, so `goesOn` asks neither about
  // another PLC type nor about replacing.
  const plc = { dialect: document.dialect, loses: () => undefined }
  const save = useSaving({ line: {}, stage, program: { document }, keeper, plc } as never)
  vi.mocked(openDialog).mockResolvedValue({ downloadOnly: true })
  vi.spyOn(console, 'error').mockReturnValue()
  // It can be read back all the same.
  const set = storage.set
  vi.spyOn(storage, 'set').mockImplementation((key, value) => {
    // The value is really written before the refusal, so the last line of the test can read it
    // back.
    void set(key, value)
    const refusal = Promise.reject(new Error('full'))
    // `download` doesn't wait for the write. Without this handler the refusal would count as an
    // unhandled rejection and fail the run.
    refusal.catch(() => {})
    return refusal
  })
  await save()
  expect(goBack).toHaveBeenCalledOnce()
  expect(readProgramHandoff(storage.get(PLC_DOWNLOAD_CACHE))?.dialect).toBe(document.dialect)
})
