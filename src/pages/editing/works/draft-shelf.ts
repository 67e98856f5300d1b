import { ownPlace } from '#common/own-places.ts'
import { storage } from '#kit/storage.ts'
import { isRecord } from '#records/parse.ts'
import { hold, isStillHeld, type Release } from './holds.ts'
import { NEW_WORK, type WorkIdentity } from './work-identity.ts'

/** What is known of a draft beside its text. */
export interface DraftNotes {
  identity: WorkIdentity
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
  /** Whose keys begin so and who fit are offered as well: they were begun on another page of the kind. */
  others?: { start: string; fit(stored: unknown): boolean }
}
export const PLAIN: DraftForm = {
  pack: (text) => text,
  unpack: (stored) => (typeof stored === 'string' ? stored : null),
}

/** Where one draft lies. Whoever has it holds it: no other page writes there, in this window or another. */
export class DraftPlace {
  readonly key: string
  readonly release: Release
  private readonly form: DraftForm

  constructor(key: string, form: DraftForm, release: Release) {
    this.key = key
    this.form = form
    this.release = release
  }

  /** Null when there is none. */
  read(): Draft | null {
    const text = this.form.unpack(storage.get(this.key))
    if (text === null) return null
    const { workId: id, requestId, savedAt, isDeclined, ...known } = readNotes(this.key)
    return { identity: { ...NEW_WORK, ...known, id }, requestId, savedAt, text }
  }

  async write(text: string, { identity: { id: workId, ...known }, requestId }: DraftNotes, reason: DraftReason) {
    const notes: StoredNotes = { ...known, workId, requestId, savedAt: Date.now() }
    // The notes first: what was noted of another work must not be taken for this one's.
    await Promise.all([storage.set(notesKey(this.key), notes), storage.set(this.key, this.form.pack(text, reason))])
  }

  /** Another window goes on with it. */
  get isLost() {
    return !isStillHeld(this.key)
  }

  clear = () => {
    if (!this.isLost) removeDraft(this.key)
  }

  /** "No" means "not now": the draft is offered once more at the next opening. Declined there too, it goes. */
  decline() {
    const notes = readNotes(this.key)
    if (notes.isDeclined) this.clear()
    else storage.set(notesKey(this.key), { ...notes, isDeclined: true })
    this.release()
  }

  /** The user goes on with it after all. */
  resume() {
    const { isDeclined, ...notes } = readNotes(this.key)
    if (isDeclined) storage.set(notesKey(this.key), notes)
  }

  /** False when the device has no room for a second one. */
  async copy(other: DraftPlace): Promise<boolean> {
    const parts = [notesKey, (key: string) => key].flatMap((at) => {
      const stored = storage.get(at(other.key))
      return stored === null ? [] : storage.set(at(this.key), stored)
    })
    return Promise.all(parts).then(
      () => true,
      () => false,
    )
  }
}

/**
 * The drafts that one account has of one kind of work, and those that name nobody: they are for whoever comes next. Every
 * drawing has a place of its own, so that none is written over another, however many are open or wait to be gone on with.
 */
export class DraftShelf {
  private readonly form: DraftForm
  private readonly own: string
  /** The owner's, and the one without an owner. */
  private readonly placesFor: (name: string) => readonly string[]
  private readonly names: readonly string[]

  constructor(name: string, owner: string, form = PLAIN) {
    this.form = form
    this.own = ownPlace(name, owner)
    this.placesFor = (name) => [...new Set([ownPlace(name, owner), name])]
    this.names = this.placesFor(name)
  }

  /**
   * The newest draft that no other page holds, but for those that the user has been asked about. `elsewhere`: new work
   * whose keys begin like this is looked for as well.
   */
  async newest(asked: ReadonlySet<string>, elsewhere?: string): Promise<DraftPlace | null> {
    const starts = elsewhere === undefined ? [] : this.placesFor(elsewhere)
    const { others } = this.form
    const fits = (key: string) =>
      others && this.placesFor(others.start).some((start) => key.startsWith(start)) && others.fit(storage.get(key))
    const isOffered = (key: string) =>
      this.names.some((name) => isPlaceOf(name, key)) ||
      (!key.endsWith(NOTES) && (fits(key) || (starts.some((start) => key.startsWith(start)) && !readNotes(key).workId)))
    const keys = storage.keys().filter((key) => isOffered(key) && !asked.has(key))
    for (const key of newestFirst(keys)) {
      const release = await hold(key)
      const place = release && new DraftPlace(key, this.form, release)
      if (place?.read()) return place
      place?.release()
    }
    return null
  }

  /** Whether changes of this saved work lie here. New work that was begun in its place is none. */
  hasChangesOf(workId: string): boolean {
    const isPlace = (key: string) => this.names.some((name) => isPlaceOf(name, key))
    return storage.keys().some((key) => isPlace(key) && readNotes(key).workId === workId)
  }

  /** A place for new work. */
  async free(): Promise<DraftPlace> {
    for (let at = 1; ; at++) {
      const key = at === 1 ? this.own : `${this.own}_${at}`
      const release = storage.get(key) === null && (await hold(key))
      if (release) return new DraftPlace(key, this.form, release)
    }
  }

  /** What named nobody so far is this account's from now on. On a full device it stays where it is. */
  async adopt(place: DraftPlace): Promise<DraftPlace> {
    if (isPlaceOf(this.own, place.key)) return place
    const own = await this.free()
    const [kept, left] = (await own.copy(place)) ? [own, place] : [place, own]
    left.clear()
    left.release()
    return kept
  }
}

const isPlaceOf = (name: string, key: string) => key.startsWith(name) && /^(_\d+)?$/.test(key.slice(name.length))

const NOTES = ':notes'
const notesKey = (key: string) => key + NOTES

/**
 * On the device the identity's fields stand among the others. So it has always been: drafts from before are read, and a
 * window that still runs an older version of the app reads those of this one.
 */
type StoredNotes = Omit<WorkIdentity, 'id'> &
  Pick<Draft, 'requestId' | 'savedAt'> & { workId: string; isDeclined?: boolean }

function readNotes(key: string): StoredNotes {
  const stored = storage.get(notesKey(key))
  const none = { title: '', isRefWork: false, workId: '', requestId: null, savedAt: 0 }
  return { ...none, ...(isRecord(stored) && stored) }
}

const newestFirst = (keys: readonly string[]) => [...keys].sort((a, b) => readNotes(b).savedAt - readNotes(a).savedAt)

export function removeDraft(key: string) {
  storage.remove(key)
  storage.remove(notesKey(key))
}

/** Of the drafts whose keys begin like this only so many stay, the newest. */
export function dropOldest(prefix: string, kept: number) {
  const drafts = storage.keys().filter((key) => key.startsWith(prefix) && !key.endsWith(NOTES))
  for (const key of newestFirst(drafts).slice(kept)) removeDraft(key)
}
