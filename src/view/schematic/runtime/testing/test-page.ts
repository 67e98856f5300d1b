/*
 * Lets a test act as the page and as the user's fingers on a real SchematicView. Places can be
 * given as names such as "KM1" or "KM1.2", which are turned into px just before the pointer event
 * is sent. The gestures return the page, so they can be chained. openSheet is the usual way in: it
 * waits for the canvas, loads a scene and drops the events of that load.
 */
import { mapPoint, type Point } from '#view/canvas/index.ts'
import { FramedPage } from '#view/frame/testing/framed-page.ts'
import type { Commands, Events } from '#view/schematic/commands.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import type { AdapterMode } from '#view/schematic/runtime/run/adapter-mode.ts'
import { SchematicView } from '#view/schematic/runtime/schematic-view.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** Plays the page, and the fingers, in a test against the real schematic. */
export class SchematicPage extends FramedPage<Commands, Events, SchematicView> {
  constructor(mode: AdapterMode = 'runtime') {
    super((port, around) => {
      const place = () => ({ x: 0, y: 0, window: { width: 390, height: 844 } })
      return new SchematicView(port, { ...around, adapterMode: () => mode, place })
    })
  }

  /**
   * There is no editor before the canvas is there, so wait for the page before using this or
   * anything built on it.
   */
  get editor() {
    return this.view.editor!
  }

  /** By the name of its id in built scenes, else by its tag. */
  symbol(name: string): SchemaSymbol {
    const { symbols } = this.editor.sheet
    const found = symbols.get(name) ?? [...symbols.values()].find(({ displayTag }) => displayTag === name)
    if (!found) throw new Error(`no symbol ${name}`)
    return found
  }

  /** The terminal "KM1.2", counted from 1, or the middle of "KM1"; in px from the view's corner. */
  placeOf(name: string): Point {
    const { sheet, view, app } = this.editor
    // Drawn first, so that the bounds read below belong to the sheet as it is now.
    view.draw()
    // "KM1.2" splits into KM1 and 2, which is pinList[1]. A name without a number at its end is
    // the owner as a whole. For a number beyond the last terminal no pin is found, and the middle
    // of the symbol is given.
    const [, owner, number] = /^(.*)\.(\d+)$/.exec(name) ?? [undefined, name]
    const symbol = this.symbol(owner!)
    const pin = number && symbol.pinList[Number(number) - 1]
    if (pin) return mapPoint(app.scene.matrix, sheet.lineManager.placeOf(pin)!)
    const { x, y, width, height } = view.nodeOf(symbol.id)!.bounds()
    return { x: x + width / 2, y: y + height / 2 }
  }

  /**
   * An arrow function, because drag passes it to map without its object.
   */
  private at = (place: string | Point) => (typeof place === 'string' ? this.placeOf(place) : place)

  down(place: string | Point, id = 1) {
    this.editor.app.pointer('down', { ...this.at(place), id })
    return this
  }

  move(place: string | Point, id = 1) {
    this.editor.app.pointer('move', { ...this.at(place), id })
    return this
  }

  up(place: string | Point, id = 1) {
    this.editor.app.pointer('up', { ...this.at(place), id })
    this.editor.app.advance(16)
    return this
  }

  tap(place: string | Point) {
    // Found once, before the press: finger down and finger up share one point even if the press
    // moves the symbol.
    const at = this.at(place)
    this.down(at).clock.advance(100)
    return this.up(at)
  }

  /** Through these places, with a stop at each. */
  drag(from: string | Point, ...through: (string | Point)[]) {
    // All places are worked out before the finger goes down, so a symbol that is dragged along
    // does not shift the places still to come.
    const way = [from, ...through].map(this.at)
    this.down(way[0]!)
    way.slice(1).forEach((to, i) => {
      const last = way[i]!
      // Four moves for each stretch: from x 0 to x 100 the finger passes 25, 50 and 75 and stops
      // at 100.
      for (const share of [0.25, 0.5, 0.75, 1])
        this.move({ x: last.x + (to.x - last.x) * share, y: last.y + (to.y - last.y) * share })
    })
    return this.up(way.at(-1)!)
  }

  export = (): SceneJson => this.editor.sheet.export()
  isOn = (name: string) => {
    // The first of the three that is neither null nor undefined decides, so lit false is off
    // whatever energized says. Without a load result it is off as well.
    const { loadResult } = this.symbol(name)
    return (loadResult?.lit ?? loadResult?.energized ?? loadResult?.motorState?.running) === true
  }
}

/** A page whose view shows the scene, not zoomed, from its corner. */
export async function openSheet(scene: SceneJson, mode?: AdapterMode): Promise<SchematicPage> {
  const page = await new SchematicPage(mode).wait()
  await page.send('scene.load', { requestId: 'first', sceneJson: JSON.stringify(scene), resetHistory: true }).wait()
  // Empties the list in place, so that a test hears only what it caused itself.
  page.events.length = 0
  return page
}
