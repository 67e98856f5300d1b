import { expect, test } from 'vitest'
import { DEVICES } from '#catalogue/devices/index.ts'
import {
  type Box,
  BUBBLE_SIZES,
  type DeviceRecord,
  type MovingPart,
  type Pin,
  printedMark,
} from '#catalogue/devices/record.ts'
import { DRAWINGS } from './devices/index.ts'
import { drawDevice } from './engine/drawing.ts'
import { textWidth } from './engine/text.ts'
import { pictureFiles } from './pictures.ts'
import { markingsIn, textsIn } from './printed.ts'

const overlap = (a: Box, b: Box) =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height

/** How far a box reaches into a circle. */
const intoCircle = ({ x, y, width, height }: Box, cx: number, cy: number, radius: number) =>
  radius - Math.hypot(Math.max(x - cx, 0, cx - x - width), Math.max(y - cy, 0, cy - y - height))

/** Parts as wide as high turn, so they cover a disc; the others slide. */
const underPart = (box: Box, { x, y, width, height }: MovingPart) =>
  width === height
    ? intoCircle(box, x, y, width / 2) > 0.3
    : overlap(box, { x: x - width / 2, y: y - height / 2, width, height })

/** Places where the panel writes or draws, by what they show. */
const drawnByCode = ({ screens, bubbles, caption }: DeviceRecord): [string, Box][] => [
  ...Object.entries(screens ?? {}),
  ...Object.entries(bubbles ?? {}).map(([name, { text, x, y, type }]): [string, Box] => {
    const { fontSize, padding } = BUBBLE_SIZES[type ?? 'fault']
    return [
      `message ${name}`,
      { x, y, width: textWidth(text, fontSize) + 2 * padding, height: 1.5 * fontSize + 2 * padding },
    ]
  }),
  ...(caption?.text && caption.width === undefined
    ? [
        ['caption', { x: caption.x ?? 0, y: (caption.y ?? 0) + 3, width: textWidth(caption.text, 12), height: 12 }] as [
          string,
          Box,
        ],
      ]
    : []),
]

/** The dot of a wired terminal covers this much round its middle. */
const DOT = 5

/** Wires are at most this wide, with the sleeve on their end. */
const WIRE = 4
/** Further in, terminals stand so densely that their wires take other ways. */
const LONGEST_WAY_OUT = 65

/** The straight way on which a wire leaves a terminal: to the nearest edge that no other clamp bars. */
const wayOut = ({ pins, width, height }: DeviceRecord, pin: Pin): Box | undefined => {
  const [x, y] = [pin.x + 5, pin.y + 5]
  const upright = { x: x - WIRE / 2, width: WIRE }
  const level = { y: y - WIRE / 2, height: WIRE }
  const ways: [number, Box][] = [
    [y, { ...upright, y: 0, height: y }],
    [height - y, { ...upright, y, height: height - y }],
    [x, { ...level, x: 0, width: x }],
    [width - x, { ...level, x, width: width - x }],
  ]
  return ways
    .filter(([length]) => length <= LONGEST_WAY_OUT)
    .sort(([a], [b]) => a - b)
    .map(([, way]) => way)
    .find((way) => pins.every((other) => other === pin || !overlap(way, { ...other, width: 10, height: 10 })))
}

const faults = (type: string, device: DeviceRecord, image: string): string[] => {
  const { content } = drawDevice(device, DRAWINGS[type]!, image)
  const marks = markingsIn(content)
  // What turns with a part has no fixed place.
  const others = textsIn(content.replace(/<g data-pin.*?<\/g>/g, '').replace(/<g transform.*?<\/g>/g, ''))
  const code = drawnByCode(device)
  const found: string[] = []
  const waysOut = device.pins.map((pin) => wayOut(device, pin))
  device.pins.forEach((pin, index) => {
    const mark = printedMark(pin)
    const say = (fault: string) => found.push(`${type} ${index + 1} "${mark}" ${fault}`)
    const lines = marks.get(index + 1) ?? []
    // Of two clamps that are joined, as on a terminal block, one carries the marking of both.
    const shared = pin.mark === '' && device.pins.some(({ joins }, at) => pin.joins === at + 1 || joins === index + 1)
    if (lines.map(({ text }) => text).join('/') !== mark || (!mark && !shared)) say('is missing')
    for (const { box } of lines) {
      if (box.x < 0 || box.y < 0 || box.x + box.width > device.width || box.y + box.height > device.height)
        say('is cut off')
      for (const [other, words] of marks)
        if (other > index + 1 && words.some((word) => overlap(word.box, box))) say(`runs into marking ${other}`)
      for (const word of others) if (overlap(word.box, box)) say(`runs into "${word.text}"`)
      device.pins.forEach(({ x, y }, at) => {
        if (intoCircle(box, x + 5, y + 5, DOT) > 0.3) say(`lies on clamp ${at + 1}`)
      })
      waysOut.forEach((way, at) => {
        if (way && overlap(way, box)) say(`lies under the wire of clamp ${at + 1}`)
      })
      for (const [name, place] of code) if (overlap(place, box)) say(`lies under ${name}`)
      for (const [name, part] of Object.entries(device.parts ?? {}))
        if (underPart(box, part)) say(`lies under the ${name}`)
    }
  })
  return found
}

test('every terminal marking is there, whole and free of clamps, other texts and what the panel draws', () => {
  const all = Object.entries<DeviceRecord>(DEVICES).flatMap(([type, device]) =>
    DRAWINGS[type] ? [...new Set(Object.keys(device.images).flatMap((image) => faults(type, device, image)))] : [],
  )
  expect(all).toEqual([])
})

test('every picture that a record names is drawn, and drawn the same each time', () => {
  const files = pictureFiles()
  const named = Object.values<DeviceRecord>(DEVICES).flatMap(({ images }) => Object.values(images))
  expect(named.filter((path) => !files.has(path.replace(/^\//, '')))).toEqual([])
  const again = pictureFiles()
  expect([...files].filter(([name, svg]) => again.get(name) !== svg).map(([name]) => name)).toEqual([])
})

test('no two looks of a device are alike: a drawing that misses an image by its name shows another one', () => {
  const files = pictureFiles()
  const twins = Object.entries<DeviceRecord>(DEVICES).flatMap(([type, { images }]) => {
    const looks = new Map<string | undefined, string>()
    return Object.entries(images).flatMap(([image, path]) => {
      const svg = files.get(path.replace(/^\//, ''))
      const twin = looks.get(svg)
      looks.set(svg, image)
      return twin && images[twin] !== path ? `${type}: "${image}" looks like "${twin}"` : []
    })
  })
  expect(twins).toEqual([])
})
