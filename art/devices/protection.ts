/*
 * Builds the pictures of fuse holders, residual-current devices, arresters, voltage and phase
 * monitors and motor protectors as strings of SVG markup. A body reads its size, pins and lamp
 * boxes from the device record, and some also read the name of the current image, then joins its
 * pieces with plus. The order of the sum is the order of painting: housing first, then plates,
 * then lettering and lamps, so moving a piece forward can bury it under a plate. No state is kept
 * between calls. The map at the end ties sprite names to drawings, and several sprites share one
 * drawing because the record supplies what differs.
 */
import type { protection } from '#catalogue/devices/protection.ts'
import type { Box } from '#catalogue/devices/record.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, GREEN, INK, INK_SOFT, LIGHT, PAPER, RED, TONES, YELLOW } from '../engine/paint.ts'
import {
  circle,
  disc,
  groove,
  led,
  line,
  pane,
  path,
  polar,
  recess,
  rect,
  repeat,
  type Svg,
  solid,
} from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'
import { columns, dinHousing, linkedToggles } from './din-rail.ts'

/** The drawer of a fuse holder with the cartridge's sign on it. */
const fuseHolder: Drawing = {
  body: (device) => {
    // The numbers from columns serve as the middle of each pole and their count as the number of
    // modules, which lets one drawing serve holders of different pole counts. With x at 14.5 the
    // recess runs from 4 to 25 and the fuse sign stands on 14.5.
    const poles = columns(device)
    return (
      dinHousing(device.width, device.height, poles.length) +
      poles
        .map(
          (x) =>
            recess(x - 10.5, 31, 21, 45, 2, '#8492A2') +
            solid(x - 9.5, 32, 19, 42.5, 2, TONES.light) +
            solid(x - 8, 33.5, 16, 9, 2, TONES.black) +
            line(x - 5, 36.5, x + 5, 36.5, PAPER, 0.8, { opacity: 0.5 }) +
            line(x - 5, 39, x + 5, 39, PAPER, 0.8, { opacity: 0.3 }) +
            line(x, 45, x, 66, INK, 1.1) +
            rect(x - 3.2, 48.5, 6.4, 14, 0.8, { stroke: INK, line: 1.1 }) +
            text('32A', x, 70.5, { size: 5, fill: INK_SOFT }),
        )
        .join('')
    )
  },
}

/** The test button that every residual-current device has. */
const testButton = (x: number, y: number): Svg => disc(x, y, 6.5, TONES.yellow) + text('T', x, y, { size: 7.5 })

/**
 * Draws the toggles of all poles and finds a free place for the test button, which depends on
 * whether the housing is wider than its poles need.
 */
const residualCurrent: Drawing = {
  body: (device, image) => {
    const poles = columns(device)
    // A module is 29 wide. Rounding absorbs small deviations in the record, so a width of 88 still
    // gives 3 modules.
    const modules = Math.round(device.width / 29)
    // Middle of the last module, half of 29 in from the right edge: a width of 87 gives 72.5.
    const beside = device.width - 14.5
    // With a module to spare, the button and the two ratings fill it. Otherwise the button goes
    // between the last two poles at y 68, so poles at 43.5 and 72.5 put it at 58. That branch
    // needs at least two poles, since it reads the last but one.
    return (
      dinHousing(device.width, device.height, modules) +
      linkedToggles(poles, image === 'onImg', TONES.blue) +
      (modules > poles.length
        ? testButton(beside, 43) +
          text('IΔn', beside, 58, { size: 6.5, fill: INK_SOFT }) +
          text('30mA', beside, 66, { size: 6.5, fill: INK_SOFT })
        : testButton((poles.at(-1)! + poles.at(-2)!) / 2, 68))
    )
  },
}

/**
 * A closed zigzag around the given middle, 9 wide and 16 high. The arrester calls it with y 45, so
 * it fills 37 to 53, between the groove at 34 and the window at 56.
 */
const bolt = (x: number, y: number): Svg =>
  path(`M${x + 2} ${y - 8}L${x - 4.5} ${y + 1.5}H${x - 0.5}L${x - 2} ${y + 8}L${x + 4.5} ${y - 1.8}H${x + 0.6}Z`, {
    fill: YELLOW,
    stroke: INK,
    line: 0.5,
  })

