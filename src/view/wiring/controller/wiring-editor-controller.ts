/*
 * Carries out what the page asks of the panel and answers with events. Most changes run through
 * scenes.edit, and whenever scenes reports a change, the dirty flag, selection, wire count and
 * undo state go out in that order. Selection and undo state are compared with what was last sent,
 * so that repeats stay silent. While the view moves, cancelRest holds a pending timer, and the
 * selection is told without the devices in sight until that timer has run out.
 */
import { type CanvasApp, centreOf, contains, inflate, intersects, type Rect, union } from '#view/canvas/index.ts'
import { errorText, type PageLink } from '#view/frame/page-link.ts'
import { areaInSight, Glance, keepSightInTurns } from '#view/frame/sight.ts'
import { WiringChecker } from '#view/wiring/checker/wiring-checker.ts'
import {
  type Commands,
  type Events,
  MAX_ALIAS,
  type SceneLoad,
  type SceneStats,
  type SymbolAdd,
  type VerifyRequest,
} from '#view/wiring/commands.ts'
import { CodeMissing, fetchLateDevices, isLate } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { PanelView } from '#view/wiring/drawing/panel-view.ts'
import { isKept, isSource, type Panel } from '#view/wiring/panel.ts'
import type { LadderLive } from '#view/wiring/run/dialogs.ts'
import { clearName, routeWiresOf } from '#view/wiring/scene/beautify.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { joinWires } from '#view/wiring/scene/load-scene.ts'
import { readStoredWires } from '#view/wiring/scene/read-scene.ts'
import type { SceneNode } from '#view/wiring/scene-json.ts'
import type { Hands } from '#view/wiring/touch/hands.ts'
import { PanelTouch } from '#view/wiring/touch/panel-touch.ts'
import { Selection } from '#view/wiring/touch/selection.ts'
import { DialogBridge } from './dialogs.ts'
import { fitPanel } from './fit-panel.ts'
import { selectionRecord } from './selection-record.ts'
import { buildSymbol, editedText, SymbolRefused } from './symbols.ts'
import { Traceback } from './traceback.ts'
import { VerifyHighlights } from './verify-highlights.ts'

/** Room that is left of a name, on the panel. */
const NAME_MARGIN = 4
/** Around the terminals that a finding is about, so that one sees whose they are. */
const AROUND_FINDING = 30
/** The view has come to rest when it hasn't moved for so long. */
const REST_MS = 150
/** Of a bare supply, in px from the view's corner. */
const SUPPLY_CORNER = { x: 27.5, y: 17 }

/** What the page can do with the panel, and what it hears of it. */
export class WiringEditorController {
  readonly app: CanvasApp
  readonly panel: Panel
  readonly scenes: ControlManager
  readonly selection: Selection
  readonly touch: PanelTouch
  readonly dialogs: DialogBridge
  readonly traceback: Traceback
  private readonly highlights: VerifyHighlights
  private readonly glance: Glance
  private readonly page: PageLink<Events>
  private lastSelectionKey = ''
  private isFetching = false
  /**
   * What the page was last told. It starts with both false, so a history with nothing to undo or
   * redo isn't announced.
   */
  private steps = { canUndo: false, canRedo: false }
  /** While the view moves. */
  private cancelRest: (() => void) | null = null

