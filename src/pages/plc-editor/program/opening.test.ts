import { expect, test, vi } from 'vitest'
import * as dialogs from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { draftForm, firstProgram } from './opening.ts'

test('a new program for a PLC goes on with the one that could not be saved', async () => {
  const document = { ...createEmptyPlcDocument('fx'), metadata: { name: '水泵', description: '' } }
  storage.set('plc-editor:draft:fx', draftForm.pack(JSON.stringify(document), 'idle'))
  vi.spyOn(dialogs, 'showModal').mockResolvedValue(true)
  const keeper = new WorkKeeper({ ask: async () => '', isOpen: () => true }, 'plc-editor:draft:fx', draftForm)
  const opening = {
    dialect: 'fx',
    fromHardware: true,
    handedOver: null,
    draftKey: '',
    identity: keeper.identity,
  } as const
  expect(JSON.parse((await firstProgram(opening, keeper)).text).metadata.name).toBe('水泵')
})
