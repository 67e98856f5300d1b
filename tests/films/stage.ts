import type { CDPSession, Page } from 'playwright-core'
import type { Point } from '#view/canvas/index.ts'
import { type Box, FILM, type Finger, FRAMES_PER_SECOND, PAGE_WIDTH, type Shot } from './cutter.ts'

const FRAME_MS = 1000 / FRAMES_PER_SECOND
/** In these frames a fan on the mains makes one turn and a little: the pictures can follow each other in a ring. */
const RING = 9
/** Within these a device has done what it was told. */
const SETTLING = 6
/** What hasn't moved for so many frames stands still: a buzzer's light changes every ten. */
const STILL = 11
/** That is long to look at: so many of them are shown. */
const REST = 5
const PRESS_MS = 150
/** Of the film: nobody waits longer for a device. */
const LONGEST_WAIT = 30

/**
 * A page whose time stands still between the pictures that are taken of it. What moves on is played in a ring while the
 * film explains it, so that a relay's time doesn't run out meanwhile.
 */
export class Stage {
  readonly shots: Shot[] = []
  caption = ''
  /** The part of the page that is shown. */
  view: Box
  /** The way of the wire that has come last. */
  glow: Shot['glow']
  /** Time that has passed on the page, in ms. */
  passed = 0
  private readonly page: Page
  private readonly devtools: CDPSession
  private readonly area: Box
  private pictures: Buffer[] = []
  private finger: Finger | undefined
  /** Fingers that are down: one may hold a button while another presses the next. */
  private touches: Finger[] = []
  private readUntil = 0

  private constructor(page: Page, devtools: CDPSession, area: Box) {
    this.page = page
    this.devtools = devtools
    this.area = area
    this.view = area
  }

  /** The page must have been given a clock before it was opened. */
  static async open(page: Page): Promise<Stage> {
    await page.clock.pauseAt(Date.now() + 5000)
    const { height } = page.viewportSize()!
    const stage = new Stage(page, await page.context().newCDPSession(page), { x: 0, y: 0, width: PAGE_WIDTH, height })
    await stage.look()
    return stage
  }

  /** Frames of the film so far. */
  private get length() {
    return this.shots.reduce((sum, { frames }) => sum + frames, 0)
  }

  private async shoot(): Promise<Buffer> {
    // As sharp as the film can show it, and no larger: pictures take most of the time.
    const clip = { ...this.area, scale: Math.min(2.5, FILM.width / this.view.width) }
    const shot = { format: 'jpeg', quality: 90, optimizeForSpeed: true, clip } as const
    return Buffer.from((await this.devtools.send('Page.captureScreenshot', shot)).data, 'base64')
  }

  async pass(ms: number) {
    this.passed += ms
    await this.page.clock.runFor(ms)
  }

  /** The page as it is now. */
  async look() {
    this.pictures = [await this.shoot()]
  }

  /** Films what happens by itself, until it's over or goes round in a ring. */
  async watch(atLeast = 0) {
    const taken: Buffer[] = []
    let still = 0
    while (taken.length < atLeast + SETTLING + RING && (still < STILL || taken.length < atLeast)) {
      await this.pass(FRAME_MS)
      const picture = await this.shoot()
      const before = taken.at(-1)
      still = before?.equals(picture) ? still + 1 : 0
      taken.push(still > 0 ? before! : picture)
    }
    if (still >= STILL) taken.length -= Math.min(STILL - REST, taken.length - atLeast - 1)
    this.pictures = taken
    const ring = still >= STILL ? [taken.at(-1)!] : taken.slice(-RING)
    this.show(taken.length - ring.length)
    this.pictures = ring
    // It would lie over the panel for as long as the page's time stands still.
    const toast = this.page.locator('.toast')
    if ((await toast.count()) === 0) return
    this.hold(1)
    while ((await toast.count()) > 0) {
      await this.pass(100)
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
    await this.look()
  }

  /** Time flies. Blades that go a third of their distance further, or the whole and a third, seem to go the right way. */
  async hurry(ms: number) {
    const step = 200 + 150 * Math.max(0, Math.ceil((ms / LONGEST_WAIT - 200) / 150))
    const taken: Buffer[] = []
    for (let left = ms; left > 0; left -= step) {
      await this.pass(Math.min(step, left))
      taken.push(await this.shoot())
    }
    this.pictures = taken
    this.show(taken.length)
  }

  /** Shows what there is for so many seconds more. */
  hold(seconds: number) {
    this.show(Math.round(seconds * FRAMES_PER_SECOND))
  }

  private show(frames: number) {
    if (frames <= 0) return
    const { pictures, caption, view, finger, touches, glow } = this
    const fingers = [...(finger ? [finger] : []), ...touches.filter((touch) => touch !== finger)]
    this.shots.push({ pictures, frames, caption, view, fingers, glow })
    // The ring goes on where it was.
    const at = frames % pictures.length
    this.pictures = [...pictures.slice(at), ...pictures.slice(0, at)]
  }

  /** Whoever reads the last caption is given the time for it. */
  say(caption: string) {
    if (caption === this.caption) return
    this.read()
    this.caption = caption
    this.readUntil = this.length + Math.round(readingTime(caption) * FRAMES_PER_SECOND)
  }

  read() {
    this.show(this.readUntil - this.length)
  }

  /** The finger goes there in so many seconds. */
  reach(place: Point, seconds: number) {
    this.finger = { ...place, down: false }
    this.hold(seconds)
  }

  async down() {
    this.finger = { ...this.finger!, down: true }
    this.touches.push(this.finger)
    const touchPoints = this.touches.map(({ x, y }, id) => ({ x, y, id }))
    await this.devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  }

  get isDown() {
    return this.touches.length > 0
  }

  /** All of them. */
  async up() {
    this.touches = []
    await this.devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    this.finger = { ...this.finger!, down: false }
  }

  /** On what answers at once. */
  async tap(place: Point, seconds: number, look = true) {
    this.reach(place, seconds)
    await this.down()
    this.hold(0.1)
    await this.pass(PRESS_MS)
    await this.up()
    await this.pass(FRAME_MS)
    if (look) await this.look()
  }

  /** What lies there comes with the finger. */
  async drag(from: Point, to: Point, seconds: number) {
    this.reach(from, 0.6)
    await this.down()
    const steps = Math.round(seconds * FRAMES_PER_SECOND)
    for (let step = 1; step <= steps; step++) {
      const part = step / steps
      const [x, y] = [from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part]
      this.finger = { x, y, down: true }
      this.touches = [this.finger]
      await this.devtools.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y }] })
      await this.pass(FRAME_MS)
      await this.look()
      this.show(1)
    }
    await this.up()
    this.away()
    await this.watch()
  }

  away() {
    this.finger = undefined
  }
}

/** In seconds, for somebody who reads on a phone: each sign, and each name such as KM1. */
export const readingTime = (caption: string) => 1 + 0.2 * caption.match(/[\u4e00-\u9fff]|\w+/g)!.length
