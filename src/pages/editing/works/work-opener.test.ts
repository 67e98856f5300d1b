import { expect, test } from 'vitest'
import { sceneLine } from '#pages/editing/testing/opened-line.ts'
import type { FirstWork } from './first-work.ts'
import { WorkKeeper } from './work-keeper.ts'
import { WorkOpener } from './work-opener.ts'

const work = (text: string): FirstWork => ({ text, fitView: true, restored: false })

/** An opener that finds its work, and whose view shows it, when the test says so. */
async function opener() {
  const { line } = await sceneLine({})
  const keeper = new WorkKeeper({ ask: async () => 'a starter', isOpen: () => true }, null)
  let find!: (work: FirstWork) => void
  const found = new Promise<FirstWork>((resolve) => {
    find = resolve
  })
  const loads: { show(): void; fail(error: Error): void }[] = []
  const opening = new WorkOpener(line as never, keeper, {
    first: () => found,
    load: () => new Promise((show, fail) => loads.push({ show, fail })),
  })
  return { keeper, opening, find, loads }
}
const settled = () => new Promise((resolve) => setTimeout(resolve))

test('a view that starts anew while its work is looked for is given it once; a page that is gone never', async () => {
  for (const [ends, times] of [
    [false, 1],
    [true, 0],
  ] as const) {
    const { opening, find, loads } = await opener()
    void opening.open()
    void opening.open()
    if (ends) opening.close()
    find(work('a starter'))
    await settled()
    expect(loads).toHaveLength(times)
  }
})

test('what a view before says too late changes nothing for the one that is open', async () => {
  const { opening, find, loads } = await opener()
  find(work('a starter'))
  void opening.open()
  await settled()
  void opening.open()
  await settled()
  void opening.open()
  await settled()
  loads[0]!.show()
  await settled()
  expect(opening.state.phase).toBe('opening')
  loads[2]!.show()
  loads[1]!.fail(new Error('打不开'))
  await settled()
  expect(opening.state).toEqual({ phase: 'open', message: '' })
})

test('a draft that opens is unsaved work, and what a view that starts anew shows again', async () => {
  for (const restored of [true, false]) {
    const { keeper, opening, find, loads } = await opener()
    find({ ...work('a draft'), restored })
    void opening.open()
    await settled()
    loads[0]!.show()
    await settled()
    expect([keeper.state.unsaved, keeper.text]).toEqual([restored, 'a starter'])
  }
})
