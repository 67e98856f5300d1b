/*
 * Drives the schematic through the same commands the page sends and judges it by the events that
 * come back, by what it exports and by the editor's selection. A test mostly opens a built scene,
 * sends commands or taps, and then reads the answers with heard. What heard has handed over does
 * not come again: a second request of the same name is checked against its own answer alone.
 * Commands answered at once are read straight after send, while the loads are awaited first.
 */
import { expect, test, vi } from 'vitest'
import { openSheet, SchematicPage } from '#view/schematic/runtime/testing/test-page.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'

const lamp = () => JSON.stringify(buildScene({ HL1: 'lamp' }, 'L - HL1.1\nHL1.2 - N'))

test('a scene that comes before the canvas is there waits for it, and is answered once', async () => {
  const page = new SchematicPage()
  page.send('scene.load', { requestId: 'a', sceneJson: lamp(), resetHistory: true, fitView: true })
  await page.wait()
  // The lamp and the two supply ends make three symbols, and a lamp brings no device.
  // toMatchObject also compares the length of the array, so a second answer would fail here.
  expect(page.heard('scene.loaded')).toMatchObject([{ requestId: 'a', symbolCount: 3, lineCount: 2, deviceCount: 0 }])
  expect(page.isOn('HL1')).toBe(true)
})

/**
 * replace gives back the text unchanged when it finds nothing. The last two cases therefore need
 * the compact output of JSON.stringify: in indented text '"version":1' would not occur, and the
 * scene would simply load.
 */
const refused: [string, string][] = [
  ['no JSON', '{'],
  ['another thing', '[]'],
  ['a later version', lamp().replace('"version":1', '"version":2')],
  ['an unknown symbol', lamp().replace('"lamp"', '"no_symbol"')],
]
for (const [name, sceneJson] of refused)
  test(`what can't be opened changes nothing and says why: ${name}`, async () => {
    const page = await openSheet(JSON.parse(lamp()))
    // The sheet has a lamp and lines on it by now, so that a refused load has something to lose.
    // This export keeps device states, and they are compared too.
    const before = page.export()
    vi.spyOn(console, 'error').mockImplementation(() => {})
    await page.send('scene.load', { requestId: 'b', sceneJson, resetHistory: true }).wait()
    // loadScene shows the toast and then throws the error again. The requestId in runtime.error
    // tells the page which load it was that failed.
    expect(page.heard('host.toast.request')).toHaveLength(1)
    expect(page.heard('runtime.error')).toMatchObject([{ source: 'scene.load', requestId: 'b' }])
    expect(page.heard('scene.loaded')).toEqual([])
    expect(page.export()).toEqual(before)
  })

test('snapshots hold the states of devices, exports only when asked', async () => {
  const page = await openSheet(buildScene({ SB1: 'switch' }, ''))
  page.tap('SB1')
  const isClosed = (text: string) => JSON.parse(text).devices[0].state.manualState
  // Neither request names includeDeviceState, and the defaults differ: a snapshot leaves the state
  // out only on false, an export puts it in only on true. The tap closed the switch, so the same
  // sheet gives true in one and false in the other.
  page
    .send('scene.snapshot.request', { requestId: 'a', reason: 'save' })
    .send('scene.export.request', { requestId: 'b' })
  const [snapshot] = page.heard('scene.snapshot.result')
  expect(snapshot).toMatchObject({ requestId: 'a', reason: 'save' })
  expect(isClosed(snapshot!.sceneJson)).toBe(true)
  expect(isClosed(page.heard('scene.export.result')[0]!.sceneJson)).toBe(false)
})

test('new things go where the picker leaves the sheet free', async () => {
  const page = await openSheet(buildScene({}, ''))
  // What stays free above the picker is 36 % of 844 px, which is 303.84 px, and half of that is
  // the 151.92 expected for y.
  page.send('viewport.center.request', { requestId: 'a', reason: 'symbol-add' })
  // Of the window's 844 px the picker takes 64 %.
  expect(page.heard('viewport.center.result')).toEqual([{ requestId: 'a', x: 139, y: expect.closeTo(151.92) }])
  // Without the reason symbol-add the picker is not reckoned with, and x is half of the window's
  // 390 px.
  page.send('viewport.center.request', { requestId: 'b' })
  expect(page.heard('viewport.center.result')).toEqual([{ requestId: 'b', x: 195, y: 350 }])
})

