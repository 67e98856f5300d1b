import type { CloudFolder } from './cloud-paths.ts'
import { ladderHandoffKey, schematicHandoffKey, wiringHandoffKey } from './hand-overs.ts'

/** The kinds of works that people make, and where each is kept. */
export interface WorkKind {
  /** The cloud function that keeps them. */
  cloudFunction: 'works' | 'codeWorks' | 'schemWorks'
  /** Where their thumbnails lie. */
  thumbnails: CloudFolder
  /** Where the page that opens an editor leaves the work for it, as a `WorkHandoff`. */
  handoffKey: string
  /** The page that shows them. */
  square: string
  /** The page that shows one of them, by its `id`. */
  detailPage: string
}

export const WORK_KINDS = {
  wiring: {
    cloudFunction: 'works',
    thumbnails: 'work-thumb',
    handoffKey: wiringHandoffKey,
    square: 'pages/workssquare/works-square',
    detailPage: '/pages/workssquare/work-detail',
  },
  ladder: {
    cloudFunction: 'codeWorks',
    thumbnails: 'ladder-logic-thumb',
    handoffKey: ladderHandoffKey,
    square: 'pages/workssquare/ladder-logic-square',
    detailPage: '/pages/workssquare/ladder-logic-detail',
  },
  schematic: {
    cloudFunction: 'schemWorks',
    thumbnails: 'schema-thumb',
    handoffKey: schematicHandoffKey,
    square: 'pages/workssquare/schema-square',
    detailPage: '/pages/workssquare/schema-detail',
  },
} as const satisfies Record<string, WorkKind>
export type WorkKindName = keyof typeof WORK_KINDS
