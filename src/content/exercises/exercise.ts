/** An exercise to wire and to study. Its key never changes: runs are counted by it. */
export interface ExerciseText {
  readonly key: string
  /** 4: tasks of the practical exam, 3: the steps that lead there, 1: common circuits. */
  readonly type: 4 | 3 | 1
  readonly title: string
  readonly desc: string
  /** From 1 to 5. */
  readonly level: number
  /** The task, in Markdown. */
  readonly info: string
  /** Pictures of the circuit diagram and of the finished panel, as addresses of files that come with the app. */
  readonly schematicUrl: string
  readonly imgUrl: string
  readonly videoUrl?: string
  /** The finished wiring, and where it can be studied in the schematic editor that too: packed as works are. */
  readonly config: string
  readonly schemaConfig?: string
  /** Only for the trainees of this school. */
  readonly channel?: string
}
