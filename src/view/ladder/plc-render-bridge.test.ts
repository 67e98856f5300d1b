/*
 * Plays the page's side of the ladder: messages go in with send, and heard tells what came back.
 * Loads and patches are followed from the message to the answer, the order of the rungs and the
 * pictures, and refused ones to their error. The later tests look at what the user would see:
 * where a rung stands on the screen, how far the scene is zoomed, and what is selected when the
 * view changes its size.
 */
import { expect, test, vi } from 'vitest'
import type { DocumentPatch } from './commands.ts'
import { contact, LadderPage, openLadder, program, rung } from './testing/test-page.ts'

/**
 * The tests share these three rungs, so a patch that changed a rung in place would spoil the tests
 * after it.
 */
const [a, b, c] = [rung('a'), rung('b'), rung('c')]
const abc = () => openLadder(program([a, b, c]))
const ids = (page: LadderPage) => page.ladder.document!.rungs.map(({ id }) => id).join('')

test('a load that comes early is drawn once the canvas is there; the last one counts', async () => {
  const page = new LadderPage()
  page.send('plc.document.load', { requestId: 'r1', document: program([a]) })
  page.send('plc.document.load', { requestId: 'r2', document: program([a, b], 'siemens') })
  // Without a canvas nothing is answered yet. After the wait only r2 gets an answer; r1 is dropped
  // without one. As the load names no target, the first rung ends up selected.
  expect(page.heard('plc.document.loaded')).toEqual([])
  await page.wait()
  const loaded = { requestId: 'r2', dialect: 'siemens', rungCount: 2, updateMode: 'full' }
  expect(page.heard('plc.document.loaded')).toEqual([loaded])
  expect(page.heard('plc.selection.changed')).toMatchObject([{ kind: 'rung', rungId: 'a' }])
})

/**
 * Each patch meets a fresh a, b, c, and the string is the order of the ids afterwards. The move
 * lists its pair in the new order: c is at 2 and b at 1, so c lands before b. The last patch lists
 * a alone but brings c too, and the order stays.
 */
const patches: [patch: DocumentPatch, after: string][] = [
  [{ kind: 'append-rung', rungId: 'd', rung: rung('d') }, 'abcd'],
  [{ kind: 'remove-rung', rungId: 'b' }, 'ac'],
  [{ kind: 'move-adjacent-rung', rungId: 'b', rungIds: ['c', 'b'] }, 'acb'],
  [{ kind: 'rungs', rungIds: ['a'], rungs: [{ ...a, title: 'neu' }, c] }, 'abc'],
]
for (const [patch, after] of patches) {
  test(`${patch.kind} is drawn alone`, async () => {
    const page = await abc()
    const before = page.placed('a').picture
    page.send('plc.document.patch', { ...patch, requestId: 'p' })
    expect(ids(page)).toBe(after)
    const updated = { requestId: 'p', updateMode: 'patch', patchKind: patch.kind, rungCount: after.length }
    expect(page.heard('plc.document.loaded')).toMatchObject([updated])
    // The very same picture shows that a was not drawn again. The patch of kind rungs replaces a
    // itself, so there its picture may be a new one.
    if (patch.kind !== 'rungs') expect(page.placed('a').picture).toBe(before)
  })
}

/**
 * In turn: an id that is there already, a rung whose own id isn't the named one, an unknown rung,
 * two rungs with b between them, a pair without the rung that moves, a listed id whose rung isn't
 * given, and a new rung for an unknown id. documentAfter makes null of each.
 */
const unfit: DocumentPatch[] = [
  { kind: 'append-rung', rungId: 'b', rung: b },
  { kind: 'append-rung', rungId: 'd', rung: a },
  { kind: 'remove-rung', rungId: 'x' },
  { kind: 'move-adjacent-rung', rungId: 'a', rungIds: ['a', 'c'] },
  { kind: 'move-adjacent-rung', rungId: 'c', rungIds: ['b', 'a'] },
  { kind: 'rungs', rungIds: ['a', 'b'], rungs: [a] },
  { kind: 'rung', rungId: 'x', rung: a },
]
test('a patch that fits nothing is refused, and the ladder stays', async () => {
  const page = await abc()
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  for (const patch of unfit) page.send('plc.document.patch', { ...patch, requestId: 'p' })
  await page.wait()
  logged.mockRestore()
  const refused = { message: 'plc.document.patch 缺少可用 document', source: 'plc.document.patch', requestId: 'p' }
  // Both lists must be equally long, so each patch needs a refusal of its own.
  expect(page.heard('runtime.error')).toMatchObject(unfit.map(() => refused))
  expect(ids(page)).toBe('abc')
})

test('an instruction that the dialect lacks fails the load, and what was drawn stays', async () => {
  const page = await abc()
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  // The bridge's own checks let this document through, since it has a list of rungs. Only the
  // drawing finds that cmp has no visual for siemens, and by then the ladder must not have given
  // up its old document.
  const compare = rung('x', { actions: [{ id: 'i', type: 'cmp' }] })
  page.send('plc.document.load', { requestId: 'l', document: program([compare], 'siemens') })
  await page.wait()
  logged.mockRestore()
  const message = '[instruction-visual] 未注册的指令视觉定义: cmp:siemens'
  expect(page.heard('runtime.error')).toMatchObject([{ message, requestId: 'l' }])
  expect(ids(page)).toBe('abc')
})

