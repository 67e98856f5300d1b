import { shallowReactive } from 'vue'
import { storage } from '#kit/storage.ts'
import type { PanelLine } from '#pages/editing/line/view-line.ts'
import { randomId } from '#records/random-id.ts'
import { type DraftPlace, holdDraftPlace } from './draft-place.ts'

/** The scene is asked for when the hand rests, and in unbroken work no later than this after the first change. */
const REST_MS = 500
const LONGEST_MS = 1200
/** How long a page that goes may wait for its last scene. */
const FAREWELL_MS = 1500

/**
 * Keeps what the user draws. Soon after every change it asks the panel for the scene; a blank panel's is stored as a
 * draft, so that a phone which dies takes no more than the last moment with it.
 */
export class SceneKeeper {
  /** The scene as the panel last told it; the next one after a change is on its way. */
  sceneJson = ''
  readonly state = shallowReactive({ unsaved: false })
  private readonly line: PanelLine
  private draftKey: string | null
  private draftPlace: DraftPlace | null = null
  private draftIsOld = false
  private requestId: string | null = null
  private timer: ReturnType<typeof setTimeout> | undefined
  private firstChange: number | null = null
  private ended = false

  /** Without a key there are no drafts. */
  constructor(line: PanelLine, draftKey: string | null) {
    this.line = line
    this.draftKey = draftKey
    line.on('scene.dirty', ({ dirty, reason }) => dirty && this.changed(`dirty:${reason || 'unknown'}`))
    line.on('scene.snapshot.result', ({ sceneJson, reason }) => this.take(sceneJson, reason))
  }

  /** What was drawn last and never saved; null when there is nothing, or there are no drafts. */
  async readDraft(): Promise<string | null> {
    if (!this.draftKey) return null
    this.draftPlace ??= await holdDraftPlace(this.draftKey)
    this.draftKey = this.draftPlace.key
    const draft = storage.get(this.draftKey)
    return typeof draft === 'string' ? draft : null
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
    // Until a scene is open there is nothing of the user's, and an older draft must not be written over.
    if (!this.line.state.loaded || this.ended) return
    this.state.unsaved = true
    this.draftIsOld = true
    this.schedule(reason)
  }

  async snapshot(reason: string): Promise<string> {
    const { sceneJson } = await this.line.ask('scene.snapshot.request', { reason })
    if (!sceneJson) throw new Error('获取保存快照失败')
    return sceneJson
  }

  /** Stores what is not stored yet, also a change that the panel is still busy with. Never rejects. */
  async flush(): Promise<void> {
    if (!this.draftKey || !this.line.state.loaded || this.ended) return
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

  private take(sceneJson: string, reason: string | undefined) {
    if (!sceneJson) return
    this.sceneJson = sceneJson
    if (!this.draftKey || !this.draftIsOld || this.ended || reason === 'initial-load') return
    // A change that came while this scene was on its way has its own snapshot ahead.
    this.draftIsOld = this.firstChange !== null
    this.storeDraft().catch((error) => {
      console.error('[editor app runtime] 保存草稿失败', error)
      this.draftIsOld = true
    })
  }

  /** With its name: another work's draft may have lain here, whose name must not pass to this one. */
  private async storeDraft() {
    const { draftKey, requestId } = this
    if (!draftKey || this.ended) return
    const requestKey = requestKeyOf(draftKey)
    const isNamed = storage.get(requestKey) === requestId
    await Promise.all([storage.set(draftKey, this.sceneJson), isNamed || storage.set(requestKey, requestId)])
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
          console.warn('The scene could not be read', error)
          if (this.line.state.loaded) this.schedule(reason)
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
