import type { Picture } from '#view/canvas/images.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import { Node, type NodeProps, properties } from './node.ts'
import { drawPicture, type ImageFit } from './shape.ts'

export interface ImageProps extends NodeProps {
  url?: string
  frames?: readonly string[]
  actions?: Readonly<Record<string, number | readonly number[]>>
  action?: string
  fps?: number
  fit?: ImageFit
}

/** A picture: one of its own, or one of several frames that a named action picks or plays. */
export class ImageNode extends Node {
  declare url: string
  declare frames: readonly string[]
  /** Each action's frame, or the frames that it plays in a loop. */
  declare actions: Readonly<Record<string, number | readonly number[]>>
  /** An action without an entry leaves the picture as it is. */
  declare fps: number
  declare fit: ImageFit
  private current = ''
  private playing: readonly number[] = []
  private startedAt: number | null = null
  private shown = 0
  private drawn: Picture | null = null

  constructor(props: ImageProps = {}) {
    const { action, ...own } = props
    super(own)
    if (action !== undefined) this.action = action
  }

  get action(): string {
    return this.current
  }

  set action(name: string) {
    if (name === this.current) return
    this.current = name
    const wanted = Object.hasOwn(this.actions, name) ? this.actions[name] : undefined
    if (wanted === undefined) return
    this.beforeChange()
    this.playing = typeof wanted === 'number' ? [wanted] : wanted
    this.startedAt = null
    this.shown = 0
  }

  /** The picture shown now. */
  get shownUrl(): string {
    return this.url || (this.frames[this.playing[this.shown] ?? 0] ?? '')
  }

  /** Every address that the node may show. */
  get urls(): readonly string[] {
    return this.url ? [this.url] : this.frames
  }

  override pictures(): readonly string[] {
    return this.shownUrl ? [this.shownUrl] : []
  }

  override get moves(): boolean {
    return this.playing.length > 1
  }

  override tick(now: number): boolean {
    this.startedAt ??= now
    const next = Math.floor(((now - this.startedAt) * this.fps) / 1000) % this.playing.length
    if (next === this.shown) return false
    this.shown = next
    return true
  }

  override paint(pen: Pen): void {
    const url = this.shownUrl
    const picture = url ? pen.picture(url) : null
    // What stood there stays until the next one has come: a device doesn't vanish at its first change.
    if (picture || !url || !pen.options.images.isComing(url)) this.drawn = picture
    if (this.drawn) drawPicture(pen.ctx, this.drawn, this.box(), this.fit)
  }
}

properties<ImageNode>(ImageNode, 'paint', { url: '', frames: [], actions: {}, fit: 'stretch' })
properties<ImageNode>(ImageNode, 'none', { fps: 8 })