test('another dialect takes a whole new drawing', async () => {
  const page = await abc()
  // The empty lists would be refused by themselves, but a patch's own document is taken before its
  // kind is looked at. The ladder can't take another dialect piece by piece, hence the fallback.
  page.send('plc.document.patch', { kind: 'rungs', rungIds: [], rungs: [], document: program([a], 'siemens') })
  expect(page.heard('plc.document.loaded')).toMatchObject([{ updateMode: 'patch-fallback', dialect: 'siemens' }])
})

test('what is in sight stays there when rungs above it grow or go', async () => {
  const rungs = Array.from({ length: 30 }, (_, i) => rung(`r${i}`))
  const page = await openLadder(program(rungs))
  page.send('plc.viewport.scroll', { y: 1500 })
  // Where r15 stands on the screen: its place in the scene plus the scene's own offset. When r0
  // grows, r15 moves down in the scene, so the offset has to shrink by just as much; when r2 goes,
  // it is the other way round.
  const seen = () => page.placed('r15').place.y + page.ladder.app.scene.y
  const before = seen()
  const two = { id: 'p', type: 'parallel' as const, children: [contact('x'), contact('y')] }
  page.send('plc.document.patch', { kind: 'rung', rungId: 'r0', rung: rung('r0', { condition: two }) })
  page.send('plc.document.patch', { kind: 'remove-rung', rungId: 'r2' })
  expect(seen()).toBe(before)
})

test('only a preview zooms, and it shows the whole width', async () => {
  const wide = { id: 's', type: 'series' as const, children: Array.from({ length: 9 }, (_, i) => contact(`c${i}`)) }
  const page = await openLadder(program([rung('r', { condition: wide })]))
  const { scene } = page.ladder.app
  page.send('viewport.zoom', { delta: 0.5 }).send('viewport.fit', { mode: 'width' })
  expect(scene.scale).toBe(1)
  // While editing, zoom and fit are both answered with a status that isn't ok, and the scale stays
  // 1.
  expect(page.heard('runtime.status').map(({ ok }) => ok)).toEqual([false, false])

  page.send('plc.preview.set', { requestId: 'p', enabled: true }).send('viewport.fit', { mode: 'width' })
  expect(page.heard('plc.preview.changed')).toEqual([{ requestId: 'p', enabled: true }])
  // A preview leaves the condition nothing to scroll: the rung is laid out at its full width, and
  // the scene has to shrink until that width fits.
  expect(page.placed('r').picture.range).toBe(0)
  expect(scene.scale).toBeCloseTo(370 / page.ladder.layout!.width)
  // A scale of 9 is cut to 2.5. Leaving the preview then puts both the scale and the sideways
  // offset back.
  page.send('viewport.zoom', { scale: 9 })
  expect(scene.scale).toBe(2.5)
  page.send('plc.preview.set', { enabled: false })
  expect([scene.scale, scene.x]).toEqual([1, 0])
})

test('in a preview nothing is selected, also once the program has another name', async () => {
  const page = await abc()
  page.send('plc.preview.set', { enabled: true })
  // With nothing selected the page is told of the document, titled with the program's name, so a
  // new name has to be told as well.
  page.send('plc.document.patch', { kind: 'metadata', metadata: { name: '点动', description: '' } })
  page.send('plc.document.load', { document: program([a]), previewMode: true })
  expect(page.heard('plc.selection.changed').map(({ kind }) => kind)).toEqual(['document', 'document', 'document'])
})

test('a view that gets narrower tells of no selection: the page has chosen the next one already', async () => {
  const page = await openLadder(program([rung('a')]))
  // A sheet has come up beside the ladder, for the element that this selects.
  page.room = { width: 250, height: 700 }
  page.tellRoom()
  const selectedTarget = { kind: 'action', rungId: 'a', actionId: 'a-coil' } as const
  // The metadata is what the ladder has already, so the patch does nothing but bring the
  // selection.
  page.send('plc.document.patch', { kind: 'metadata', metadata: page.ladder.document!.metadata, selectedTarget })
  await page.wait(200)
  expect(page.ladder.app.size.width).toBe(250)
  // One entry only: the new width has been taken over by now, and it neither cleared the action
  // nor told of it again.
  expect(page.heard('plc.selection.changed').map(({ kind }) => kind)).toEqual(['action'])
})

test('what the page selects comes into sight, and stays there when a keypad takes half of the view', async () => {
  const children = Array.from({ length: 9 }, (_, i) => contact(`c${i}`))
  const wide = rung('wide', { condition: { id: 's', type: 'series', children } })
  // Twenty rungs stand above the wide one, so it starts below the view.
  const page = await openLadder(program([...Array.from({ length: 20 }, (_, i) => rung(`r${i}`)), wide]))
  const { app } = page.ladder
  // This looks at the height alone. Whether the condition went sideways to c8 is left to the tap
  // at the end.
  const isSeen = () => {
    const { picture, place } = page.placed('wide')
    const { area } = picture.inside.targets.find((target) => target.does === 'select' && target.element.id === 'c8')!
    const top = place.y + area.y + app.scene.y
    return top >= 0 && top + area.height <= app.size.height
  }
  expect(isSeen()).toBe(false)
  const selectedTarget = { kind: 'contact', rungId: 'wide', nodeId: 'c8' } as const
  page.send('plc.document.patch', { kind: 'metadata', metadata: page.ladder.document!.metadata, selectedTarget })
  expect(isSeen()).toBe(true)
  app.resize(390, 300)
  expect(isSeen()).toBe(true)
  page.events.length = 0
  // The condition has scrolled too: its last contact stands left of the output.
  page.tap(280, page.placed('wide').place.y + 77 + app.scene.y)
  expect(page.heard('plc.selection.changed')).toMatchObject([{ nodeId: 'c8' }])
})
