/*
 * Describes each PLC dialect by one fixed profile, and answers questions about areas and coils
 * from it. Callers pass the dialect as a plain string, `dialectProfile` finds the record, and the
 * smaller helpers take either that record or the string. The catalogue for new programs points to
 * the same records. The one thing that changes at run time is the provider of supported actions,
 * which has to be set before those lists are of use.
 */
import { DIALECTS, type Dialect } from './types.ts'

/** From this number on M and D belong to the FX family itself: special relays and registers. */
export const FIRST_SPECIAL = 8000

export type CoilOp = 'OUT' | 'SET' | 'RST'

export interface PlcDialectProfile {
  dialect: Dialect
  /** The version tag of an engine program. */
  programVersion: string
  bitAreas: readonly string[]
  /** Absent: all bit areas. */
  writableBitAreas?: readonly string[]
  /**
   * The order counts: `defaultWordArea` takes the first entry, so new operands land in D for `fx`
   * and `inovance-h` and in VW for `siemens`. The list must not be empty.
   */
  wordAreas: readonly string[]
  /**
   * Tests only the form, in either case of letters. The `fx` pattern accepts X999 although
   * `deviceBounds` ends X at 255, so a match doesn't prove that the address exists.
   */
  deviceRefPattern: RegExp
  deviceRefExamples: readonly string[]
  /** The types that the instruction catalogue has for the dialect; empty until the catalogue is loaded. */
  readonly supportedActions: readonly string[]
  /**
   * RST reaches further than the other two in each profile: timers and counters can be reset, but
   * not driven by OUT or SET.
   */
  coilTargets: Readonly<Record<CoilOp, readonly string[]>>
  /** What survives a power cut: whole areas, in some only from an index on. */
  defaultOptions: {
    /**
     * The flag speaks for the whole area, and a threshold narrows it: `fx` keeps M from M500 on,
     * but not M499. Siemens has no thresholds, so its flags stand alone.
     */
    retainAreas: Readonly<Record<string, boolean>>
    retainThresholds?: Readonly<Record<string, number>>
  }
  /** The highest index of each area. */
  deviceBounds: Readonly<Record<string, number>>
}

/**
 * A function instead of a list, so that the profiles, which exist before the catalogue, can ask
 * for the types later.
 */
let supportedTypes: (dialect: Dialect) => readonly string[] = () => []
/** Called once by the instruction catalogue, which itself stands on the profiles. */
export function provideSupportedActions(provider: typeof supportedTypes) {
  supportedTypes = provider
}

const SIEMENS_BYTE_AREAS = ['VW', 'VB', 'VD', 'IW', 'IB', 'ID', 'QW', 'QB', 'QD', 'MW', 'MB', 'MD', 'SW', 'SB', 'SD']
const SIEMENS_COILS = ['I', 'Q', 'V', 'M', 'SM']

/**
 * Spreads a shared limit over the areas named in a key: `'X Y': 1023` becomes X: 1023 and Y: 1023.
 * Names are parted by exactly one space; if one stands in two keys, the later limit wins.
 */
const bounds = (areas: Record<string, number>) =>
  Object.fromEntries(Object.entries(areas).flatMap(([names, last]) => names.split(' ').map((name) => [name, last])))

