import { JsonCompressor } from '#common/json-compressor.ts'
import { normalizeDialect } from '#plc/address.ts'
import { isRecord } from '#records/parse.ts'
import type { WorkRecord } from '#records/work.ts'
import { WORK_KINDS, type WorkKind, type WorkKindName } from '#records/work-kinds.ts'

/** What the pages of one kind of work have for themselves; all else is the same. */
export interface SquareKind extends WorkKind {
  name: WorkKindName
  editorPage: string
  /** What `spriteCount` counts. */
  sizeLabel: string
  /** The text that its editor opens, and what its address says beside the work's name. */
  open(work: WorkRecord): { config: string; query: Record<string, string | number> }
}

const openScene = ({ config }: WorkRecord) => ({
  config: JsonCompressor.decompress(config),
  query: { sceneType: 3 },
})

/** A program runs in the dialect that the work is listed under. Throws for what is no program. */
function openProgram({ config, sprites }: WorkRecord) {
  const program: unknown = JSON.parse(JsonCompressor.decompress(config))
  if (!isRecord(program)) throw new Error('The work holds no program')
  const dialect = normalizeDialect(sprites) ?? normalizeDialect(program.dialect) ?? 'fx'
  return { config: JSON.stringify({ ...program, dialect }), query: { dialect } }
}

export const SQUARE_KINDS: Readonly<Record<WorkKindName, SquareKind>> = {
  wiring: {
    ...WORK_KINDS.wiring,
    name: 'wiring',
    editorPage: '/pages/editor/index',
    sizeLabel: '元器件',
    open: openScene,
  },
  schematic: {
    ...WORK_KINDS.schematic,
    name: 'schematic',
    editorPage: '/pages/schema-editor/index',
    sizeLabel: '符号数',
    open: openScene,
  },
  ladder: {
    ...WORK_KINDS.ladder,
    name: 'ladder',
    editorPage: '/pages/plc-editor/index',
    sizeLabel: '梯级数',
    open: openProgram,
  },
}