  constructor(app: CanvasApp, panel: Panel, page: PageLink<Events>, magnify: Hands['magnify']) {
    this.app = app
    this.panel = panel
    this.page = page
    this.scenes = new ControlManager(panel)
    this.scenes.onChange = (reason) => {
      page.emit('scene.dirty', { dirty: true, reason, drawing: this.scenes.history.drawing })
      this.tellSelection()
      this.countLines(reason)
      this.tellHistory()
    }
    // A restore that failed is told as well, with changed set to false, but then the selection
    // stays.
    this.scenes.onRestored = (direction, result) => {
      page.emit('editor.history.restored', { direction, changed: result.ok, ...result })
      if (result.ok) this.selection.clear()
    }
    this.selection = new Selection(panel)
    this.selection.watch(() => this.tellSelection())
    app.on('view', () => this.followView())
    // What a dialog changes runs through scenes.edit under the same reason as the page's own
    // commands.
    const edit = (change: () => unknown) => this.scenes.edit('command:update', change)
    this.dialogs = new DialogBridge(page, edit, (isDimmed) => app.dim(isDimmed))
    // Devices reach the page's dialogs through this hook: a tap on a potentiometer, for one, calls
    // it with a list of values and a callback that stores the chosen one.
    panel.circuit.openDialog = this.dialogs.open
    this.traceback = new Traceback(panel, this.scenes, this.selection, page, (reason) => this.countLines(reason))
    this.highlights = new VerifyHighlights(panel)
    this.glance = new Glance(this.app.scene)
    keepSightInTurns(app)
    this.touch = new PanelTouch({
      app,
      panel,
      view: new PanelView(app, panel),
      scenes: this.scenes,
      selection: this.selection,
      magnify,
      onDeleteBar: (visible) => {
        // What was dropped lies elsewhere now.
        if (!visible) this.tellSelection()
        // The page hears the opposite of the bar's state: while the delete bar shows, visible is
        // false.
        page.emit('editor.assistiveTouch.visibility', { visible: !visible })
      },
      onWireLost: () => this.countLines('line.drag.cancel'),
    })
  }

  /** What is no scene leaves everything as it was. */
  async loadScene(load: SceneLoad): Promise<void> {
    const { requestId, sceneJson, recordHistory, drawing } = load
    try {
      // Success is told from greetScene, failure from the catch below.
      const whenShown = (unknown: number) => this.greetScene(load, unknown)
      await this.scenes.load(sceneJson, { recordHistory, drawing, whenShown })
    } catch (error) {
      // A failed load is answered under the same requestId, with the counts of the panel as it
      // stands, so that the page isn't left waiting for scene.loaded.
      const message = errorText(error)
      this.page.status('scene', message, false)
      this.page.emit('scene.loaded', { requestId, ok: false, message, ...this.stats() })
      if (error instanceof CodeMissing) this.page.emit('editor.code.missing')
    }
  }

  private greetScene(load: SceneLoad, unknown: number) {
    // The page has started the view anew meanwhile, and waits for another scene.
    if (this.panel.circuit.isDestroy) return
    const { requestId, fitView, recordHistory } = load
    const stats = this.stats()
    const { symbolCount, lineCount, pinCount } = stats
    // The supply isn't among the counted symbols. A panel that holds nothing else has 0 + 0 and
    // goes to showBareSupply instead of being fitted.
    if (fitView && symbolCount + lineCount > 0) fitPanel(this.app.scene, this.panel, load)
    else if (fitView) this.showBareSupply()
    this.page.status('scene', `已导入作品 JSON：${symbolCount} 个元件、${lineCount} 条线、${pinCount} 个电源点`)
    if (unknown > 0) {
      const title = `有 ${unknown} 个元件暂时无法显示，保存时会原样保留`
      this.page.emit('host.toast.request', { icon: 'none', title, duration: 4000 })
    }
    // A load that goes into the history doesn't reset the dirty flag.
    if (!recordHistory) this.page.emit('scene.dirty', { dirty: false, reason: 'scene.load' })
    this.countLines('scene.load')
    this.selection.clear()
    this.tellSelection()
    this.tellHistory()
    // Comes last: by now the page has the status, the wire count, the selection and the undo state
    // of the new scene.
    this.page.emit('scene.loaded', { requestId, ok: true, ...stats })
  }

