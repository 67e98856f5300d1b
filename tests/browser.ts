import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import sharp from 'sharp'
import { expect } from 'vitest'
import type { Point } from '#view/canvas/index.ts'

/** A busy machine is slow, not wrong. */
const PATIENCE_MS = 120_000

const QUIET = ['--disable-background-networking', '--disable-component-update', '--disable-sync']

const program = { executablePath: process.env.CHROMIUM_PATH, args: QUIET, timeout: PATIENCE_MS }

export async function openBrowser(...args: string[]): Promise<Browser> {
  const browser = await chromium.launch({ ...program, args: [...QUIET, ...args] })
  return browser.on('context', (context) => context.setDefaultTimeout(PATIENCE_MS))
}

/** A phone held upright, as most trainees hold it. Its pages don't slide: a test would meet two at a time. */
export const PHONE = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 3,
  hasTouch: true,
  isMobile: true,
  reducedMotion: 'reduce',
} as const

/** What a tablet held upright has otherwise. */
export const TABLET = { viewport: { width: 820, height: 1180 } } as const

/**
 * A browser of its own that keeps what it stores in a folder, as a phone does when it is switched off. With plain pixels:
 * long stories are told faster.
 */
export async function openPhone(folder: string): Promise<BrowserContext> {
  const phone = await chromium.launchPersistentContext(folder, { ...program, ...PHONE, deviceScaleFactor: 1 })
  phone.setDefaultTimeout(PATIENCE_MS)
  await phone.addInitScript(noteToasts)
  return phone
}

/** Runs in the page: on a busy machine a test may look only when a toast has gone. */
export function noteToasts() {
  const toasts: string[] = []
  const texts = new WeakMap<Element, string>()
  new MutationObserver(() => {
    for (const toast of document.querySelectorAll('.toast')) {
      const text = toast.textContent
      if (texts.get(toast) !== text) toasts.push(text)
      texts.set(toast, text)
    }
  }).observe(document, { childList: true, characterData: true, subtree: true })
  Object.assign(window, { toasts })
}

/** Waits until the app has said this in passing, and takes it as heard, with all that was said before. */
export const untilTold = (page: Page, text: string) =>
  page.waitForFunction((text) => {
    const { toasts } = window as unknown as { toasts: string[] }
    const at = toasts.findIndex((toast) => toast.includes(text))
    return at >= 0 && toasts.splice(0, at + 1)
  }, text)

/** Starts the app anew at an address. Going there from a page of the app would only open another of its pages. */
export async function startAt(page: Page, url: string) {
  await page.goto('about:blank')
  await page.goto(url)
}

/** The colours that a person sees at places of the page, in CSS px. */
export async function coloursAt(page: Page, places: readonly Point[]): Promise<string[]> {
  const shot = sharp(await page.screenshot({ scale: 'css' })).removeAlpha()
  const { data, info } = await shot.raw().toBuffer({ resolveWithObject: true })
  return places.map(({ x, y }) => {
    const at = 3 * (Math.floor(y) * info.width + Math.floor(x))
    return `#${data.toString('hex', at, at + 3)}`
  })
}

export const colourAt = async (page: Page, x: number, y: number) => (await coloursAt(page, [{ x, y }]))[0]!

/** What fingers do on the page. Each time all are named that touch it then, in the same order. */
export async function fingersOn(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: Point[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: places.map((at, id) => ({ ...at, id })) })
}

/** One finger draws from one place to another, as slowly as a hand. */
export async function drag(page: Page, from: Point, to: Point) {
  const touch = await fingersOn(page)
  const STEPS = 8
  await touch('touchStart', from)
  for (let step = 1; step <= STEPS; step++) {
    const part = step / STEPS
    await touch('touchMove', { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part })
  }
  await touch('touchEnd')
}

/** A finger rests there for longer than a tap. By the page's own clock: a busy one notices late how long that was. */
export async function hold(page: Page, { x, y }: Point) {
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.evaluate(() => new Promise((done) => setTimeout(done, 700)))
  await page.mouse.up()
}

/**
 * A thumb taps twice where it saw something, and `meanwhile` other things come up there. The second tap comes soon by its
 * own time, however long a busy machine takes.
 */
export async function tapTwice(page: Page, place: Point, meanwhile?: () => Promise<unknown>) {
  const devtools = await page.context().newCDPSession(page)
  const began = Date.now() / 1000
  for (const timestamp of [began, began + 0.15]) {
    if (timestamp > began) await meanwhile?.()
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place], timestamp })
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
  }
}

/** A finger on an editor's view, as soon as no dialog that is still closing would catch it. */
export async function tapView(page: Page, { x, y }: Point) {
  const isBare = ([x, y]: readonly [number, number]) =>
    Boolean(document.elementFromPoint(x, y)?.closest('.render-host'))
  await page.waitForFunction(isBare, [x, y] as const)
  await page.touchscreen.tap(x, y)
}

/** A button by its whole name. While one page gives way to another, both may have it: then there is a moment to wait. */
export async function press(page: Page, name: string) {
  const button = page.getByRole('button', { name, exact: true })
  await expect.poll(() => button.count()).toBe(1)
  await button.click()
}

/** The same on the page that lies on top, or in a dialog over it: pages below it may have such a button too. */
export const pressOnTop = (page: Page, name: string | RegExp) =>
  page.locator('.page:not([inert]), .kit-popup').getByRole('button', { name, exact: true }).last().click()

/** An editor's page has come, and its work with it. */
export async function untilOpen(page: Page) {
  const editor = page.locator('.page:not([inert]) .editor')
  await editor.waitFor()
  await editor.locator('.editor__wait').waitFor({ state: 'detached' })
}
