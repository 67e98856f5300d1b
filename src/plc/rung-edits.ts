// Edits of whole rungs.
import { createDefaultAction, makeDefaultContact } from './defaults.ts'
import { newRungTitle } from './document.ts'
import { makeNodeId } from './ids.ts'
import { type Added, findRung, mapBranchFrom, updateRungById } from './rungs.ts'
import { counterDirectionRelay } from './timers-counters.ts'
import type { LadderRung, PlcProgramDocument } from './types.ts'

/** An empty rung at the end. */
export function addRung(document: PlcProgramDocument): Added {
  const number = document.rungs.length + 1
  const rung: LadderRung = {
    id: makeNodeId('rung', String(number)),
    title: newRungTitle(number),
    note: '由移动编辑器快捷操作追加，可继续细化触点和动作参数。',
    condition: { id: makeNodeId('series', String(number)), type: 'series', children: [] },
    actions: [],
  }
  return { document: { ...document, rungs: [...document.rungs, rung] }, id: rung.id }
}

/**
 * A rung before the given one that decides which way a 32-bit counter counts. The id is that of its contact. Nothing is
 * added for other counters.
 */
export function addCounterDirectionRung(document: PlcProgramDocument, rungId: string, counter: string): Added {
  const index = document.rungs.findIndex((rung) => rung.id === rungId)
  const relay = counterDirectionRelay(counter)
  if (index < 0 || relay === null) return { document }
  const bit = `M${relay}`
  const id = makeNodeId('rung', `${document.rungs.length + 1}-dir`)
  const contact = makeDefaultContact(document, { id })
  const rung: LadderRung = {
    id,
    title: `计数方向 ${bit}`,
    note: `驱动 ${bit} 控制 32 位计数器的增/减方向：ON=减计数，OFF=增计数。`,
    condition: { id: makeNodeId('series', id), type: 'series', children: [contact] },
    actions: [{ ...createDefaultAction(document, { id }, 'coil'), target: bit }],
  }
  return { document: { ...document, rungs: document.rungs.toSpliced(index, 0, rung) }, id: contact.id }
}

export const setRungTitle = (document: PlcProgramDocument, rungId: string, title: string) =>
  updateRungById(document, rungId, (rung) => (rung.title === title ? rung : { ...rung, title }))

/** What starts at a removed rung starts at the left rail. The last rung stays. */
export function removeRung(document: PlcProgramDocument, rungId: string): PlcProgramDocument {
  if (document.rungs.length < 2 || !findRung(document, rungId)) return document
  const rungs = document.rungs.filter((rung) => rung.id !== rungId)
  return mapBranchFrom({ ...document, rungs }, rungId, () => undefined)
}

/** The document itself when there is no neighbour on that side. */
export function moveRung(document: PlcProgramDocument, rungId: string, step: -1 | 1): PlcProgramDocument {
  const from = document.rungs.findIndex((rung) => rung.id === rungId)
  const to = from + step
  if (from < 0 || to < 0 || to >= document.rungs.length) return document
  const rungs = document.rungs.with(from, document.rungs[to]!).with(to, document.rungs[from]!)
  return { ...document, rungs }
}
