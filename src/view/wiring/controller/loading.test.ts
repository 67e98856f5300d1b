/*
 * Checks through the messages of a test page how scenes are loaded, refused, changed and written
 * back. Most tests open a page, send commands, wait, and then read the answers or the panel
 * itself. Commands chained without a wait between them reach the view in one turn, which is what
 * the tests on order and on early ends depend on. `heard` takes the events it returns, so a second
 * call shows only what came since.
 */
import { expect, test } from 'vitest'
import { openPage, TestPage } from './testing/test-page.ts'

/**
 * Devices get the ids d0, d1 and so on, 100 apart: two types stand at x 0 and 100.
 */
const scene = (...types: string[]) =>
  JSON.stringify({
    name: 'frame',
    children: types.map((type, i) => ({ id: `d${i}`, x: 100 * i, y: 100, data: { meta: { type } } })),
  })
const LAMP = scene('LampSprite')
const TWO_SWITCHES = scene('SpstSwitchSprite', 'OnOffSprite')

const typesOnPanel = (page: TestPage) => [...page.view.controller!.panel.devices()].map(({ type }) => type)

test('a page that sends its settings at once gets one runtime, and of two early scenes the second', async () => {
  // Made directly, so that the settings and both loads are sent before anything has been waited
  // for. Scene a then gets no answer at all.
  const page = new TestPage()
  page.send('runtime.init', { runtimePlatform: 'android' }).send('scene.load', { requestId: 'a', sceneJson: LAMP })
  page.send('scene.load', { requestId: 'b', sceneJson: TWO_SWITCHES })
  await page.wait()
  const answers = page.events.map(({ type }) => type).filter((type) => /^(runtime.ready|scene.loaded)$/.test(type))
  expect(answers).toEqual(['runtime.ready', 'scene.loaded'])
  expect(page.heard('scene.loaded')[0]).toMatchObject({ requestId: 'b', ok: true, symbolCount: 2, rawCount: 2 })
})

test('what is no scene is refused, and costs neither the open work nor its undo steps nor its dirty mark', async () => {
  const page = await openPage()
  await page.send('scene.load', { sceneJson: LAMP }).wait()
  // Gives the open work an undo step and a dirty mark that the refused loads could spoil.
  await page.send('editor.symbol.add', { symbolType: 'OnOffSprite' }).wait()
  // Drops the events of the load and the addition, so that the check for dirty marks below sees
  // the refused loads alone.
  page.events.length = 0
  for (const sceneJson of ['', '{', '[]', '{"name":"frame"}']) {
    await page.send('scene.load', { requestId: sceneJson, sceneJson }).wait()
    expect(page.heard('scene.loaded')).toMatchObject([{ requestId: sceneJson, ok: false, message: expect.any(String) }])
  }
  expect(page.heard('scene.dirty')).toEqual([])
  expect(typesOnPanel(page)).toEqual(['LampSprite', 'OnOffSprite'])
  // A single undo must take away the added switch: a refused load that had left a step of its own
  // would use it up.
  await page.send('history.undo').wait()
  expect(typesOnPanel(page)).toEqual(['LampSprite'])
})

test('commands of one turn happen in their order: the panel ends as the last one left it', async () => {
  const page = await openPage()
  page.send('scene.load', { sceneJson: LAMP }).send('scene.load', { requestId: 'b', sceneJson: TWO_SWITCHES })
  page.send('editor.symbol.add', { symbolType: 'LampSprite' }).send('history.undo').send('history.redo')
  page.send('scene.snapshot.request', { requestId: 's' })
  await page.wait()
  expect(typesOnPanel(page)).toEqual(['SpstSwitchSprite', 'OnOffSprite', 'LampSprite'])
  expect(page.heard('scene.loaded').map(({ symbolCount }) => symbolCount)).toEqual([1, 2])
  // Two loads give false twice; the addition, the undo and the redo each give true.
  expect(page.heard('scene.dirty').map(({ dirty }) => dirty)).toEqual([false, false, true, true, true])
  const [snapshot] = page.heard('scene.snapshot.result')
  expect(JSON.parse(snapshot!.sceneJson).children).toHaveLength(3)
})