/** Plug-in arresters, each with a green window while it is good. */
const surgeArrester: Drawing = {
  body: (device) => {
    // The record holds one pin more than there are modules, so five pins give four modules. At
    // least two pins are needed, because the width is divided by this number.
    const modules = device.pins.length - 1
    const pitch = device.width / modules
    return (
      dinHousing(device.width, device.height, modules) +
      solid(0, device.height - 28.5, device.width, 28.5, 2.5, TONES.light) +
      repeat(modules, (i) => {
        // The added half step moves from the module's left edge to its middle. At a pitch of 29
        // the plugs stand at 14.5, 43.5, 72.5 and so on, and each is 22 wide, which leaves 7
        // between neighbours.
        const x = pitch * (i + 0.5)
        return (
          solid(x - 11, 30, 22, 46, 2, TONES.dark) +
          groove(x - 9, 34, x + 9, 34, 0.9) +
          bolt(x, 45) +
          recess(x - 6, 56, 12, 7, 1, GREEN) +
          text('385V~', x, 70, { size: 5, fill: '#DCE4EC' })
        )
      })
    )
  },
}

/** Behind its dark pane the panel lights two lamps and counts down; below the figures stand the two keys. */
const voltageProtector: Drawing = {
  body: (device) => {
    // All three boxes must exist in the record under these names; the assertions silence the
    // compiler but do not check anything when the code runs.
    const { powerLamp, protectLamp, countdown } = device.screens!
    // Widens the box by 0.6 on every side, so a box 6 wide gets a lens of 7.2 and a rim shows
    // around it. The lenses are painted after the pane so that it does not lie over them.
    const lens = ({ x, y, width, height }: Box, fill: string) =>
      rect(x - 0.6, y - 0.6, width + 1.2, height + 1.2, 1.6, { fill, stroke: '#000000', line: 0.5 })
    // Both labels start here, 2.4 to the right of the power lamp, so they stay aligned even if the
    // two lamps differ in width.
    const beside = powerLamp!.x + powerLamp!.width + 2.4
    // Middle of the countdown, about which the keys are symmetrical: they run from 9 left to 0.6
    // left, and from 0.6 right to 9 right. Moving the countdown in the record moves the keys with
    // it.
    const keys = countdown!.x + countdown!.width / 2
    // Two pins make one module, so eight pins give four; the pin count has to be even for a whole
    // number.
    return (
      dinHousing(device.width, device.height, device.pins.length / 2) +
      text('U<  U>', device.width / 2, 36, { size: 7.5, fill: ACCENT }) +
      recess(2.5, 43, device.width - 5, 33, 2.5, '#171D25') +
      pane(2.5, 43, device.width - 5, 33, 2.5) +
      lens(powerLamp!, '#24492F') +
      lens(protectLamp!, '#5B2326') +
      text('电源', beside, powerLamp!.y + 3, { size: 5.6, align: 'left', fill: PAPER }) +
      text('保护', beside, protectLamp!.y + 3, { size: 5.6, align: 'left', fill: PAPER }) +
      ['−', '+']
        .map(
          (sign, i) =>
            solid(keys - 9 + i * 9.6, 62.5, 8.4, 9.5, 1.5, TONES.grey) +
            text(sign, keys - 4.8 + i * 9.6, 67, { size: 7 }),
        )
        .join('')
    )
  },
  terminals: { size: 6.4 },
}

const phaseMonitor: Drawing = {
  body: ({ width, height, screens }) => {
    // Takes the corner of the box and ignores its size. The fixed offset of 6 hits the middle of a
    // box 12 by 12, so another size in the record would need another offset here.
    const lamp = ({ x, y }: Box, name: string) =>
      circle(x + 6, y + 6, 7.6, { fill: '#202A36', stroke: PAPER, line: 0.8 }) +
      circle(x + 6, y + 6, 6, { fill: '#4A5868' }) +
      circle(x + 6, y + 6, 6, { fill: LIGHT.dome, opacity: 0.7 }) +
      text(name, x + 6, y + 18, { size: 5.8 })
    // The three phase rows lie 11 apart, at 57, 68 and 79. Each wave begins 12 further right than
    // the one above, at 38, 50 and 62, which shows the phases following one another. In the path
    // the first curve rises and its mirrored continuation dips, 16 wide together, before the line
    // runs on to the right.
    return (
      dinHousing(width, height, 1) +
      solid(6, 33, width - 12, 84.5, 3, TONES.white) +
      text('断相 · 相序', width / 2 - 10, 41, { size: 7.6 }) +
      text('380V~', width - 21, 41, { size: 6.4, fill: ACCENT }) +
      groove(9, 48, width - 9, 48) +
      [YELLOW, GREEN, RED]
        .map(
          (colour, i) =>
            text(`L${i + 1}`, 17, 57 + i * 11, { size: 6.4 }) +
            path(`M24 ${57 + i * 11}H${38 + i * 12}q4 -7 8 0t8 0H${width - 14}`, { stroke: colour, line: 1.6 }),
        )
        .join('') +
      groove(9, 88, width - 9, 88) +
      lamp(screens!.powerLight!, '电源') +
      lamp(screens!.statusLight!, '相序') +
      text('绿 正常', 74, 97, { size: 5.8, fill: INK_SOFT }) +
      text('红 故障', 74, 106, { size: 5.8, fill: INK_SOFT })
    )
  },
  terminals: { size: 6.4, stacked: true },
}

