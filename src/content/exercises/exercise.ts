/** An exercise to wire and to study, as its author writes it. `scripts/exercises.mjs` makes scenes and pictures of it. */
export interface ExerciseSource {
  /** Never changes: runs are counted by it, and its files are named after it. */
  readonly key: string
  /** 4: tasks of the practical exam, 3: the steps that lead there, 1: common circuits. */
  readonly type: 4 | 3 | 1
  readonly title: string
  readonly desc: string
  /** From 1 to 5. */
  readonly level: number
  /** The task and its explanation, in Markdown. */
  readonly info: string
  readonly videoUrl?: string
  /** Only for the trainees of this school. */
  readonly channel?: string

  readonly panel: PanelText
  readonly schematic: SchematicText
  readonly proof: readonly ProofStep[]
  /** The mistake that the explanation warns of: the second wire stands in place of the first, and what comes of it. */
  readonly mistake: readonly [right: string, wrong: string, consequence: readonly ProofStep[]]
  readonly film: FilmText
}

/** Captions of the film that solves it: they say why, since what is done can be seen. */
interface FilmText {
  /** Each stays from the wire that it stands with to the next one's. */
  readonly wiring: Readonly<Record<string, string>>
  /** What each step of the proof shows. */
  readonly proof: readonly string[]
  readonly mistake: readonly [wrong: string, consequence: string]
}

/** A panel as one reads it aloud: "QF.2 KM1.1/L1" joins two terminals by their markings, "QF.#4" is the fourth one. */
export interface PanelText {
  readonly supplies: readonly ('L1' | 'L2' | 'L3' | 'L' | 'N' | 'E')[]
  /** Name to type. The names say where devices stand: QF above KM1, that above SB1, and M below. */
  readonly devices: Readonly<Record<string, string>>
  /**
   * What devices are set to, as a work keeps it: { KT: { delayTime: 10 } }. "program" puts one of the built-in ladder
   * programs into a PLC, by its name.
   */
  readonly settings?: Readonly<Record<string, Readonly<Record<string, unknown>>>>
  /** Wires that are there from the beginning. */
  readonly given?: readonly string[]
  /** Those that the trainee draws, in the order in which a demonstration draws them. */
  readonly wires: readonly string[]
}

export interface SchematicText {
  /**
   * Name to type, or to a type with fields of its own: { symbolType, rotation: 180 }. A name begins with the tag; symbols of
   * one tag are parts of one device: "KM1", "KM1 main".
   */
  readonly parts: Readonly<Record<string, string | { readonly symbolType: string; readonly [field: string]: unknown }>>
  /** Where they stand: rows as on paper, columns parted by "|", poles side by side parted by ",": ", , TA" is on L3. */
  readonly sheet: string
  /** Rows of joined terminals, counted from 1: "QF.4 - KM1 main.1 - KM2 main.1"; "L1/L2/L3 - QF.1/2/3" is three rows. */
  readonly wires: string
}

/**
 * What one does, and what the devices show then: ["QF, SB2", "KM1 down, M forward"]. "press SB2" and "release SB2" hold a
 * button, "5 s" lets time pass.
 */
export type ProofStep = readonly [deeds: string, shows: string]

/** What the editors have made of an exercise: packed as works are. */
export interface MadeExercise {
  /** The panel as a phone shows it that is held upright. */
  readonly config: string
  /** The same panel in broad rows, for a screen that lies. */
  readonly broadConfig: string
  readonly schemaConfig: string
}

/** An exercise as the cloud hands it out. */
export interface ExerciseText
  extends Omit<ExerciseSource, 'panel' | 'schematic' | 'proof' | 'mistake' | 'film'>,
    Pick<MadeExercise, 'config'>,
    Partial<Omit<MadeExercise, 'config'>> {
  /** Pictures of the circuit diagram and of the finished panel, as addresses of files that come with the app. */
  readonly schematicUrl: string
  readonly imgUrl: string
}
