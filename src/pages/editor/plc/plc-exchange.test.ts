import { expect, test, vi } from 'vitest'
import { storage } from '#kit/storage.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import { PLC_DOWNLOAD_CACHE, writeProgramHandoff } from '#records/hand-overs.ts'
import { PlcExchange } from './plc-exchange.ts'

test('a PLC gets the program that was sent to it, never one that an earlier visit has left', async () => {
  const heard = new Map<string, (payload: unknown) => void>()
  const ask = vi.fn(async () => ({ ok: true }))
  const line = { on: (type: string, listener: (payload: unknown) => void) => void heard.set(type, listener), ask }
  const exchange = new PlcExchange(line as unknown as PanelLine, { flush: async () => {} })
  const leave = (name: string) =>
    storage.set(PLC_DOWNLOAD_CACHE, writeProgramHandoff({ program: { name }, dialect: 'fx' } as never))
  const openEditor = () => heard.get('editor.plc.editor.open')!({ callbackId: 'A1', program: null, dialect: 'fx' })

  await leave('old')
  openEditor()
  exchange.takeDownload()
  expect(ask).not.toHaveBeenCalled()
  openEditor()
  await leave('new')
  exchange.takeDownload()
  expect(ask.mock.calls).toMatchObject([['editor.plc.program.apply', { callbackId: 'A1', program: { name: 'new' } }]])
})
