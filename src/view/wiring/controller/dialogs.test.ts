/*
 * Opens dialogs the way a device does, through the panel's circuit, and answers them with the
 * commands that the page would send. What the page was told comes back through `heard`, ids
 * included, and mocks stand in for the device's callbacks to show which answers got through.
 */
import { expect, test, vi } from 'vitest'
import type { DialogHost } from '#view/wiring/run/dialogs.ts'
import { openPage } from './testing/test-page.ts'

async function panelWithDialogs() {
  const page = await openPage()
  const open: DialogHost = (type, request) => page.view.controller!.panel.circuit.openDialog!(type, request)
  return { page, open }
}

test('a picker opens at a value it has, and its device takes the choice once, as one edit', async () => {
  const { page, open } = await panelWithDialogs()
  const cb = vi.fn()
  open('show.picker', { options: [], value: 0, cb })
  // The open without options sends nothing, so three pickers are heard. With indexes 0 to 2, the 7
  // is held down to 2, -1 is raised to 0, and 'x', which is no number, becomes 0.
  for (const value of [7, 'x', -1]) open('show.picker', { options: ['1 s', '2 s', '3 s'], value, cb })
  const pickers = page.heard('editor.picker.open')
  expect(pickers.map(({ value }) => value)).toEqual([2, 0, 0])

  const callbackId = pickers[0]!.callbackId!
  // -1 and 1.5 are refused before the id is looked up, so it is still there for 1; that uses it
  // up, and 2 finds nobody.
  for (const index of [-1, 1.5, 1, 2]) page.send('editor.picker.apply', { callbackId, index })
  await page.wait()
  expect(cb.mock.calls).toEqual([[1]])
  expect(page.heard('scene.dirty')).toMatchObject([{ dirty: true, reason: 'command:update' }])
})

test('a device that fails can be answered again', async () => {
  const { page, open } = await panelWithDialogs()
  const load = vi.fn().mockImplementationOnce(() => {
    throw new Error('no program')
  })
  open('show.plcEditor', { program: null, dialect: 'fx', cb: load })
  const callbackId = page.heard('editor.plc.editor.open')[0]!.callbackId!
  // 'bad' throws and puts the callback back under its id, 'good' uses it up, and 'late' hears that
  // nobody waits.
  for (const program of ['bad', 'good', 'late'])
    await page.send('editor.plc.program.apply', { callbackId, program }).wait()
  expect(page.heard('editor.plc.program.applied')).toMatchObject([
    { ok: false, message: 'no program' },
    { ok: true },
    { ok: false },
  ])
  expect(load.mock.calls).toEqual([['bad'], ['good']])
})

test('a keypad sends every change and follows its device until it is closed', async () => {
  const { page, open } = await panelWithDialogs()
  const cb = vi.fn()
  const end = vi.fn()
  let push = (_state: unknown) => {}
  open('show.v20Panel', {
    value: { hertz: 0 },
    cb,
    bindSync: (send) => {
      push = send
      return end
    },
  })
  const { callbackId, syncId } = page.heard('editor.v20.panel.open')[0]!
  push({ hertz: 20 })
  expect(page.states.get(syncId!)).toEqual({ hertz: 20 })
  for (const value of [1, 2]) await page.send('editor.v20.panel.apply', { callbackId: callbackId!, value }).wait()
  page.send('editor.v20.panel.close', { callbackId, syncId })
  // The close has dropped both ids, so neither this state nor the 3 below gets anywhere.
  push({ hertz: 30 })
  await page.send('editor.v20.panel.apply', { callbackId: callbackId!, value: 3 }).wait()
  expect(cb.mock.calls).toEqual([[1], [2]])
  expect(end).toHaveBeenCalledOnce()
  expect(page.states.size).toBe(0)
})
