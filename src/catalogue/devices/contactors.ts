/*
 * Describes contactors as data: where their terminals sit, which contacts close in which state,
 * and which pins carry the coil. Pins are numbered from one by their place in the pins list, and
 * joins, groups, loads and poles all refer to those numbers, so inserting or moving a pin means
 * renumbering everything behind it. The industrial models share their first nine pins and rest in
 * state up, working in down; the household ones start with the coil and use off and on. A
 * contact's when has to be one of the states that the same record's pictures define.
 */
import { editorSprite, restAndWork, staticSprite } from './looks.ts'
import { type Bubble, coil, type DeviceFamily, type Pin, type PinGroup } from './record.ts'

/**
 * The main poles run from right to left along the top and back along the bottom, so L3 is pin 2,
 * L1 pin 4, T1 pin 5 and T3 pin 7. These numbers hold only with exactly one pin in front of them,
 * as in switching.
 */
const L3: Pin = { label: '5/L3', x: 79, y: 6 }
const L2: Pin = { label: '3/L2', x: 52, y: 6 }
const L1: Pin = { label: '1/L1', x: 24, y: 6 }
/**
 * The join is written on the lower end and names the upper one: T1 is pin 5 and joins pin 4, which
 * is L1. T2 and T3 follow with 3 and 2, counting down because the bottom row runs the other way.
 */
const T1: Pin = { label: '2/T1', x: 24, y: 145, joins: 4, when: 'down' }
const T2: Pin = { label: '4/T2', x: 52, y: 145, joins: 3, when: 'down' }
const T3: Pin = { label: '6/T3', x: 79, y: 145, joins: 2, when: 'down' }
const POLES = [L3, L2, L1, T1, T2, T3]
/**
 * Follows the second auxiliary contact, pin 8, and so becomes pin 9, the number that the coil
 * groups and loads use.
 */
const A1: Pin = { label: 'A1', x: 2, y: 2 }

/** Pins 1 to 9 of every industrial contactor: an auxiliary contact around the main poles, and the coil's first end. */
const switching = (first: number, kind: 'NO' | 'NC', x = 101): Pin[] => [
  { label: `${first}/${kind}`, x, y: 31 },
  ...POLES,
  { label: `${first + 1}/${kind}`, x, y: 118, joins: 1, when: kind === 'NO' ? 'down' : 'up' },
  A1,
]

/**
 * Must come straight after the nine pins of switching, which makes these 10 and 11. The second
 * joins the first without a when, so the link does not depend on the state. The labels differ
 * because both ends are marked A2.
 */
const A2: Pin[] = [
  { label: '右上A2', mark: 'A2', x: 101.5, y: 2 },
  { label: '右下A2', mark: 'A2', x: 101.5, y: 148, joins: 10 },
]
/**
 * Fits only records whose pins 10 and 11 are the two A2 ends. AcA1ContactorSprite has a second A1
 * end at 10, which moves them to 11 and 12, so it writes its own bridges.
 */
const A2_BRIDGE: PinGroup = { pins: [10, 11], label: 'A2/A2′短接', bridged: true }

/** Auxiliary block on the front: two normally closed contacts between two normally open ones, pins 12 to 19. */
const FRONT_BLOCK: Pin[] = [
  { label: '53/NO', x: 17, y: 54 },
  { label: '54/NO', x: 17, y: 95, joins: 12, when: 'down' },
  { label: '61/NC', x: 40, y: 54 },
  { label: '62/NC', x: 40, y: 95, joins: 14, when: 'up' },
  { label: '71/NC', x: 63, y: 54 },
  { label: '72/NC', x: 63, y: 95, joins: 16, when: 'up' },
  { label: '83/NO', x: 86, y: 54 },
  { label: '84/NO', x: 86, y: 95, joins: 18, when: 'down' },
]

/**
 * Of the bubbles here only this one has a type; the two for faults leave it out.
 */
const pulledIn = (x: number, y: number): Bubble => ({ text: '吸合', x, y, type: 'works' })
/** Faults cover the middle; that it has pulled in stands beside the window in which one sees it. */
const bubbles = (x: number, y: number, middle: number): Record<string, Bubble> => ({
  pulledIn: pulledIn(x, y),
  chatter: { text: '异常: 电路震荡', x: 8, y: middle },
  wrongSupply: { text: '仅支持AC', x: 14, y: middle },
})
/**
 * Takes a single height, used for both the pulled-in and the supply text, while the chatter text
 * stays at 48. The negative x values begin left of the narrow body's zero.
 */
