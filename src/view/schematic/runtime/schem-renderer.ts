import type { CatalogueItem } from '#catalogue/symbols/palette.ts'
import type { TemplateId } from '#catalogue/symbols/templates.ts'
import type { Clock } from '#clock.ts'
import {
  areaOf,
  type CanvasApp,
  inflate,
  overlap,
  type Point,
  type Rect,
  type Size,
  union,
} from '#view/canvas/index.ts'
import type { PageLink } from '#view/frame/page-link.ts'
import { areaInSight, Glance, keepSightInTurns, roomBeside } from '#view/frame/sight.ts'
import { sheetLoadResults } from '#view/schematic/circuit/sheet.ts'
import type { CheckIssue, Events, SceneLoad, SymbolAdd } from '#view/schematic/commands.ts'
import { readSchemaScene } from '#view/schematic/model/read-scene.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { GRID } from '#view/schematic/model/symbol-shape.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { symbolBox } from '#view/schematic/wires/obstacles.ts'
import { AddPlace } from './add-point.ts'
import type { Desk } from './desk.ts'
import { GuideLineLayer } from './drawing/guide-lines.ts'
import { MOST_IN_FRAME, SheetView } from './drawing/sheet-view.ts'
import { placeFromPicker } from './editing/place-symbol.ts'
import { suggestTag } from './editing/suggest-tag.ts'
import { drawTemplate } from './editing/templates.ts'
import { Edits } from './edits.ts'
import { LineWork } from './line-work.ts'
import { Modes } from './modes.ts'
import type { AdapterMode } from './run/adapter-mode.ts'
import { RunningSheet } from './run/running-sheet.ts'
import type { SheetSounds } from './run/sounds.ts'
import { Selection } from './selection.ts'
import { selectionRecord } from './selection-record.ts'
import { Sheet } from './sheet.ts'
import { buildSymbolDebug } from './symbol-debug.ts'
import { SheetTouch } from './touch/sheet-touch.ts'

export interface RendererOptions {
  app: CanvasApp
  page: PageLink<Events>
  clock: Clock
  sounds: SheetSounds
  adapterMode(): AdapterMode
  magnify(at: Point | null): void
}

const FIT_PADDING = [24, 24, 24, 24] as const
/** Units of the sheet around a symbol that is to be seen. */
const AROUND = 42

/** Of symbols that may not be drawn yet, with their tags. */
function areaAround(symbols: Iterable<SchemaSymbol>): Rect {
  const boxes = Array.from(symbols, symbolBox)
  const [left, top] = [Math.min(...boxes.map(({ minX }) => minX)), Math.min(...boxes.map(({ minY }) => minY))]
  const [right, bottom] = [Math.max(...boxes.map(({ maxX }) => maxX)), Math.max(...boxes.map(({ maxY }) => maxY))]
  return inflate({ x: left, y: top, width: right - left, height: bottom - top }, AROUND)
}

/** The editor of a schematic: joins the sheet, its running circuit, its drawing and the fingers on it. */
export class SchemRenderer implements Desk {
  readonly app: CanvasApp
  readonly sheet = new Sheet()
  readonly modes = new Modes()
  readonly selection = new Selection(this.sheet)
  readonly view: SheetView
  readonly guides: GuideLineLayer
  readonly running: RunningSheet
  readonly lineWork: LineWork
  readonly edits: Edits
  readonly magnify: Desk['magnify']
  readonly addPlace: AddPlace
  /** The device worked on last: new contacts are offered its tag. */
  lastDeviceId: string | undefined
  private readonly page: PageLink<Events>
  private readonly sounds: SheetSounds
  private readonly glance: Glance
  private readonly gestures = new Set<() => void>()
  private lastRecord = ''
  private isSelectionDebugged = false

