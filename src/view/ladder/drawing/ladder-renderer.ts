import { dialectEntry } from '#plc/dialects.ts'
import type { PlcProgramDocument } from '#plc/types.ts'
import { Box, type CanvasApp, clamp, type Padding, type ViewSettings } from '#view/canvas/index.ts'
import type { FitMode, GridSlot, SelectedTarget, Selection, SimulationState } from '#view/ladder/commands.ts'
import { describeSelection } from '#view/ladder/describe.ts'
import type { ElementKey, Target } from '#view/ladder/layout/condition.ts'
import { type LadderLayout, type LayoutView, layoutDocument } from '#view/ladder/layout/document.ts'
import { COLOURS, CONDITION_START, DEFAULT_WIDTH, GAP, LEFT_RAIL, RAIL_TOP } from '#view/ladder/layout/sizes.ts'
import { LadderSelection, slotKey } from '#view/ladder/selection.ts'
import { LadderSimulationView } from '#view/ladder/simulation.ts'
import { RungView } from './rung-view.ts'
import { READY, RungViews } from './rung-views.ts'
import { TitleNode } from './title-node.ts'

/** What it tells the page. */
export interface RendererEvents {
  selection(selection: Selection): void
  slot(slot: GridSlot): void
  rungTitle(rungId: string): void
  documentTitle(): void
  documentDescription(): void
}

export interface DocumentOptions {
  /** `null` selects nothing; left out, what was selected stays, or else the first rung is selected. */
  selectedTarget?: SelectedTarget | null
}

const PAPER = '#ffffff'
/** Free ground below the last rung that one may scroll to. */
const ROOM_BELOW = 64
const EDIT_VIEW: Partial<ViewSettings> = { minScale: 1, maxScale: 1, pan: 'y', wheel: 'scroll' }
const PREVIEW: Partial<ViewSettings> = { minScale: 0.3, maxScale: 2.5, pan: 'both', wheel: 'zoom' }

/** Room for the page's controls. */
const FIT_PADDING: Padding = [18, 10, 92, 10]

/** Heights of the view around it. */
const IN_SIGHT = 0.2
const IDLE_MS = 200
/** So many rungs come in one frame unseen, and the next after a pause. */
const A_FEW = 2
const NEXT_MS = 30

/** Draws a program on the canvas, and knows what is selected in it and what runs. */
export class LadderRenderer {
  readonly app: CanvasApp
  private readonly tell: RendererEvents
  private readonly selection = new LadderSelection()
  private readonly simulation = new LadderSimulationView()
  private readonly ground = new Box({ hitArea: 'box', fill: PAPER })
  private readonly title = new TitleNode({ fill: COLOURS.symbol, align: 'center' })
  private readonly description = new TitleNode({ fill: COLOURS.secondary })
  private readonly leftRail = rail()
  private readonly rightRail = rail()
  private readonly views: RungViews
  /** How far each condition was scrolled. */
  private readonly scrolled = new Map<string, number>()
  /** Calls off the next rungs that would come. */
  private getReady: (() => void) | null = null
  isPreview = false
  layout: LadderLayout | null = null

  constructor(app: CanvasApp, tell: RendererEvents) {
    this.app = app
    this.tell = tell
    app.scene.configure({ ...EDIT_VIEW, limited: true })
    app.scene.add(this.ground, this.title, this.description, this.leftRail, this.rightRail)
    this.ground.on('tap', () => this.change(() => this.selection.select(null)))
    this.title.on('tap', () => this.isLocked || tell.documentTitle())
    this.description.on('tap', () => this.isLocked || tell.documentDescription())
    if (app.container) app.container.style.background = PAPER
    this.views = new RungViews(app.scene, () => this.newView())
    app.on('resize', () => this.resize())
    app.on('view', () => this.follow())
  }

  get document(): PlcProgramDocument | null {
    return this.layout?.document ?? null
  }

  /** While a program runs or is previewed, taps change nothing. */
  private get isLocked(): boolean {
    return this.isPreview || this.simulation.isActive
  }

  /** Draws a whole program anew. */
  setDocument(document: PlcProgramDocument, options: DocumentOptions = {}) {
    const layout = layoutDocument(document, this.layoutView())
    this.select(document, options)
    this.present(layout)
    this.report()
  }

