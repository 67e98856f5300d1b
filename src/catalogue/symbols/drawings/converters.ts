/*
 * Draws transformers, supplies, the rectifier and meters, each with a single picture, since the
 * frame is ignored. Terminal texts come from the record's pins, but many leads are fixed paths. A
 * pin that moves in its record therefore needs its path changed here too.
 */
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { box, circle, coilAcross, coilDown, INK, ink, letter, mark, type SymbolDrawing } from './strokes.ts'

type Draw = (frame: number, record: SymbolRecord) => SymbolDrawing

/** Marks beside the terminals above and below. `dx`: to the middle of a single digit. */
const numbers = ({ pins, width, height }: SymbolRecord, dx: number) =>
  pins.flatMap(({ x, y, mark: text }) => {
    if (!text) return []
    // Each further character moves the middle out by 2.5: with `dx` 7, two characters stand 9.5
    // away.
    const away = dx + 2.5 * (text.length - 1)
    // At width 56 and `dx` 7, a digit for the pin at 49 would reach 60, so it goes left to 42;
    // that for the pin at 7 goes right to 14.
    return [mark(text, x + dx + 4 > width ? x - away : x + away, y < height / 2 ? y + 7 : y - 7)]
  })

const dial =
  (text: string): Draw =>
  () => [ink(`M28 0V13M28 43V56${circle(28, 28, 15)}`), letter(text, 28, 28, 16)]

/** A meter's case with its terminals below. */
const meter: Draw = (_, record) => [
  { path: box(2, 2, record.width - 4, 64), fill: '#ffffff', stroke: INK },
  letter('kWh', record.width / 2, 32, 15),
  ink(`M2 16H${record.width - 2}${record.pins.map(({ x }) => `M${x} 84V66`).join('')}`),
  ...record.pins.map(({ x, mark: text = '' }) => mark(text, x, 58)),
]

export const CONVERTER_DRAWINGS = {
  single_phase_transformer: (_, record) => [
    ink(`M7 0V16M49 0V16M7 56V40M49 56V40M4 28H52${coilAcross(7, 16, 3, 7, 'down')}${coilAcross(7, 40, 3, 7, 'up')}`),
    ...numbers(record, 7),
  ],
  switching_power_supply: (_, record) => [
    ink(`M7 0V14M49 0V14M7 56V70M49 56V70${box(2, 14, 52, 42)}M2 56L54 14`),
    letter('~', 16, 24, 16),
    ink('M34 44H46'),
    { path: 'M34 48H46', stroke: INK, dash: [3, 1.5] },
    ...numbers(record, 7),
  ],
  rectifier_bridge: (_, { pins }) => [
    ink('M42 0V8M42 84V76M84 42H76M0 42H8M42 8L76 42L42 76L8 42Z'),
    ink('M24 42H60M34 33V51L49 42ZM49 33V51'),
    ...pins.map(({ x, y, mark: text = '' }) =>
      x === 42 ? mark(text, 50, y ? 78 : 6, 12) : mark(text, x ? 79 : 5, 34, 12),
    ),
  ],
  // Relies on the order of pins: the first six are winding ends, of which those at the top draw
  // the coils; from the seventh on each is a tap with a stub to the right.
  three_phase_autotransformer: (_, record) => [
    ink(
      record.pins
        .slice(0, 6)
        .filter(({ y }) => y === 0)
        .map(({ x }) => `M${x} 0V7${coilDown(x, 7, 6, 3.5, 'right')}V56`)
        .join(''),
    ),
    ink(
      record.pins
        .slice(6)
        .map(({ x, y }) => `M${x} ${y}h14`)
        .join(''),
    ),
    ...numbers(record, 9),
  ],
  current_transformer: (_, record) => [
    ink(`M7 0V56M28 0V14M28 42V56${coilDown(28, 14, 2, 7, 'left')}`),
    ...numbers(record, 7),
  ],
  ammeter: dial('A'),
  voltmeter: dial('V'),
  single_phase_meter: meter,
  ct_three_phase_meter: meter,
} satisfies Record<string, Draw>
