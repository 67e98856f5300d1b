// Wide pictures with a headline, the default pictures of people and shared works, and the app's own mark.
import type { Picture } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, PAPER, TONES } from '../engine/paint.ts'
import { circle, group, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'
import { drawGlyph } from './icons.ts'
import { coil, contact } from './onboarding.ts'
import { place, wire } from './stage.ts'

/**
 * Laid over ACCENT at 35 percent, so the ground shows a darker shade of it rather than this colour
 * itself. The dark part has a slanted left edge: at a width of 360 it runs from 187.2 at the top
 * to 144 at the bottom.
 */
const NIGHT = '#0A4FAF'

/** Squared paper in the app's blue. */
const ground = (width: number, height: number): Svg =>
  rect(0, 0, width, height, 0, { fill: ACCENT }) +
  path(`M${width * 0.52} 0H${width}V${height}H${width * 0.4}Z`, { fill: NIGHT, opacity: 0.35 }) +
  repeat(Math.floor(width / 15), (i) => line(15 * (i + 1), 0, 15 * (i + 1), height, PAPER, 0.5, { opacity: 0.09 })) +
  repeat(Math.floor(height / 15), (i) => line(0, 15 * (i + 1), width, 15 * (i + 1), PAPER, 0.5, { opacity: 0.09 }))

/**
 * Both lines start at x 22 and are given no width to keep to. The drawings on the banners begin a
 * little past x 200, so a longer title has to be checked against them.
 */
const headline = (title: string, subtitle: string): Svg =>
  text(title, 22, 58, { size: 23, align: 'left', fill: PAPER }) +
  text(subtitle, 22, 88, { size: 12.5, align: 'left', fill: '#D9E9FF' })

/**
 * Content comes last and covers ground and headline where they meet. It is not moved or scaled
 * here, so it must already be drawn in the banner's own 360 by 150 units.
 */
const banner = (title: string, subtitle: string, content: Svg): Picture => ({
  width: 360,
  height: 150,
  content: ground(360, 150) + headline(title, subtitle) + content,
})

const breaker = place('Air2PSwitchSprite', 'onImg', 214, 14, 0.74)
const contactor = place('HomeAc2NoContactorSprite', 'defaultImg', 292, 30, 0.84)
/**
 * The devices come first so that the wires lie over their terminals. The ends follow the pins, but
 * the bends are fixed: the last wire drops to 112, climbs at x 274 between breaker and contactor,
 * and crosses at 20. Whoever moves a device must move these numbers too. Three pictures share this
 * drawing.
 */
const wiring: Svg =
  breaker.svg +
  contactor.svg +
  wire([{ x: breaker.pin(2).x, y: 0 }, breaker.pin(2)], '#FF6B6B', true) +
  wire([{ x: breaker.pin(1).x, y: 0 }, breaker.pin(1)], '#9DC4FF', true) +
  wire(
    [
      breaker.pin(3),
      { x: breaker.pin(3).x, y: 112 },
      { x: 274, y: 112 },
      { x: 274, y: 20 },
      { x: contactor.pin(3).x, y: 20 },
      contactor.pin(3),
    ],
    '#FF6B6B',
    true,
  )

/**
 * The triangle reaches from 34.5 to 44.5, which puts its centre of gravity at about 37.8, close to
 * the circle's 38. Centred by its edges it would seem to sit too far left.
 */
const playButton: Svg =
  circle(38, 120, 12, { fill: PAPER }) +
  path('M34.5 113.5L44.5 120L34.5 126.5Z', { fill: ACCENT, stroke: ACCENT, line: 1 })

/**
 * Runs from rail to rail, 0 to 200. A contact's second plate stands 18 to the right of its first,
 * so the line goes on at 48 and 102. Around the coil, the line ends at 152 and 175 reach slightly
 * into its arcs and leave no gap.
 */
const rung = (y: number, names: [string, string, string]): Svg =>
  line(0, y, 30, y, INK, 3) +
  contact(30, y, names[0], true, INK) +
  line(48, y, 84, y, INK, 3) +
  contact(84, y, names[1], true, INK) +
  line(102, y, 152, y, INK, 3) +
  coil(150, y, names[2], true, INK) +
  line(175, y, 200, y, INK, 3)

/**
 * The white panel reaches 8 past the left rail and the scaling shrinks it with the rest: its 216
 * by 188 become about 143 by 124, which fits the banner's height of 150.
 */
const ladder: Svg = group(
  'translate(206 18) scale(0.66)',
  solid(-8, -8, 216, 188, 12, TONES.white),
  line(0, 8, 0, 164, INK, 4),
  line(200, 8, 200, 164, INK, 4),
  rung(58, ['I0.0', 'I0.1', 'Q0.0']),
  rung(132, ['Q0.0', 'T37', 'Q0.1']),
)

/**
 * The glyph's square of 106 is centred on the panel, with 12 free at the sides and 6 above and
 * below.
 */
const schematic: Svg = solid(212, 16, 130, 118, 9, TONES.white) + drawGlyph('schematic', 224, 22, 106, ACCENT)

/** A V whose second stroke strikes like a flash. */
const mark = (x: number, y: number, size: number, fill: string): Svg =>
  group(
    `translate(${x} ${y}) scale(${size / 100})`,
    path('M4 12H29L46 62L59 40H49L68 4H96L81 30H95L54 96H36Z', { fill, stroke: fill, line: 3 }),
  )

/**
 * The frame's line is 4 wide and centred on an edge 2 inside the picture, so it fills 0 to 96
 * exactly. With a smaller inset the picture's border would cut it.
 */
const logo: Picture = {
  width: 96,
  height: 96,
  content: rect(2, 2, 92, 92, 24, { stroke: PAPER, line: 4 }) + mark(19, 18, 60, PAPER),
}

/** For the phone's home screen, which cuts its own shape out of the square. */
const appIcon = (size: number): Picture => ({
  width: size,
  height: size,
  content: group(`scale(${size / 100})`, rect(0, 0, 100, 100, 0, { fill: ACCENT }), mark(24, 23, 54, PAPER)),
})

/**
 * The shoulders end at 16 and 80, practically on the rim of the disc, and their lower edge is an
 * arc with the disc's radius of 48. Change one radius without the other and they stick out or
 * leave a gap.
 */
const avatar: Picture = {
  width: 96,
  height: 96,
  content:
    circle(48, 48, 48, { fill: '#DCEBFA' }) +
    circle(48, 38, 17, { fill: '#7FA8D6' }) +
    path('M16 83.5C20 66 32 59 48 59S76 66 80 83.5A48 48 0 0 1 16 83.5Z', { fill: '#7FA8D6' }),
}

/**
 * The shared wiring is scaled by 0.88 and shifted, so its supply wires, which start at y 0, begin
 * here at 104, below the second line of text.
 */
const share: Picture = {
  width: 300,
  height: 240,
  content:
    ground(300, 240) +
    mark(24, 22, 44, PAPER) +
    text('Voltrune', 76, 46, { size: 26, align: 'left', fill: PAPER }) +
    text('邀请好友，一起学习电工接线', 24, 88, { size: 14, align: 'left', fill: '#D9E9FF' }) +
    group('translate(-14 104) scale(0.88)', wiring) +
    group(
      'translate(24 124)',
      rect(0, 0, 96, 30, 15, { fill: PAPER }),
      text('开始接线', 48, 15, { size: 13, fill: ACCENT }),
    ),
}

/**
 * The second of the four answers is the chosen one. The clock is painted after the sheet and hides
 * its lower right corner; its ticks are one short line turned by 0, 90, 180 and 270 degrees about
 * the clock's centre.
 */
const examPaper: Picture = {
  width: 160,
  height: 160,
  content:
    solid(30, 10, 88, 120, 8, TONES.white) +
    rect(30.5, 24, 87, 4, 0, { fill: ACCENT }) +
    repeat(4, (i) =>
      circle(45, 48 + 20 * i, 5, { fill: i === 1 ? ACCENT : PAPER, stroke: i === 1 ? ACCENT : INK_SOFT, line: 1.5 }),
    ) +
    repeat(4, (i) => line(58, 48 + 20 * i, i % 2 ? 94 : 104, 48 + 20 * i, '#A9B4C0', 4)) +
    circle(112, 116, 32, { fill: PAPER, stroke: ACCENT, line: 6 }) +
    repeat(4, (i) => line(112, 90, 112, 94, INK_SOFT, 2.5, { turn: [90 * i, 112, 116] })) +
    path('M112 98V117L124 124', { stroke: INK, line: 4.5, cap: 'round' }),
}

/** The button's text is part of the picture. */
const appleButton: Picture = {
  width: 280,
  height: 44,
  content:
    rect(0, 0, 280, 44, 22, { fill: '#000000' }) +
    drawGlyph('key', 66, 11, 22, PAPER) +
    text('通过 Apple 登录', 98, 22, { size: 16, align: 'left', fill: PAPER }),
}

/**
 * The keys are the paths of the files. Two of them share one logo object, so a change to it shows
 * in both. The icon sizes 64 and 192 are a third of the numbers in their file names, which fits
 * three pixels a unit.
 */
export const banners: Readonly<Record<string, Picture>> = {
  'banner/banner-video.png': banner('实物接线教学', '实物电路，接上就能跑', wiring + playButton),
  'banner/plc-banner2.jpg': banner('PLC 编程仿真', '梯形图，边写边调', ladder),
  'banner/banner-schema.png': banner('可运行原理图', '画得出，更跑得通', schematic),
  'icon/study-center-banner.jpg': {
    width: 375,
    height: 150,
    content: ground(375, 150) + group('translate(15 0)', wiring),
  },
  'icon/log-white-r.png': logo,
  '/static/img/logo-white.png': logo,
  '/static/app/icon/app-192.png': appIcon(64),
  '/static/app/icon/app-576.png': appIcon(192),
  '/static/img/avatar.png': avatar,
  '/static/img/share.png': share,
  'icon/mock-exam-img.png': examPaper,
  '/static/app/icon/sign-in-with-apple.png': appleButton,
}
