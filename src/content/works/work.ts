/** A work that every square begins with; its picture lies beside it under its key. */
export interface StarterWork {
  /** Stays the same for good: likes and favourites hang on it. */
  key: string
  kind: 'wiring' | 'schematic' | 'ladder'
  title: string
  /** What to press, and what to watch. */
  description: string
  /** Shown before all others among the popular ones. */
  isHot: boolean
  /** As its editor has saved it. */
  config: string
  sprites: string
  spriteCount: number
  sceneType: string
  /** Size of the picture, in pixels. */
  width: number
  height: number
}
