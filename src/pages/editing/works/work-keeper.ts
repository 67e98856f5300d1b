import { shallowReactive } from 'vue'
import { randomId } from '#records/random-id.ts'
import { type Draft, type DraftForm, type DraftReason, DraftShelf } from './draft-shelf.ts'

/** The work is asked for when the hand rests, and when it never does no later than this after the first change. */
const REST_MS = 500
const LONGEST_MS = 1200
/** How long a page that goes may wait for its last work. */
const FAREWELL_MS = 1500

/** Whoever holds the open work: the view, or the page itself. */
export interface WorkHolder {
  /** What is there to keep? The work as text, as it stands now. */
  ask(reason: string): Promise<string>
  /** Before a work is open there is nothing of the user's, and an older draft must not be written over. */
  isOpen(): boolean
  /** Is there nothing on it? Then it needs no draft, and may be left unasked. */
  isBlank?: ((text: string) => boolean) | undefined
}

export interface WorkIdentity {
  id: string
  isRefWork: boolean
  title: string
  /** Typed for a save that hasn't come through yet. */
  typedTitle?: string | undefined
  /** When the drawing that was opened was saved, see `SaveNotes`. */
  lastSavedAt?: number | undefined
}
const NEW_WORK: WorkIdentity = { id: '', isRefWork: false, title: '', typedTitle: undefined, lastSavedAt: undefined }

/** What has nothing on it is short; long works aren't read for this. */
const LONGEST_BLANK = 10_000

/**
 * Keeps what the user draws. Soon after every change it asks for the work; a draft of it is stored, so that a phone which
 * dies takes no more than the last moment with it.
 */
export class WorkKeeper {
  /** The work as it was last told; the next one after a change is on its way. */
  text = ''
  readonly state = shallowReactive({ unsaved: false })
  /** What the cloud knows the work by. Somebody else's work is a reference: the first save makes one of the user's own. */
  readonly identity = shallowReactive({ ...NEW_WORK })
  private readonly holder: WorkHolder
  private readonly form: DraftForm | undefined
  private shelf: DraftShelf | null
  private draft: Draft | null = null
  private draftIsOld = false
  /** What the draft holds, if this page has written it. */
  private stored: string | null = null
  private requestId: string | null = null
  private timer: ReturnType<typeof setTimeout> | undefined
  private firstChange: number | null = null
  private ended = false

  /** Without a key there are no drafts. */
  constructor(holder: WorkHolder, draftKey: string | null, form?: DraftForm) {
    this.holder = holder
    this.form = form
    this.shelf = draftKey === null ? null : new DraftShelf(draftKey, form)
  }

  /** The newest draft that was not refused yet; null when there is none left, or there are no drafts. */
  async readDraft(): Promise<Draft | null> {
    this.draft = (await this.shelf?.newest()) ?? null
    return this.draft
  }

  /** The user doesn't want it. */
  refuseDraft() {
    this.shelf?.refuse()
  }

  /** The user goes on with it. */
  resumeDraft() {
    if (!this.draft) return
    const { title, workId: id, requestId, typedTitle, lastSavedAt } = this.draft
    this.shelf?.resume()
    Object.assign(this.identity, { id, title, typedTitle, lastSavedAt })
    this.requestId = requestId
  }

  /** The panel was emptied: what comes now is another work, for the user, the cloud and the drafts. */
  beginNewWork() {
    this.rest()
    Object.assign(this.identity, NEW_WORK)
    Object.assign(this, { requestId: null, stored: null })
  }

  /** What is drawn here becomes another work for the cloud; the user goes on with it as before. */
  becomeNewWork() {
    Object.assign(this.identity, { id: '', isRefWork: false, lastSavedAt: undefined })
    this.requestId = null
  }

  get keepsDrafts() {
    return this.shelf !== null
  }

