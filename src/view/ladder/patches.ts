/*
 * Works out the next document from a patch and the last document, or null when the two don't fit.
 * A whole document inside the patch wins outright; otherwise the kind decides what becomes of the
 * rungs, and a metadata record replaces the old one whatever the kind. The last document and its
 * list of rungs are never changed in place, and rungs that a patch doesn't touch stay the same
 * objects.
 */
import type { LadderRung, PlcProgramDocument } from '#plc/types.ts'
import type { DocumentPatch } from './commands.ts'

/** What a patch makes of the last document. Nothing when it doesn't fit it. */
export function documentAfter(patch: DocumentPatch, last: PlcProgramDocument | null): PlcProgramDocument | null {
  if (patch.document) return patch.document
  if (!last) return null
  const { metadata } = patch as { metadata?: unknown }
  const rungs = rungsAfter(patch, last.rungs)
  if (!rungs || (patch.kind === 'metadata' && !isRecord(metadata))) return null
  return { ...last, rungs, ...(isRecord(metadata) && { metadata }) } as PlcProgramDocument
}

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null

function rungsAfter(patch: DocumentPatch, rungs: LadderRung[]): LadderRung[] | null {
  const at = (id: string) => rungs.findIndex((rung) => rung.id === id)
  switch (patch.kind) {
    case 'metadata':
      return rungs
    case 'rung-title':
      return typeof patch.title === 'string'
        ? rungs.map((rung) => (rung.id === patch.rungId ? { ...rung, title: patch.title } : rung))
        : null
    case 'rung':
      return isRecord(patch.rung) && at(patch.rungId) >= 0 ? rungs.with(at(patch.rungId), patch.rung) : null
    case 'append-rung':
      return isRecord(patch.rung) && patch.rung.id === patch.rungId && at(patch.rungId) < 0
        ? [...rungs, patch.rung]
        : null
    case 'remove-rung':
      // A ladder keeps at least one rung, so taking away its only one doesn't fit.
      return rungs.length > 1 && at(patch.rungId) >= 0 ? rungs.toSpliced(at(patch.rungId), 1) : null
    case 'move-adjacent-rung': {
      const places = patch.rungIds.map(at)
      // An unknown id has place -1, which makes first negative. With rungs a, b, c and the ids c,
      // b the places are 2 and 1: first is 1, and c, b go where b, c stood.
      const first = Math.min(...places)
      const areNeighbours = patch.rungIds.length === 2 && first >= 0 && Math.max(...places) === first + 1
      if (!areNeighbours || !patch.rungIds.includes(patch.rungId)) return null
      return rungs.toSpliced(first, 2, ...places.map((place) => rungs[place]!))
    }
    case 'rungs': {
      const given = new Map(patch.rungs.map((rung) => [rung.id, rung]))
      if (!patch.rungIds.length || !patch.rungIds.every((id) => given.has(id) && at(id) >= 0)) return null
      return rungs.map((rung) => given.get(rung.id) ?? rung)
    }
    default:
      return null
  }
}