  constructor({ app, page, clock, sounds, adapterMode, magnify }: RendererOptions) {
    const { sheet, modes, selection } = this
    this.app = app
    this.page = page
    this.sounds = sounds
    this.magnify = magnify
    this.addPlace = new AddPlace(app)
    this.view = new SheetView(app, sheet, selection, modes)
    this.guides = new GuideLineLayer(app)
    this.glance = new Glance(app.scene)
    this.running = new RunningSheet({
      sheet,
      clock,
      sounds,
      adapterMode,
      toast: (options) => page.emit('host.toast.request', options),
      onChange: () => this.view.change('looks'),
      highlight: (ids) => {
        this.view.stepped = new Set(ids)
      },
      clearSelection: () => {
        this.letGo()
        selection.clear()
      },
      onStatus: (status) => page.emit('schema.stepDebug.status', status),
    })
    this.view.secondsLeft = this.running.timers.remaining
    this.lineWork = new LineWork({ sheet, clock, onChange: () => this.view.change() })
    const { lineWork } = this
    this.edits = new Edits({
      sheet,
      modes,
      lineWork,
      letGo: () => {
        this.letGo()
        // Else an undo would bring a pressed button back that no finger holds.
        this.buttons.releaseAll()
      },
      onEdit: (reason) => this.edited(reason),
    })
    selection.watch(() => this.selected())
    keepSightInTurns(app)
    new SheetTouch(this)
    this.selected()
  }

  get buttons() {
    return this.running.buttons
  }

  trigger = (symbol: SchemaSymbol) => this.running.trigger(symbol)
  refusesPress = () => this.running.refusesPress()

  editText({ id, docText = '', docFontSize = 0, docFill = '' }: SchemaSymbol) {
    if (this.modes.isEditingLocked || this.modes.marquee) return
    // A line that runs across it has taken the taps.
    this.selection.select({ kind: 'symbol', id })
    const text = { text: docText, fontSize: docFontSize, fill: docFill }
    this.page.emit('host.textInput.request', { source: 'schematic', targetId: id, ...text })
  }

  whileGesture(cancel: () => void): () => void {
    this.gestures.add(cancel)
    return () => this.gestures.delete(cancel)
  }

  /** Whatever a finger is doing goes back to where it began. */
  letGo() {
    for (const cancel of [...this.gestures]) cancel()
  }

  /** What is no scene leaves everything as it was. */
  load({ sceneJson, resetHistory, fitView, resetDeviceState, drawing }: Omit<SceneLoad, 'requestId'>): SceneJson {
    const scene = readSchemaScene(sceneJson, { resetDeviceState })
    this.letGo()
    this.running.reset()
    this.sheet.load(scene, sheetLoadResults(this.sheet))
    this.selection.select({ kind: 'none' })
    this.lineWork.opened()
    this.edits.sceneLoaded(resetHistory === true, drawing)
    this.view.change()
    // First the circuit: what it changes would be drawn twice.
    this.running.run()
    if (fitView) this.fit()
    return scene
  }

  fit() {
    const { symbols } = this.sheet
    if (symbols.size <= MOST_IN_FRAME) this.view.draw()
    // With the tags beside the symbols. Of many symbols few are drawn yet.
    const content = symbols.size <= MOST_IN_FRAME ? this.app.scene.reach() : areaAround(symbols.values())
    this.app.scene.fit('page', FIT_PADDING, content)
  }

  /** Selects a symbol and brings it into sight, beside those that it has to do with. */
  focus(symbolId: string | undefined, related: readonly string[] = [], lines: readonly string[] = []): boolean {
    const symbol = symbolId === undefined ? undefined : this.sheet.symbols.get(symbolId)
    if (!symbol) return false
    this.selection.select({ kind: 'symbol', id: symbol.id }, related, lines)
    this.view.draw()
    const boxes = [symbol.id, ...related].flatMap((id) => this.view.nodeOf(id)?.bounds(this.app.scene) ?? [])
    this.glance.at(inflate(boxes.reduce(union), AROUND))
    return true
  }

  /** Shows what an issue is about, and whatever else it speaks of. Says whether any of it is there. */
  focusIssue(issue: Partial<CheckIssue>): boolean {
    const { symbolId, deviceId, relatedSymbolIds = [], relatedDeviceIds = [], relatedLineIds = [] } = issue
    const others = relatedDeviceIds.flatMap((id) => this.membersOf(id))
    const first = symbolId ?? this.membersOf(deviceId)[0] ?? relatedSymbolIds[0] ?? others[0]
    return this.focus(first, [...relatedSymbolIds, ...others], relatedLineIds)
  }

  private membersOf = (deviceId: string | undefined) => this.sheet.membersOf(deviceId).map(({ id }) => id)

  suggestTag = (item: CatalogueItem) =>
    suggestTag(this.sheet, item, [this.selection.symbol?.deviceId, this.lastDeviceId])

