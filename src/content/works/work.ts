import type { PanelText, ProofStep, SchematicText } from '#content/exercises/exercise.ts'

/** A work that every square begins with. */
interface WorkTexts {
  /** Stays the same for good: likes and favourites hang on it, and its files are named after it. */
  readonly key: string
  readonly title: string
  /** What to press, and what to watch. */
  readonly description: string
  /** Shown before all others among the popular ones. */
  readonly isHot?: boolean
}

/** A panel or a schematic as its author writes it; `scripts/starter-works.mjs` makes the work of it. */
export type WorkSource = WorkTexts & {
  /** Played on the work as it was made. */
  readonly proof: readonly ProofStep[]
} & ({ readonly panel: PanelText } | { readonly schematic: SchematicText })

export interface StarterWork extends WorkTexts {
  readonly kind: 'wiring' | 'schematic' | 'ladder'
  readonly isHot: boolean
  /** As its editor has saved it. */
  readonly config: string
  readonly sprites: string
  readonly spriteCount: number
  readonly sceneType: string
  /** Size of the picture, in pixels. */
  readonly width: number
  readonly height: number
}
