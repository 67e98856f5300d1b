import { normalizePlcDocument } from '#plc/legacy.ts'
import { DIALECTS } from '#plc/types.ts'
import type { CloudFolder } from '#records/cloud-paths.ts'
import { type Input, Refusal, text } from '#records/parse.ts'
import { parseCounts } from '#records/work.ts'

interface WorkKind {
  /** Where the thumbnails lie. */
  thumbnails: CloudFolder
  parseSprites(input: Input): string
  /** Whether the editor of this kind could open the unpacked scene or program; it may also throw. */
  canOpen(content: Input): boolean
}

function parseDialect(input: Input): string {
  const dialect = text(input, 'sprites', { label: 'PLC 类型', max: 20 })
  if (!DIALECTS.some((known) => known === dialect)) throw new Refusal('PLC 类型不正确')
  return dialect
}

/** What people make and keep. All kinds live in one table and answer to the same actions; this is where they differ. */
export const WORK_KINDS = {
  wiring: {
    thumbnails: 'work-thumb',
    parseSprites: parseCounts,
    canOpen: () => true,
  },
  schematic: {
    thumbnails: 'schema-thumb',
    parseSprites: parseCounts,
    canOpen: ({ version, devices, symbols, lines }) => version === 1 && [devices, symbols, lines].every(Array.isArray),
  },
  ladder: {
    thumbnails: 'ladder-logic-thumb',
    parseSprites: parseDialect,
    canOpen: (program) => Boolean(normalizePlcDocument(program)),
  },
} satisfies Record<string, WorkKind>
export type WorkKindName = keyof typeof WORK_KINDS
