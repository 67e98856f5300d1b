import { shallowReactive } from 'vue'
import { storage } from '#kit/storage.ts'
import { randomId } from '#records/random-id.ts'
import { type DraftPlace, holdDraftPlace } from './draft-place.ts'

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
}

/** How a draft is stored; as its text, unless said otherwise. */
export interface DraftForm {
  pack(text: string): unknown
  /** Null for what is no draft. */
  unpack(stored: unknown): string | null
}
const PLAIN: DraftForm = {
  pack: (text) => text,
  unpack: (stored) => (typeof stored === 'string' ? stored : null),
}

/**
 * Keeps what the user draws. Soon after every change it asks for the work; a draft of it is stored, so that a phone which
 * dies takes no more than the last moment with it.
 */
export class WorkKeeper {
  /** The work as it was last told; the next one after a change is on its way. */
  text = ''
  readonly state = shallowReactive({ unsaved: false })
  /** What the cloud knows the work by. Somebody else's work is a reference: the first save makes one of the user's own. */
  readonly identity = { id: '', isRefWork: false, title: '' }
  private readonly holder: WorkHolder
  private readonly form: DraftForm
  private draftKey: string | null
  private draftPlace: DraftPlace | null = null
  private draftIsOld = false
  /** What the draft holds, if this page has written it. */
  private stored: string | null = null
  private requestId: string | null = null
  private timer: ReturnType<typeof setTimeout> | undefined
  private firstChange: number | null = null
  private ended = false

  /** Without a key there are no drafts. */
  constructor(holder: WorkHolder, draftKey: string | null, form = PLAIN) {
    this.holder = holder
    this.draftKey = draftKey
    this.form = form
  }
  /** What was drawn last and never saved; null when there is nothing, or there are no drafts. */
  async readDraft(): Promise<string | null> {
    if (!this.draftKey) return null
    this.draftPlace ??= await holdDraftPlace(this.draftKey)
    this.draftKey = this.draftPlace.key
    return this.form.unpack(storage.get(this.draftKey))
  }

  /** The user goes on with the draft. */
  resumeDraft() {
    const stored = storage.get(requestKeyOf(this.draftKey!))
    if (typeof stored === 'string') this.requestId = stored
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
    if (!this.draftKey || !this.holder.isOpen() || this.ended) return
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

  /** The work is safe elsewhere, or the user wants it no more. */
  forgetDraft() {
    this.rest()
    this.state.unsaved = false
    this.draftIsOld = false
    this.stored = null
    this.requestId = null
    if (!this.draftKey) return
    storage.set(this.draftKey, null)
    storage.remove(requestKeyOf(this.draftKey))
  }

  /** Nothing that still arrives is stored. */
  end() {
    this.rest()
    this.ended = true
    this.draftPlace?.release()
  }

  /** The work as it stands; also when somebody else had asked for it. */
  protected take(text: string, reason: string | undefined) {
    if (!text) return
    this.text = text
    if (!this.draftKey || !this.draftIsOld || this.ended || reason === 'initial-load') return
    // A change that came while this text was on its way has its own snapshot ahead.
    this.draftIsOld = this.firstChange !== null
    if (text !== this.stored)
      this.storeDraft().catch((error) => {
        console.error('[editor app runtime] 保存草稿失败', error)
        this.draftIsOld = true
        this.stored = null
      })
  }

  /** With its name: another work's draft may have lain here, whose name must not pass to this one. */
  private async storeDraft() {
    const { draftKey, requestId } = this
    if (!draftKey || this.ended) return
    const requestKey = requestKeyOf(draftKey)
    this.stored = this.text
    const isNamed = storage.get(requestKey) === requestId
    await Promise.all([storage.set(draftKey, this.form.pack(this.text)), isNamed || storage.set(requestKey, requestId)])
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

const requestKeyOf = (draftKey: string) => `${draftKey}:request`