/** The motor's three lines run through the openings of its current transformers; the dial sets the current in ampere. */
const motorProtector: Drawing = {
  body: (device, image) => {
    const { width, height, pins } = device
    const [x, y] = [33, 58]
    // Middles of the three openings. Housings wider than 135 shift them by 2, to 27, 67 and 107.
    const bores = [25, 65, 105].map((at) => at + (width > 135 ? 2 : 0))
    // Seven ticks run from -120 to 120 degrees in steps of 40, and the pointer at -40 meets the
    // third. The running lamp appears only on devices with more than eight pins, while the fault
    // lamp is drawn on all of them and lights for its own image.
    return (
      solid(0, 0, width, height, 4, TONES.black) +
      solid(1.5, 1.5, width - 3, 41, 2.5, TONES.light) +
      terminalBlock(device, 1.5, 96, width - 3, height - 97.5, TONES.light) +
      bores
        .map(
          (at) =>
            disc(at, 84, 9.6, TONES.dark) +
            circle(at, 84, 7, { fill: '#05080C' }) +
            circle(at, 84, 3.6, { fill: TONES.copper.fill, stroke: TONES.copper.edge }) +
            path(`M${at - 5.2} 88.6A7 7 0 0 0 ${at + 5.2} 88.6`, { stroke: PAPER, line: 0.8, opacity: 0.4 }),
        )
        .join('') +
      repeat(7, (i) => line(...polar(x, y, -120 + 40 * i, 10), ...polar(x, y, -120 + 40 * i, 12.4), PAPER, 0.9)) +
      disc(x, y, 8.8, TONES.blue) +
      line(x, y, ...polar(x, y, -40, 7), PAPER, 1.8) +
      text('2', x - 16, y + 6, { size: 6, fill: PAPER }) +
      text('80A', x + 19, y + 6, { size: 6, fill: PAPER }) +
      (pins.length > 8
        ? led(width - 42, 53, 2.4, '#2FD36B', image === 'runImg') +
          text('运行', width - 36, 53, { size: 6, align: 'left', fill: PAPER })
        : '') +
      led(width - 42, 64, 2.4, '#FF5A5F', image === 'faultImg') +
      text('故障', width - 36, 64, { size: 6, align: 'left', fill: PAPER })
    )
  },
  terminals: { size: 7.5 },
}

/**
 * The type check demands an entry for every key of the catalogue and rejects unknown ones, so a
 * new device there needs its drawing here before the code compiles.
 */
export const protectionDrawings = {
  Fuse1PSprite: fuseHolder,
  Fuse2PSprite: fuseHolder,
  Fuse3PSprite: fuseHolder,
  Fuse4PSprite: fuseHolder,
  Rcd1PNSprite: residualCurrent,
  Rcd2PSprite: residualCurrent,
  Rcd3PSprite: residualCurrent,
  Rcd3PNSprite: residualCurrent,
  Rcd4PSprite: residualCurrent,
  Surge1PProtectorSprite: surgeArrester,
  Surge2PProtectorSprite: surgeArrester,
  Surge3PProtectorSprite: surgeArrester,
  Surge4PProtectorSprite: surgeArrester,
  Ouvp2PSprite: voltageProtector,
  Ouvp4PSprite: voltageProtector,
  PhaseMonitorRelaySprite: phaseMonitor,
  MotorIntegratedProtectorNcSprite: motorProtector,
  MotorIntegratedProtectorNoSprite: motorProtector,
  MotorIntegratedProtectorNcJd8Sprite: motorProtector,
} satisfies Record<keyof typeof protection, Drawing>
