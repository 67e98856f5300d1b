import { readFile } from 'node:fs/promises'
import type { UpdateReply } from '#records/app-update.ts'
import { type Input, isRecord } from '#records/parse.ts'

/** One published package; docs/operating.md tells how the file with them is kept. */
export interface Release extends Omit<UpdateReply, 'hasUpdate' | 'mode'> {
  platform: 'ios' | 'android'
  mode: 'native' | 'wgt'
  /** For "wgt": the oldest installed package that these scripts run in. */
  minPackageVersionCode: number
}

const isCode = (value: unknown) => Number.isSafeInteger(value) && Number(value) >= 0
const isText = (value: unknown) => typeof value === 'string'
const isLink = (schemes: string) => (value: unknown) =>
  typeof value === 'string' && new RegExp(`^(${schemes})://[^/\\s]`, 'i').test(value)

type Check = [field: string, must: string, fits: (value: unknown) => boolean]

const ALWAYS: Check[] = [
  ['platform', 'be "ios" or "android"', (value) => value === 'ios' || value === 'android'],
  ['mode', 'be "native" or "wgt"', (value) => value === 'native' || value === 'wgt'],
  ['versionCode', 'be a whole number', isCode],
]
const OPTIONAL: Check[] = [
  ['versionName', 'be a text', isText],
  ['updateTitle', 'be a text', isText],
  ['releaseNotes', 'be a text', isText],
  ['forceUpdate', 'be true or false', (value) => typeof value === 'boolean'],
  ['minPackageVersionCode', 'be a whole number', isCode],
]
const BY_MODE: Record<Release['mode'], Check[]> = {
  native: [['packageUrl', 'be a link to a store or begin with https://', isLink('https|market|itms-apps|appmarket')]],
  wgt: [
    ['packageUrl', 'begin with https://', isLink('https')],
    [
      'packageHash',
      'be what sign-package.mjs prints',
      (value) => isText(value) && /^[\da-f]{64}$/i.test(String(value)),
    ],
    ['signature', 'be what sign-package.mjs prints', (value) => isText(value) && /^[\w+/]{86}==$/.test(String(value))],
  ],
}

/** What is wrong with an entry; undefined when apps can be offered it. */
function faultOf(entry: Input): string | undefined {
  const given = OPTIONAL.filter(([field]) => entry[field] !== undefined)
  const wrong = [...ALWAYS, ...given].find(([field, , fits]) => !fits(entry[field]))
  const [field, must] =
    wrong ?? BY_MODE[entry.mode as Release['mode']].find(([name, , fits]) => !fits(entry[name])) ?? []
  return field && `${field} must ${must}`
}

const DEFAULTS = {
  versionName: '',
  forceUpdate: false,
  updateTitle: '',
  releaseNotes: '',
  packageHash: '',
  signature: '',
  minPackageVersionCode: 0,
}

/** The packages that apps can be offered, and why others can't be. A fault costs only its own entry. */
export async function readReleases(file: string): Promise<{ releases: Release[]; faults: string[] }> {
  if (!file) return { releases: [], faults: [] }
  let entries: unknown
  try {
    entries = JSON.parse(await readFile(file, 'utf8'))
    if (!Array.isArray(entries)) throw new Error('it must hold a list')
  } catch (error) {
    return {
      releases: [],
      faults: [`No updates are offered, since ${file} can't be read: ${(error as Error).message}`],
    }
  }
  const releases: Release[] = []
  const faults: string[] = []
  for (const [index, entry] of (entries as unknown[]).entries()) {
    const fault = isRecord(entry) ? faultOf(entry) : 'it must be a record'
    if (fault) faults.push(`Entry ${index + 1} of ${file} is offered to nobody: ${fault}`)
    else releases.push({ ...DEFAULTS, ...(entry as unknown as Release) })
  }
  return { releases, faults }
}
