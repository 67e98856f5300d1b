import type { Bubble, DeviceRecord } from './record.ts'

type Looks = Pick<DeviceRecord, 'imageSet' | 'images' | 'thumb' | 'states' | 'first'>

/** Two pictures, switched on and off: file "-1" and file "-0". */
export const onOff = (imageSet: string, file: string): Looks => ({
  imageSet,
  images: { onImg: `${file}-1.png`, offImg: `${file}-0.png` },
  thumb: 'offImg',
  states: { on: 'onImg', off: 'offImg' },
  first: 'off',
})

/** Two pictures, released and pressed. */
export const upDown = (imageSet: string, file: string): Looks => ({
  imageSet,
  images: { upImg: `${file}-up.png`, downImg: `${file}-down.png` },
  thumb: 'upImg',
  states: { up: 'upImg', down: 'downImg' },
  first: 'up',
})

/** Three positions: one way, the middle, the other way. */
export const upOffDown = (imageSet: string, file: string): Looks => ({
  imageSet,
  images: { upImg: `${file}-up.png`, offImg: `${file}-off.png`, downImg: `${file}-down.png` },
  thumb: 'offImg',
  states: { up: 'upImg', off: 'offImg', down: 'downImg' },
  first: 'off',
})

/** One picture in every state, the first of which is the starting one. */
export const single = (imageSet: string | undefined, file: string, ...states: string[]): Looks => ({
  imageSet,
  images: { defaultImg: file },
  thumb: 'defaultImg',
  states: Object.fromEntries(states.map((state) => [state, 'defaultImg'])),
  first: states[0] ?? 'default',
})

/** At rest and working, as relays have it: what moves or glows lies in a second file, "-on". */
export const restAndWork = (imageSet: string | undefined, file: string, rest: string, work: string): Looks => ({
  imageSet,
  images: { defaultImg: file, onImg: file.replace(/\.png$/, '-on.png') },
  thumb: 'defaultImg',
  states: { [rest]: 'defaultImg', [work]: 'onImg' },
  first: rest,
})

/** What is wrong with the supply of a device that takes 24 V DC. */
export const dcBubbles = (x: number, y: number): Record<string, Bubble> => ({
  wrongSupply: { text: '仅支持DC', x, y },
  reversed: { text: '正负接反', x, y },
})

/** Pictures that the app itself carries, in its two folders. */
export const editorSprite = (name: string) => `pages/editor/static/sprites/${name}.png`
export const staticSprite = (name: string) => `/static/img/sprites/${name}.png`
