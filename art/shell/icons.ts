/*
 * Builds a table from file path to finished icon. A row of ICONS joins a path to a glyph and to a
 * named style, and `draw` turns the two into a square picture, on a coloured tile if the style has
 * one. The table is filled once, when the module loads. `drawGlyph` does the actual placing and
 * colouring and is exported as well, so that larger pictures can set a bare glyph among their own
 * shapes.
 */
import type { Picture } from '../engine/drawing.ts'
import { ACCENT, AMBER, GREEN, INK, INK_SOFT, PAPER, RED } from '../engine/paint.ts'
import { rect, type Svg } from '../engine/svg.ts'
import { GLYPHS, type Glyph } from './glyphs.ts'

interface Style {
  /** Width and height on the screen. */
  size: number
  /**
   * Reaches the glyph as `currentColor`, for lines, tints and solid areas alike. With a tile this
   * is the light colour on top, and the strong colour belongs to the tile.
   */
  color: string
  /** A rounded tile behind the glyph. */
  tile?: string
}

/**
 * `satisfies` checks each entry against Style but keeps the keys as literal names, so that a row
 * in ICONS with an unknown style does not compile. A type annotation with Record<string, Style>
 * would lose that.
 */
const STYLES = {
  tab: { size: 24, color: INK_SOFT },
  tabSelected: { size: 24, color: ACCENT },
  /** For light bars and menus. */
  tool: { size: 24, color: INK },
  danger: { size: 24, color: RED },
  /** For buttons and bars in the app's blue or another strong colour. */
  onColor: { size: 24, color: PAPER },
  blue: { size: 24, color: ACCENT },
  amber: { size: 24, color: AMBER },
  /** Large drawings on the cards of the home page. */
  card: { size: 48, color: ACCENT },
  blueTile: { size: 48, color: PAPER, tile: ACCENT },
  greenTile: { size: 48, color: PAPER, tile: GREEN },
  amberTile: { size: 48, color: PAPER, tile: AMBER },
  redTile: { size: 48, color: PAPER, tile: RED },
} satisfies Record<string, Style>

/**
 * The prefixes end in a slash and become part of the keys as they stand. Two begin with a slash
 * and two do not, and the keys keep that difference.
 */
const IMG = '/static/img/icon/'
const APP = '/static/app/icon/'
const SCHEMATIC = 'pages/schema-editor/static/'
const PLC = 'pages/plc-editor/static/'

/**
 * One glyph may serve many files, as `undo` does for both editors. A path must occur once: of two
 * rows with the same path the later one would win without an error.
 */
