/*
 * Damages one working scene in 400 rounds and loads each result on the same panel. A refusal must
 * leave the export as it was, and after either outcome the export must load again unchanged.
 */
import { expect, test } from 'vitest'
import { seeded } from '#view/wiring/testing/seeded.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { ControlManager } from './control-manager.ts'

const JUNK = [null, '', 'x', '__proto__', -1, 1e9, 0.5, [], {}, [null], { x: 1e7, y: Number.MAX_SAFE_INTEGER }, true]

/** Replaces, removes or doubles something somewhere in a tree. */
function mangle(tree: unknown, random: () => number): void {
  let at = tree as Record<string, unknown>
  for (;;) {
    const keys = Object.keys(at)
    const key = keys[Math.floor(random() * keys.length)]
    if (key === undefined) return
    const value = at[key]
    if (typeof value === 'object' && value !== null && random() < 0.8) {
      at = value as Record<string, unknown>
      continue
    }
    if (Array.isArray(at) && random() < 0.3) at.push(value)
    else if (random() < 0.2) delete at[key]
    else at[key] = JUNK[Math.floor(random() * JUNK.length)]
    return
  }
}

test('mangled scenes load or are refused; the panel goes on working either way', async () => {
  const { panel, clock } = testPanel({ Q1: 'Air3PSwitchSprite', S1: 'OnOffSprite', H1: 'LampSprite' })
    .wire('L', 'Q1.1')
    .wire('Q1.6', 'S1.1')
    .wire('S1.2', 'H1.1')
    .wire('H1.2', 'N')
  const scenes = new ControlManager(panel)
  await scenes.load(scenes.export())
  const sound = scenes.export()
  const random = seeded(7)
  let loaded = 0
  for (let round = 0; round < 400; round++) {
    const scene = JSON.parse(sound)
    // The limit is drawn anew at each check: seven damages at most, with the odds of going on
    // falling from 5/6 before the third to 1/6 before the seventh.
    for (let damage = 0; damage < 1 + random() * 6; damage++) mangle(scene.children, random)
    const before = scenes.export()
    try {
      await scenes.load(JSON.stringify(scene))
      loaded++
    } catch {
      expect(scenes.export()).toBe(before)
    }
    clock.advance(100)
    const written = scenes.export()
    await scenes.load(written)
    expect(scenes.export()).toBe(written)
  }
  // Without this count, a reader that refused everything would pass too.
  expect(loaded).toBeGreaterThan(300)
})