  /** Draws what an edit changed, and leaves in place what is in sight. False: it takes a whole new drawing. */
  updateDocument(document: PlcProgramDocument, options: DocumentOptions = {}): boolean {
    const before = this.layout
    if (!before || before.document.dialect !== document.dialect) return false
    const layout = layoutDocument(document, this.layoutView(), before)
    const growth = growthAbove(before, layout, 0 - this.app.scene.y)
    this.select(document, options)
    this.present(layout, growth)
    this.report()
    return true
  }

  setPreviewMode(isOn: boolean) {
    if (isOn === this.isPreview) return
    this.isPreview = isOn
    this.selection.select(null)
    for (const rungId of this.scrolled.keys()) this.scrollCondition(rungId, 0)
    if (this.layout) this.present(layoutDocument(this.layout.document, this.layoutView()))
    this.report()
    // Last, since the limits go by what is shown.
    this.app.scene.configure(isOn ? PREVIEW : EDIT_VIEW)
  }

  /** A running program, or `null` once it has ended. */
  setSimulationState(state: SimulationState | null) {
    const starts = state !== null && !this.simulation.isActive
    this.simulation.set(state)
    if (!this.layout) return
    const deselects = starts && this.selection.target !== null
    if (deselects) this.selection.select(null)
    this.restyle()
    if (deselects) this.report()
  }

  /** Brings the right end of a rung's condition into sight. */
  showConditionEnd(rungId: string) {
    this.scrollCondition(rungId, Number.MAX_SAFE_INTEGER)
  }

  /** The selected rung's outputs are always in sight, except where they scroll together with the condition. */
  showOutputs() {
    const view = this.views.find(this.selection.rungId)
    if (view && !view.picture.outside.drawings.length) this.showConditionEnd(view.rung.id)
  }

  private scrollCondition(rungId: string, x: number) {
    this.scrolled.set(rungId, x)
    const view = this.views.find(rungId)
    if (view) view.scrollX = x
  }

  /** For a picture of the whole program: also what is far out of sight is there. */
  showEverything() {
    this.follow(Number.POSITIVE_INFINITY)
  }

  /** Shows the whole program, or its whole width. Only a preview zooms. */
  fit(mode: FitMode = 'width', padding: Padding = FIT_PADDING) {
    if (this.isPreview) this.app.scene.fit(mode, padding)
  }

  /** The canvas goes with the view that opened it. */
  destroy() {}

  /** In the document's own measures. */
  scrollTo(y: number) {
    const { scene } = this.app
    const most = Math.max(0, (this.layout?.height ?? 0) * scene.scale - scene.size.height)
    scene.y = 0 - clamp(y * scene.scale, 0, most)
    this.follow()
  }

  /** Brings the selected rung into sight, of one that is larger than the view the selected element. */
  reveal() {
    const { target } = this.selection
    const placed = this.layout?.rungs.find(({ place }) => place.rung.id === target?.rungId)
    if (!target || !placed || this.isPreview) return
    const { picture, place } = placed
    const element = placed.find(elementOf(target))
    if (element?.scrolls && picture.range) {
      const { x, width } = element.area
      const scrolled = this.scrolled.get(place.rung.id) ?? 0
      const shown = clamp(scrolled, x + width + GAP - picture.edge, x - CONDITION_START)
      if (shown !== scrolled) this.scrollCondition(place.rung.id, shown)
    }
    const seen = this.app.scene.visibleArea()
    const area = place.size.height > seen.height ? element?.area : undefined
    const top = place.y + (area?.y ?? 0)
    const below = Math.max(0, top + (area ?? place.size).height - seen.y - seen.height)
    this.app.scene.panBy(0, Math.max(0, seen.y - top) - Math.min(below, Math.max(0, top - seen.y)))
    this.follow()
  }

  private layoutView(): LayoutView {
    return { width: this.app.size.width || DEFAULT_WIDTH, isPreview: this.isPreview }
  }

  private resize() {
    if (!this.layout) return
    const view = this.layoutView()
    if (view.width === this.layout.view.width) this.fitGround(this.layout)
    else this.present(layoutDocument(this.layout.document, view))
    // A keypad that comes up must not hide what it changes.
    this.reveal()
  }

  private select(document: PlcProgramDocument, options: DocumentOptions) {
    const before = this.selection.rungId
    const isAsked = 'selectedTarget' in options
    if (isAsked) this.selection.select(options.selectedTarget ?? null)
    // In a preview nothing is selected: works are saved with a picture of that.
    this.selection.normalize(document, this.isPreview || (isAsked && !options.selectedTarget))
    this.leave(before)
  }

  /** A rung that is no longer selected shows its condition from the start again. */
  private leave(rungId: string | undefined) {
    if (rungId === this.selection.rungId) return
    if (rungId !== undefined && this.scrolled.has(rungId)) this.scrollCondition(rungId, 0)
  }

