/** An exercise as lists show it. */
export interface ExerciseCard {
  _id: string
  title: string
  desc: string
  level: number
  /** How often it was opened to be wired. */
  stadyCount: number
  /** The task, in Markdown. */
  info: string
  schematicUrl: string
  imgUrl: string
  videoUrl: string
  /** It can be studied in the schematic editor. */
  hasSchematic: boolean
}

export interface ExerciseRecord extends ExerciseCard {
  /** The finished wiring and the schematic, packed; empty where there is none. */
  config: string
  schemaConfig: string
  /** The same wiring in broad rows, for a screen that lies. */
  broadConfig: string
}