  /** Places what was picked and selects it. */
  addSymbol(item: CatalogueItem, at: Point, tag = this.suggestTag(item), more?: SymbolAdd['extInfo']): boolean {
    let id = ''
    const done = this.edits.edit('schema.symbol.add', () => {
      id = placeFromPicker(this.sheet, item, at, tag, more).id
    })
    if (done) this.selection.select({ kind: 'symbol', id })
    return done
  }

  /** Moves the view no further than it must, to show the chosen symbol in a part of it. */
  showSelected(room: Size) {
    const { selection, app, view } = this
    view.draw()
    const node = selection.symbol && view.nodeOf(selection.symbol.id)
    if (node) new Glance(app.scene).at(inflate(node.reachInParent(), GRID), room)
    this.addPlace.follow()
  }

  insertTemplate(id: TemplateId, at: Point, drawing?: string): boolean {
    const done = this.edits.edit('schema.template.insert', () => drawTemplate(this.sheet, id, at), drawing)
    if (done) this.fit()
    return done
  }

  /** Handles on the chosen line, by which its stretches can be pushed aside. */
  showBends(): boolean {
    const { target, line } = this.selection
    if (target.kind !== 'line' || !line || this.modes.isEditingLocked) return false
    this.selection.select({ ...target, canBend: true })
    return true
  }

  setMarquee(marquee: boolean) {
    if (marquee && this.modes.isEditingLocked) return
    this.setModes({ marquee })
  }

  /** Shows the current flowing. */
  setLearning = (learning: boolean) => this.setModes({ learning, marquee: !learning && this.modes.marquee })
  setReadonly = (readonly: boolean) => this.setModes({ readonly, marquee: !readonly && this.modes.marquee })

  setSymbolsLocked(symbolsLocked: boolean) {
    this.setModes({ symbolsLocked })
    this.app.scene.configure({ fingerPan: !symbolsLocked })
  }

  setStepping(stepping: boolean) {
    if (stepping) this.setModes({ stepping, marquee: false, learning: false })
    this.running.setStepping(stepping)
    if (!stepping) {
      this.setModes({ stepping })
      this.glance.end()
    }
    // Asked for again, the page still waits for an answer.
    this.page.emit('schema.stepDebug.status', this.running.steps.status)
  }

  moveBeside(covered: Rect) {
    const { scene, size } = this.app
    const inSight = overlap(areaInSight(scene), scene.box())
    if (areaOf(inSight) > 0) this.glance.at(inflate(inSight, AROUND / 2), roomBeside(covered, size))
  }

  /** What is chosen may not be possible any more. */
  private setModes(modes: Partial<Pick<Modes, 'marquee' | 'learning' | 'readonly' | 'symbolsLocked' | 'stepping'>>) {
    const before = { ...this.modes }
    this.letGo()
    Object.assign(this.modes, modes)
    const keepsChoice = before.marquee === this.modes.marquee && (!this.modes.isEditingLocked || this.selection.symbol)
    if (!keepsChoice) this.selection.clear()
    this.view.change()
  }

  /** The page is told all that is known of the chosen symbol, or no longer; and at once what is chosen now. */
  setSelectionDebugEnabled(enabled: boolean) {
    this.isSelectionDebugged = enabled
    this.lastRecord = ''
    this.selected()
  }

  setAudioEnabled = (enabled: boolean) => this.sounds.setEnabled(enabled, this.sheet.symbols.values())

  destroy() {
    this.letGo()
    this.lineWork.destroy()
    this.running.destroy()
  }

  private edited(reason: string) {
    this.page.emit('scene.dirty', { dirty: true, reason, drawing: this.edits.drawing })
    this.view.change()
    // What is told of the selection is how the circuit runs now.
    this.running.run()
    this.selection.review()
  }

  /** The same record twice in a row is sent once. */
  private selected() {
    this.lastDeviceId = this.selection.symbol?.deviceId ?? this.lastDeviceId
    this.view.change('looks')
    const { symbol } = this.selection
    const debug = symbol && this.isSelectionDebugged ? buildSymbolDebug(symbol, this.sheet) : null
    const record = { ...selectionRecord(this.selection, this.sheet), debug }
    const text = JSON.stringify(record)
    if (text === this.lastRecord) return
    this.lastRecord = text
    this.page.emit('selection.changed', record)
  }
}
