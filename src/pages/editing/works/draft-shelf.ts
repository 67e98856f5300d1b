import { storage } from '#kit/storage.ts'
import { isRecord } from '#records/parse.ts'

/** So many windows can draw on the same kind of panel and each keep its draft. */
const PLACES = 5

/** What is known of a draft beside its text. */
export interface DraftNotes {
  title: string
  /** The saved work that it goes on with, or empty; and what else is known of it, see `WorkIdentity`. */
  workId: string
  typedTitle?: string | undefined
  lastSavedAt?: number | undefined
  /** Names the work towards the cloud, see `WorkKeeper.nameForCloud`. */
  requestId: string | null
}
export interface Draft extends DraftNotes {
  text: string
  /** Milliseconds since 1970. */
  savedAt: number
}

/** The hand rested, the page went out of sight, or something else has become of the work. */
export type DraftReason = 'idle' | 'page-hide' | 'manual'

/** How a draft is stored; as its text, unless said otherwise. */
export interface DraftForm {
  /** `reason`: why it is written now. */
  pack(text: string, reason: DraftReason): unknown
  /** Null for what is no draft. */
  unpack(stored: unknown): string | null
}
const PLAIN: DraftForm = {
  pack: (text) => text,
  unpack: (stored) => (typeof stored === 'string' ? stored : null),
}

interface Place {
  key: string
  release(): void
}

/**
 * The drafts of one kind of work. Each window holds a place of its own among them, so that none writes over another's,
 * however many are open.
 */
export class DraftShelf {
  private readonly keys: string[]
  private readonly form: DraftForm
  private place: Place | null = null
  /** What lies there is not this work's, and may be written over. */
  private isFree = false
  /** Drafts that the user didn't want; held until it is settled what becomes of them. */
  private refused: Place[] = []

  constructor(firstKey: string, form = PLAIN) {
    this.keys = Array.from({ length: PLACES }, (_, at) => (at === 0 ? firstKey : `${firstKey}_${at + 1}`))
    this.form = form
  }

  /** The newest draft that no other window holds and the user hasn't refused; with null a place for new work is held. */
  async newest(): Promise<Draft | null> {
    if (!this.place) {
      const isOffered = (key: string) => this.read(key) && !this.refused.some((place) => place.key === key)
      this.place = await holdFirst(this.newestFirst().filter(isOffered))
      this.isFree = false
      if (!this.place) await this.begin()
    }
    return this.isFree ? null : this.read(this.place!.key)
  }

  /** The user doesn't want the draft that is held; `begin` tells what becomes of it. */
  refuse() {
    if (this.place) this.refused.push(this.place)
    this.place = null
  }

  /** The user goes on with the draft that is held; all others stay as they are. */
  resume() {
    for (const place of this.refused) place.release()
    this.refused = []
  }

  /** Takes a place for new work: that of a draft that the user has refused, or a free one. With none left the oldest gives way. */
  async begin() {
    const before = this.place
    this.place = this.refused.pop() ??
      (await holdFirst(this.keys.filter((key) => !this.read(key)))) ??
      (await holdFirst(this.newestFirst().reverse())) ??
      before ?? { key: this.keys[0]!, release() {} }
    this.isFree = true
    if (before !== this.place) before?.release()
    this.resume()
  }

  async write(text: string, notes: DraftNotes, reason: DraftReason = 'manual') {
    const { key } = this.place ?? { key: this.keys[0]! }
    // The notes first: what was noted of another work must not be taken for this one's.
    await Promise.all([
      storage.set(notesKey(key), { ...notes, savedAt: Date.now() }),
      storage.set(key, this.form.pack(text, reason)),
    ])
  }

  clear() {
    const { key } = this.place ?? { key: this.keys[0]! }
    storage.set(key, null)
    storage.remove(notesKey(key))
  }

  release() {
    this.resume()
    this.place?.release()
    this.place = null
  }

  private read(key: string): Draft | null {
    const text = this.form.unpack(storage.get(key))
    return text === null ? null : { ...readNotes(key), text }
  }

  private newestFirst(): string[] {
    return [...this.keys].sort((a, b) => readNotes(b).savedAt - readNotes(a).savedAt)
  }
}

const NOTES = ':notes'
const notesKey = (key: string) => key + NOTES

function readNotes(key: string): Omit<Draft, 'text'> {
  const stored = storage.get(notesKey(key))
  return { title: '', workId: '', requestId: null, savedAt: 0, ...(isRecord(stored) && stored) }
}

/** Of the drafts whose keys begin like this only so many stay, the newest. */
export function dropOldest(prefix: string, kept: number) {
  const drafts = storage.keys().filter((key) => key.startsWith(prefix) && !key.endsWith(NOTES))
  const newestFirst = drafts.sort((a, b) => readNotes(b).savedAt - readNotes(a).savedAt)
  for (const key of newestFirst.slice(kept)) for (const part of [key, notesKey(key)]) storage.remove(part)
}

/** The first of these places that no other window holds. */
async function holdFirst(keys: readonly string[]): Promise<Place | null> {
  for (const key of keys) {
    const release = await hold(key)
    if (release) return { key, release }
  }
  return null
}

/** Gives what ends the hold, or null while another window has it. It also ends when the window does, however that was. */
const hold = (key: string): Promise<(() => void) | null> =>
  new Promise((resolve) => {
    const { locks } = globalThis.navigator ?? {}
    const keep = (lock: Lock | null) => (lock ? new Promise<void>(resolve) : resolve(null))
    if (locks) locks.request(key, { ifAvailable: true }, keep).catch(() => resolve(() => {}))
    else resolve(() => {})
  })
