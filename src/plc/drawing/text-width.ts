// Widths of texts are estimated: every device lays a program out alike, and nothing here needs a canvas.

const NARROW = new Set(" .,:;!|'`")
const BRACKETS = new Set('()[]{}')
const THIN = new Set('ilI1')

/** In shares of the font size. */
function unitsOf(letter: string): number {
  const code = letter.charCodeAt(0)
  if ((code >= 0x3000 && code <= 0x303f) || (code >= 0x3400 && code <= 0x4dbf)) return 1
  if ((code >= 0x4e00 && code <= 0x9fff) || (code >= 0xff00 && code <= 0xffef)) return 1
  if (NARROW.has(letter)) return 0.3
  if (BRACKETS.has(letter)) return 0.36
  if (THIN.has(letter)) return 0.32
  return letter >= 'A' && letter <= 'Z' ? 0.62 : 0.55
}

/** Texts come back on every rung: their units are kept. */
const known = new Map<string, number>()
const MOST_KNOWN = 5000

export function measureTextWidth(text: string, fontSize: number, bold = false): number {
  if (!text) return 0
  let units = known.get(text)
  if (units === undefined) {
    units = 0
    for (let i = 0; i < text.length; i++) units += unitsOf(text.charAt(i))
    if (known.size >= MOST_KNOWN) known.clear()
    known.set(text, units)
  }
  return Math.max(fontSize / 2, units * fontSize * (bold ? 1.04 : 1))
}
