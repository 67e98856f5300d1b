/*
 * Plays a trainee who does random things to a panel without waiting, then checks that nothing was
 * lost or left behind. `hurry` begins one habit and perhaps lets some frames pass; `rest` ends
 * whatever is still going, and only then can `expectTidy` and `travel` compare scenes. Time moves
 * only by hand, so waiting for work means stepping both clocks through `done`. One seeded source
 * makes the choices, so a seed stands for one sequence of them.
 */
import { expect, test, vi } from 'vitest'
import { inThreadWorker } from '#workers/in-thread-worker.ts'
import type { ObstacleItem } from '#workers/protocol.ts'
import { createDevice } from './devices/index.ts'
import { WireRouter } from './routing/wire-router.ts'
import { routeWiresOf } from './scene/beautify.ts'
import { ControlManager } from './scene/control-manager.ts'
import { nodeType, type SceneNode } from './scene-json.ts'
import { seeded } from './testing/seeded.ts'
import { testPanel } from './testing/test-panel.ts'
import { touchedPanel } from './testing/touched-panel.ts'
import type { Selectable } from './touch/selection.ts'
import type { Point } from './wires/pin.ts'

const TYPES = ['AirSwitchSprite', 'OnOffSprite', 'LampSprite', 'AcNoContactorSprite']
/** From a newer app; two of them without a name. */
const FOREIGN: SceneNode[] = [
  { id: 'flux', x: 9, y: 9, data: { meta: { type: 'FluxSprite' } }, children: [{ id: 'fluxPin' }] },
  { x: 5, y: 9, data: { meta: { type: 'FluxSprite' }, own: 1 } },
  { x: 7, y: 9, data: { meta: { type: 'FluxSprite' }, own: 2 } },
  { id: 'toFlux', data: { meta: { type: 'Line' }, start: 'L', end: 'fluxPin' } },
]

function firstScene(): string {
  const { panel } = testPanel({
    Q1: 'AirSwitchSprite',
    S1: 'OnOffSprite',
    K1: 'AcNoContactorSprite',
    H1: 'LampSprite',
  }).wire('L', 'Q1.1', 'Q1.2', 'S1.1', 'S1.2', 'H1.1', 'H1.2', 'N')
  // The foreign nodes are added as JSON beside what the panel exported; `expectWhole` looks for
  // them again in later scenes.
  const scene = JSON.parse(new ControlManager(panel).export())
  return JSON.stringify({ ...scene, children: [...scene.children, ...FOREIGN] })
}

/** Doesn't wait for anything to end before the next thing is begun. */
class HurriedTrainee {
  private readonly random: () => number
  private worker = inThreadWorker()
  private obstacles: readonly ObstacleItem[] = []
  /**
   * Stands after `worker` and `obstacles`: `newWorker` writes both, and their initialisers would
   * wipe that out if a worker were made while this is being built.
   */
  private readonly on = touchedPanel(
    (clock) => new WireRouter({ clock, workerUrls: ['in-thread'], createWorker: () => this.newWorker() }),
  )
  private readonly saved: string[] = []
  /**
   * Work that hasn't settled yet; each piece takes itself out when it ends.
   */
  private readonly begun = new Set<Promise<unknown>>()
  private finger: Point | null = null
  /** What was done, for whoever has to find out why a test fails. */
  readonly diary: string[] = []

  constructor(seed: number) {
    this.random = seeded(seed)
  }

  get scene() {
    return this.on.scenes.export()
  }

  async open(text: string) {
    this.saved.push(text)
    await this.done(this.on.scenes.load(text))
  }

  async hurry() {
    const [name, habit] = this.pick(Object.entries(this.habits))!
    this.diary.push(name)
    const work = habit()
    if (work instanceof Promise) {
      this.begun.add(work)
      work.finally(() => this.begun.delete(work)).catch(() => {})
    }
    // Half of the time no frame passes at all, so the next habit meets this one's work at its very
    // start.
    if (this.random() < 0.5) await this.pass(this.random() * 6)
  }

