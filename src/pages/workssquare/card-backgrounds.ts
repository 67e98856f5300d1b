/** Soft backgrounds for cards without a picture. */
const gradient = (from: string, to: string) => `linear-gradient(135deg, rgb(${from} / 90%) 0%, rgb(${to} / 90%) 100%)`

const CALM = [
  gradient('224 239 255', '199 222 255'),
  gradient('222 247 236', '196 236 220'),
  gradient('255 243 214', '255 230 184'),
  gradient('240 232 255', '222 211 252'),
  gradient('221 246 250', '193 232 241'),
  gradient('255 232 228', '255 214 209'),
  gradient('235 241 219', '217 230 190'),
  gradient('229 234 245', '207 216 236'),
  gradient('255 236 245', '250 215 232'),
  gradient('226 244 241', '202 228 226'),
]

/** A touch stronger, for what many people look at. */
const HOT = [
  gradient('255 224 204', '255 199 176'),
  gradient('255 218 224', '255 192 206'),
  gradient('255 236 190', '255 214 148'),
  gradient('206 228 255', '171 206 255'),
  gradient('204 243 226', '165 226 201'),
  gradient('228 217 255', '204 188 252'),
  gradient('201 240 248', '160 220 236'),
  gradient('238 240 196', '220 226 156'),
  gradient('255 214 236', '246 188 220'),
  gradient('214 224 246', '186 201 236'),
]

export const isCardBackground = (text: string) => [...CALM, ...HOT].includes(text)

/** The background that belongs to a number, always the same; without one it is drawn at random. */
export function pickCardBackground(seed: string | number = 0, hot: unknown = false, palette?: readonly string[]) {
  const backgrounds = palette ?? (Number(hot) === 1 ? HOT : CALM)
  const index = seed ? Number(seed) : Math.floor(Math.random() * backgrounds.length)
  return backgrounds[Math.abs(Math.trunc(index)) % backgrounds.length]!
}
