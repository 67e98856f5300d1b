// Line drawings on a grid of 24 by 24, live area 3 to 21. Lines take the colour of the icon that uses the glyph;
// SOFT areas take a light tint of it, SOLID ones all of it.
const SOFT = 'fill="currentColor" fill-opacity=".16"'
/**
 * The group around a glyph strokes its shapes by default. Without `stroke="none"` a dot would grow
 * by half the line: radius 1.7 under a line of 1.7 would come out as 2.55. Where a filled shape
 * should keep its outline, as in `starFilled` and `video`, the glyph sets the fill alone.
 */
const SOLID = 'fill="currentColor" stroke="none"'

/**
 * `more` is pasted in as further attributes. Left out, the shape inherits from the group that
 * `drawGlyph` writes, which means no fill and a line in the current colour. What is given here
 * wins over the inherited value. Nothing is escaped, so neither argument may contain markup
 * characters of its own, such as a double quote inside `d`.
 */
const path = (d: string, more = '') => `<path d="${d}" ${more}/>`
/**
 * The radius is measured to the middle of the line, and half the line's width lies outside it. The
 * large ring of radius 8.7 about 12 therefore has its line centred on 3.3 and 20.7 and reaches a
 * little further out.
 */
const circle = (x: number, y: number, r: number, more = '') => `<circle cx="${x}" cy="${y}" r="${r}" ${more}/>`
/**
 * x and y are the top left corner. `round` comes before `more`, so a box that wants a fill must
 * spell out its rounding even when it is the usual 1.5. A rounding of half the height gives half
 * circles at the ends: the toggles are 10 high with 5.
 */
