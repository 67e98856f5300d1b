import { WORK_SOURCES } from './sources.ts'
import type { StarterWork } from './work.ts'

const MADE = import.meta.glob<StarterWork>('./made/*.json', { eager: true, import: 'default' })

const written = WORK_SOURCES.flatMap(({ key }) => MADE[`./made/${key}.json`] ?? [])

/** Panels and schematics in the order of their sources, then the ladder programs by name. */
export const STARTER_WORKS: readonly StarterWork[] = [
  ...written,
  ...Object.values(MADE).filter(({ kind }) => kind === 'ladder'),
]
