import type { protection } from '#catalogue/devices/protection.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, GREEN, INK, INK_SOFT, PAPER, RED, TONES, YELLOW } from '../engine/paint.ts'
import { circle, disc, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'
import { columns, dinHousing, linkedToggles } from './din-rail.ts'

/** The drawer of a fuse holder with the cartridge's sign on it. */
const fuseHolder: Drawing = {
  body: (device) => {
    const poles = columns(device)
    return (
      dinHousing(device.width, device.height, poles.length) +
      poles
        .map(
          (x) =>
            solid(x - 9, 31, 18, 44, 2, TONES.white) +
            solid(x - 7, 33, 14, 8, 2, TONES.dark) +
            line(x, 45, x, 71, INK, 1.1) +
            rect(x - 3.4, 50, 6.8, 16, 0.8, { fill: PAPER, stroke: INK, line: 1.1 }) +
            line(x, 50, x, 66, INK, 1.1),
        )
        .join('')
    )
  },
}

/** The test button that every residual-current device has. */
const testButton = (x: number, y: number): Svg => disc(x, y, 6.5, TONES.yellow) + text('T', x, y, { size: 7.5 })

const residualCurrent: Drawing = {
  body: (device, image) => {
    const poles = columns(device)
    const modules = Math.round(device.width / 29)
    const beside = device.width - 14.5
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

const bolt = (x: number, y: number): Svg =>
  path(`M${x + 2} ${y - 8}L${x - 4.5} ${y + 1.5}H${x - 0.5}L${x - 2} ${y + 8}L${x + 4.5} ${y - 1.8}H${x + 0.6}Z`, {
    fill: YELLOW,
    stroke: INK,
    line: 0.5,
  })

/** Plug-in arresters, each with a green window while it is good. */
const surgeArrester: Drawing = {
  body: (device) => {
    const modules = device.pins.length - 1
    const pitch = device.width / modules
    return (
      dinHousing(device.width, device.height, modules) +
      solid(0, device.height - 29, device.width, 29, 2.5, TONES.white) +
      repeat(modules, (i) => {
        const x = pitch * (i + 0.5)
        return (
          solid(x - 10.5, 30, 21, 46, 2, TONES.dark) +
          bolt(x, 45) +
          rect(x - 5, 60, 10, 7, 1, { fill: GREEN, stroke: PAPER, line: 0.7 })
        )
      })
    )
  },
}

/** Seats for the two lamps and the countdown, which the panel draws. */
const voltageProtector: Drawing = {
  body: (device) => {
    const { powerLamp, protectLamp, countdown } = device.screens!
    const seat = (
      { x, y, width, height }: { x: number; y: number; width: number; height: number },
      margin: number,
      fill: string,
    ) => rect(x - margin, y - margin, width + 2 * margin, height + 2 * margin, 2, { fill, stroke: INK_SOFT, line: 0.7 })
    const beside = powerLamp!.x + powerLamp!.width + 3
    return (
      dinHousing(device.width, device.height, device.pins.length / 2) +
      solid(0, 30, device.width, 47, 2, TONES.white) +
      text('U< U>', device.width / 2, 38.5, { size: 8, fill: ACCENT }) +
      seat(countdown!, 1.5, '#F4E9D8') +
      seat(powerLamp!, 0.6, '#34513D') +
      seat(protectLamp!, 0.6, '#5B3335') +
      text('电源', beside, powerLamp!.y + 3, { size: 5.8, align: 'left' }) +
      text('保护', beside, protectLamp!.y + 3, { size: 5.8, align: 'left' })
    )
  },
  terminals: { size: 6.4 },
}

const phaseMonitor: Drawing = {
  body: ({ width, height, screens }) => {
    const { x, y } = screens!.statusLight!
    return (
      dinHousing(width, height, 1) +
      solid(6, 32, width - 12, 82, 3, TONES.dark) +
      [RED, GREEN, YELLOW].map((colour, i) => line(20, 41 + i * 6, width - 20, 41 + i * 6, colour, 2)).join('') +
      path(`M${width - 20} 37.5L${width - 14} 47L${width - 20} 56.5`, { stroke: PAPER, line: 1.6 }) +
      circle(x + 6, y + 6, 8, { fill: '#151B23', stroke: '#7D8997', line: 0.8 })
    )
  },
  terminals: { size: 6.4, stacked: true },
}

/** The motor's three lines run through the sensing windows; the dial sets the current. */
const motorProtector: Drawing = {
  body: ({ width, height }) => {
    const dial = (x: number, name: string) =>
      disc(x, 64, 10, TONES.metal) + line(x, 64, x + 4, 57, INK, 1.8) + text(name, x, 80, { size: 6.5, fill: PAPER })
    return (
      solid(0, 0, width, height, 4, TONES.white) +
      solid(3, 43, width - 6, 46, 3, TONES.steel) +
      [22, 62, 102].map((x) => path(`M${x + 5} 89V96`, { stroke: INK_SOFT, line: 1 })).join('') +
      dial(24, '电流') +
      dial(width - 24, '延时') +
      [46, 92].map((x) => circle(x, 50, 2, { fill: '#5B3335', stroke: INK, line: 0.5 })).join('')
    )
  },
  terminals: { size: 7.5 },
}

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
