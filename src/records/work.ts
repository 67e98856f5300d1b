import { flag, type Input, isRecord, Refusal, text, wholeNumber } from './parse.ts'

/**
 * A packed scene or program as it travels and is stored; and the same unpacked. In characters and bytes. A panel with
 * 300 devices and their wires has about a tenth of this.
 */
const MAX_CONFIG_PACKED = 3_000_000
export const MAX_CONFIG_UNPACKED = 8_000_000

/** What an editor sends to save or publish a work. */
export interface SavedWork {
  isPublished: boolean
  title: string
  imageUrl: string
  config: string
  /** What the work is made of: counts of its devices or symbols as JSON text, or the dialect of a ladder program. */
  sprites: string
  /** How many devices, symbols or rungs it holds. */
  spriteCount: number
  sceneType: string
}

/** `parseSprites` is the gate for what this kind of work is made of. */
export function parseWork(input: Input, parseSprites: (input: Input) => string): SavedWork {
  return {
    isPublished: flag(input, 'isPublished'),
    title: text(input, 'title', { label: '标题', min: 1, max: 30 }),
    imageUrl: text(input, 'imageUrl', { label: '缩略图', min: 1, max: 200 }),
    config: text(input, 'config', { label: '作品内容', min: 1, max: MAX_CONFIG_PACKED }),
    sprites: parseSprites(input),
    spriteCount: wholeNumber(input, 'spriteCount', { min: 0, max: 100_000, fallback: 0 }),
    sceneType: String(wholeNumber(input, 'sceneType', { min: 1, max: 1_000_000_000, fallback: 1 })),
  }
}

/** How many of each device or symbol a work holds: JSON text of a map from type to {title, num}. */
export function parseCounts(input: Input): string {
  const sprites = text(input, 'sprites', { label: '元件清单', max: 100_000 })
  try {
    if (isRecord(JSON.parse(sprites || '{}'))) return sprites || '{}'
  } catch {}
  throw new Refusal('元件清单格式不正确')
}
