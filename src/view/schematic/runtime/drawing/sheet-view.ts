// What becomes of a line whose symbol a finger carries off and drops. The sky lies over the sheet, and each line there is
// an element of its own, which the browser moves; the ground is drawn in tiles, which takes time.
// 1. Carried: it follows the finger in the sky; on the ground it is hidden (`LiftedSymbols.moveTo`, `LineView.carry`).
// 2. Dropped: one more frame shows all as it was, since the finger waits for that. The next one lays the symbol on the
//    ground (`answer`, `putBack`).
// 3. Hanging: the sheet knows where the line ends now, but no way to there. In the sky it stays as the finger left it,
//    until `LineWork` has led all that hang (`LineManager.letHang`). One whose way is found at once skips this.
// 4. Led: it takes its way, on the ground and still in the sky (`layLines`, `LineView.putBack`).
// 5. Settled: as soon as the canvas has drawn the ground with it, it goes from the sky (`CanvasApp.whenDrawn`).
import { type CanvasApp, contains, Group, type Node, PinTable, type Point } from '#view/canvas/index.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import type { Modes } from '#view/schematic/runtime/modes.ts'
import type { Selection } from '#view/schematic/runtime/selection.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { type FrameReason, SymbolView } from '#view/schematic/symbols/drawing/symbol-view.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { LinePowers } from '#view/schematic/wires/line-colors.ts'
import { BendHandles } from './bend-handles.ts'
import type { Ground } from './lifted-symbols.ts'
import { LineView, ORDERS } from './line-view.ts'
import { ObstacleView } from './obstacle-view.ts'

/** Symbols that one frame may bring: a stranger's drawing may have thousands, and shows them one after the other. */
export const MOST_IN_FRAME = 250
const LINES_TO_A_SYMBOL = 3

/** Draws a sheet as it is whenever a frame is due after something has changed. */
export class SheetView implements Ground {
  readonly pinTable = new PinTable()
  /** Lies over the sheet and moves with it, for what a finger carries: only this part is drawn anew on each frame. */
  readonly sky = new Group({ loose: true })
  readonly handles = new BendHandles(this.sky)
  readonly obstacles: ObstacleView
  /** Told of each symbol that comes. */
  onSymbol: (symbol: SchemaSymbol, node: Node) => void = () => {}
  /** Of a timer's delay, by its coil. */
  secondsLeft: (symbolId: string) => number = () => 0
  /** Symbols that the present step is about. */
  stepped: ReadonlySet<string> = new Set()
  private readonly app: CanvasApp
  readonly sheet: Sheet
  private readonly selection: Selection
  private readonly modes: Modes
  private readonly symbols = new Map<string, { symbol: SchemaSymbol; view: SymbolView }>()
  private readonly symbolsByNode = new WeakMap<Node, string>()
  private readonly lines = new Map<string, LineView>()
  /** Lines that follow a finger, or hang as it has left them. */
  private readonly carried = new Set<string>()
  /** Those that it has left: they come down as soon as all have their way. */
  private readonly left = new Set<string>()
  /** So many of the next frames show the sheet as it was: they belong to a finger. */
  private answering = 0
  private readonly onceAnswered: (() => void)[] = []
  private stale = { courses: true, looks: true }

  constructor(app: CanvasApp, sheet: Sheet, selection: Selection, modes: Modes) {
    this.app = app
    this.sheet = sheet
    this.selection = selection
    this.modes = modes
    this.obstacles = new ObstacleView(app.scene, sheet)
    app.overlay.add(this.sky)
    app.on('frame', () => this.frame())
  }

  /** The next frame shows the sheet as it is then. `looks`: nothing has moved, come or gone. */
  change(what: 'all' | 'looks' = 'all') {
    this.stale.looks = true
    if (what === 'all') this.stale.courses = true
    this.app.loop.requestPaint()
  }

  symbolAt(node: Node | null): SchemaSymbol | undefined {
    for (let up = node; up; up = up.parent) {
      const id = this.symbolsByNode.get(up)
      if (id !== undefined) return this.sheet.symbols.get(id)
    }
    return undefined
  }

  /** Shows a shape as it will be when a finger lets go of its handle. */
  showDraft = (symbolId: string, draft: Partial<SymbolJson> | undefined) =>
    this.symbols.get(symbolId)?.view.showDraft(draft)

  nodeOf = (symbolId: string): Node | undefined => this.symbols.get(symbolId)?.view.node

  answer(held: Iterable<string>, then?: () => void) {
    for (const id of held) this.paintSymbol(id)
    if (then) this.onceAnswered.push(then)
    // Where a symbol is picked up, the second one draws the ground that it leaves.
    this.answering = then ? 1 : 2
    this.app.loop.requestPaint()
  }

  land() {
    if (this.onceAnswered.length > 0) this.draw()
  }

  carryLine(lineId: string, course: readonly Point[]) {
    this.carried.add(lineId)
    this.left.delete(lineId)
    this.lines.get(lineId)?.carry(this.sky, course)
  }

  putBack(symbols: readonly Node[], lineIds: readonly string[]) {
    this.app.scene.add(...symbols)
    for (const id of lineIds) this.left.add(id)
    this.change()
  }

  private frame() {
    this.followView()
    if (!this.answering) return this.draw(MOST_IN_FRAME)
    this.answering--
    this.app.loop.requestPaint()
  }

