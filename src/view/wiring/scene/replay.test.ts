/*
 * Drives the replay with a clock moved by hand, over a switch and a lamp in series between L and
 * N, which makes three wires. The tests start a replay without awaiting it, advance the clock to a
 * chosen moment and look at the wires on the panel. A replay with wires left to draw settles only
 * once the clock has gone far enough or something ends it.
 */
import { expect, test, vi } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { ControlManager } from './control-manager.ts'

const wired = () => {
  const { panel, clock } = testPanel({ Q1: 'AirSwitchSprite', H1: 'LampSprite' })
    .wire('L', 'Q1.1')
    .wire('Q1.2', 'H1.1')
    .wire('H1.2', 'N')
  return { panel, clock, scenes: new ControlManager(panel) }
}

/** Lets the clock and everything that waits for an answer go on in turns. */
async function play(clock: { advance(ms: number): void }, ms: number) {
  // The replay sets its next timer only after the last wait has resolved, so one large advance
  // would fire just the timer under way.
  for (let passed = 0; passed < ms; passed += 10) {
    clock.advance(10)
    await new Promise((resolve) => setImmediate(resolve))
  }
}

test('wires come back one by one, and a scene written meanwhile holds them all', async () => {
  const { panel, clock, scenes } = wired()
  const before = scenes.export()
  const looks = () => Array.from(panel.lines.lineMap.values(), ({ shown, width, colour }) => [shown, width, colour])
  const looked = looks()
  const playing = scenes.play()
  // 500 ms of flashing and 200 of the 1000 ms of growth: the first wire is about a fifth drawn,
  // the second not yet joined.
  await play(clock, 700)
  expect(panel.lines.lineMap.size).toBe(1)
  expect([...panel.lines.lineMap.values()][0]!.shown).toBeLessThan(1)
  expect(await scenes.snapshot()).toBe(before)
  await play(clock, 5000)
  await playing
  expect(looks()).toEqual(looked)
})

test('an undo, a load or a stop during a replay puts every wire back first', async () => {
  const { panel, clock, scenes } = wired()
  const playing = scenes.play()
  await play(clock, 600)
  scenes.replay.pause()
  await play(clock, 600)
  await scenes.undo()
  await playing
  expect(panel.lines.lineMap.size).toBe(3)
})

test('on a panel that has come anew the replay goes on where it was; one that was skipped stays at its end', async () => {
  const { panel, clock, scenes } = wired()
  const { children, ...scene } = JSON.parse(scenes.export())
  const [devices, wires] = [children.slice(0, -3), children.slice(-3)]
  const loadAnew = () => scenes.load(JSON.stringify({ ...scene, children: devices }))
  const isWhole = () => Array.from(panel.lines.lineMap.values(), ({ shown }) => shown === 1)
  const playing = scenes.play(wires)
  // A wire takes 500 + 1000 + 100 ms, so the load comes during the second one's flash. That wire
  // doesn't count as drawn, and the next replay begins with it.
  await play(clock, 1700)
  await Promise.all([loadAnew(), playing])
  const goingOn = scenes.play(wires, true)
  await play(clock, 600)
  expect(isWhole()).toEqual([true, false])
  // Counts all three wires as drawn, so the last replay below ends without the clock moving.
  scenes.endReplay(true)
  await Promise.all([loadAnew(), goingOn])
  await scenes.play(wires, true)
  expect(isWhole()).toEqual([true, true, true])
})

test('a replay that was ended before its turn never begins, and one that fails takes no wire away', async () => {
  const { panel, clock, scenes } = wired()
  await scenes.load(scenes.export())
  const before = scenes.export()
  const moved = scenes.edit('test', () => {})
  const ended = scenes.play()
  scenes.endReplay()
  await Promise.all([moved, ended])
  expect(scenes.export()).toBe(before)

  vi.spyOn(panel.lines, 'getShape').mockImplementationOnce(() => {
    throw new Error('lost')
  })
  // The expectation is attached before the clock moves, or the rejection would come while nobody
  // handles it.
  const failing = expect(scenes.play()).rejects.toThrow('lost')
  await play(clock, 100)
  await failing
  expect(scenes.export()).toBe(before)
  expect([...panel.lines.lineMap.values()][0]!.colour).toBe('#ff4444')
})
