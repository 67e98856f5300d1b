/**
 * What one page leaves for the next in the device's storage before it opens it: addresses are too short for a scene.
 * Each stays there until the next one takes its place, unless said otherwise.
 */
import { isRecord } from './parse.ts'

/** A saved work, for the editor of its kind. */
export const wiringHandoffKey = 'handoff:wiring'
export const ladderHandoffKey = 'handoff:ladder'
export const schematicHandoffKey = 'handoff:schematic'

export interface WorkHandoff {
  id: string
  /** The scene or program, as JSON text. */
  config: string
  /** See `SaveNotes`. */
  lastSavedAt?: number | undefined
  /** The account that opened it, if that matters: others who use the device may not see this work. */
  owner?: string
}

/**
 * The scene or program that was left for the editor of this work; null when it is another's, which a second window may
 * have left since, or was left by another account than `user`. A plain text names no work and is taken as it is.
 */
export function readWorkHandoff(stored: unknown, id: string, user: string): WorkHandoff | null {
  if (typeof stored === 'string') return { id, config: stored }
  if (!isRecord(stored) || stored.id !== id || typeof stored.config !== 'string') return null
  if (stored.owner !== undefined && stored.owner !== user) return null
  return { id, config: stored.config, lastSavedAt: Number(stored.lastSavedAt) || undefined }
}

/** An exercise, for its own page and for the wiring editor. */
export const exerciseHandoffKey = 'handoff:exercise'

export interface ExerciseHandoff {
  title: string
  /** The solved panel, as JSON text; only when it goes to the wiring editor. */
  conf: string
  /** The same, arranged for a window that is wider than high; may be empty. */
  broadConf: string
  schematicUrl: string
  /** Picture of the solved panel. */
  linkUrl: string
}

/** What the wiring editor needs of an exercise; what isn't there is empty. */
export function readExerciseHandoff(stored: unknown): ExerciseHandoff {
  const record = isRecord(stored) ? stored : {}
  const text = (field: string) => (typeof record[field] === 'string' ? record[field] : '')
  const [title, schematicUrl, linkUrl] = [text('title'), text('schematicUrl'), text('linkUrl')]
  return { title, conf: text('conf'), broadConf: text('broadConf'), schematicUrl, linkUrl }
}

/**
 * A ladder program for the PLC editor: JSON text, as is the one that comes back. A saved work's is taken away; a PLC's own
 * lies in no cloud, and stays for the page that it was left for.
 */
export const PLC_PROGRAM_INPUT = '__plc_program_input__'
/** The program that the PLC editor gives back to the device on the panel. */
export const PLC_DOWNLOAD_CACHE = '__plc_download_cache__'

export interface ProgramHandoff {
  /** The saved work that it is; a PLC's own program is none. */
  id?: string | undefined
  /** Tells, in the address too, which opening of a PLC's own program this is. */
  visit?: string | undefined
  /** The account that opened it: nobody else may see it. A guest's has none, and is for whoever comes next. */
  owner?: string | undefined
  program: unknown
  dialect: string
  /** Where its draft lies, which goes once the PLC has taken the program. */
  draft?: string | undefined
  /** Of a saved work, see `SaveNotes`. */
  lastSavedAt?: number | undefined
}

export const writeProgramHandoff = (handoff: ProgramHandoff) => JSON.stringify(handoff)

/** Null when there is no program in it. */
export function readProgramHandoff(stored: unknown): ProgramHandoff | null {
  const record = typeof stored === 'string' ? JSON.parse(stored) : stored
  if (!isRecord(record) || !record.program) return null
  const { id, visit, owner, program, dialect, draft, lastSavedAt } = record
  return {
    ...(typeof id === 'string' && { id }),
    ...(typeof visit === 'string' && { visit }),
    ...(typeof owner === 'string' && { owner }),
    program,
    dialect: typeof dialect === 'string' ? dialect : '',
    ...(typeof draft === 'string' && { draft }),
    ...(typeof lastSavedAt === 'number' && { lastSavedAt }),
  }
}
