/*
 * Makes a table from picture path to finished picture, built from small helpers that each fix a
 * frame size and take drawing content or a state. `drawAll` spreads this table last, so an entry
 * here replaces one of the same path from the other tables, and a device image with that path is
 * not drawn.
 */
import { editorSprite } from '#catalogue/devices/looks.ts'
import { PANEL_PICTURES } from '#catalogue/devices/panel-pictures.ts'
import { fanBlades } from './devices/motors.ts'
import { relayPointer } from './devices/relays.ts'
import { stepperParts } from './devices/steppers.ts'
import { railThumb } from './devices/terminals.ts'
import type { Picture } from './engine/drawing.ts'
import { ACCENT, INK, PAPER, TONES } from './engine/paint.ts'
import { circle, line, path, rect, type Svg, solid } from './engine/svg.ts'

/** Source terminals in the colour of their potential: a socket ring, whose middle a wire's dot covers. */
const source = (colour: string, middle: Svg = ''): Picture => ({
  width: 15,
  height: 15,
  content:
    circle(7.5, 7.5, 7, { fill: colour, stroke: INK, line: 0.6 }) +
    circle(7.5, 7.5, 4.4, { fill: TONES.metal.fill, stroke: INK, line: 0.5 }) +
    (middle || circle(7.5, 7.5, 1.9, { fill: INK })),
})

/**
 * Each row is left end, height and right end; all are centred on 7.5 and shrink downwards: 5.2,
 * 3.2, then 1.4 wide. Joined into one non-empty string, they take the place of the default dot in
 * `source`.
 */
const earth = [
  [4.9, 7.4, 10.1],
  [5.9, 8.7, 9.1],
  [6.8, 10, 8.2],
]
  .map(([x1, y, x2]) => line(x1!, y!, x2!, y!, INK, 0.8))
  .concat(line(7.5, 4.4, 7.5, 7.4, INK, 0.8))
  .join('')

/**
 * Only the lid path differs: open, it turns by -20 degrees about its left end (2.2, 4), which
 * lifts the right end by about 4 units.
 */
const bin = (open: boolean): Picture => ({
  width: 16,
  height: 16,
  content:
    path('M3.5 5.5H12.5L11.7 14.2H4.3Z', { stroke: PAPER, line: 1.3 }) +
    line(6.6, 8, 6.8, 11.8, PAPER, 1.1) +
    line(9.4, 8, 9.2, 11.8, PAPER, 1.1) +
    path('M2.2 4H13.8M6.2 4V2.3H9.8V4', {
      stroke: PAPER,
      line: 1.3,
      cap: 'round',
      turn: open ? [-20, 2.2, 4] : undefined,
    }),
})

/**
 * Content uses the coordinates of the whole frame and lies over the tile. The margin of 4 holds
 * the tile's shadow, which reaches down to 78.3 of 80.
 */
const label = (content: Svg): Picture => ({
  width: 80,
  height: 80,
  content: solid(4, 4, 72, 72, 12, TONES.white) + content,
})

/** Pictures that belong to the panel or to several devices. */
export const LOOSE: Readonly<Record<string, Picture>> = {
  ...stepperParts,
  [PANEL_PICTURES.pinL]: source('#FF4444'),
  [PANEL_PICTURES.pinN]: source('#4169E1'),
  [PANEL_PICTURES.pinE]: source('#D1E231', earth),
  [PANEL_PICTURES.pinL1]: source('#FFCC00'),
  [PANEL_PICTURES.pinL2]: source('#008000'),
  [PANEL_PICTURES.pinL3]: source('#CC0000'),
  [PANEL_PICTURES.fan]: { width: 59, height: 59, content: fanBlades },
  'sprite-v2/relay-pointer.png': { width: 88.5, height: 88.5, content: relayPointer },
  'sprite/din-rail.png': { width: 120, height: 46, content: railThumb },
  [PANEL_PICTURES.trashOff]: bin(false),
  [PANEL_PICTURES.trashOn]: bin(true),
  [editorSprite('text')]: label(
    path('M24 27V22H56V27M40 22V58M33 58H47', { stroke: INK, line: 4.5, cap: 'round' }) +
      line(62, 20, 62, 60, ACCENT, 2.4),
  ),
  [editorSprite('picture')]: label(
    rect(16, 20, 48, 40, 5, { fill: '#DCEBFA', stroke: INK, line: 2.4 }) +
      circle(29, 32, 4.5, { fill: '#F5B50A' }) +
      path('M18 56L34 41L43 49L51 42L62 52V58H18Z', { fill: ACCENT }),
  ),
}