  /** In its usual size where a new panel has it, with all room below. */
  private showBareSupply() {
    const { scene } = this.app
    // Zooming comes first because visibleArea depends on the scale. At scale 1 a unit of the scene
    // is one px, so the distances below can go to panBy as they are.
    scene.zoomTo(1)
    const [seen, supply] = [scene.visibleArea(), scene.box()]
    // Brings the corner of the scene's box to SUPPLY_CORNER. With the view's left edge at 100 and
    // the box at 40, the scene moves right by 27.5 + 100 - 40 = 87.5 px.
    scene.panBy(SUPPLY_CORNER.x + seen.x - supply.x, SUPPLY_CORNER.y + seen.y - supply.y)
  }

  async addSymbol(wanted: SymbolAdd): Promise<void> {
    const { symbolType } = wanted
    try {
      // Late devices are fetched before the edit begins. A second tap during the fetch ends here,
      // without any event for the page.
      if (isLate(symbolType) && !(await this.fetchDevices())) return
      await this.scenes.edit('command:update', async () => {
        const device = buildSymbol(this.panel, this.app, wanted)
        await this.panel.addDevice(device)
        await routeWiresOf(this.panel, device)
        // One that lies below the screen is chosen by nobody but a person.
        this.selection.select(this.isInSight(device) ? device : null)
        const { id, x, y, bounds } = device
        // Stricter than isInSight, which is content when the bounds touch the canvas: here the
        // centre must lie in the area that areaInSight gives for the page's room. A device can
        // therefore be selected and still be reported with inSight false.
        const inSight = contains(areaInSight(this.app.scene, wanted.room), centreOf(bounds))
        this.page.emit('editor.symbol.added', { ok: true, id, symbolType, x, y, inSight })
      })
    } catch (error) {
      if (error instanceof CodeMissing) return this.page.emit('editor.code.missing')
      // Only a refusal is turned into an answer for the page. Any other error goes on to the
      // caller.
      if (!(error instanceof SymbolRefused)) throw error
      this.page.emit('editor.symbol.added', { ok: false, symbolType, message: error.message })
    }
  }

  /** False while the first one that was tapped is still on its way: whoever taps again doesn't want two. */
  private async fetchDevices(): Promise<boolean> {
    if (this.isFetching) return false
    this.isFetching = true
    const title = '元件正在加载，请稍候'
    // The toast shows only when the fetch takes longer than 400 ms. A quicker one clears the timer
    // in the finally block.
    const patience = setTimeout(() => this.page.emit('host.toast.request', { icon: 'none', title }), 400)
    try {
      await fetchLateDevices()
      return true
    } finally {
      clearTimeout(patience)
      // Falls after a failure too, or no later tap could try again.
      this.isFetching = false
    }
  }

  async updateSymbol(wanted: Commands['editor.symbol.update']): Promise<void> {
    try {
      await this.scenes.edit('command:update', () => {
        // The id wins if it finds a device. Without an id, or with one that is unknown, the
        // selected device is meant, and anything but a text is refused.
        const device = (wanted.id && this.panel.device(wanted.id)) || this.selection.device
        if (device?.type !== 'TextSprite') throw new SymbolRefused('当前元件暂不支持编辑')
        device.takeData(editedText(device, wanted))
        // Wires leave its words readable, however many they are now.
        void this.panel.router.addObstacle(device)
        this.selection.select(device)
      })
    } catch (error) {
      if (!(error instanceof SymbolRefused)) throw error
      this.page.emit('host.toast.request', { icon: 'none', title: error.message })
    }
  }

  editSelected() {
    const { device } = this.selection
    if (device?.type === 'TextSprite') device.onDoubleTap?.()
  }

  /** A name is nothing to undo, nor is the way that wires make for it. */
  async nameSymbol({ id, alias }: Commands['editor.symbol.name']): Promise<void> {
    const name = async () => {
      const device = this.panel.device(id)
      if (!device) return
      // Blanks around the name go before it is cut to MAX_ALIAS. A name of nothing but blanks
      // becomes undefined, which takes the alias away.
      device.takeData({ ...device.data, alias: alias.trim().slice(0, MAX_ALIAS) || undefined })
      this.selection.review()
      await this.panel.router.addObstacle(device)
      // The wires are cleared from the name before showWhole reads nameBox, so the view moves
      // last.
      await clearName(this.panel, device)
      this.showWhole(device.nameBox)
    }
    await this.scenes.edit('command:update', name, false)
  }