const household = (y: number): Record<string, Bubble> => ({
  pulledIn: pulledIn(22, y),
  chatter: { text: '异常: 电路震荡', x: -6, y: 48 },
  wrongSupply: { text: '仅支持AC220', x: -10, y },
})

/**
 * Spread before a record's own fields, so a later field replaces one from here:
 * AcA1ContactorSprite sets loads to 9 and 11 that way. The poles pair L1 with T1, L2 with T2 and
 * L3 with T3. The const assertion keeps the pairs as tuples instead of widening them to number
 * arrays.
 */
const INDUSTRIAL = {
  width: 114,
  height: 160,
  loads: [[9, 10]],
  poles: [
    [4, 5],
    [3, 6],
    [2, 7],
  ],
} as const
/**
 * The coil takes pins 1 and 2 here, so the contacts begin at 3. No poles are given, unlike in the
 * industrial set.
 */
const HOUSEHOLD = { width: 58, height: 106, loads: [[1, 2]] } as const
/**
 * Fixes the state names to the words used by when in the industrial pins. The working picture's
 * path is derived: sprite/ac-contactor.png gives sprite/ac-contactor-on.png, so both files have to
 * exist under those names.
 */
const looks = (imageSet: string | undefined, file: string) => restAndWork(imageSet, file, 'up', 'down')

/**
 * With a front block the numbers add up as 9 from switching, 2 for A2 and 8 for the block, so its
 * contacts are 12 to 19. AcContactorSprite places its extra contacts itself and ends at 17.
 */