  private change(select: () => void) {
    if (this.isLocked || !this.layout) return
    const before = this.selection.rungId
    select()
    this.leave(before)
    this.restyle()
    this.report()
  }

  private report() {
    if (this.layout) this.tell.selection(describeSelection(this.layout.document, this.selection.target))
  }

  private present(layout: LadderLayout, growthAbove = 0) {
    this.layout = layout
    const { header, columns, measures } = layout
    this.title.set(header.title)
    this.description.set(header.description)
    this.leftRail.x = LEFT_RAIL - 1
    this.rightRail.set({ x: columns.rightRail - 1, visible: measures.hasRightRail })
    this.fitGround(layout)
    const { scene } = this.app
    if (growthAbove) scene.y -= growthAbove
    scene.panBy(0, 0)
    this.follow()
    this.restyle()
  }

  /** First what is in sight; the rungs around it when there is time. */
  private follow(reach = IN_SIGHT, most?: number) {
    if (!this.layout) return
    const come = this.views.follow(this.layout, reach, most)
    for (const view of come) view.scrollX = this.scrolled.get(view.rung.id) ?? 0
    this.restyle(come)
    this.getReady?.()
    this.getReady = null
    if (reach > READY || (reach === READY && !come.length)) return
    const wait = reach === READY ? NEXT_MS : IDLE_MS
    this.getReady = this.app.loop.after(wait, () => this.follow(READY, A_FEW))
  }

  private fitGround({ width, height }: LadderLayout) {
    const { scene } = this.app
    this.ground.set({ width, height: this.isPreview ? height : Math.max(height, scene.size.height) })
    for (const one of [this.leftRail, this.rightRail]) one.height = height - 1 - RAIL_TOP
    // A program that fits into the view stays where it is.
    scene.configure({ roomBelow: height > scene.size.height ? ROOM_BELOW : 0 })
  }

  private newView(): RungView {
    const view = new RungView((rungId, x) => this.scrolled.set(rungId, x))
    view.on('tap', () => this.change(() => this.selection.select({ kind: 'rung', rungId: view.rung.id })))
    view.titleText.on('tap', (event) => {
      event.stop()
      if (!this.isLocked) this.tell.rungTitle(view.rung.id)
    })
    for (const sheet of view.sheets) {
      sheet.on('tap', (event) => {
        const target = sheet.targetAt(event.at(sheet))
        if (!target) return
        event.stop()
        this.tap(target, view.rung.id)
      })
    }
    return view
  }

  private tap(target: Target, rungId: string) {
    if (target.does === 'select') {
      const { kind, id } = target.element
      const element: SelectedTarget = kind === 'action' ? { kind, rungId, actionId: id } : { kind, rungId, nodeId: id }
      this.change(() => this.selection.select(element))
      return
    }
    if (target.does === 'insert') this.change(() => this.selection.selectSlot(target.slot))
    this.tell.slot(target.slot)
  }

  private restyle(views: Iterable<RungView> = this.views) {
    if (!this.layout) return
    const { accent } = dialectEntry(this.layout.document.dialect)
    const { target, slot } = this.selection
    for (const view of views) {
      const isSelected = target?.rungId === view.rung.id
      const isOpen = isSelected && !this.isLocked
      const element = isSelected ? elementOf(target) : null
      view.restyle(
        { accent, isSelected, isOpen, element, slot: isSelected && slot ? slotKey(slot) : null },
        this.simulation,
      )
    }
  }
}

/** Above the rows, whose tints would dull it. */
const rail = () => new Box({ y: RAIL_TOP, width: 2, fill: COLOURS.wire, hittable: false, order: 1 })

function elementOf(target: SelectedTarget): ElementKey | null {
  if (target.kind === 'rung') return null
  return { kind: target.kind, id: target.kind === 'action' ? target.actionId : target.nodeId }
}

/** By how much the rungs above the view have grown: so far it follows them, and what is in sight stays where it is. */
function growthAbove(before: LadderLayout, after: LadderLayout, scrollY: number): number {
  const heights = new Map(after.rungs.map(({ place }) => [place.key, place.size.height]))
  let growth = 0
  for (const { place } of before.rungs) {
    const { height } = place.size
    const now = heights.get(place.key)
    if (now === undefined) growth -= clamp(scrollY - place.y, 0, height)
    else if (place.y + height <= scrollY) growth += now - height
  }
  return growth
}