  /** The work goes on as one of another kind: what others have drawn of that kind keeps its place. */
  async keepDraftsAt(draftKey: string): Promise<void> {
    const shelf = new DraftShelf(draftKey, this.form)
    await shelf.begin()
    this.shelf?.release()
    this.shelf = shelf
    this.stored = null
  }

  /**
   * Names this work towards the cloud until that has answered with its id. Kept with the draft: when an answer was lost on
   * the way, the next try must not make a second work, not even after the app was closed.
   */
  async nameForCloud(): Promise<string> {
    this.requestId ??= randomId()
    // Whoever has no room for it on the device can still save.
    await this.storeDraft().catch(console.warn)
    return this.requestId
  }

  changed(reason: string) {
    if (!this.holder.isOpen() || this.ended) return
    this.state.unsaved = true
    this.draftIsOld = true
    this.schedule(reason)
  }

  async snapshot(reason: string): Promise<string> {
    const text = await this.holder.ask(reason)
    if (!text) throw new Error('获取保存快照失败')
    this.take(text, reason)
    return text
  }

  /** Stores what is not stored yet, also a change that the view is still busy with. Never rejects. */
  async flush(): Promise<void> {
    if (!this.shelf || !this.holder.isOpen() || this.ended) return
    this.rest()
    let late: ReturnType<typeof setTimeout> | undefined
    const tooLate = new Promise<void>((resolve) => {
      late = setTimeout(resolve, FAREWELL_MS)
    })
    const written = this.snapshot('draft:page-hide').then(
      () => {},
      (error) => {
        console.error('[editor app runtime] 保存草稿失败', error)
        this.schedule('draft:again')
      },
    )
    await Promise.race([written, tooLate])
    clearTimeout(late)
  }

  /** The cloud has the work, or the user wants it no more. */
  forgetDraft() {
    this.rest()
    this.state.unsaved = false
    this.draftIsOld = false
    this.requestId = null
    this.stored = null
    this.shelf?.clear()
  }

  /** Nothing that still arrives is stored. */
  end() {
    this.rest()
    this.ended = true
    this.shelf?.release()
  }

  /** The work as it stands; also when somebody else had asked for it. */
  protected take(text: string, reason: string | undefined) {
    if (!text) return
    this.text = text
    if (!this.draftIsOld || this.ended || reason === 'initial-load') return
    if (!this.identity.id && text.length < LONGEST_BLANK && this.holder.isBlank?.(text)) return this.forgetBlank()
    if (!this.shelf) return
    // A change that came while this text was on its way has its own snapshot ahead.
    this.draftIsOld = this.firstChange !== null
    if (text !== this.stored)
      this.storeDraft(reason === 'draft:page-hide' ? 'page-hide' : 'idle').catch((error) => {
        console.error('[editor app runtime] 保存草稿失败', error)
        this.draftIsOld = true
        this.stored = null
      })
  }

  /** A change that is still on its way may put something on it. */
  private forgetBlank() {
    this.draftIsOld = this.firstChange !== null
    this.state.unsaved = this.draftIsOld
    this.stored = null
    this.shelf?.clear()
  }

  private async storeDraft(reason?: DraftReason) {
    const { text, requestId } = this
    const { id, isRefWork, ...names } = this.identity
    if (!this.shelf || this.ended) return
    this.stored = text
    await this.shelf.write(text, { ...names, workId: isRefWork ? '' : id, requestId }, reason)
  }

  private schedule(reason: string) {
    if (this.ended) return
    this.firstChange ??= Date.now()
    clearTimeout(this.timer)
    const left = this.firstChange + LONGEST_MS - Date.now()
    this.timer = setTimeout(
      () => {
        this.firstChange = null
        this.snapshot(reason).catch((error) => {
          console.warn('The work could not be read', error)
          if (this.holder.isOpen()) this.schedule(reason)
        })
      },
      Math.max(0, Math.min(REST_MS, left)),
    )
  }

  private rest() {
    clearTimeout(this.timer)
    this.firstChange = null
  }
}