test('what the checker found is shown with all that it speaks of', async () => {
  const page = await openSheet(buildScene({ KM1: 'contact_no', 'KM1 b': 'contact_nc', HL1: 'lamp' }, ''))
  page.send('schema.check.run', undefined)
  const issue = page.heard('schema.check.result')[0]!.issues.find(({ deviceId }) => deviceId)
  page.send('schema.check.focus', { issue: issue! })
  expect(page.editor.selection.symbol?.displayTag).toBe('KM1')
  // Both contacts belong to the one device KM1, and the lamp stays out. linked is a set, so a
  // symbol that is a member and is also named by the finding counts once.
  expect(page.editor.selection.linked.size).toBe(2)
})

test('who lets the checker bind contacts to the coil that was meant no longer reads of them', async () => {
  const parts = { KM1: 'coil', 'KM1 main': 'main_contact', 'KA1 no': 'contact_no', 'KA1 nc': 'contact_nc' } as const
  const page = await openSheet(buildScene(parts, 'L - KM1.1\nKM1.2 - N'))
  // Runs the check anew at each call, so the list is that of the sheet as it stands. Only
  // categories that begin with 设备 are kept, since findings of other kinds may remain after the
  // binding.
  const findings = () => {
    page.send('schema.check.run', undefined)
    return page.heard('schema.check.result')[0]!.issues.filter(({ category }) => /^设备/.test(category))
  }
  const issue = findings().find(({ title }) => title === 'KA1 与 KM1 编号相同但类型不同')!
  const action = issue.actions.find(({ type }) => type === 'bind_to_device')!
  const toasts = () => page.heard('host.toast.request').map(({ title }) => title)
  // Learning mode must refuse the action and leave the sheet as it was, because the very same
  // issue and action are sent again below and have to work then.
  page.send('schema.mode.learning.set', { enabled: true }).send('schema.check.action', { issue, action })
  expect(toasts()).toEqual(['当前模式不支持编辑'])
  page.send('schema.mode.learning.set', { enabled: false }).send('schema.check.action', { issue, action })
  expect(toasts()).toEqual(['已绑定到 KM1'])
  expect(findings()).toEqual([])
  page.send('history.undo', undefined)
  expect(findings().map(({ title }) => title)).toContain(issue.title)
})

test('symbols that are added in a row stay together until the user looks elsewhere', async () => {
  const page = await openSheet(buildScene({}, 'L - N'))
  const placeToAdd = (again: boolean) => {
    page.send('viewport.center.request', { requestId: 'a', reason: 'symbol-add', again })
    const { x, y } = page.heard('viewport.center.result')[0]!
    return { x, y }
  }
  const wanted = placeToAdd(false)
  // Only the first request has again false. All sixteen must be answered with the same point,
  // however full the sheet gets; where each fuse really came to stand is read from the export
  // afterwards.
  for (let count = 0; count < 16; count++) {
    expect(placeToAdd(count > 0)).toEqual(wanted)
    page.send('schema.symbol.add', { symbolType: 'fuse', point: wanted })
  }
  const added = page.export().symbols.filter(({ symbolType }) => symbolType === 'fuse')
  const far = added.map(({ x, y }) => [x - wanted.x, y - wanted.y])
  // No fuse may stand 14 or more to the left of the point or above it. To the right and downwards
  // the sum counts: 400 right and 300 down passes with 700, 500 and 300 does not.
  expect(Math.min(...far.flat())).toBeGreaterThan(-14)
  expect(Math.max(...far.map(([right, down]) => right! + down!))).toBeLessThan(800)
  // Moving the sheet is how the user looks elsewhere. From then on even a request with again true
  // must get a new point.
  page.editor.app.scene.panBy(-30, 0)
  expect(placeToAdd(true)).not.toEqual(wanted)
})