const box = (x: number, y: number, width: number, height: number, round = 1.5, more = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" ${more}/>`

/**
 * A page from 5.5 to 19 across and 3 to 21 down, its upper right corner cut from 14.5, 3 to 19,
 * 7.5. The fold is not part of it: `quiz`, `library`, `ladderLibrary` and `report` each draw it
 * with the same `M14 3.2V8h4.8`, which must follow if the corner moves.
 */
const SHEET = 'M5.5 4.5A1.5 1.5 0 0 1 7 3h7.5L19 7.5v12a1.5 1.5 0 0 1-1.5 1.5H7a1.5 1.5 0 0 1-1.5-1.5z'
/**
 * The outline is left open at the top because the lid is drawn separately, flat in `bin` and
 * tilted in `binOpen`. A fill closes an open path by itself, so the tint still ends in a straight
 * edge at 8.5, without a line there.
 */
const BIN = 'M6 8.5l.9 11a1.6 1.6 0 0 0 1.6 1.5h7a1.6 1.6 0 0 0 1.6-1.5l.9-11M10 11.5v6M14 11.5v6'
/**
 * Ends at x 12 and leaves the right half free for the waves or the cross. Since both sound glyphs
 * share it, the speaker stays in place when one replaces the other.
 */
const SPEAKER = 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5z'
/**
 * Finished markup, unlike the path data around it, so it is joined on and not passed to `path`. It
 * needs the helpers and fills above to be defined before it. The body's top edge lies at 10.5,
 * where both shackles start at x 8; the closed one comes down again at x 16, the open one stops in
 * the air at 15.7, 5.5.
 */
const LOCK_BODY = box(5, 10.5, 14, 10.5, 2, SOFT) + circle(12, 15, 1.2, SOLID) + path('M12 15.5v2')
/**
 * One outline for three glyphs that differ in their fill alone: tinted, empty or full. The full
 * one keeps its line too, so it is as large as the empty one, and a mark that switches between
 * them does not jump.
 */
const STAR = 'M12 3.4l2.6 5.4 5.9.8-4.3 4.1 1 5.9L12 16.8l-5.2 2.8 1-5.9-4.3-4.1 5.9-.8z'
/**
 * The body fills 4 to 20 both ways, with the upper right corner cut by 4. The label in `save` ends
 * on the bottom line at y 20, so the two have to be changed together.
 */
const FLOPPY = 'M4 5.5A1.5 1.5 0 0 1 5.5 4H16l4 4v10.5a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18.5z'
/**
 * Two mirrored pages that meet at x 12, from 6.4 at the top to 20 at the bottom. The spine in
 * `book` is drawn between just these two points.
 */
const BOOK = 'M12 6.4C10 4.9 7 4.4 3.5 4.6v13.6c3.5-.2 6.5.3 8.5 1.8 2-1.5 5-2 8.5-1.8V4.6C17 4.4 14 4.9 12 6.4z'

/**
 * Each entry is a piece of SVG without a position, line width or colour; `drawGlyph` adds these,
 * so an entry works at any size. Shapes are painted in the order they are joined. Strokes such as
 * `M8 8.5h.1` are dots: the line is almost without length, and the round caps make it a spot as
 * wide as the line. `check` and `repeat` hold their own copies of the same shield, so a change to
 * one does not reach the other.
 */
export const GLYPHS = {
  home:
    path('M4.5 10.2 12 4l7.5 6.2V19a1.5 1.5 0 0 1-1.5 1.5H6A1.5 1.5 0 0 1 4.5 19z', SOFT) +
    path('M13 10.2l-2.8 3.9h3.6L11 18'),
  /** Between the two lines of a supply hang a contact and a lamp. */
  circuit:
    path('M4 3v18M20 3v18M4 8h4.5L14 4.6M15 8h5M4 16.5h4.4M15.6 16.5H20') +
    circle(12, 16.5, 3.6, SOFT) +
    path('M9.5 14l5 5M14.5 14l-5 5'),
  quiz: path(SHEET, SOFT) + path('M14 3.2V8h4.8M8.5 12.5l1.2 1.2 2.2-2.4M14 12.5h2M8.5 17l1.2 1.2 2.2-2.4M14 17h2'),
  user: circle(12, 8, 4, SOFT) + path('M4.5 20.5c.4-4.3 3.2-6.5 7.5-6.5s7.1 2.2 7.5 6.5z', SOFT),
  pencil:
    path('M4 20l1-4.5L16 4.5a1.7 1.7 0 0 1 2.4 0l1.1 1.1a1.7 1.7 0 0 1 0 2.4L8.5 19z', SOFT) +
    path('M13.8 6.7l3.5 3.5'),
  house:
    path('M3.5 11.5 12 4.5l8.5 7M6 10v9a1.5 1.5 0 0 0 1.5 1.5h9A1.5 1.5 0 0 0 18 19v-9') +
    circle(12, 14, 3.2, SOFT) +
    path('M10.9 13.2v1.6M13.1 13.2v1.6'),
  /** A motor on its feet. */
  motor:
    box(4, 7, 12.5, 10, 2, SOFT) +
    path('M16.5 10h2v4h-2M18.5 12H21M7.5 7v10M10.3 7v10M13 7v10M5.5 17v3M15 17v3M4 20h12.5M8.5 7V4.5h4V7'),
  /** Two rungs between the rails: a contact and a coil. */
  ladder:
    path('M4 3.5v17M20 3.5v17M4 8h4M10.5 8H20M8 5.5v5M10.5 5.5v5M4 16h4M10.5 16H13M8 13.5v5M10.5 13.5v5M18.5 16H20') +
    path('M14.5 13.5a4 4 0 0 0 0 5M17 13.5a4 4 0 0 1 0 5'),
  /** The same with a coil as a box and a closed contact. */
  ladderBox:
    path('M4 3.5v17M20 3.5v17M4 8h3.5M10 8h3M17.5 8H20M7.5 5.5v5M10 5.5v5M4 16h3.5M10 16h10M7.5 13.5v5M10 13.5v5') +
    box(13, 5.5, 4.5, 5, 0.6, SOFT),
  /** Three terminals joined by wires. */
  share:
    path('M8.3 10.8l7.4-4M8.3 13.2l7.4 4') +
    circle(6, 12, 2.7, SOFT) +
    circle(18, 5.7, 2.7, SOFT) +
    circle(18, 18.3, 2.7, SOFT),
  library:
    path(SHEET, SOFT) +
    path('M14 3.2V8h4.8M8 13h2.2M13.8 13H16.5M10.2 13l3.3-2.3') +
    path('M8 17h1.6M14.4 17h2.1') +
    box(9.6, 15.6, 4.8, 2.8, 0.4),
  ladderLibrary:
    path(SHEET, SOFT) +
    path('M14 3.2V8h4.8M8.3 10.5v8M16.2 10.5v8M8.3 14.5h2.6M13.4 14.5h2.8M10.9 12.6v3.8M13.4 12.6v3.8'),
  schematic:
    path('M3.5 7h4M11 7h9.5M7.5 7l3.8-3M3.5 17H8M16 17h4.5M20.5 7v10') +
    box(8, 14, 8, 6, 0.8, SOFT) +
    circle(3.5, 7, 1, SOLID) +
    circle(3.5, 17, 1, SOLID),
  badge:
    box(4, 5, 16, 14.5, 2, SOFT) +
    circle(9, 11, 2.1) +
    path('M5.8 16.8c.3-1.9 1.5-2.7 3.2-2.7s2.9.8 3.2 2.7M14.5 10h3M14.5 13h3M10 5V3.5h4V5'),
  more: circle(5.5, 12, 1.7, SOLID) + circle(12, 12, 1.7, SOLID) + circle(18.5, 12, 1.7, SOLID),
  lock: LOCK_BODY + path('M8 10.5V8a4 4 0 0 1 8 0v2.5'),
  unlock: LOCK_BODY + path('M8 10.5V7a4 4 0 0 1 7.7-1.5'),
  switchNext: path('M4 8.5h14.5M15 5l3.5 3.5L15 12M20 15.5H5.5M9 12l-3.5 3.5L9 19'),
  undo: path('M8.5 5 4.5 9l4 4M4.5 9H14a5.2 5.2 0 0 1 0 10.4H8'),
  redo: path('M15.5 5l4 4-4 4M19.5 9H10a5.2 5.2 0 0 0 0 10.4h6'),
  add: circle(12, 12, 8.7, SOFT) + path('M12 7.8v8.4M7.8 12h8.4'),
  check:
    path('M12 3.3l7.5 2.7v5.4c0 4.6-3 7.8-7.5 9.4-4.5-1.6-7.5-4.8-7.5-9.4V6z', SOFT) + path('M8.4 12l2.6 2.6 4.7-5'),
  save: path(FLOPPY, SOFT) + path('M8 4v4.5h7V4M7.5 20v-6.5h9V20'),
  rotate: path('M19.5 12a7.5 7.5 0 1 1-2.4-5.5M17.5 3v3.9h-3.9') + box(9.5, 9.5, 5, 5, 0.8, SOFT),
  copy:
    path('M15.5 8.5V5A1.5 1.5 0 0 0 14 3.5H5A1.5 1.5 0 0 0 3.5 5v9A1.5 1.5 0 0 0 5 15.5h3.5') +
    box(8.5, 8.5, 12, 12, 1.5, SOFT),
  copyGroup:
    path('M15.5 6.5V5A1.5 1.5 0 0 0 14 3.5H5A1.5 1.5 0 0 0 3.5 5v9A1.5 1.5 0 0 0 5 15.5h1.5') +
    box(8.5, 8.5, 12, 12, 1.5, 'stroke-dasharray="2.4 1.6"') +
    circle(12.2, 14.5, 1.6, SOFT) +
    circle(17, 14.5, 1.6, SOFT),
  bin: path(`${BIN}`, SOFT) + path('M4 6.5h16M9 6.5V5a1.5 1.5 0 0 1 1.5-1.5h3A1.5 1.5 0 0 1 15 5v1.5'),
  binOpen:
    path(BIN, SOFT) + path('M4.2 5.8 19.6 3M9.3 4.9l-.2-1.3a1.2 1.2 0 0 1 1-1.4l2.7-.5a1.2 1.2 0 0 1 1.4 1l.2 1.3'),
  /** A broom. */
  clear:
    path('M19.5 3.5l-6.5 7.3') +
    path('M10 9.3l4.8 4.2c-1.2 2.8-3.3 5.3-6.3 7L3.5 16c3-1.3 5.2-3.8 6.5-6.7z', SOFT) +
    path('M6.2 18.3l2-2.3M16.5 20.5h4'),
  soundOn: path(SPEAKER, SOFT) + path('M15 9.2a4 4 0 0 1 0 5.6M17.6 6.6a7.6 7.6 0 0 1 0 10.8'),
  soundOff: path(SPEAKER, SOFT) + path('M15.5 9.5l5 5M20.5 9.5l-5 5'),
  toggleOn: box(3, 7, 18, 10, 5, SOFT) + circle(16, 12, 3, SOLID),
  toggleOff: box(3, 7, 18, 10, 5) + circle(8, 12, 3),
  back: path('M14.5 5l-7 7 7 7'),
  fitPage:
    box(8, 8, 8, 8, 1, SOFT) +
    path(
      'M3.5 8V5A1.5 1.5 0 0 1 5 3.5h3M16 3.5h3A1.5 1.5 0 0 1 20.5 5v3M20.5 16v3a1.5 1.5 0 0 1-1.5 1.5h-3M8 20.5H5A1.5 1.5 0 0 1 3.5 19v-3',
    ),
  fitWidth: path('M3.5 4.5v15M20.5 4.5v15M6.5 12h11M9.5 9l-3 3 3 3M14.5 9l3 3-3 3'),
  play: circle(12, 12, 8.7) + path('M10 8.3l5.8 3.7-5.8 3.7z', SOFT),
  eye: path('M2.8 12C5 8.2 8.2 6 12 6s7 2.2 9.2 6c-2.2 3.8-5.4 6-9.2 6s-7-2.2-9.2-6z', SOFT) + circle(12, 12, 2.8),
  table: box(3.5, 4.5, 17, 15, 1.5) + path('M3.5 9.5h17M9 9.5v10M3.5 14.5h17') + box(3.5, 4.5, 17, 5, 1.5, SOFT),
  code: path('M8 7.5 3.5 12 8 16.5M16 7.5l4.5 4.5-4.5 4.5M13.7 5l-3.4 14'),
  swap: path('M4 9a8.2 8.2 0 0 1 14.5-2.3M20 15A8.2 8.2 0 0 1 5.5 17.3M18.8 3v4h-4M5.2 21v-4h4'),
  /** A contact with a second one beside it. */
  parallel: path(
    'M3.5 8h6.8M13.7 8h6.8M10.3 5.2v5.6M13.7 5.2v5.6M6.5 8v8.5h3.8M17.5 8v8.5h-3.8M10.3 13.7v5.6M13.7 13.7v5.6',
  ),
  target: circle(12, 12, 8.7) + circle(12, 12, 4.8, SOFT) + circle(12, 12, 1.3, SOLID),
  flag: path('M6 21V3.8') + path('M6 4.5h11.5l-2.3 4 2.3 4H6z', SOFT),
  warning: path('M12 4 21 19.5H3z', SOFT) + path('M12 10v4.5') + circle(12, 17, 0.9, SOLID),
  wrongBook:
    path('M5 5.5A2 2 0 0 1 7 3.5h12v17H7a2 2 0 0 1-2-2zM5 18.5a2 2 0 0 1 2-2h12', SOFT) +
    path('M10 7.5l4.5 4.5M14.5 7.5 10 12'),
  report: path(SHEET, SOFT) + path('M14 3.2V8h4.8M8.8 17.5v-3M12 17.5v-6M15.2 17.5v-4.5'),
  star: path(STAR, SOFT),
  starOutline: path(STAR),
  starFilled: path(STAR, 'fill="currentColor"'),
  idea:
    path('M9 16.8c0-1.5-3-3.2-3-7a6 6 0 0 1 12 0c0 3.8-3 5.5-3 7z', SOFT) +
    path('M9.5 19.3h5M10.5 21.5h3M12 16.5v-4.5l-1.8-1.8M12 12l1.8-1.8'),
  filter: path('M4 4.5h16l-6.2 7.5v6l-3.6 2V12z', SOFT),
  examClock:
    path('M11 20.5H7A1.5 1.5 0 0 1 5.5 19V4.5A1.5 1.5 0 0 1 7 3h9.5A1.5 1.5 0 0 1 18 4.5v6M9 7.5h5.5M9 11.5h3') +
    circle(16, 16.5, 4.5, SOFT) +
    path('M16 14v2.7l1.8 1'),
  repeat:
    path('M12 3.3l7.5 2.7v5.4c0 4.6-3 7.8-7.5 9.4-4.5-1.6-7.5-4.8-7.5-9.4V6z', SOFT) +
    path('M15.5 10.2A3.9 3.9 0 1 0 15.8 13M15.8 7.8v2.7h-2.7'),
  list: box(4, 3.5, 16, 17, 2, SOFT) + path('M8 8.5h.1M8 12h.1M8 15.5h.1M11 8.5h5.5M11 12h5.5M11 15.5h5.5'),
  chat:
    path(
      'M10 4C6.1 4 3 6.5 3 9.7c0 1.8 1 3.3 2.6 4.4L5 16.5l2.7-1.3c.7.2 1.5.3 2.3.3 3.9 0 7-2.6 7-5.8S13.9 4 10 4z',
      SOFT,
    ) + path('M18 10.8c1.8.9 3 2.4 3 4.1 0 1.5-.8 2.8-2.2 3.7l.5 1.9-2.2-1c-.5.1-1.1.2-1.6.2-2.2 0-4.1-1-5-2.5'),
  picture: box(3.5, 3.5, 17, 17, 2.5, SOFT) + circle(8.8, 8.8, 1.7) + path('M3.5 17l4.7-4.2 3.6 3.2 4-4.5 4.7 4.7'),
  key: circle(8, 12, 4.2, SOFT) + path('M12.2 12H21M18 12v3.5M15 12v2.5'),
  bolt: path('M13.5 2.8 5.5 13.5h5.3l-1.3 7.7 8-10.9h-5.4z', SOFT),
  meter: box(3.5, 4.5, 17, 15, 2) + path('M6.5 14a5.5 5.5 0 0 1 11 0z', SOFT) + path('M12 14l2.8-3.6M10 17h4'),
  contactor:
    box(5, 3.5, 14, 17, 1.5, SOFT) +
    path('M8.5 6.5h.1M12 6.5h.1M15.5 6.5h.1M8.5 17.5h.1M12 17.5h.1M15.5 17.5h.1') +
    box(8, 9.5, 8, 5, 0.8),
  drive: box(5, 3, 14, 18, 1.5) + box(8, 6, 8, 4, 0.6, SOFT) + path('M8 16c1-3 2.5-3 4 0s3 3 4 0'),
  /** A fault under the magnifying glass. */
  search: circle(10.5, 10.5, 7, SOFT) + path('M15.7 15.7l4.8 4.8M11.3 6.8 8.6 10.6h3.8l-2.7 3.7'),
  gear:
    circle(12, 12, 3) +
    path(
      'M10.3 3.5h3.4l.5 2.4 1.7 1 2.3-.8 1.7 3-1.8 1.6v2.6l1.8 1.6-1.7 3-2.3-.8-1.7 1-.5 2.4h-3.4l-.5-2.4-1.7-1-2.3.8-1.7-3 1.8-1.6v-2.6L4.1 9.1l1.7-3 2.3.8 1.7-1z',
      SOFT,
    ),
  headset:
    path('M4.5 14v-2a7.5 7.5 0 0 1 15 0v2') +
    box(3.5, 13, 4, 6, 1.5, SOFT) +
    box(16.5, 13, 4, 6, 1.5, SOFT) +
    path('M18.5 19c0 1.5-1.5 2.2-4.5 2.2'),
  video: box(3.5, 5, 17, 14, 2, SOFT) + path('M10 9.2l5 2.8-5 2.8z', 'fill="currentColor"'),
  question:
    circle(12, 12, 8.7, SOFT) + path('M9.6 9.6a2.4 2.4 0 1 1 3.6 2.1c-.8.5-1.2 1-1.2 1.9') + circle(12, 16.6, 1, SOLID),
  info: circle(12, 12, 8.7, SOFT) + path('M12 11.2v5') + circle(12, 8, 1, SOLID),
  history: path('M4 12a8 8 0 1 0 2.4-5.7M4.2 3.8v3.4h3.4M12 7.8V12l3 2'),
  update: path('M12 3.8v10.5M7.8 10.2l4.2 4.2 4.2-4.2M4.5 16.5V19a1.5 1.5 0 0 0 1.5 1.5h12a1.5 1.5 0 0 0 1.5-1.5v-2.5'),
  invite: circle(10, 8, 3.8, SOFT) + path('M3.5 20c.3-4 2.8-6 6.5-6 1.6 0 3 .4 4 1.1M17.5 14v6M14.5 17h6'),
  phone: box(7, 3, 10, 18, 2, SOFT) + path('M10.8 18h2.4'),
  book: path(BOOK, SOFT) + path('M12 6.4V20'),
} as const

/**
 * The names follow from the table, so a new entry can be used at once, and a misspelt or removed
 * one fails the type check wherever a `Glyph` is expected, such as in the icon list and in
 * `drawGlyph`.
 */
export type Glyph = keyof typeof GLYPHS
