import { editorSprite } from './looks.ts'
import type { DeviceFamily } from './record.ts'

/** What a trainee writes or pins beside the devices. They take their size from their content and draw themselves. */
export const labels = {
  TextSprite: {
    title: '文字',
    code: 'wz',
    width: 0,
    height: 0,
    pins: [],
    images: { thumb: editorSprite('text') },
    thumb: 'thumb',
    states: {},
    first: 'init',
    obstacle: false,
  },
  ImageSprite: {
    title: '图片',
    code: 'tp',
    width: 0,
    height: 0,
    pins: [],
    images: { thumb: editorSprite('picture') },
    thumb: 'thumb',
    states: {},
    first: 'init',
    obstacle: false,
  },
} satisfies DeviceFamily
