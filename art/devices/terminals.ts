/*
 * Draws rail terminals, neutral and earth bars and barrier strips, each made by a function that
 * takes what differs: colour, name or side of the markings. The first two need only the record's
 * size; the strip also reads its pins, so the same drawing fits any number of poles from two
 * upwards.
 */
import type { terminals } from '#catalogue/devices/terminals.ts'
import type { Drawing } from '../engine/drawing.ts'
import { INK, INK_SOFT, TONES, type Tone } from '../engine/paint.ts'
import { line, recess, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

/** A slim clamp for the rail; the colour tells what it carries. */
const railTerminal = (tone: Tone, ink: string): Drawing => ({
  body: ({ width, height }) =>
    solid(0, 0, width, height, 2.5, tone) +
    recess(3.4, 26.5, width - 6.8, 11, 1.5, '#FFFFFF') +
    line(6, 32, width - 6, 32, INK_SOFT, 0.8),
  terminals: { size: 6.5, ink, gap: 6.4, side: { 1: 'below', 2: 'above' } },
})

/** A bar of brass on two coloured feet. */
const bar = (name: string, tone: Tone, ink: string): Drawing => ({
  // The brass goes first and runs under both feet. The left foot is a little wider, as it carries
  // the name.
  body: ({ width, height }) =>
    solid(6, 1.5, width - 12, height - 3, 1, TONES.brass) +
    solid(0, 0, 18.5, height, 2, tone) +
    solid(width - 17, 0, 17, height, 2, tone) +
    text(name, 9.3, height / 2, { size: 8, fill: ink }),
  terminals: { side: 'right', size: 6, gap: 6.4 },
})

/** Barrier strip: walls between the columns, and under each pair of screws the plate that joins them. */
const strip = (side: 'below' | 'right'): Drawing => ({
  body: ({ width, height, pins }) => {
    const upright = height > width
    const pairs = pins.length / 2
    const [length, across] = upright ? [height, width] : [width, height]
    // Pins come in pairs, and the first of each pair gives the position along the strip; the 5
    // leads from the pin's corner to its middle.
    const centres = Array.from({ length: pairs }, (_, i) => (upright ? pins[2 * i]!.y : pins[2 * i]!.x) + 5)
    // Needs at least two pairs, and takes the spacing of the first two for the whole strip.
    const pitch = centres[1]! - centres[0]!
    // Turns lengthwise and crosswise measures into x, y, width and height, so the code below
    // serves both directions: (20, 1.6, 13.2, 30) stays as it is when lying and becomes (1.6, 20,
    // 30, 13.2) when upright.
    const place = (along: number, from: number, size: number, depth: number): [number, number, number, number] =>
      upright ? [from, along, depth, size] : [along, from, size, depth]
    // One wall more than pairs, each half a pitch from its neighbours' centres. With a first
    // centre of 10 and a pitch of 16, walls are centred on 2, 18, 34 and so on.
    const walls = repeat(pairs + 1, (i) =>
      solid(...place(centres[0]! + pitch * (i - 0.5) - 1.2, 0, 2.4, across), 0.8, TONES.black),
    )
    return (
      solid(0, 0, width, height, 2.5, TONES.dark) +
      rect(...place(1, across / 2 - 4, length - 2, 8), 0, { fill: '#FFFFFF', opacity: 0.1 }) +
      centres.map((at) => solid(...place(at - 6.6, 1.6, 13.2, across - 3.2), 1, TONES.metal)).join('') +
      walls
    )
  },
  terminals: { size: 7, side, gap: 6.4 },
})

/** The rail as the panel draws it, cut to a length that suits the palette. */
export const railThumb: Svg =
  rect(3, 10, 114, 26, 0, { fill: '#AD8432', stroke: '#654B1B' }) +
  rect(4, 11, 112, 4, 0, { fill: '#604718', opacity: 0.68 }) +
  rect(4, 31, 112, 4, 0, { fill: '#F0D078', opacity: 0.72 }) +
  rect(0.5, 3, 119, 8, 2, { fill: '#CFAD52', stroke: '#725820' }) +
  rect(0.5, 35, 119, 8, 2, { fill: '#D1AF54', stroke: '#725820' }) +
  repeat(4, (i) => rect(8 + 32 * i, 18, 14, 9, 4.5, { fill: '#2F281E', opacity: 0.72 }))

/**
 * `DinRailSprite` is left out of the check because it has no `Drawing` here; `railThumb` is
 * exported as finished SVG instead.
 */
export const terminalDrawings = {
  DinRailTerminalGraySprite: railTerminal(TONES.light, INK),
  DinRailTerminalBlackSprite: railTerminal(TONES.black, '#FFFFFF'),
  DinRailTerminalGreenSprite: railTerminal(TONES.green, '#FFFFFF'),
  DinRailTerminalBlueSprite: railTerminal(TONES.blue, '#FFFFFF'),
  DinRailTerminalYellowSprite: railTerminal(TONES.yellow, INK),
  DinRailTerminalRedSprite: railTerminal(TONES.red, '#FFFFFF'),
  NBarSprite: bar('N', TONES.blue, '#FFFFFF'),
  PEBarSprite: bar('PE', TONES.earth, INK),
  TerminalBlock2PSprite: strip('below'),
  TerminalBlock3PSprite: strip('below'),
  TerminalBlock4PSprite: strip('below'),
  TerminalBlock5PSprite: strip('below'),
  TerminalBlock6PSprite: strip('below'),
  TerminalStripHorizontalSprite: strip('below'),
  TerminalStripVerticalSprite: strip('right'),
} satisfies Record<Exclude<keyof typeof terminals, 'DinRailSprite'>, Drawing>