export const contactors = {
  AcNoContactorSprite: {
    title: '常开交流接触器',
    code: 'ckjljcq',
    letters: 'KM',
    ...INDUSTRIAL,
    pins: [...switching(13, 'NO'), ...A2],
    groups: [{ pins: [1, 8], label: 'NO' }, coil(9, 10), A2_BRIDGE],
    ...looks(undefined, editorSprite('ac-no-contactor-0')),
    bubbles: bubbles(88, 70, 72),
  },
  AcNcContactorSprite: {
    title: '常闭交流接触器',
    code: 'cbjljcq',
    letters: 'KM',
    ...INDUSTRIAL,
    pins: [...switching(21, 'NC', 101.5), ...A2],
    groups: [{ pins: [1, 8], label: 'NC' }, coil(9, 10), A2_BRIDGE],
    ...looks('acNcContactor', 'sprite/ac-nc-contactor.png'),
    bubbles: bubbles(88, 70, 72),
  },
  AcContactorSprite: {
    title: '交流接触器',
    code: 'jljcq',
    letters: 'KM',
    ...INDUSTRIAL,
    pins: [
      ...switching(83, 'NO'),
      { label: 'A2', x: 101.5, y: 2 },
      { label: "A2'", mark: 'A2', x: 101.5, y: 148, joins: 10 },
      { label: '53/NO', x: 2, y: 31 },
      { label: '54/NO', x: 2, y: 118, joins: 12, when: 'down' },
      { label: '61/NC', x: 2, y: 60 },
      { label: '62/NC', x: 2, y: 90, joins: 14, when: 'up' },
      { label: '71/NC', x: 101, y: 60 },
      { label: '72/NC', x: 101, y: 90, joins: 16, when: 'up' },
    ],
    groups: [
      { pins: [1, 8], label: 'NO' },
      { pins: [12, 13], label: 'NO' },
      { pins: [14, 15], label: 'NC' },
      { pins: [16, 17], label: 'NC' },
      coil(9, 10),
      A2_BRIDGE,
    ],
    ...looks('acContactor', 'sprite/ac-contactor.png'),
    bubbles: bubbles(88, 70, 60),
  },
  AcA1ContactorSprite: {
    title: '常开常闭交流接触器',
    code: 'ckcbjljcq',
    letters: 'KM',
    ...INDUSTRIAL,
    loads: [[9, 11]],
    pins: [
      ...switching(13, 'NO'),
      { label: "A1'", mark: 'A1', x: 2, y: 148, joins: 9 },
      { label: '右上A2', mark: 'A2', x: 101.5, y: 2 },
      { label: "右下A2'", mark: 'A2', x: 101.5, y: 148, joins: 11 },
      { label: '21/NC', x: 101, y: 60 },
      { label: '22/NC', x: 101, y: 90, joins: 13, when: 'up' },
    ],
    groups: [
      { pins: [1, 8], label: 'NO' },
      { pins: [13, 14], label: 'NC' },
      coil(9, 11),
      { pins: [9, 10], label: 'A1/A1′短接', bridged: true },
      { pins: [11, 12], label: 'A2/A2′短接', bridged: true },
    ],
    ...looks('acA1Contactor', 'sprite/ac-a1-contactor.png'),
    bubbles: bubbles(88, 70, 60),
  },
  AcNo3ContactorSprite: {
    title: '常开交流接触器带背包',
    code: 'ckjljcqdbb',
    letters: 'KM',
    ...INDUSTRIAL,
    pins: [...switching(13, 'NO'), ...A2, ...FRONT_BLOCK],
    groups: [
      { pins: [1, 8], label: 'NO' },
      { pins: [12, 13], label: 'NO' },
      { pins: [18, 19], label: 'NO' },
      { pins: [14, 15], label: 'NC' },
      { pins: [16, 17], label: 'NC' },
      coil(9, 10),
      A2_BRIDGE,
    ],
    ...looks(undefined, staticSprite('ac-no3-contactor-0')),
    bubbles: bubbles(44.5, 70, 60),
  },
  AcNc3ContactorSprite: {
    title: '常闭交流接触器带背包',
    code: 'cbjljcqdbb',
    letters: 'KM',
    ...INDUSTRIAL,
    pins: [...switching(21, 'NC'), ...A2, ...FRONT_BLOCK],
    groups: [
      { pins: [1, 8], label: 'NC' },
      { pins: [14, 15], label: 'NC' },
      { pins: [16, 17], label: 'NC' },
      { pins: [12, 13], label: 'NO' },
      { pins: [18, 19], label: 'NO' },
      coil(9, 10),
      A2_BRIDGE,
    ],
    ...looks(undefined, staticSprite('ac-nc3-contactor-0')),
    bubbles: bubbles(44.5, 70, 60),
  },
  HomeAc2NoContactorSprite: {
    title: '家用交流接触器双常开',
    code: 'jyjljcqsck',
    letters: 'KM',
    ...HOUSEHOLD,
    pins: [
      { label: 'A1', x: 1.3, y: 26 },
      { label: 'A2', x: 1.3, y: 72 },
      { label: '1/NO', x: 10, y: 5.25 },
      { label: '2/NO', x: 10, y: 90.5, joins: 3, when: 'on' },
      { label: '3/NO', x: 37, y: 5.25 },
      { label: '4/NO', x: 37, y: 90.5, joins: 5, when: 'on' },
    ],
    // Its main poles: one serves for the live wire, the other for neutral.
    groups: [{ pins: [3, 4], label: 'NO-1' }, { pins: [5, 6], label: 'NO-2' }, coil(1, 2)],
    ...restAndWork('homeAc2NoContactor', 'sprite-v2/home-ac-2no-contactor.png', 'off', 'on'),
    bubbles: household(48),
  },
  HomeAc1Nc1NoContactorSprite: {
    title: '家用交流接触器',
    code: 'jyjljcq',
    letters: 'KM',
    ...HOUSEHOLD,
    pins: [
      { label: 'A1', x: 1.3, y: 26 },
      { label: 'A2', x: 1.3, y: 72 },
      { label: 'R1/NC', x: 10, y: 5.25 },
      { label: 'R2/NC', x: 10, y: 90.5, joins: 3, when: 'off' },
      { label: '1/NO', x: 37, y: 5.25 },
      { label: '2/NO', x: 37, y: 90.5, joins: 5, when: 'on' },
    ],
    groups: [{ pins: [3, 4], label: 'NC' }, { pins: [5, 6], label: 'NO' }, coil(1, 2)],
    ...restAndWork('homeAc1Nc1NoContactor', 'sprite-v2/home-ac-1nc-1no-contactor.png', 'off', 'on'),
    bubbles: household(45),
  },
} satisfies DeviceFamily