  private readonly habits: Record<string, () => unknown> = {
    move: () => {
      const { panel, scenes } = this.on
      // The device is picked inside the edit, from those on the panel when the edit runs, not when
      // it was asked for.
      return scenes.edit('move', async () => {
        const device = this.pick(panel.devices())
        if (!device) return
        await panel.moveDevice(device, this.somewhere())
        await routeWiresOf(panel, device)
      })
    },
    add: () => {
      const device = createDevice({ type: this.pick(TYPES)!, ...this.somewhere() })!
      return this.on.scenes.edit('add', () => this.on.panel.addDevice(device))
    },
    // Both places are picked before the first tap, and may be the same pin. While a finger is down
    // nothing is tapped.
    tapTwoPins: () => {
      const pins = [...this.on.panel.pins.pinList].filter(({ isOrigin }) => !isOrigin)
      for (const at of this.finger ? [] : [this.pick(pins)?.centre, this.pick(pins)?.centre]) {
        if (!at) continue
        this.on.app.pointer('down', at)
        this.on.app.pointer('up', at)
      }
    },
    remove: () => {
      const { panel, selection, touch } = this.on
      // Three times in ten a device goes, otherwise a wire; with none there, the selection is
      // emptied.
      const things: Selectable[] = this.random() < 0.3 ? [...panel.devices()] : [...panel.lines.lineMap.values()]
      selection.select(this.pick(things) ?? null)
      return touch.removeSelected()
    },
    failHalfway: () => {
      const { panel, scenes } = this.on
      const edit = scenes.edit('fail', () => {
        // The wire goes before the error is thrown, so the edit fails with the panel already
        // changed.
        panel.lines.removeLine(this.pick(panel.lines.lineMap.keys()) ?? '')
        throw new Error('half an edit')
      })
      return expect(edit).rejects.toThrow('half')
    },
    undo: () => this.on.scenes.undo(),
    // A second name for the same step makes undoing twice as likely to be picked as redoing.
    undoAgain: () => this.on.scenes.undo(),
    redo: () => this.on.scenes.redo(),
    load: () => this.on.scenes.load(this.pick(this.saved)!, { recordHistory: this.random() < 0.5 }),
    loadJunk: () => expect(this.on.scenes.load('{"name"')).rejects.toThrow(),
    beautify: () => this.on.scenes.beautify(),
    play: () => this.on.scenes.play(),
    pause: () => this.on.scenes.replay.pause(),
    resume: () => this.on.scenes.replay.resume(),
    finish: () => this.on.scenes.endReplay(),
    save: () =>
      this.on.scenes.snapshot().then((text) => {
        // Checked before it is kept, because `load` may bring it back later.
        expectWhole(text)
        this.saved.push(text)
      }),
    press: () => {
      if (this.finger) return
      const { panel, app } = this.on
      const { x, y } = this.pick(panel.devices()) ?? this.somewhere()
      const pin = this.random() < 0.5 ? this.pick(panel.pins.pinList) : null
      // Without a pin, a device at 100,200 is pressed at 125,230; the drag below then moves the
      // finger to 138,230.
      const at = pin?.centre ?? { x: x + 25, y: y + 30 }
      app.pointer('down', at)
      this.drag({ x: at.x + 12, y: at.y })
    },
    drag: () => this.finger && this.drag(this.pick(this.on.panel.pins.pinList)!.centre),
    dragAway: () => this.finger && this.drag(this.somewhere()),
    drop: () => this.drop(),
    loseWorker: () => (this.random() < 0.2 ? this.loseWorker() : null),
    muteWorker: () => {
      // This worker swallows messages without an answer or an error until `newWorker` puts another
      // in its place.
      if (this.random() < 0.1) this.worker.postMessage = () => {}
    },
  }

  /** Lifts the finger and waits until everything has come to its end. */
  async rest() {
    this.drop()
    // A pause may have been the last habit, so the replay is set going before anything is waited
    // for.
    this.on.scenes.replay.resume()
    await this.done(Promise.all(this.begun))
    await this.done(this.on.scenes.look(() => {}))
    await this.pass(10)
  }

  /** Every scene from here back to the oldest, or on to the newest. */
  async travel(way: 'undo' | 'redo'): Promise<string[]> {
    // The present scene comes first, so the list is one longer than the number of steps taken.
    const scenes = [this.scene]
    while (await this.done(this.on.scenes[way]())) scenes.push(this.scene)
    return scenes
  }

  /** All that stands in the wires' way, as a worker is told that comes new. */
  async inTheWay(): Promise<string[]> {
    // A new worker is told everything from the start, and `newWorker` keeps that list. The path
    // asked for below doesn't matter, only that the router is put to work.
    this.loseWorker()
    this.on.clock.advance(60_000)
    await this.on.panel.router.getPathPoint('', { x: 0, y: 0 }, { x: 5, y: 5 }, [])
    // Sorted, because two panels may tell the same obstacles in a different order.
    return this.obstacles.map((item) => JSON.stringify(item)).sort()
  }

