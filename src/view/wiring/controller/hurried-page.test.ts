/*
 * Plays a page that sends random commands and touches to a real controller, then checks that what
 * the page was told agrees with what stands on the panel. Each seed gives one run of sixty steps
 * between two rests. Time passes only in `pass`, which also collects the answers and so keeps the
 * page's copy of the scene, its count of open loads and its idea of the selection. `heard` takes
 * the events it returns, so each answer is counted once.
 */
import { expect, test } from 'vitest'
import type { Commands } from '#view/wiring/commands.ts'
import { isSprite } from '#view/wiring/panel.ts'
import { seeded } from '#view/wiring/testing/seeded.ts'
import { openPage, type TestPage } from './testing/test-page.ts'

const device = (id: string, type: string, x: number, y: number, ...pins: string[]) => ({
  id,
  x,
  y,
  children: pins.map((id) => ({ id })),
  data: { meta: { type }, docText: id },
})
/**
 * Each two-letter text is taken apart into its ends: 'La' becomes a wire from L to a, and 'bc' one
 * from b to c. The lamp thus hangs behind the switch, with its pin d left open.
 */
const SCENE = JSON.stringify({
  name: 'frame',
  children: [
    { id: 'L', x: 0, y: 0, data: { meta: { type: 'Pin' }, isOrigin: true, pinType: 1 } },
    device('S1', 'SpstSwitchSprite', 100, 100, 'a', 'b'),
    device('H1', 'LampSprite', 200, 300, 'c', 'd'),
    device('T1', 'TextSprite', 50, 400),
    device('R1', 'DinRailSprite', 50, 500),
    ...['La', 'bc'].map(([start, end]) => ({ id: `${start}${end}`, data: { meta: { type: 'Line' }, start, end } })),
  ],
})
const FRAME_ORDER = 900

/** Sends whatever comes to its mind, with a finger on the panel, and keeps the work as the editor does. */
class HurriedPage {
  /** The scene as it was last told. */
  kept = SCENE
  /**
   * Starts at one for the load that the test sends before it makes this object; the first rest
   * collects that answer.
   */
  unanswered = 1
  chosen = { type: 'empty', id: undefined as string | undefined }
  readonly diary: string[] = []
  private readonly page: TestPage
  private readonly random: () => number
  private finger = false

  constructor(page: TestPage, seed: number) {
    this.page = page
    this.random = seeded(seed)
  }

  get controller() {
    return this.page.view.controller!
  }

  /**
   * Functions, so that each sending draws its values anew and `kept` is read as it is then. The
   * '{' is a scene that must be refused, yet still answered.
   */
  private readonly commands: { [Name in keyof Commands]?: () => Commands[Name] } = {
    'scene.load': () => ({ sceneJson: this.pick([SCENE, this.kept, '{']), recordHistory: this.random() < 0.5 }),
    'history.undo': () => undefined,
    'history.redo': () => undefined,
    'editor.traceback.start': () => undefined,
    'editor.traceback.pause': () => undefined,
    'editor.traceback.resume': () => undefined,
    'editor.traceback.finish': () => undefined,
    'editor.traceback.stop': () => undefined,
    'editor.symbol.add': () => ({ symbolType: 'LampSprite' }),
    'editor.symbol.update': () => ({ id: 'T1', data: { docText: `${this.random()}` } }),
    'editor.symbol.lockMove.set': () => ({ locked: this.random() < 0.5 }),
    'selection.remove': () => undefined,
    'line.beautify': () => undefined,
  }

  async hurry() {
    if (this.random() < 0.5) this.touch()
    else this.send(this.pick(Object.keys(this.commands) as (keyof Commands)[]))
    // In about four steps of ten no time passes, so the next command or touch meets work that is
    // still under way.
    if (this.random() < 0.6) await this.pass(this.random() * 400)
  }

  /** Closes what is open and waits until everything has come to its end. */
  async rest() {
    if (this.finger) this.touch()
    this.page.send('editor.traceback.stop').send('editor.symbol.lockMove.set', { locked: false })
    // Twenty short turns instead of one long one, because a snapshot asked for in one turn may
    // only be collected in a later one.
    for (let turn = 0; turn < 20; turn++) await this.pass(100)
  }

  send(type: keyof Commands) {
    this.diary.push(type)
    if (type === 'scene.load') this.unanswered++
    this.page.send(type, this.commands[type]!() as never)
  }

  /** Puts the finger down on something, or lifts it somewhere else. */
  private touch() {
    const { panel, app } = this.controller
    const { x, y, scale } = app.scene
    const things = [...panel.pins.pinList].map(({ centre }) => centre)
    for (const { x, y } of panel.devices()) things.push({ x: x + 25, y: y + 12 })
    const thing = this.pick(things)
    // From scene to canvas: at scale 2 and a scene offset of 10, a pin at 100 is touched at 210.
    const at = { x: thing.x * scale + x, y: thing.y * scale + y }
    const isTap = this.random() < 0.5
    this.diary.push(this.finger ? 'lift' : isTap ? 'tap' : 'drag')
    if (!this.finger) app.pointer('down', at)
    else app.pointer('move', at)
    if (this.finger || isTap) app.pointer('up', at)
    else app.pointer('move', { x: at.x + 12, y: at.y })
    // Stays down only after a new touch that is no tap. That drag moves 12 px at once, and the
    // next touch moves on to another thing and lifts there.
    this.finger = !this.finger && !isTap
  }

  private async pass(ms: number) {
    const { page } = this
    await page.wait(ms)
    this.controller.app.advance(ms)
    const loaded = page.heard('scene.loaded')
    this.unanswered -= loaded.length
    // Both a load and a change make the copy stale. Until the new snapshot arrives, `kept` stays
    // as it was.
    if (loaded.length + page.heard('scene.dirty').length > 0) page.send('scene.snapshot.request', { requestId: '' })
    this.kept = page.heard('scene.snapshot.result').at(-1)?.sceneJson ?? this.kept
    const { type, id } = page.heard('selection.changed').at(-1) ?? this.chosen
    this.chosen = { type, id }
  }

  private pick<Thing>(things: readonly Thing[]): Thing {
    return things[Math.floor(this.random() * things.length)]!
  }
}

test.for([1, 2, 3, 4, 5])('whatever a page sends in a hurry, it knows what stands on the panel (%i)', async (seed) => {
  const page = await openPage()
  await page.send('scene.load', { sceneJson: SCENE }).wait()
  const hurried = new HurriedPage(page, seed)
  await hurried.rest()
  for (let i = 0; i < 60; i++) await hurried.hurry()
  await hurried.rest()

  // The last 25 actions go with each expectation, so that a failing seed shows what led there.
  const story = hurried.diary.slice(-25).join(' ')
  const { panel, scenes, selection, app } = hurried.controller
  // No pass takes the runtime errors, so those of the whole run are still here.
  expect([page.heard('runtime.error'), hurried.unanswered], story).toEqual([[], 0])
  expect(hurried.kept, story).toBe(scenes.export())
  expect([panel.circuit.LockSprite, panel.lines.lockPin], story).toEqual([false, false])
  const { target } = selection
  expect(hurried.chosen.id, story).toBe(target?.id)
  const standing = [...panel.items.filter(isSprite), ...panel.pins.pinList, ...panel.lines.lineMap.values()]
  // A selection must not outlive its thing: a target that was removed or replaced by a load is in
  // none of these lists.
  expect(target === null || standing.includes(target), story).toBe(true)
  const frame = app.overlay.children.find(({ order }) => order === FRAME_ORDER)
  expect(frame?.visible, story).toBe(selection.device !== null)
})
