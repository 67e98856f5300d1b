/*
 * Reads back from SVG what `text` wrote into it, so positions come from the drawing itself.
 * `markingsOf` draws a device's thumb look and reduces its markings to boxes.
 */
import { DEVICES, type DeviceType } from '#catalogue/devices/index.ts'
import type { Box } from '#catalogue/devices/record.ts'
import { DRAWINGS } from './devices/index.ts'
import { drawDevice } from './engine/drawing.ts'
import type { Svg } from './engine/svg.ts'

interface Printed {
  text: string
  box: Box
}

/**
 * The pattern needs `data-box` right after `data-text`, as `text` writes them. Quotes inside a
 * text are escaped, so `&#34;` cannot end the match early.
 */
export const textsIn = (svg: Svg): Printed[] =>
  [...svg.matchAll(/data-text="([^"]*)" data-box="([^"]*)"/g)].map(([, text, place]) => {
    const [x = 0, y = 0, width = 0, height = 0] = place!.split(' ').map(Number)
    return {
      text: text!.replace(/&#(\d+);/g, (_, code) => String.fromCharCode(Number(code))),
      box: { x, y, width, height },
    }
  })

/** What stands beside each terminal, by the number of its pin. */
export const markingsIn = (svg: Svg): ReadonlyMap<number, Printed[]> =>
  new Map([...svg.matchAll(/<g data-pin="(\d+)">(.*?)<\/g>/g)].map(([, pin, own]) => [Number(pin), textsIn(own!)]))

/**
 * Filled on first request, since drawing a device is costly next to a lookup.
 */
const known = new Map<string, readonly Box[]>()

/** Where the markings of a type's terminals stand on the device. */
export function markingsOf(type: string): readonly Box[] {
  const drawing = DRAWINGS[type]
  if (!drawing) return []
  const before = known.get(type)
  if (before) return before
  const device = DEVICES[type as DeviceType]
  // One box per printed line: a stacked "13/NO" gives two.
  const boxes = [...markingsIn(drawDevice(device, drawing, device.thumb).content).values()].flat().map(({ box }) => box)
  known.set(type, boxes)
  return boxes
}
