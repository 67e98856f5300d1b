import { isMacro, type Macro } from './macros.ts'

/** What the trainee sets when the drive is put into service, by parameter. All values are texts. */
const START_DEFAULTS = {
  9901: '1',
  9902: '1',
  9905: '380',
  9906: '8',
  9907: '50',
  9908: '1440',
  9909: '4000',
  9915: '0.82',
} as const

export type StartConfig = Record<keyof typeof START_DEFAULTS, string>

export const START_CODES = Object.keys(START_DEFAULTS).map(Number) as (keyof StartConfig)[]

/** From a stored work or a dialog. What is missing or can't be read takes its default. */
export function readStartConfig(stored: unknown): StartConfig {
  const given = (typeof stored === 'object' && stored !== null ? stored : {}) as Record<string, unknown>
  const config: StartConfig = { ...START_DEFAULTS }
  for (const code of START_CODES) {
    const value = given[code]
    if ((typeof value === 'string' && value) || Number.isFinite(value)) config[code] = String(value)
  }
  if (!isMacro(config[9902])) config[9902] = START_DEFAULTS[9902]
  return config
}

export const macroOf = (config: StartConfig) => config[9902] as Macro
