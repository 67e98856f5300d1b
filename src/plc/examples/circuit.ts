// The words in which the example programs are written: a rung reads like its circuit. Devices have their FX names.
import type { EngineAction } from '#plc/types.ts'

type ContactOp = 'NO' | 'NC' | 'RISING' | 'FALLING'
type CompareOp = 'EQ' | 'GT' | 'GE' | 'LT' | 'LE'

/** A device alone is its normally open contact. */
export type Condition =
  | string
  | { op: ContactOp; device: string }
  | { op: CompareOp; device: string; value: number }
  | { join: 'series' | 'parallel'; of: Condition[] }

export interface Action {
  type: string
  /** The field that holds the device, and what the action's id says about it. */
  at: 'target' | 'timer' | 'counter'
  device: string
  /** What the rung's title says. */
  does: string
  fields?: Partial<EngineAction>
  source?: string | number
  /** Side inputs of a Siemens box: the pin and the device whose contact feeds it. */
  pins?: Record<string, string>
}

const contact = (op: ContactOp) => (device: string) => ({ op, device })
export const nc = contact('NC')
export const rising = contact('RISING')
export const falling = contact('FALLING')
const compare = (op: CompareOp) => (device: string, value: number) => ({ op, device, value })
export const eq = compare('EQ')
export const gt = compare('GT')
export const ge = compare('GE')
export const lt = compare('LT')
export const le = compare('LE')
export const all = (...of: Condition[]): Condition => ({ join: 'series', of })
export const any = (...of: Condition[]): Condition => ({ join: 'parallel', of })

const coil =
  (op: 'OUT' | 'SET' | 'RST') =>
  (device: string): Action => ({
    type: 'coil',
    at: 'target',
    device,
    does: op === 'OUT' ? device : `${op} ${device}`,
    fields: { op },
  })
export const out = coil('OUT')
export const set = coil('SET')
export const rst = coil('RST')

const timer =
  (type: 'ton' | 'tof' | 'tonr') =>
  (device: string, presetMs: number): Action => ({
    type,
    at: 'timer',
    device,
    does: `${type.toUpperCase()} ${device} ${presetMs} ms`,
    fields: { presetMs },
  })
export const ton = timer('ton')
export const tof = timer('tof')
export const tonr = timer('tonr')

const counter =
  (type: 'ctu' | 'ctd' | 'ctud') =>
  (device: string, preset: number, pins?: Record<string, string>): Action => ({
    type,
    at: 'counter',
    device,
    does: `${type.toUpperCase()} ${device} 预设 ${preset}`,
    fields: { preset },
    pins,
  })
export const ctu = counter('ctu')
export const ctd = counter('ctd')
export const ctud = counter('ctud')

export const mov = (source: string | number, device: string): Action => ({
  type: 'mov',
  at: 'target',
  device,
  does: `MOV ${source}, ${device}`,
  source,
})
export const inc = (device: string): Action => ({ type: 'inc', at: 'target', device, does: `INC ${device}` })
export const dec = (device: string): Action => ({ type: 'dec', at: 'target', device, does: `DEC ${device}` })

export interface Rung {
  /** What the rung is for, in hyphenated words; empty: rungs are counted. */
  slug: string
  note: string
  when: Condition
  actions: Action[]
}
export const rung = (slug: string, note: string, when: Condition, ...actions: Action[]): Rung => ({
  slug,
  note,
  when,
  actions,
})

export interface Example {
  /** Number and topic, as the file is called. */
  slug: string
  topic: string
  /** Which devices do what, what the program does, what to try. */
  text: string
  /** Where such a circuit is used or what it teaches; only the FX text ends with it. Warnings belong in `text`. */
  remark?: string
  rungs: Rung[]
  /** What is different in Siemens, still with FX names for inputs, outputs and data. */
  siemens?: Partial<Pick<Example, 'topic' | 'text' | 'rungs'>>
}