const ICONS: [file: string, glyph: Glyph, style: keyof typeof STYLES][] = [
  [`${IMG}home.png`, 'home', 'tab'],
  [`${IMG}home-select.png`, 'home', 'tabSelected'],
  [`${IMG}study-center.png`, 'circuit', 'tab'],
  [`${IMG}study-center-select.png`, 'circuit', 'tabSelected'],
  [`${IMG}quiz.png`, 'quiz', 'tab'],
  [`${IMG}quiz-select.png`, 'quiz', 'tabSelected'],
  [`${IMG}user.png`, 'user', 'tab'],
  [`${IMG}user-select.png`, 'user', 'tabSelected'],

  // Home page
  [`${IMG}icon-jt.png`, 'house', 'card'],
  [`${IMG}icon-gy.png`, 'motor', 'card'],
  [`${IMG}icon-schem.png`, 'schematic', 'card'],
  [`${IMG}icon-s7.png`, 'ladder', 'card'],
  [`${IMG}icon-fx.png`, 'ladderBox', 'card'],
  [`${IMG}icon-lx.png`, 'badge', 'card'],
  [`${IMG}icon-jxq.png`, 'share', 'card'],
  [`${IMG}icon-yltk.png`, 'library', 'card'],
  [`${IMG}icon-ladderlib.png`, 'ladderLibrary', 'card'],

  // Theory exam
  [`${IMG}qtlx.png`, 'list', 'blueTile'],
  [`${IMG}mnks.png`, 'examClock', 'greenTile'],
  [`${IMG}zxlt.png`, 'target', 'blueTile'],
  [`${IMG}kqmj.png`, 'flag', 'greenTile'],
  [`${IMG}yct.png`, 'warning', 'amberTile'],
  [`${IMG}wdct.png`, 'wrongBook', 'redTile'],
  [`${IMG}cjd.png`, 'report', 'blueTile'],
  [`${IMG}wdsc.png`, 'star', 'amberTile'],
  [`${IMG}sjkj.png`, 'idea', 'amberTile'],
  [`${IMG}jjtk.png`, 'filter', 'blueTile'],
  [`${IMG}mnks2.png`, 'examClock', 'greenTile'],
  [`${IMG}dtgg.png`, 'repeat', 'redTile'],

  // Entries of the page about oneself
  [`${IMG}my-settings.png`, 'gear', 'blue'],
  [`${IMG}my-service.png`, 'headset', 'blue'],
  [`${IMG}my-video.png`, 'video', 'blue'],
  [`${IMG}my-help.png`, 'question', 'blue'],
  [`${IMG}my-changes.png`, 'history', 'blue'],
  [`${IMG}my-update.png`, 'update', 'blue'],
  [`${IMG}my-about.png`, 'info', 'blue'],
  [`${IMG}my-invite.png`, 'invite', 'onColor'],
  [`${IMG}my-phone.png`, 'phone', 'blue'],

  // Profile, sharing and works
  [`${IMG}edit.svg`, 'pencil', 'blue'],
  [`${IMG}more.png`, 'more', 'tool'],
  [`${APP}wechat-share.png`, 'chat', 'greenTile'],
  [`${APP}timeline-share.png`, 'picture', 'blueTile'],
  [`${APP}sign-in-with-apple-circle.png`, 'key', 'tool'],
  // Study centre
  ['icon/book-1.png', 'bolt', 'blueTile'],
  ['icon/book-2.png', 'meter', 'greenTile'],
  ['icon/book-3.png', 'contactor', 'amberTile'],
  ['icon/book-4.png', 'circuit', 'blueTile'],
  ['icon/book-5.png', 'drive', 'greenTile'],
  ['icon/book-6.png', 'search', 'amberTile'],

  ['icon/colection.png', 'starOutline', 'tab'],
  ['icon/colectioned.png', 'starFilled', 'amber'],

  // Floating buttons of the editors
  [`${IMG}lock-light.png`, 'lock', 'onColor'],
  [`${IMG}unlock-light.png`, 'unlock', 'onColor'],
  [`${IMG}switch.png`, 'switchNext', 'onColor'],

  // Tool bars of the schematic and the ladder editor
  [`${SCHEMATIC}add-dark.png`, 'add', 'tool'],
  [`${SCHEMATIC}undo-dark.png`, 'undo', 'tool'],
  [`${SCHEMATIC}redo-dark.png`, 'redo', 'tool'],
  [`${SCHEMATIC}check-dark.png`, 'check', 'tool'],
  [`${SCHEMATIC}save-dark.png`, 'save', 'tool'],
  [`${SCHEMATIC}func-on.png`, 'toggleOn', 'blue'],
  [`${SCHEMATIC}func-off.png`, 'toggleOff', 'tool'],
  [`${SCHEMATIC}edit-dark.png`, 'pencil', 'tool'],
  [`${SCHEMATIC}rotate-dark.png`, 'rotate', 'tool'],
  [`${SCHEMATIC}copy-dark.png`, 'copy', 'tool'],
  [`${SCHEMATIC}copy-group-dark.png`, 'copyGroup', 'tool'],
  [`${SCHEMATIC}delete-dark.png`, 'bin', 'danger'],
  [`${SCHEMATIC}clear-dark.png`, 'clear', 'danger'],
  [`${SCHEMATIC}audio-1-dark.png`, 'soundOn', 'tool'],
  [`${SCHEMATIC}audio-0-dark.png`, 'soundOff', 'tool'],
  [`${PLC}left.png`, 'back', 'tool'],
  [`${PLC}fit-page.png`, 'fitPage', 'tool'],
  [`${PLC}fit-width.png`, 'fitWidth', 'tool'],
  [`${PLC}debug.png`, 'play', 'tool'],
  [`${PLC}save-dark.png`, 'save', 'tool'],
  [`${PLC}add-dark.png`, 'add', 'tool'],
  [`${PLC}undo-dark.png`, 'undo', 'tool'],
  [`${PLC}redo-dark.png`, 'redo', 'tool'],
  [`${PLC}preview.png`, 'eye', 'tool'],
  [`${PLC}symbol-table.png`, 'table', 'tool'],
  [`${PLC}ex-code.png`, 'code', 'tool'],
  [`${PLC}plc-edit.png`, 'pencil', 'tool'],
  [`${PLC}change-dark.png`, 'swap', 'tool'],
  [`${PLC}parallel.png`, 'parallel', 'tool'],
  [`${PLC}delete-dark.png`, 'bin', 'danger'],
]

/** A glyph with its top-left corner at x, y. */
export const drawGlyph = (glyph: Glyph, x: number, y: number, size: number, color: string): Svg =>
  `<g transform="translate(${x} ${y}) scale(${size / 24})" color="${color}" fill="none" stroke="currentColor" ` +
  `stroke-width="${size > 30 ? 1.3 : 1.7}" stroke-linecap="round" stroke-linejoin="round">${GLYPHS[glyph]}</g>`

/**
 * The line width depends on the size the glyph is drawn at, not on that of the icon. A plain icon
 * of 24 gets 1.7 units; on a tile of 48 the glyph is 32, past the limit of 30, and gets 1.3 × 32 /
 * 24, about 1.7 again. A card's glyph fills all 48 and gets 2.6.
 */
const draw = (glyph: Glyph, { size, color, tile }: Style): Picture => {
  // A sixth on each side: 8 of 48 leave 32 for the glyph. Without a tile the glyph takes the whole
  // square, as its grid has a margin of its own.
  const margin = tile ? size / 6 : 0
  // Has to be painted before the glyph, which it would otherwise hide. Without a tile there is no
  // background.
  const back = tile ? rect(0, 0, size, size, size / 4, { fill: tile }) : ''
  return {
    width: size,
    height: size,
    content: back + drawGlyph(glyph, margin, margin, size - 2 * margin, color),
  }
}

/**
 * The order of the rows has no effect on the drawings; each depends on its own row alone.
 */
export const icons: Readonly<Record<string, Picture>> = Object.fromEntries(
  ICONS.map(([file, glyph, style]) => [file, draw(glyph, STYLES[style])]),
)