  private followView() {
    const { x, y, scale } = this.app.scene
    this.sky.set({ x, y, scaleX: scale, scaleY: scale })
  }

  /** Before something is measured or exported, with all that is there. */
  draw(mostNew = Number.POSITIVE_INFINITY) {
    this.followView()
    for (const run of this.onceAnswered.splice(0)) run()
    const { courses, looks } = this.stale
    // What lines cross is found out once all have their way.
    const areLed = !this.sheet.lineManager.isAnyHanging
    this.stale = { courses: courses && !areLed, looks: false }
    let isWhole = !courses || this.placeSymbols(mostNew)
    const powers = new LinePowers(this.sheet)
    if (looks) this.paintSymbols(powers)
    if (courses && areLed) {
      isWhole = this.layLines(LINES_TO_A_SYMBOL * mostNew) && isWhole
      this.obstacles.follow()
    }
    if (looks) this.paintLines(powers)
    this.showHandles()
    if (!isWhole) this.change()
  }

  private showHandles() {
    const { target, line } = this.selection
    if (!line || target.kind !== 'line' || !target.canBend || this.modes.isEditingLocked) this.handles.hide()
    else if (!this.carried.has(line.id)) this.handles.show(this.sheet.lineManager.anchorsOf(line))
  }

  /** Says whether all are there now. Those in sight come first. */
  private placeSymbols(mostNew: number): boolean {
    const { scene } = this.app
    for (const [id, { symbol, view }] of this.symbols) {
      if (this.sheet.symbols.get(id) === symbol) continue
      view.remove()
      this.symbols.delete(id)
    }
    const missing = [...this.sheet.symbols.values()].filter(({ id }) => !this.symbols.has(id))
    if (missing.length > mostNew) {
      const inSight = scene.visibleArea()
      const isSeen = (symbol: SchemaSymbol) => Number(contains(inSight, symbol))
      missing.sort((a, b) => isSeen(b) - isSeen(a))
    }
    for (const symbol of missing.slice(0, mostNew)) {
      const view = new SymbolView(symbol, this.sheet.deviceRegistry, this.pinTable)
      this.symbols.set(symbol.id, { symbol, view })
      this.symbolsByNode.set(view.node, symbol.id)
      scene.add(view.node)
      this.onSymbol(symbol, view.node)
    }
    return missing.length <= mostNew
  }

  private paintSymbols(powers: LinePowers) {
    this.markTerminals(powers)
    const { linked } = this.selection
    for (const id of this.symbols.keys()) this.paintSymbol(id, linked)
  }

  private paintSymbol(id: string, linked = this.selection.linked) {
    const { modes, stepped, selection } = this
    const { target } = selection
    const reasonOf = (): FrameReason | undefined => {
      if (stepped.has(id)) return 'step'
      if (target.kind === 'symbol' && target.id === id) return 'selected'
      if (target.kind === 'group' && target.ids.has(id)) return 'group'
      return linked.has(id) ? 'linked' : undefined
    }
    const view = this.symbols.get(id)?.view
    view?.refresh({ learning: modes.learning, seconds: this.secondsLeft(id) })
    view?.showFrame(reasonOf(), !modes.isEditingLocked)
  }

  /** From which a line goes out, at which it would end, and which are earthed. */
  private markTerminals(powers: LinePowers) {
    const { target } = this.selection
    const from = target.kind === 'pin' ? target.id : target.kind === 'wire' ? target.from : undefined
    const to = target.kind === 'wire' ? target.to : undefined
    for (const pin of this.sheet.pinManager.pinMap.values()) {
      pin.interactionState = pin.id === from ? 'pending' : pin.id === to ? 'hover' : 'normal'
      pin.isEarthed = powers.isEarthed(pin)
    }
  }

  /** Says whether all are there now. */
  private layLines(mostNew: number): boolean {
    const { lineManager } = this.sheet
    for (const [id, view] of this.lines) {
      if (lineManager.get(id)) continue
      view.remove()
      this.lines.delete(id)
    }
    const crossings = lineManager.crossings()
    const sky = this.left.size > 0 ? this.sky : undefined
    if (sky) this.bringLinesDown()
    let added = 0
    for (const line of lineManager.getAll()) {
      let view = this.lines.get(line.id)
      if (!view) {
        if (++added > mostNew) continue
        view = new LineView(this.app.scene)
        this.lines.set(line.id, view)
      }
      if (!this.carried.has(line.id)) view.follow(lineManager.courseOf(line), crossings.get(line.id), sky)
    }
    return added <= mostNew
  }

  private bringLinesDown() {
    const { app, lines, left, carried } = this
    for (const id of left) {
      lines.get(id)?.putBack()
      carried.delete(id)
    }
    left.clear()
    app.whenDrawn(() => {
      for (const line of lines.values()) line.settle()
    })
  }

  private paintLines(powers: LinePowers) {
    const { sheet, selection, modes } = this
    // A tap on a breaker recolours half of all lines, but few symbols; a current that flows leaves both as they are.
    this.app.scene.sheetFrom = modes.learning ? ORDERS.flow : ORDERS.band
    for (const line of sheet.lineManager.getAll()) {
      const isChosen = line === selection.line || selection.relatedLines.has(line.id)
      const isPale = sheet.lineManager.isWaiting(line)
      const flow = modes.learning && !isPale ? powers.flowOf(line) : 0
      this.lines.get(line.id)?.paint({ colour: powers.colourOf(line), isChosen, isPale, flow })
    }
  }
}
