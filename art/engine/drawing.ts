/**
 * How to draw a device:
 * 1. Its record (src/catalogue/devices/) says how large it is, where its terminals are and which pictures it has.
 * 2. Add a row to its family in art/devices/: the type name and a `Drawing`. A new family is listed in devices/index.ts.
 * 3. `body` gets the record and the name of the image, and returns what lies under the terminals: blocks from svg.ts
 *    in the colours of paint.ts, one after the other. One unit is one unit on the panel, (0, 0) the top left corner.
 *    `terminalBlock` divides a block by the pins that stand in it, `plate` prints ratings.
 * 4. Clamps and markings are drawn for you. `terminals` says how, when the defaults don't fit.
 * 5. A look must show its state without a word: toggle up, cap pressed, lamp lit, needle moved.
 * 6. `npx vitest run --project unit art` names every marking that is cut off or hidden.
 * 7. `node art/sheet.mjs NAME...` draws the contact sheet build/sheet.png; look at it, at phone size too.
 */
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import { GRADIENTS } from './paint.ts'
import type { Svg } from './svg.ts'
import { type TerminalStyle, terminals } from './terminals.ts'

export interface Drawing {
  body: (device: DeviceRecord, image: string) => Svg
  terminals?: TerminalStyle
  /** What lies over the terminals, such as a cover. */
  front?: (device: DeviceRecord, image: string) => Svg
}

export interface Picture {
  width: number
  height: number
  content: Svg
}

export const drawDevice = (device: DeviceRecord, drawing: Drawing, image: string): Picture => ({
  width: device.width,
  height: device.height,
  content: drawing.body(device, image) + terminals(device, drawing.terminals) + (drawing.front?.(device, image) ?? ''),
})

/** Pictures are three times as large as on the panel: sharp on a phone, also when zoomed in. */
const SCALE = 3

export const toSvg = ({ width, height, content }: Picture, scale = SCALE): Svg => {
  const size = `width="${Math.ceil(width * scale)}" height="${Math.ceil(height * scale)}"`
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${width} ${height}" preserveAspectRatio="none"><defs>${GRADIENTS}</defs>${content}</svg>`
}
