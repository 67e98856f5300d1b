/*
 * Builds small ladder programs and plays the page that shows them, with taps given as pointer
 * events on the real bridge's canvas. Tests mostly begin with openLadder and find rungs through
 * placed, which reads the layout as it is at that moment. Places in the layout belong to the
 * scene, so onScreen has to turn them into places on the screen before a tap.
 */
import type { LadderAction, LadderContact, LadderLogicNode, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { FramedPage } from '#view/frame/testing/framed-page.ts'
import type { Commands, Events } from '#view/ladder/commands.ts'
import type { Target } from '#view/ladder/layout/condition.ts'
import { PlcRenderBridge } from '#view/ladder/plc-render-bridge.ts'

export const contact = (id: string, ref = 'X0', op = 'no'): LadderContact => ({ id, type: 'contact', op, ref })
export const series = (...children: LadderLogicNode[]): LadderLogicNode => ({ id: 'series', type: 'series', children })
export const coil = (id: string, target = 'Y0'): LadderAction => ({ id, type: 'coil', op: 'out', target })

/**
 * What more brings replaces whole fields: a condition given there takes the place of the default
 * contact instead of joining it.
 */
export const rung = (id: string, more: Partial<LadderRung> = {}): LadderRung => ({
  id,
  title: `梯级 ${id}`,
  condition: { id: `${id}-series`, type: 'series', children: [contact(`${id}-contact`)] },
  actions: [coil(`${id}-coil`)],
  ...more,
})

export const program = (
  rungs: LadderRung[],
  dialect: PlcProgramDocument['dialect'] = 'fx',
  metadata = {},
): PlcProgramDocument => ({
  version: 'ladder-ui-0.1',
  dialect,
  metadata: { name: '工程', description: '', ...metadata },
  scanDefaultMs: 10,
  rungs,
})

/** Plays the ladder editor's page and its user's finger. */
export class LadderPage extends FramedPage<Commands, Events, PlcRenderBridge> {
  constructor() {
    super((port, around) => new PlcRenderBridge(port, around))
  }

  /**
   * There is an editor only once the page has waited for it. Until then a test can do no more than
   * send and listen.
   */
  get ladder() {
    return this.view.editor!
  }

  tap(x: number, y: number): this {
    this.ladder.app.pointer('down', { x, y })
    this.ladder.app.pointer('up', { x, y })
    return this
  }

  /** Taps on the rung's row, where nothing else is. */
  tapRung(rungId: string): this {
    const { place } = this.placed(rungId)
    // Near the lower edge of the row, 12 above its end.
    return this.tap(200, this.onScreen(place.y + place.size.height - 12))
  }

  /** Taps in the middle of the first target that fits. */
  tapTarget(rungId: string, fits: (target: Target) => boolean): this {
    const { place, picture } = this.placed(rungId)
    // Areas inside the condition are taken as unscrolled, so the tap hits them only while the
    // condition stands at its start.
    const { area } = [...picture.inside.targets, ...picture.outside.targets].find(fits)!
    return this.tap(area.x + area.width / 2, this.onScreen(place.y + area.y + area.height / 2))
  }

  placed = (rungId: string) => this.ladder.layout!.rungs.find(({ place }) => place.key === rungId)!

  /**
   * Adds the scene's offset but no scale, so it holds at scale 1.
   */
  private onScreen = (y: number) => y + this.ladder.app.scene.y
}

/** A page whose ladder shows a program. */
export async function openLadder(document: PlcProgramDocument): Promise<LadderPage> {
  const page = new LadderPage()
  await page.wait()
  page.send('plc.document.load', { document })
  // The load's own events are dropped, so a test hears only what it causes itself. That needs the
  // wait above: a load sent earlier would be answered later, in the middle of the test.
  page.events.length = 0
  return page
}
