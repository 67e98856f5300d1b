import { parsePage } from './paging.ts'
import { flag, type Input, isRecord, Refusal, text, wholeNumber } from './parse.ts'

/**
 * A packed scene or program as it travels and is stored; and the same unpacked. In characters and bytes. A panel with
 * 300 devices and their wires has about a tenth of this.
 */
const MAX_CONFIG_PACKED = 3_000_000
export const MAX_CONFIG_UNPACKED = 8_000_000
/**
 * Devices and wires of a panel; symbols of a schematic, and its lines; rungs of a program. Works are other people's: this
 * is far above what a hand can draw and far below what stops a phone.
 */
export const MAX_RECORDS = 5000

/** What an editor sends to save or publish a work. */
export interface SavedWork {
  isPublished: boolean
  title: string
  /** A picture of the whole work; and a small one for its card, where the first is too large or too high for that. */
  imageUrl: string
  cardUrl?: string
  config: string
  /** What the work is made of: counts of its devices or symbols as JSON text, or the dialect of a ladder program. */
  sprites: string
  /** How many devices, symbols or rungs it holds. */
  spriteCount: number
  sceneType: string
}

export const parseTitle = (input: Input) => text(input, 'title', { label: '标题', min: 1, max: 30 })

/** `parseSprites` is the gate for what this kind of work is made of. */
export function parseWork(input: Input, parseSprites: (input: Input) => string): SavedWork {
  return {
    isPublished: flag(input, 'isPublished'),
    title: parseTitle(input),
    imageUrl: text(input, 'imageUrl', { label: '缩略图', min: 1, max: 200 }),
    cardUrl: text(input, 'cardUrl', { label: '缩略图', max: 200 }),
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

/** A work as lists show it to somebody: `isLike` and `isFav` are theirs. */
export interface WorkCard {
  _id: string
  title: string
  description: string
  /**
   * The picture's path in the cloud, and its size in pixels; 0 where that isn't known. On cards it is the small one.
   * Empty where the picture would be too much for whoever looks at it.
   */
  imageUrl: string
  imageWidth: number
  imageHeight: number
  isPublished: boolean
  /** The dialect of a ladder program; of other kinds only the whole record tells what they are made of. */
  sprites: string
  spriteCount: number
  sceneType: string
  /** In ms since 1970. */
  createdAt: number
  /** 1 for what the square puts first. */
  isHot: 0 | 1
  isLike: boolean
  likeCount: number
  isFav: boolean
  favCount: number
  creatorUserId: string
  workCreatedBy: { _id: string; userName: string; avatar: string }
}

export interface WorkRecord extends WorkCard {
  config: string
  lastSavedAt: number
}

/**
 * What else travels with a save. Somebody may have the same work open twice: the cloud compares when its drawing was last
 * saved with what the app knows of that, and doesn't let an older drawing take a newer one's place unasked.
 */
export interface SaveNotes {
  /** The same for every try until one is answered: what an earlier one has saved is no other's drawing. */
  requestId?: string | undefined
  /** In ms since 1970, as the cloud told it; 0 for a new work. Without it the save counts in any case. */
  lastSavedAt?: number | undefined
}

/** Why the cloud refuses a save: its drawing is newer than the one that was opened. */
export const SAVED_ELSEWHERE = 'WORK_SAVED_ELSEWHERE'

/** Null for what isn't told. */
export function parseSaveNotes(input: Input) {
  const lastSavedAt = wholeNumber(input, 'lastSavedAt', { min: -1, max: Number.MAX_SAFE_INTEGER, fallback: -1 })
  return {
    requestId: text(input, 'requestId', { label: '保存请求', max: 100 }) || null,
    lastSavedAt: lastSavedAt < 0 ? null : lastSavedAt,
  }
}

export interface WorkList {
  /** How many there are; beyond the page asked for, at most a thousand more are counted. */
  total: number
  records: WorkCard[]
  /** Sent back as `after`, it gives what follows, whatever was published or withdrawn meanwhile. */
  next: string
}

export const parseWorkQuery = (input: Input) => ({
  ...parsePage(input),
  after: text(input, 'after', { max: 200 }),
  keyWord: text(input, 'keyWord', { label: '搜索内容', max: 100 }),
  /** Only ladder programs of this dialect. */
  dialect: text(input, 'sprites', { max: 100 }),
  isHot: input.workType === 'hot',
  status: (Object.keys(SHELVES) as Shelf[]).find((status) => status === input.statusType) ?? 'created',
})
export type WorkQuery = ReturnType<typeof parseWorkQuery>

/** Which of their own a user asks for: drafts, what they have published, or what they keep of others. */
export const SHELVES = { created: '草稿', publish: '已发布', collection: '收藏' } as const
export type Shelf = keyof typeof SHELVES
