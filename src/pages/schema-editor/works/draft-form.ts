import type { DraftForm } from '#pages/editing/works/draft-shelf.ts'
import { isRecord } from '#records/parse.ts'

export const DRAFT_KEY = 'schema-editor:draft'

const PAGE = 'schema-editor'
const VERSION = 1
/** Long works aren't read to see whether there is anything on them. */
const LONGEST_BLANK = 10_000

/** How a schematic's draft is stored: a record as JSON text, with the scene in it. */
export const draftForm: DraftForm = {
  pack: (text, reason) =>
    JSON.stringify({
      version: VERSION,
      savedAt: Date.now(),
      page: PAGE,
      schemaVersion: 1,
      reason,
      scene: JSON.parse(text),
    }),
  unpack(stored) {
    try {
      const record: unknown = typeof stored === 'string' && stored ? JSON.parse(stored) : stored
      const { version, page, scene } = isRecord(record) ? record : {}
      return version === VERSION && page === PAGE && isRecord(scene) ? JSON.stringify(scene) : null
    } catch {
      return null
    }
  },
}

export function isBlankSheet(sceneJson: string): boolean {
  if (sceneJson.length > LONGEST_BLANK) return false
  const { symbols = [], lines = [] } = JSON.parse(sceneJson) as { symbols?: unknown[]; lines?: unknown[] }
  return symbols.length + lines.length === 0
}