  /** Model, drawing and way-finder hold the same, and nothing that is gone. */
  async expectTidy() {
    const { panel, view, app } = this.on
    expectWhole(this.scene)
    for (const { id, start, end, shown, points, sleeves } of panel.lines.lineMap.values()) {
      expect([panel.pins.get(start.id), panel.pins.get(end.id)]).toEqual([start, end])
      expect([start.lines.includes(id), end.lines.includes(id), shown]).toEqual([true, true, 1])
      // Between close neighbours there is nothing but a sleeve.
      expect(points.length + sleeves.length).toBeGreaterThan(1)
    }
    // The other direction: no pin still lists a wire that has gone.
    for (const { lines } of panel.pins.pinList) expect(lines.filter((id) => !panel.lines.getShape(id))).toEqual([])
    expect(view.sky.children).toEqual([])
    expect(view.pinTable.pins.size).toBe(panel.pins.size)

    // A panel that has only loaded this scene is the measure: extra nodes or obstacles on the used
    // one are leftovers. No habit runs on it, so its seed doesn't matter.
    const fresh = new HurriedTrainee(0)
    await fresh.open(this.scene)
    expect(fresh.scene).toBe(this.scene)
    expect(app.scene.children).toHaveLength(fresh.on.app.scene.children.length)
    expect(await this.inTheWay()).toEqual(await fresh.inTheWay())
  }

  private pick<Thing>(things: Iterable<Thing>): Thing | undefined {
    const all = [...things]
    // An empty list gives index 0 and so undefined, and still uses up one random number.
    return all[Math.floor(this.random() * all.length)]
  }

  private somewhere = (): Point => ({ x: Math.floor(this.random() * 700), y: Math.floor(this.random() * 700) })

  private drag(to: Point) {
    this.finger = { x: to.x + 1, y: to.y }
    this.on.app.pointer('move', this.finger)
  }

  private drop() {
    if (this.finger) this.on.app.pointer(this.random() < 0.9 ? 'up' : 'cancel', this.finger)
    this.finger = null
  }

  private newWorker() {
    this.worker = inThreadWorker()
    // Taken before it is replaced below, or the new function would call itself.
    const { postMessage } = this.worker
    this.obstacles = []
    this.worker.postMessage = (message) => {
      // Keeps the first list that isn't empty; later additions pass through without being
      // recorded.
      if (message.type === 'addItemsAsObstacle' && this.obstacles.length === 0) this.obstacles = message.data.items
      postMessage(message)
    }
    return this.worker
  }

  private loseWorker() {
    this.worker.onerror?.({ message: 'lost' })
  }

  /**
   * A fraction counts as a whole frame: 2.3 gives three. The pause after each one lets waiting
   * promises go on before time moves again.
   */
  private async pass(frames: number) {
    for (let frame = 0; frame < frames; frame++) {
      this.on.clock.advance(16)
      this.on.app.advance(16)
      await new Promise((resolve) => setImmediate(resolve))
    }
  }

  /**
   * Awaiting the work alone could hang, as it may need time that only `pass` moves. A rejection
   * ends the loop too, and then reaches the caller through the returned promise.
   */
  private async done<Answer>(work: Promise<Answer>): Promise<Answer> {
    let isDone = false
    const end = () => {
      isDone = true
    }
    work.then(end, end)
    while (!isDone) await this.pass(1)
    return work
  }
}

/** Nothing is missing, and nothing is there twice. */
function expectWhole(text: string) {
  const children: SceneNode[] = JSON.parse(text).children
  // Takes ids from both levels: `toFlux` ends at `fluxPin`, which is a child of `flux`.
  const pins = new Set(
    children.flatMap((node) => [node, ...((node.children as SceneNode[]) ?? [])].map(({ id }) => id)),
  )
  for (const { data } of children.filter((node) => nodeType(node) === 'Line'))
    expect([pins.has(data?.start as string), pins.has(data?.end as string)]).toEqual([true, true])
  // Nodes without an id are left out, or the two nameless foreign ones would count as duplicates.
  const ids = children.map(({ id }) => id).filter(Boolean)
  expect(new Set(ids).size).toBe(ids.length)
  expect(children).toEqual(expect.arrayContaining(FOREIGN))
}

test.for([1, 2, 3])('whatever a trainee does in a hurry, no work is lost (%i)', async (seed) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const trainee = new HurriedTrainee(seed)
  await trainee.open(firstScene())
  for (let round = 0; round < 8; round++) {
    for (let i = 0; i < 10; i++) await trainee.hurry()
    await trainee.rest()
    // The last 20 habits cover this round and the one before.
    const story = trainee.diary.slice(-20).join(' ')
    await trainee.expectTidy()
    // An undo may have left the panel in mid-history; starting from the newest scene makes both
    // journeys equally long.
    await trainee.travel('redo')
    const back = await trainee.travel('undo')
    // With scenes A, B and C, going back lists C, B, A, and going on again must list A, B, C.
    expect(await trainee.travel('redo'), story).toEqual(back.reverse())
  }
})