const PROFILES: Record<Dialect, PlcDialectProfile> = {
  fx: {
    dialect: 'fx',
    programVersion: '1.0',
    bitAreas: ['X', 'Y', 'M', 'T', 'C'],
    writableBitAreas: ['Y', 'M'],
    wordAreas: ['D'],
    deviceRefPattern: /^[XYMDTC]\d+$/i,
    deviceRefExamples: ['X0', 'Y1', 'M10', 'D100', 'T0', 'C0'],
    // Has to be a getter: a plain value would be read while this module loads and stay empty.
    // Copying a profile by spreading freezes the list in the same way.
    get supportedActions() {
      return supportedTypes('fx')
    },
    coilTargets: { OUT: ['Y', 'M'], SET: ['Y', 'M'], RST: ['Y', 'M', 'T', 'C'] },
    defaultOptions: {
      retainAreas: { M: true, D: true, C: true, X: false, Y: false, T: false },
      retainThresholds: { M: 500, D: 200, C: 100 },
    },
    deviceBounds: bounds({ 'X Y T C': 255, 'M D': 8511 }),
  },
  siemens: {
    dialect: 'siemens',
    programVersion: 'siemens-0.1',
    bitAreas: ['I', 'Q', 'M', 'V', 'SM', 'S', 'T', 'C'],
    writableBitAreas: ['I', 'Q', 'V', 'M'],
    wordAreas: [...SIEMENS_BYTE_AREAS, 'SMW', 'SMB', 'SMD'],
    deviceRefPattern: /^(?:(?:SM[BWD]?|[IQMVS][BWD]|[IQMSTC])\d+|V\d+\.[0-7])$/i,
    deviceRefExamples: 'I0 IB0 IW0 ID0 Q1 QB0 M10 MW10 V0.0 VB100 VW100 VD100 SM0 SMW0 S0 SW0 T0 C0'.split(' '),
    get supportedActions() {
      return supportedTypes('siemens')
    },
    coilTargets: { OUT: SIEMENS_COILS, SET: SIEMENS_COILS, RST: [...SIEMENS_COILS, 'T', 'C'] },
    defaultOptions: { retainAreas: { M: true, D: true, C: true, X: false, Y: false, T: false } },
    deviceBounds: bounds({
      'I Q M S T C': 255,
      'IB IW ID QB QW QD MB MW MD SB SW SD': 31,
      V: 65535,
      'VB VW VD': 8191,
      SM: 16383,
      'SMB SMW SMD': 2047,
    }),
  },
  'inovance-h': {
    dialect: 'inovance-h',
    programVersion: 'inovance-h-0.1',
    bitAreas: ['X', 'Y', 'M', 'S', 'T', 'B', 'C'],
    wordAreas: ['D', 'R', 'W'],
    deviceRefPattern: /^[BCDMRSTWXY]\d+$/i,
    deviceRefExamples: ['X0', 'Y1', 'M10', 'D100', 'T0', 'C0', 'B0', 'R100', 'W100'],
    get supportedActions() {
      return supportedTypes('inovance-h')
    },
    coilTargets: { OUT: ['Y', 'M', 'B'], SET: ['Y', 'M', 'B'], RST: ['Y', 'M', 'T', 'C', 'B'] },
    defaultOptions: {
      retainAreas: { M: true, D: true, C: true, B: true, R: true, W: true, X: false, Y: false, T: false, S: false },
      retainThresholds: { M: 1000, D: 1000, B: 1000, R: 1000, W: 1000 },
    },
    deviceBounds: bounds({ 'X Y': 1023, 'M D': 8511, S: 4095, 'T C': 511, 'B R W': 32767 }),
  },
}

/** The profile of a dialect; any other value counts as "fx". */
export const dialectProfile = (dialect: string) => PROFILES[DIALECTS.find((known) => known === dialect) ?? 'fx']

/**
 * `op` may be any string, so only own keys count; otherwise `toString` would yield an inherited
 * function. An unknown operation has no targets, which makes the check below false and the text
 * empty.
 */
export const coilTargetAreas = (profile: PlcDialectProfile, op: string): readonly string[] =>
  Object.hasOwn(profile.coilTargets, op) ? profile.coilTargets[op as CoilOp] : []
export const isCoilTargetAllowed = (profile: PlcDialectProfile, op: string, area: string) =>
  coilTargetAreas(profile, op).includes(area)
export const coilTargetText = (profile: PlcDialectProfile, op: string) => coilTargetAreas(profile, op).join('/')
export const writableBitAreasOf = (profile: PlcDialectProfile) => profile.writableBitAreas ?? profile.bitAreas

interface DialectEntry {
  id: Dialect
  /** What the app calls it in short. */
  family: string
  title: string
  subtitle: string
  accent: string
  profile: PlcDialectProfile
}
/** What a new program may choose from. */
export const dialectCatalogue: readonly DialectEntry[] = [
  {
    id: 'fx',
    family: '三菱风格',
    title: '标准小型PLC(FX兼容)',
    subtitle: 'X/Y/M/D/T/C',
    accent: '#1570ef',
    profile: PROFILES.fx,
  },
  {
    id: 'siemens',
    family: '西门子风格',
    title: '模块化工业PLC(S7兼容)',
    subtitle: 'I/Q/M/VW/T/C',
    accent: '#0f9f88',
    profile: PROFILES.siemens,
  },
  {
    id: 'inovance-h',
    family: '汇川风格',
    title: '国产中小型通用PLC(H兼容)',
    subtitle: 'X/Y/M/D/T/C',
    accent: '#f97316',
    profile: PROFILES['inovance-h'],
  },
]
/**
 * An unknown id gets the first entry. `fx` must therefore stay at the head of the catalogue, or
 * this fallback and that of `dialectProfile` would name different dialects.
 */
export const dialectEntry = (id: string) => dialectCatalogue.find((entry) => entry.id === id) ?? dialectCatalogue[0]!

interface RoleAreas {
  input: string
  output: string
  marker: string
  timer: string
  counter: string
}
const FX_ROLES: RoleAreas = { input: 'X', output: 'Y', marker: 'M', timer: 'T', counter: 'C' }
/**
 * Only inputs and outputs differ from the FX letters; a change to the other three in `FX_ROLES`
 * reaches Siemens too.
 */
const SIEMENS_ROLES: RoleAreas = { ...FX_ROLES, input: 'I', output: 'Q' }
/**
 * `inovance-h` and unknown dialects share the FX letters.
 */
export const dialectAddressProfile = (dialect: string) => (dialect === 'siemens' ? SIEMENS_ROLES : FX_ROLES)
export const defaultWordArea = (dialect: string) => dialectProfile(dialect).wordAreas[0]!