  /** Names grow to the left, where a narrow screen soon ends. */
  private showWhole(name: Rect | null) {
    const { scene } = this.app
    // How far the name sticks out to the left, in units of the scene. With the view starting at
    // 100 and the name at 90, that is 100 + 4 - 90 = 14, and at scale 2 the pan is 28 px. Zero or
    // less means it already shows, as does the 0 for no name.
    const hidden = name ? scene.visibleArea().x + NAME_MARGIN - name.x : 0
    if (hidden > 0) scene.panBy(hidden * scene.scale, 0)
  }

  async clearLines(given: readonly SceneNode[] = []): Promise<void> {
    this.selection.clear()
    await this.scenes.edit('line.clear', () => {
      this.panel.lines.removeAll()
      // The given wires are joined within the same edit as the removal, so both make up one
      // change.
      return joinWires(this.panel, readStoredWires(given))
    })
  }

  async beautifyLines(): Promise<void> {
    this.selection.clear()
    await this.scenes.beautify()
  }

  setMoveLocked(locked: boolean) {
    this.panel.circuit.LockSprite = locked
    // A replay sets LockSprite too, but leaves fingerPan alone, and its stop puts back the lock
    // that was there before the start.
    this.app.scene.configure({ fingerPan: !locked })
    this.selection.review()
    this.page.emit('editor.symbol.lockMove.changed', { locked })
  }

  setManualLineMode(enabled: boolean) {
    this.selection.manualLineMode = enabled
    this.page.emit('editor.mode.manual.changed', { enabled })
  }

  setReadonlyMode(readonly: boolean) {
    this.selection.readonlyMode = readonly
  }

  beExercise() {
    this.panel.circuit.freezeAllSprite()
    this.selection.review()
  }

  setAudioState(enabled: boolean) {
    if (enabled) this.panel.circuit.openVedio()
    else this.panel.circuit.closeVedio()
  }

  async runVerify({ requestId, reason, originalLines, pinToComponentMap }: VerifyRequest): Promise<void> {
    const result = await this.scenes.look(() =>
      WiringChecker(this.scenes.export(), this.panel.circuit, originalLines ?? [], this.named(pinToComponentMap ?? {})),
    )
    // No result counts as 0 issues as well, so the page has to look at result itself to tell that
    // from a check without findings.
    const issueCount = result?.details.length ?? 0
    this.page.emit('editor.verify.result', { requestId, reason, result, issueCount })
  }

  /** Findings speak of a device by the name that it bears now, beside what it is. */
  private named(owners: VerifyRequest['pinToComponentMap']): VerifyRequest['pinToComponentMap'] {
    // A copy, so that the request's own map stays as it came. Only pins that it already lists get
    // a name: a device with the title "Lamp" and the alias "H1" becomes "Lamp(H1)".
    const named = { ...owners }
    for (const { alias, record, pins } of this.panel.devices())
      for (const { id } of pins)
        if (Object.hasOwn(named, id))
          named[id] = { ...named[id]!, name: alias ? `${record.title}(${alias})` : record.title }
    return named
  }

  focusVerifyDetail({ room, ...finding }: Commands['editor.verify.focus']) {
    // Otherwise a chosen pin or wire would stay marked beside those of the finding.
    this.selection.clear()
    // Each pin counts as a rectangle without size at its centre. Pins at (10, 20) and (110, 20)
    // join into one that is 100 wide and 0 high, which inflate then gives some room.
    const places = this.highlights.show(finding).map(({ centre }) => ({ ...centre, width: 0, height: 0 }))
    // The check is needed because reduce has no initial value and throws on an empty list. A
    // finding without known pins leaves the view where it is.
    if (places.length > 0) this.glance.at(inflate(places.reduce(union), AROUND_FINDING), room)
  }