test('the view is fitted to the wires too that a replay is about to bring', async () => {
  const page = await openPage()
  // The points are pairs of x and y, so this wire runs right to x 900, far beyond the two
  // switches.
  const wire = {
    id: 'w',
    data: { meta: { type: 'Line' }, start: 'a', end: 'b', points: [120, 130, 900, 130, 900, 140] },
  }
  await page.send('scene.load', { sceneJson: TWO_SWITCHES, fitView: true, wiresToCome: [wire] }).wait()
  const { scene } = page.view.controller!.app
  const seen = scene.visibleArea()
  expect(seen.x + seen.width).toBeGreaterThan(900)
  // The wire itself is not on the panel yet: the scene is still only as wide as its devices,
  // though the view reaches past 900.
  expect(scene.box().width).toBeLessThan(300)
})

test('a panel that ends before it could write its scene answers nothing, not an empty work', async () => {
  for (const end of ['runtime.destroy', 'runtime.init'] as const) {
    const page = await openPage()
    await page.send('scene.load', { sceneJson: LAMP }).wait()
    // No wait between the two, so the end comes while the snapshot is still open. The request is
    // answered under its id all the same.
    await page.send('scene.snapshot.request', { requestId: 's' }).send(end).wait()
    expect(page.heard('scene.snapshot.result')).toMatchObject([{ requestId: 's', sceneJson: '' }])
  }
})

test('devices that the app does not know are kept, and the user is told once', async () => {
  const page = await openPage()
  // Every plain object inherits a `toString`, so a careless lookup by type would take the last one
  // for a known device.
  const text = scene('LampSprite', 'FutureSprite', 'toString')
  await page.send('scene.load', { sceneJson: text }).wait()
  expect(page.heard('host.toast.request')).toHaveLength(1)
  await page.send('scene.snapshot.request', { requestId: 's' }).wait()
  const kept = JSON.parse(page.heard('scene.snapshot.result')[0]!.sceneJson).children
  expect(kept.slice(1)).toEqual(JSON.parse(text).children.slice(1))
})

test('on iOS the page reads the pictures as data; nothing waits for it, and what it can not read stays', async () => {
  const page = await openPage('ios')
  await page.send('scene.load', { sceneJson: TWO_SWITCHES }).wait()
  expect(page.heard('scene.loaded')).toMatchObject([{ ok: true }])
  const [request] = page.heard('host.localImageBase64.request')
  expect(request!.urls.toSorted()).toEqual(
    [0, 1].flatMap((n) => [`/sprite/spdc-${n}.png`, `/sprite/spst-${n}.png`]).toSorted(),
  )
  // The first picture fails and the other three succeed, which gives the 1/4 in the message below.
  const results = request!.urls.map((url, i) =>
    i ? { url, dataUrl: 'data:image/png;base64,AA' } : { url, message: '不存在' },
  )
  // An answer to a request that nobody made must not disturb the open one.
  page.send('host.localImageBase64.result', { requestId: 'unknown', message: 'no' })
  await page.send('host.localImageBase64.result', { requestId: request!.requestId, results }).wait()
  const failure = `App 图片 base64 转换失败：1/4，首个失败 ${request!.urls[0]}：不存在`
  expect(page.heard('runtime.status')).toContainEqual({ key: 'assets', value: failure, ok: false })

  await page.send('editor.symbol.add', { symbolType: 'OnOffSprite' }).wait()
  await page.send('editor.symbol.add', { symbolType: 'TextSprite' }).wait()
  // The pictures of the OnOffSprite were asked for with the scene, so another one asks for nothing
  // new.
  expect(page.heard('host.localImageBase64.request').flatMap(({ urls }) => urls)).toEqual([])
})
