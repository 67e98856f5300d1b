import type { Page } from 'playwright-core'
import { topLevelNodes } from '#plc/logic-tree.ts'
import type { Dialect, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import type { Target } from '#view/ladder/layout/condition.ts'
import { layoutDocument } from '#view/ladder/layout/document.ts'
import { tapView } from './browser.ts'
import { readOwn } from './storage.ts'

type IsWanted = (target: Target) => boolean

/** The free places of the rung itself. */
const PLACES: Readonly<Record<'condition' | 'output', IsWanted>> = {
  condition: (target) => target.does === 'insert' && target.slot.role === 'front' && !('nodeId' in target.slot),
  output: (target) => target.does === 'insert' && target.slot.role === 'output' && !target.slot.branchId,
}

/**
 * A trainee at a ladder that has not been scrolled. Finds the places by the draft that the editor keeps, and touches them
 * as a finger does.
 */
export function ladderHand(page: Page, dialect: Dialect) {
  /** The program as soon as the draft has what the last taps did. */
  async function until(isDone: (document: PlcProgramDocument) => boolean): Promise<PlcProgramDocument> {
    for (;;) {
      const stored = (await readOwn(page, `plc-editor:draft:${dialect}`)) as { json: string } | undefined
      const document = stored && JSON.parse(stored.json)?.document
      if (document && isDone(document)) return document
      await page.waitForTimeout(50)
    }
  }

  async function tap(document: PlcProgramDocument, rung: LadderRung, isWanted: IsWanted) {
    const view = (await page.locator('.render-host').boundingBox())!
    const { rungs } = layoutDocument(document, { width: view.width, isPreview: false })
    const { place, picture } = rungs.find((one) => one.place.rung.id === rung.id)!
    const { area } = [...picture.inside.targets, ...picture.outside.targets].find(isWanted)!
    await tapView(page, {
      x: view.x + area.x + area.width / 2,
      y: view.y + place.y + area.y + area.height / 2,
    })
  }

  return {
    until,
    /** A free place of a rung, by default the last one. */
    tapPlace: (document: PlcProgramDocument, place: keyof typeof PLACES, at = -1) =>
      tap(document, document.rungs.at(at)!, PLACES[place]),
    /** An element of the last rung. */
    tapElement: (document: PlcProgramDocument, id: string) =>
      tap(document, document.rungs.at(-1)!, (target) => target.does === 'select' && target.element.id === id),
  }
}

/** The element that stands last in a rung's condition, or its output. */
export function lastOf({ rungs }: PlcProgramDocument, place: keyof typeof PLACES, at = -1) {
  const { condition, actions } = rungs.at(at)!
  return place === 'output' ? actions.at(-1) : topLevelNodes(condition).at(-1)
}
