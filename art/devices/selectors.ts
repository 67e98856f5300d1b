import type { selectors } from '#catalogue/devices/selectors.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, TONES } from '../engine/paint.ts'
import { circle, cylinder, disc, group, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

/** The handle stands upright in the middle position and leans towards the named side in the others. */
const ANGLES: Record<string, number> = { upImg: -45, offImg: 0, downImg: 45 }

const handle = (x: number, y: number, radius: number, image: string): Svg =>
  disc(x, y, radius + 1.5, TONES.metal) +
  disc(x, y, radius, TONES.black) +
  group(
    `rotate(${ANGLES[image]} ${x} ${y})`,
    solid(x - 5, y - radius + 1, 10, 2 * radius - 2, 4, TONES.red),
    rect(x - 1, y - radius + 3, 2, 8, 1, { fill: '#FFFFFF' }),
  )

/**
 * Names of the positions around a handle; the one it points at stands out. Like all lettering here they read upright on
 * devices that are turned to the left, as the palette places them.
 */
const positions = (x: number, y: number, radius: number, names: [string, string, string], image: string): Svg =>
  ['upImg', 'offImg', 'downImg']
    .map((position, i) => {
      const angle = ((ANGLES[position]! - 90) * Math.PI) / 180
      return text(names[i]!, x + radius * Math.cos(angle), y + radius * Math.sin(angle), {
        size: 7,
        turn: 90,
        fill: position === image ? ACCENT : INK_SOFT,
      })
    })
    .join('')

/** A stack of contact chambers on a shaft, which the handle at the right turns. */
const camSwitch = (names: [string, string, string]): Drawing => ({
  body: ({ height }, image) =>
    repeat(6, (i) => solid(-0.5 + 23.6 * i, 0, 24, height, 2, i % 2 ? TONES.light : TONES.white)) +
    cylinder(0, 34, 138, 14, 1, TONES.metal) +
    solid(136, 4, 41, height - 8, 4, TONES.light) +
    positions(156.5, 48, 20.5, names, image) +
    handle(156.5, 48, 14, image),
  terminals: { size: 7.5, turn: 90 },
})

const reversing: Drawing = {
  body: ({ width, height }, image) =>
    solid(14, 0, 126, height, 6, TONES.grey) +
    solid(18, 3, 76, 69, 3, TONES.white) +
    line(20, 37.5, 92, 37.5, TONES.light.edge, 0.6) +
    positions(width - 22, 42, 22, ['倒', '停', '顺'], image) +
    handle(width - 22, 42, 14.5, image) +
    solid(0, 26, 16, 23, 3, TONES.dark),
  terminals: { size: 8, turn: 90 },
}

/** The lever stands out on the left; the hoist's rope pulls it up or down. */
const hoistLimiter: Drawing = {
  body: ({ width, height }, image) =>
    group(
      `rotate(${{ upImg: 28, offImg: 0, downImg: -28 }[image]} 22 27.5)`,
      solid(1, 24, 24, 7, 3, TONES.metal),
      circle(4.5, 27.5, 4, { fill: ACCENT, stroke: INK, line: 0.6 }),
    ) +
    solid(18, 0, width - 18, height, 4, TONES.dark) +
    solid(20.5, 1.5, width - 22.5, 22, 2, TONES.white) +
    solid(20.5, height - 23.5, width - 22.5, 22, 2, TONES.white) +
    path('M26 27.5H34', { stroke: '#FFFFFF', line: 1.5, cap: 'round' }),
  terminals: { size: 6.2, each: (number) => (number === 7 ? { side: 'left', ink: '#FFFFFF' } : undefined) },
}

export const selectorDrawings = {
  RotaryUniversalSwitchASprite: camSwitch(['1', '0', '2']),
  RotaryUniversalSwitchBSprite: camSwitch(['1', '0', '2']),
  RotaryUniversalSwitchCSprite: camSwitch(['正', '停', '反']),
  ReversingSwitchSprite: reversing,
  LimitSwitch2Sprite: hoistLimiter,
} satisfies Record<keyof typeof selectors, Drawing>
