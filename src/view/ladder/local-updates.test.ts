/*
 * Edits a program at random, sends each edit to one long-lived page as a patch, and checks that
 * its ladder equals that of a page freshly loaded with the same document. `patchFor` picks the
 * patch from the difference between two documents, and `drawnList` turns layout and canvas into
 * plain data that can be compared. The loop carries the current document along, so each patch
 * builds on the one before and a mistake in a local update can surface many steps later.
 */
import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { collectDocumentRefs } from '#plc/references.ts'
import { changedRungIds, setSymbol } from '#plc/symbols.ts'
import { editAtRandom } from '#plc/testing/edits.ts'
import { Random } from '#plc/testing/random.ts'
import { DIALECTS, type PlcProgramDocument } from '#plc/types.ts'
import { Group, type Node } from '#view/canvas/index.ts'
import { FramedPage } from '#view/frame/testing/framed-page.ts'
import type { Commands, DocumentPatch, Events, SelectedTarget } from './commands.ts'
import { PlcRenderBridge } from './plc-render-bridge.ts'

const newPage = () =>
  new FramedPage<Commands, Events, PlcRenderBridge>((port, around) => new PlcRenderBridge(port, around)).wait()

/** The patch that the page sends for an edit. */
function patchFor(before: PlcProgramDocument, after: PlcProgramDocument): DocumentPatch {
  const [old, now] = [before.rungs, after.rungs]
  const last = now.at(-1)!
  const changed = changedRungIds(before, after)
  const isNew = (id: string) => !old.some((rung) => rung.id === id)
  if (now.length > old.length) {
    // A rung added at the end that changes no other can travel alone. Any other growth sends the
    // whole document, with `rungs` left empty.
    const isAppended = isNew(last.id) && changed.length === 1
    return isAppended
      ? { kind: 'append-rung', rungId: last.id, rung: last }
      : { kind: 'rungs', rungIds: changed, rungs: [], document: after }
  }
  const gone = old.find((rung) => !now.some(({ id }) => id === rung.id))
  // What hung on a removed rung changes too.
  if (gone) return { kind: 'remove-rung', rungId: gone.id, ...(changed.length > 0 && { document: after }) }
  // Swapping neighbours makes exactly two places differ: from a, b, c to b, a, c this gives b and
  // a, in their new order.
  const moved = now.filter((rung, index) => rung.id !== old[index]!.id).map(({ id }) => id)
  if (moved.length) return { kind: 'move-adjacent-rung', rungId: moved[0]!, rungIds: [moved[0]!, moved[1]!] }
  if (!changed.length) return { kind: 'metadata', metadata: after.metadata }
  const rungs = now.filter(({ id }) => changed.includes(id))
  // Compared by identity: an edit that replaces the metadata object takes the last form, which
  // carries the metadata along.
  if (rungs.length === 1 && before.metadata === after.metadata) {
    return { kind: 'rung', rungId: rungs[0]!.id, rung: rungs[0]! }
  }
  return { kind: 'rungs', rungIds: changed, rungs, metadata: after.metadata }
}

/** The layout of all rungs, and what every node on the canvas shows, as plain data. */
function drawnList({ app, layout }: NonNullable<PlcRenderBridge['editor']>) {
  const plain = (node: Node): unknown => {
    const { x, y, width, height } = node
    const children = node instanceof Group ? node.children.filter((child) => child.visible).map(plain) : []
    const look = LOOKS.map((name) => (node as unknown as Record<string, unknown>)[name])
    return { kind: node.constructor.name, x, y, width, height, look, children }
  }
  const byPlace = (a: Node, b: Node) => a.y - b.y || a.x - b.x
  const rungs = layout!.rungs.map(({ place, picture }) => [place.rung.id, place.y, picture])
  // Sorted by place, because patches may leave the nodes in another order than a fresh load does.
  // Only what is seen should count.
  return { x: app.scene.x, y: app.scene.y, rungs, nodes: [...app.scene.children].sort(byPlace).map(plain) }
}
/**
 * Read by name from every kind of node; one that lacks a property gives undefined on both pages
 * alike.
 */
const LOOKS = ['text', 'fontSize', 'fill', 'stroke', 'strokeWidth', 'cornerRadius', 'drawn', 'drawings']

/** Another name for a device that the program uses. */
function renameAtRandom(document: PlcProgramDocument, random: Random) {
  const refs = collectDocumentRefs(document)
  const symbol = random.pick(['', '启动', '一号正转接触器'])
  return { name: 'rename', rung: document.rungs[0]!, document: setSymbol(document, random.pick(refs) ?? '', symbol) }
}

const isThere = ({ rungs }: PlcProgramDocument, id: string) => rungs.some((rung) => rung.id === id)

for (const dialect of DIALECTS) {
  test(`${dialect}: after any edit the ladder looks as if it had just been opened`, async () => {
    // The seed depends on the dialect's name alone: 22 for fx, 27 for siemens.
    const random = new Random(20 + dialect.length)
    const page = await newPage()
    let document = createEmptyPlcDocument(dialect)
    page.send('plc.document.load', { document })
    let locals = 0
    for (let step = 0; step < 400; step++) {
      const edit = random.chance(5) ? renameAtRandom(document, random) : editAtRandom(document, random)
      // An edit that changed nothing hands back the same object, and there is no patch to send.
      if (edit.document === document) continue
      // A removed rung cannot stay selected.
      const selectedTarget: SelectedTarget | null = isThere(edit.document, edit.rung.id)
        ? { kind: 'rung', rungId: edit.rung.id }
        : null
      page.send('plc.document.patch', { ...patchFor(document, edit.document), selectedTarget })
      document = edit.document
      const [answer] = page.heard('plc.document.loaded')
      expect(page.heard('runtime.error'), edit.name).toEqual([])
      if (answer!.updateMode === 'patch') locals++
      if (random.chance(30)) page.send('plc.viewport.scroll', { y: random.below(3000) })
      // Opening a fresh page is left to every fourth step; the patches between still add up in the
      // document compared next.
      if (step % 4) continue

      const fresh = await newPage()
      fresh.send('plc.document.load', { document, selectedTarget })
      // A fresh page has not been scrolled, so it takes over the position. Both then advance by
      // the same time, to let running animations settle before the comparison.
      fresh.view.editor!.app.scene.y = page.view.editor!.app.scene.y
      for (const { view } of [page, fresh]) view.editor!.app.advance(1500)
      expect(drawnList(page.view.editor!), `${step}: ${edit.name}`).toEqual(drawnList(fresh.view.editor!))
    }
    // Without this the test would also pass if every patch were answered by drawing everything
    // anew.
    expect(locals).toBeGreaterThan(150)
  })
}