  clearVerifyHighlight() {
    this.highlights.clear()
    this.glance.end()
  }

  /** For the device whose program the page watches. */
  ladderLive({ spriteId }: { spriteId: string }): Partial<LadderLive> | undefined {
    // Nothing checks that the device has the members of LadderLive, hence Partial: whoever asks
    // must expect each to be absent.
    return this.panel.device(spriteId) as Partial<LadderLive> | undefined
  }

  destroy() {
    this.cancelRest?.()
    // Stopping the replay still unlocks the circuit and counts the wires, so it has to come before
    // the panel is destroyed.
    this.traceback.stop()
    this.dialogs.destroy()
    this.panel.destroy()
  }

  private stats(): SceneStats {
    const { items, keptWires, lines, pins } = this.panel
    const lineCount = lines.lineMap.size + keptWires.length
    // Items that are merely kept have no pins on the panel, so the children of their stored node
    // are counted instead.
    const keptPins = items.filter(isKept).reduce((sum, { kept }) => sum + pinsOf(kept), 0)
    // With a supply, one shown device, one kept device and 5 wires, symbolCount is 2, while
    // rawCount is 3 + 5 = 8 because it takes in the supply.
    return {
      symbolCount: items.filter((item) => !isSource(item)).length,
      lineCount,
      pinCount: pins.size + keptPins,
      rawCount: items.length + lineCount,
    }
  }

  private countLines(reason: string) {
    const { symbolCount } = this.stats()
    // Counts the wires on the panel alone. The lineCount of stats adds the kept ones, so the two
    // can differ.
    this.page.emit('editor.line.stats', { reason, lineCount: this.panel.lines.lineMap.size, symbolCount })
  }

  private tellHistory() {
    const { canUndo, canRedo } = this.scenes.history
    const { steps } = this
    if (canUndo === steps.canUndo && canRedo === steps.canRedo) return
    this.steps = { canUndo, canRedo }
    this.page.emit('editor.history.state', this.steps)
  }

  private isInSight({ node }: Sprite): boolean {
    // Compares node bounds with the canvas size from 0, 0, so it works in the canvas's coordinates
    // and not in those of the scene.
    return intersects(node.bounds(), { x: 0, y: 0, ...this.app.size })
  }

  /** None when the chosen one isn't: nobody should change or delete what they don't see. */
  private devicesInSight(): Rect[] | undefined {
    const { device } = this.selection
    if (!device || !this.isInSight(device)) return undefined
    const inSight = [...this.panel.devices()].filter((other) => other.isObstacle && this.isInSight(other))
    return inSight.map(({ node }) => node.bounds())
  }

  /** Told when the view begins to move and when it has come to rest, not on each frame. */
  private followView() {
    // With view events at 0, 100 and 200 ms the selection is told at 0, if a device is chosen, and
    // again at 350, since each event starts the 150 ms anew.
    const began = !this.cancelRest
    this.cancelRest?.()
    this.cancelRest = this.panel.clock.after(REST_MS, () => {
      this.cancelRest = null
      this.tellSelection()
    })
    // Must follow the setting of cancelRest, by which tellSelection knows that the view is moving
    // and leaves out the devices in sight.
    if (began && this.selection.device) this.tellSelection()
  }

  /** The same record twice in a row is sent once. */
  private tellSelection() {
    const record = selectionRecord(this.selection, this.app.scene, this.cancelRest ? undefined : this.devicesInSight())
    const key = JSON.stringify(record)
    if (key === this.lastSelectionKey) return
    this.lastSelectionKey = key
    this.page.emit('selection.changed', record)
  }
}

/**
 * Stored nodes may come without a list of children, which counts as 0.
 */
const pinsOf = ({ children }: SceneNode) => (Array.isArray(children) ? children.length : 0)
