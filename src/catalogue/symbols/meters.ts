/*
 * Defines the measuring symbols, whose printed terminal numbers start at 1 while contacts and
 * measures use pin indices from 0. Terminal n is therefore pin n - 1, and the order of the x
 * values fixes both.
 */
import { LEFT, polePins, type SymbolPin, type SymbolRecord } from './record.ts'

/** Terminals in a row, numbered from 1 as the checker counts them. */
const numbered = (pins: SymbolPin[]) => pins.map((pin, i) => ({ ...pin, mark: String(i + 1) }))

/**
 * The y of 84 equals the height of the meters that use it, so their terminals lie on the lower
 * edge.
 */
const bottomRow = (xs: number[]) => numbered(xs.map((x) => ({ x, y: 84 })))

/**
 * Says nothing of conduction, because that is where the two dials part: the ammeter joins its pins
 * and measures between them, the voltmeter has a load and no contact.
 */
const dial = {
  role: 'other',
  width: 56,
  height: 56,
  pins: polePins([28], 56),
  label: { at: 'left', x: -20 },
} as const

/**
 * In ct_three_phase_meter, contact 9 to 10 joins terminals 10 and 11, and measures [0, 2] spans
 * terminals 1 and 3, with terminal 2 left between them. The current transformer's contact joins
 * pins 0 and 1, its left column at x 7; both its states show the one picture.
 */
export const METERS = {
  single_phase_meter: {
    name: '单相电能表',
    role: 'other',
    width: 154,
    height: 84,
    pins: bottomRow([14, 56, 98, 140]),
    images: ['single-phase-meter-0'],
    states: { normal: 0 },
    contacts: [
      { from: 0, to: 1 },
      { from: 2, to: 3 },
    ],
    picker: { desc: '单相电能表，1 为 L 进、2 为 L 出、3 为 N 进、4 为 N 出' },
  },
  ct_three_phase_meter: {
    name: '互感式三相电能表',
    role: 'other',
    width: 280,
    height: 84,
    pins: bottomRow([14, 35, 56, 84, 105, 126, 154, 175, 196, 224, 266]),
    images: ['ct-three-phase-meter-0'],
    states: { normal: 0 },
    contacts: [{ from: 9, to: 10 }],
    measures: [
      [0, 2],
      [3, 5],
      [6, 8],
    ],
    picker: { desc: '互感式三相电能表，支持三相电压、三组电流互感器二次侧和 N 线检查' },
  },
  current_transformer: {
    name: '电流互感器',
    role: 'other',
    width: 56,
    height: 56,
    pins: numbered(polePins([7, 28], 56)),
    label: LEFT,
    tag: 'TA',
    images: ['current-transformer'],
    states: { stop: 0, energized: 0 },
    contacts: [{ from: 0, to: 1 }],
    load: 'current_transformer',
    picker: {
      desc: 'TA 电流互感器，一次侧有相线电流时二次侧产生感应电流，供测量、计量或保护装置使用，同时实现电气隔离',
      prefix: 'TA',
      requiresTag: true,
    },
  },
  ammeter: {
    ...dial,
    name: '电流表',
    tag: 'PA',
    images: ['ammeter-0'],
    contacts: [{ from: 0, to: 1 }],
    measures: [[0, 1]],
    picker: { desc: 'PA 电流表，串联在回路中测量电流', prefix: 'PA', requiresTag: true },
  },
  voltmeter: {
    ...dial,
    name: '电压表',
    tag: 'PV',
    images: ['voltmeter-0'],
    load: 'voltmeter',
    picker: { desc: 'PV 电压表，并联在两点之间测量电压', prefix: 'PV', requiresTag: true },
  },
} satisfies Record<string, SymbolRecord>
