import { normalizePlcDocument } from '#plc/legacy.ts'
import { DIALECTS } from '#plc/types.ts'
import { type Input, isRecord, Refusal, text } from '#records/parse.ts'
import { parseCounts } from '#records/work.ts'
import type { WorkKindName } from '#records/work-kinds.ts'

export interface WorkGate {
  parseSprites(input: Input): string
  /** The lists of an unpacked scene or program that hold what it is made of. */
  lists: readonly string[]
  /** Lists, records and what they hold, all together: more than the largest that fits into `lists` has when it is drawn. */
  mostParts: number
  /** Whether the editor of this kind could open the unpacked scene or program; it may also throw. */
  canOpen(content: Input): boolean
  /** The records that name the work's own pictures. */
  pictures?(content: Input): Input[]
}

const recordsIn = (list: unknown) => (Array.isArray(list) ? list.filter(isRecord) : [])
const PICTURE = 'ImageSprite'

function parseDialect(input: Input): string {
  const dialect = text(input, 'sprites', { label: 'PLC 类型', max: 20 })
  if (!DIALECTS.some((known) => known === dialect)) throw new Refusal('PLC 类型不正确')
  return dialect
}

/** All kinds of works live in one table and answer to the same actions; this is where the cloud tells them apart. */
export const WORK_GATES = {
  wiring: {
    parseSprites: parseCounts,
    lists: ['children'],
    mostParts: 500_000,
    canOpen: () => true,
    pictures: ({ children }) =>
      recordsIn(recordsIn(children).map(({ data }) => data)).filter(
        ({ type, meta }) => type === PICTURE || (isRecord(meta) && meta.type === PICTURE),
      ),
  },
  schematic: {
    parseSprites: parseCounts,
    lists: ['devices', 'symbols', 'lines'],
    mostParts: 500_000,
    canOpen: ({ version, devices, symbols, lines }) => version === 1 && [devices, symbols, lines].every(Array.isArray),
    // Some keep these fields in `data`.
    pictures: ({ symbols }) =>
      recordsIn(symbols)
        .filter(({ symbolType }) => symbolType === PICTURE)
        .flatMap((symbol) => recordsIn([symbol, symbol.data])),
  },
  ladder: {
    parseSprites: parseDialect,
    lists: ['rungs', 'networks'],
    // Reading these takes longest.
    mostParts: 150_000,
    canOpen: (program) => Boolean(normalizePlcDocument(program)),
  },
} satisfies Record<WorkKindName, WorkGate>
