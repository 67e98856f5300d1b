/** Our one palette. Pictures use nothing else, so that all devices look as if they hung in the same cabinet. */
export const INK = '#1F2937'
export const INK_SOFT = '#5B6878'
export const PAPER = '#FFFFFF'
export const ACCENT = '#0D7CFF'
export const GLASS = '#DCEBFA'

/** Indicator colours, as on real devices: red says closed or live, green says open or safe. */
export const RED = '#E0393E'
export const GREEN = '#1FA04B'
export const YELLOW = '#F5B50A'
export const AMBER = '#F2994A'

/** What a solid part is made of: its light to dark fill, its outline and its bright upper edge. */
export interface Tone {
  name: string
  top: string
  bottom: string
  edge: string
  fill: string
  shine: string
}

const tone = (name: string, top: string, bottom: string, edge: string, shine = '#FFFFFF66'): Tone => ({
  name,
  top,
  bottom,
  edge,
  shine,
  fill: `url(#${name})`,
})

export const TONES = {
  white: tone('white', '#FFFFFF', '#E6EBF1', '#9AA7B6', '#FFFFFFCC'),
  light: tone('light', '#F3F6F9', '#D5DCE5', '#8895A5', '#FFFFFFAA'),
  grey: tone('grey', '#BCC6D1', '#94A1B0', '#5F6D7D', '#FFFFFF55'),
  dark: tone('dark', '#4A5666', '#323C4A', '#1C2430', '#FFFFFF22'),
  black: tone('black', '#3A4350', '#20272F', '#10151B', '#FFFFFF1F'),
  steel: tone('steel', '#9DB4D0', '#5F7FA6', '#35506F', '#FFFFFF44'),
  metal: tone('metal', '#F0F3F6', '#A9B4C0', '#6B7786', '#FFFFFF99'),
  brass: tone('brass', '#F0D48A', '#C79A3C', '#8A6820', '#FFFFFF77'),
  copper: tone('copper', '#E2A068', '#B5682B', '#7A421A', '#FFFFFF55'),
  blue: tone('blue', '#3E9BFF', '#0A63D1', '#064A9E', '#FFFFFF55'),
  red: tone('red', '#F2565A', '#C4262B', '#8C171B', '#FFFFFF55'),
  green: tone('green', '#35BE63', '#158A3C', '#0C5E28', '#FFFFFF55'),
  yellow: tone('yellow', '#FFD24A', '#E6A100', '#A87400', '#FFFFFF77'),
  earth: tone('earth', '#D6E45A', '#8DB52B', '#5E7C17', '#FFFFFF55'),
  orange: tone('orange', '#FFAE52', '#EA7A16', '#A9500A', '#FFFFFF66'),
  cast: tone('cast', '#C3CCD6', '#8494A6', '#4C5B6C', '#FFFFFF66'),
} satisfies Record<string, Tone>

type Stop = [at: number, colour: string, opacity: number]
const stops = (...list: Stop[]) =>
  list
    .map(([at, colour, opacity]) => `<stop offset="${at}" stop-color="${colour}" stop-opacity="${opacity}"/>`)
    .join('')

const ROUND = stops(
  [0, '#000', 0.42],
  [0.1, '#000', 0.12],
  [0.27, '#FFF', 0.62],
  [0.4, '#FFF', 0.14],
  [0.62, '#000', 0.06],
  [0.9, '#000', 0.42],
  [1, '#000', 0.28],
)

/** Light and shade that lie over a colour and give it its form. */
export const LIGHT = {
  /** A cylinder that lies on its side. */
  lying: 'url(#lying)',
  /** A cylinder that stands upright. */
  upright: 'url(#upright)',
  /** A cap, a knob, a lens. */
  dome: 'url(#dome)',
  /** A hole: its upper wall throws a shadow into it. */
  hollow: 'url(#hollow)',
  /** A pane that mirrors the sky. */
  pane: 'url(#pane)',
}

const DOWN = 'x1="0" y1="0" x2="0" y2="1"'

export const GRADIENTS =
  Object.values(TONES)
    .map(
      ({ name, top, bottom }) =>
        `<linearGradient id="${name}" ${DOWN}><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient>`,
    )
    .join('') +
  `<linearGradient id="lying" ${DOWN}>${ROUND}</linearGradient><linearGradient id="upright">${ROUND}</linearGradient>` +
  `<radialGradient id="dome" cx="0.38" cy="0.28" r="0.8">${stops([0, '#FFF', 0.6], [0.3, '#FFF', 0.16], [0.55, '#000', 0], [1, '#000', 0.42])}</radialGradient>` +
  `<linearGradient id="hollow" ${DOWN}>${stops([0, '#000', 0.6], [0.3, '#000', 0.2], [1, '#000', 0])}</linearGradient>` +
  `<linearGradient id="pane" x2="0.8" y2="1">${stops([0, '#FFF', 0.42], [0.42, '#FFF', 0.12], [0.43, '#FFF', 0], [1, '#FFF', 0.06])}</linearGradient>`
