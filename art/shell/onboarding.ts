// The pictures of the first-run pages: each scene at rest and, drawn over it, running.
import { LINE_WEIGHT, symbolDrawing } from '#catalogue/symbols/drawings/index.ts'
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { Picture } from '../engine/drawing.ts'
import { ACCENT, AMBER, GREEN, INK, INK_SOFT, PAPER, RED, TONES } from '../engine/paint.ts'
import { circle, group, line, path, rect, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'
import type { Glyph } from './glyphs.ts'
import { drawGlyph } from './icons.ts'
import { earthWire, link, place, wire } from './stage.ts'

const SIZE = 320
/**
 * By index, shared by breaker, contactor and motor wires. The last colour also marks the control
 * circuit, which branches off that phase.
 */
const PHASES = ['#E8B100', '#16803C', '#C92A2A']
const NEUTRAL = '#4169E1'

/** A motor behind a breaker and a contactor. The button switches the contactor, whose contact lights the lamp. */
const physical = (running: boolean): Svg => {
  // `running` changes images and the state of the wires but no position, so that the two pictures
  // of a scene lie exactly on each other. The motor has the same image in both.
  const breaker = place('Air3PSwitchSprite', running ? 'onImg' : 'offImg', 26, 14, 0.8)
  const contactor = place('AcNoContactorSprite', running ? 'onImg' : 'defaultImg', 18, 112, 0.72)
  const motor = place('ThreePhaseMotorSprite', 'defaultImg', 16, 246, 0.78)
  const button = place('SelfLockSwitchGreenSprite', running ? 'downImg' : 'upImg', 186, 66, 1.25)
  const lamp = place('GreenLightSprite', running ? 'on' : 'off', 206, 176, 1.25)
  // Follows one phase through all three devices, whose pins count in opposite directions at top
  // and bottom. For i = 2: breaker pin 1 in and 6 out, contactor 2 in and 7 out, motor pin 1. The
  // heights 104 and 238 lie just above the contactor at 112 and the motor at 246.
  const power = [0, 1, 2].flatMap((i) => [
    wire([{ x: breaker.pin(3 - i).x, y: 0 }, breaker.pin(3 - i)], PHASES[i]!, running),
    wire(link(breaker.pin(4 + i), contactor.pin(4 - i), 104), PHASES[i]!, running),
    wire(link(contactor.pin(5 + i), motor.pin(3 - i), 238), PHASES[i]!, running),
  ])
  // Pin 6 is where the phase with index 2 leaves the breaker, so the control circuit is fed from
  // behind the breaker and takes that phase's colour.
  const [tap, closing, opened] = [breaker.pin(6), button.pin(2), button.pin(3)]
  const [coil, neutralCoil, contactIn, contactOut] = [10, 9, 1, 8].map((number) => contactor.pin(number))
  const phase = PHASES[2]!
  const branch = 140
  // At x 140, y 98 the tap divides. One way leads through the contactor's contact, pins 1 and 8,
  // to the lamp; the other through the button to the coil at pin 10. Coil and lamp return to their
  // own neutral wires at x 6 and 298. The bends are fixed numbers that keep the wires between the
  // devices.
  const control = [
    wire([tap, { x: tap.x, y: 98 }, { x: branch, y: 98 }, { x: branch, y: contactIn!.y }, contactIn!], phase, running),
    wire([{ x: branch, y: 98 }, { x: 172, y: 98 }, { x: 172, y: closing.y }, closing], phase, running),
    wire([opened, { x: 158, y: opened.y }, { x: 158, y: coil!.y }, coil!], phase, running),
    wire([contactOut!, { x: 190, y: contactOut!.y }, { x: 190, y: lamp.pin(1).y }, lamp.pin(1)], phase, running),
    wire([{ x: 6, y: 0 }, { x: 6, y: neutralCoil!.y }, neutralCoil!], NEUTRAL, running),
    wire([{ x: 298, y: 0 }, { x: 298, y: lamp.pin(2).y }, lamp.pin(2)], NEUTRAL, running),
  ]
  const earth = [{ x: 312, y: 0 }, { x: 312, y: motor.pin(4).y }, motor.pin(4)]
  const devices = [breaker, contactor, motor, button, lamp].map(({ svg }) => svg)
  // Wires are painted after the devices and so lie over their terminals. The earth wire takes no
  // `running`, as it looks the same in both pictures.
  return [...devices, ...power, ...control, earthWire(earth)].join('')
}

/** The path that carries current, or the same path at rest. */
const stroke = (running: boolean) => (running ? GREEN : INK_SOFT)

const SYMBOL_SCALE = 1.2
/**
 * The symbols are drawn with LINE_WEIGHT inside a scaled group, which thickens their lines by the
 * same factor. Lines outside the group need this width to match them.
 */
const SYMBOL_LINE = LINE_WEIGHT * SYMBOL_SCALE

/** A contact as the schematic editor draws it, with its first terminal at x, y and the second one below. */
const switching = (
  type: 'button_nc' | 'button_no' | 'contact_no',
  frame: number,
  x: number,
  y: number,
  stroke: string,
) => {
  // The symbol is shifted so that its first pin lands on x. The height is not corrected, which
  // requires that pin to lie at 0 in the symbol's own coordinates.
  const [pin] = SYMBOLS[type].pins
  // A mark without a path adds nothing to the drawing.
  const marks = symbolDrawing(type, frame).map((mark) =>
    'path' in mark ? path(mark.path, { stroke, line: LINE_WEIGHT, cap: 'round', dash: mark.dash?.join(' ') }) : '',
  )
  return group(`translate(${x - pin!.x * SYMBOL_SCALE} ${y}) scale(${SYMBOL_SCALE})`, ...marks)
}

/** A self-holding control circuit between two supply lines. */
const schematic = (running: boolean): Svg => {
  const live = stroke(running)
  // Hides the imported function `line` within this scene: here the name is a width, and lines are
  // made with `draw`.
  const line = SYMBOL_LINE
  const draw = (d: string, colour = live) => path(d, { stroke: colour, line, cap: 'round' })
  const name = (content: string, x: number, y: number) => text(content, x, y, { size: 15, fill: INK })
  // The frame for both KM contacts, so that the holding contact and the one for the lamp move
  // together.
  const pulledIn = running ? 1 : 0
  // The gaps between the wires fit symbols 67 high: a contact set at 42 ends at 109, one at 116
  // ends at 183. A new SYMBOL_SCALE means new numbers here. The holding contact at x 160 is joined
  // to the start button's line above and below it, so it bridges that button. Coil and lamp both
  // fill 206 to 242.
  return (
    solid(6, 10, 308, 300, 18, TONES.white) +
    draw('M34 42H286', running ? RED : INK_SOFT) +
    draw('M34 280H286', running ? ACCENT : INK_SOFT) +
    name('L', 24, 30) +
    name('N', 24, 294) +
    // The start button has been let go: the contactor holds itself.
    switching('button_nc', 0, 106, 42, live) +
    name('SB1', 48, 76) +
    switching('button_no', 0, 106, 116, live) +
    name('SB2', 48, 150) +
    switching('contact_no', pulledIn, 160, 116, live) +
    name('KM', 182, 150) +
    draw('M106 109V116M160 116H106M160 183H106M106 183V206M106 242V280') +
    rect(82, 206, 48, 36, 3, { fill: running ? '#DDF5E6' : PAPER, stroke: live, line }) +
    name('KM', 106, 224) +
    switching('contact_no', pulledIn, 236, 116, live) +
    name('KM', 258, 150) +
    draw('M236 42V116M236 183V206M236 242V280') +
    circle(236, 224, 18, { fill: running ? '#FFE9A8' : PAPER, stroke: live, line }) +
    draw('M223.5 211.5L248.5 236.5M248.5 211.5L223.5 236.5') +
    (running ? circle(236, 224, 29, { stroke: AMBER, line: 3, dash: '5 9', cap: 'round' }) : '') +
    name('HL', 280, 224)
  )
}

/**
 * x is the left plate and x + 18 the right one, where the caller's line has to go on: after a
 * contact at 66 it starts at 84. The green field goes first, so the plates stay on top.
 */
export const contact = (x: number, y: number, name: string, closed: boolean, live: string): Svg =>
  (closed ? rect(x + 1, y - 10, 16, 20, 0, { fill: '#BFEBCF' }) : '') +
  line(x, y - 13, x, y + 13, live, 3.4) +
  line(x + 18, y - 13, x + 18, y + 13, live, 3.4) +
  text(name, x + 9, y - 24, { size: 13 })

/**
 * The arcs bulge about 6.7 beyond their ends, so the coil covers roughly x to x + 28. Callers let
 * their lines end at x + 2 and resume at x + 25, for a coil at 227 thus at 229 and 252, which
 * closes the joints.
 */
export const coil = (x: number, y: number, name: string, on: boolean, live: string): Svg =>
  (on ? circle(x + 14, y, 11, { fill: '#BFEBCF' }) : '') +
  path(`M${x + 7} ${y - 14}A18 18 0 0 0 ${x + 7} ${y + 14}M${x + 21} ${y - 14}A18 18 0 0 1 ${x + 21} ${y + 14}`, {
    stroke: live,
    line: 3.4,
    cap: 'round',
  }) +
  text(name, x + 14, y - 24, { size: 13 })

/** A ladder program, and under it the lamps of inputs and outputs. */
const plc = (running: boolean): Svg => {
  const live = stroke(running)
  const wireTo = (x1: number, x2: number, y: number) => line(x1, y, x2, y, live, 3.4)
  // Six lamps, 17 apart, for the bits 0 to 5. Those listed in `on` light up while the program
  // runs; at rest the whole row is dark.
  const lamps = (x: number, name: string, on: number[]) =>
    text(name, x, 282, { size: 14, align: 'left', fill: PAPER }) +
    Array.from({ length: 6 }, (_, i) =>
      rect(x + 24 + i * 17, 276, 11, 11, 2, { fill: running && on.includes(i) ? '#4ADE80' : '#56637A' }),
    ).join('')
  // The lower branch leaves the first rung at x 46 and returns at 108, around I0.0, so Q0.0 holds
  // itself once it is on. The second rung passes Q0.0 on to Q0.1. One flag sets all contacts and
  // coils, and the lamps for bits 0 and 1 agree with them.
  return (
    solid(6, 10, 308, 240, 18, TONES.white) +
    line(30, 34, 30, 228, INK, 4) +
    line(290, 34, 290, 228, INK, 4) +
    wireTo(30, 66, 78) +
    contact(66, 78, 'I0.0', running, live) +
    wireTo(84, 132, 78) +
    contact(132, 78, 'I0.1', running, live) +
    wireTo(150, 229, 78) +
    coil(227, 78, 'Q0.0', running, live) +
    wireTo(252, 290, 78) +
    path('M46 78V140H66M84 140H108V78', { stroke: live, line: 3.4, cap: 'round' }) +
    contact(66, 140, 'Q0.0', running, live) +
    wireTo(30, 66, 204) +
    contact(66, 204, 'Q0.0', running, live) +
    wireTo(84, 229, 204) +
    coil(227, 204, 'Q0.1', running, live) +
    wireTo(252, 290, 204) +
    solid(6, 260, 308, 44, 12, TONES.black) +
    lamps(24, 'I', [0, 1]) +
    lamps(170, 'Q', [0, 1])
  )
}

/**
 * Tile and glyph are centred by their insets: 92 less twice 14 is 64, and less twice 24 is 44. The
 * dashed lines are drawn before the cards, which hide their ends.
 */
const card = (x: number, y: number, glyph: Glyph, colour: string): Svg =>
  solid(x, y, 92, 92, 20, TONES.white) +
  rect(x + 14, y + 14, 64, 64, 16, { fill: colour }) +
  drawGlyph(glyph, x + 24, y + 24, 44, PAPER)

/** What else the app offers, round the circuit in the middle. */
const features: Svg =
  [
    [160, 160, 70, 74],
    [160, 160, 250, 74],
    [160, 160, 70, 246],
    [160, 160, 250, 246],
  ]
    .map(([x1, y1, x2, y2]) => line(x1!, y1!, x2!, y2!, ACCENT, 3, { dash: '2 9' }))
    .join('') +
  card(114, 114, 'bolt', ACCENT) +
  card(18, 24, 'circuit', GREEN) +
  card(210, 24, 'share', AMBER) +
  card(18, 204, 'quiz', AMBER) +
  card(210, 204, 'library', GREEN)

/**
 * Does not scale or clip, so a scene has to be drawn within 320 by 320.
 */
const square = (content: Svg): Picture => ({ width: SIZE, height: SIZE, content })

const FOLDER = '/static/app/onboarding/'
export const onboarding: Readonly<Record<string, Picture>> = {
  [`${FOLDER}physical-off.png`]: square(physical(false)),
  [`${FOLDER}physical-running.png`]: square(physical(true)),
  [`${FOLDER}schematic-off.png`]: square(schematic(false)),
  [`${FOLDER}schematic-running.png`]: square(schematic(true)),
  [`${FOLDER}plc-off.png`]: square(plc(false)),
  [`${FOLDER}plc-running.png`]: square(plc(true)),
  [`${FOLDER}feature-cluster.png`]: square(features),
}
