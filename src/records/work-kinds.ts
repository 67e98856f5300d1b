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
}

export const WORK_KINDS = {
  wiring: {
    cloudFunction: 'works',
    thumbnails: 'work-thumb',
    handoffKey: wiringHandoffKey,
    square: 'pages/workssquare/works-square',
  },
  ladder: {
    cloudFunction: 'codeWorks',
    thumbnails: 'ladder-logic-thumb',
    handoffKey: ladderHandoffKey,
    square: 'pages/workssquare/ladder-logic-square',
  },
  schematic: {
    cloudFunction: 'schemWorks',
    thumbnails: 'schema-thumb',
    handoffKey: schematicHandoffKey,
    square: 'pages/workssquare/schema-square',
  },
} as const satisfies Record<string, WorkKind>
export type WorkKindName = keyof typeof WORK_KINDS
