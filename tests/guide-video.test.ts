/*
 * Films a guided wiring of one lamp and writes it to a file as a video. While the steps run in the
 * editor, screenshots are collected beside them with their times; long pauses are then cut, and a
 * page in the same browser draws the frames on a canvas and records it. Captions and touches are
 * drawn into the page by an injected script, so the screenshots contain them.
 */
import { writeFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { openBrowser, startAt } from './browser.ts'
import { startApp } from './server.ts'
import { trainee } from './trainee.ts'

/**
 * Films the guide that the home page plays, whenever the panel has changed its looks:
 * GUIDE_VIDEO=src/pages/index/guide.mp4 npx vitest run --project browser tests/guide-video.test.ts
 */
const FILE = process.env.GUIDE_VIDEO

const SIZE = { width: 390, height: 640 }
const SCALE = 2
/** Nobody wants to watch the app think. */
const LONGEST_PAUSE = 1.4

/**
 * A picture is the base64 text of a JPEG, a form that can be handed to the page as an argument.
 */
interface Frame {
  picture: string
  /** In seconds. */
  at: number
}

// Skipped unless the variable names a file to write.
test.runIf(FILE)('the guide video', { timeout: 300_000 }, async () => {
  const [app, browser] = await Promise.all([startApp(), openBrowser()])
  const page = await browser.newPage({ viewport: SIZE, deviceScaleFactor: SCALE, hasTouch: true, isMobile: true })
  // Added before the editor is opened, since an init script takes effect on the next document.
  await page.addInitScript(showFingers)
  await startAt(page, `${app.url}/#/pages/editor/index?id=&sceneType=1`)
  await page.getByRole('button', { name: '添加' }).waitFor()
  await page.waitForTimeout(2000)
  const frames = await film(page, () => wireLamp(page))
  await page.goto(`${app.url}/legal/privacy.html`)
  // The function is sent to the page as source, so it can't reach the constants of this module;
  // the size in pixels is passed along instead.
  const video = await page.evaluate(encode, { frames, width: SIZE.width * SCALE, height: SIZE.height * SCALE })
  await writeFile(FILE!, Buffer.from(video, 'base64'))
  await browser.close()
  await app.close()
})

async function wireLamp(page: Page) {
  const hand = trainee(page)
  const say = async (text: string, ms = 1300) => {
    // The injected script listens for this event and puts the text into its bar. The pause
    // afterwards is the time for reading.
    await page.evaluate((said) => document.dispatchEvent(new CustomEvent('say', { detail: said })), text)
    await page.waitForTimeout(ms)
  }
  await say('三步点亮一盏灯')
  await say('① 添加元件，拖到合适的位置')
  await hand.add('AirSwitchSprite', '空气开关', { x: -60, y: 60 })
  await page.waitForTimeout(600)
  await hand.add('LampSprite', '灯泡', { x: 50, y: 190 })
  await say('② 先点一个端子，再点另一个，线就接好了')
  const wires: [string, string][] = [
    ['L', 'AirSwitchSprite.1'],
    ['AirSwitchSprite.2', 'LampSprite.1'],
    ['LampSprite.2', 'N'],
  ]
  for (const ends of wires) {
    for (const end of ends) {
      const { x, y } = await hand.terminal(end)
      await page.touchscreen.tap(x, y)
      await page.waitForTimeout(700)
    }
  }
  await say('③ 合上空气开关，通电！')
  await hand.tap('AirSwitchSprite')
  await page.waitForTimeout(1200)
  await say('灯亮了。你也来试试吧', 2500)
}

/** What the page shows while something happens on it. */
async function film(page: Page, action: () => Promise<void>): Promise<Frame[]> {
  const frames: Frame[] = []
  const devtools = await page.context().newCDPSession(page)
  // Ends the loop after the screenshot in progress. Awaiting the loop then makes sure that nothing
  // is added while the times are worked out.
  let over = false
  // Not the browser's own screencast: that has one pixel to a px.
  const shoot = async () => {
    while (!over) {
      const at = Date.now() / 1000
      const { data } = await devtools.send('Page.captureScreenshot', { format: 'jpeg', quality: 90 })
      // A picture equal to the last one is dropped, so a still page leaves a gap in the times
      // rather than many frames.
      if (data !== frames.at(-1)?.picture) frames.push({ picture: data, at })
    }
  }
  const shooting = shoot()
  await action()
  over = true
  await shooting
  // Grows by what each gap has beyond the longest pause and moves all later frames forward. Frames
  // at 0, 1, 4 and 4.5 s have one gap of 3 s, so 1.6 s are cut and they end up at 0, 1, 2.4 and
  // 2.9 s.
  let cut = 0
  return frames.map((frame, at) => {
    const gap = at > 0 ? frame.at - frames[at - 1]!.at : 0
    cut += Math.max(0, gap - LONGEST_PAUSE)
    return { picture: frame.picture, at: frame.at - frames[0]!.at - cut }
  })
}

/** In the page: a ring where it is touched, and a line of text under its bar. */
function showFingers() {
  // An init script runs before the document has a body to append to.
  addEventListener('DOMContentLoaded', () => {
    const add = (style: string) => {
      const element = document.createElement('div')
      element.style.cssText = `position:fixed;z-index:99999;pointer-events:none;${style}`
      document.body.append(element)
      return element
    }
    const text = add(
      'top:0;left:0;right:0;display:grid;place-items:center;height:44px;background:#0d7cff;color:#fff;font-weight:600',
    )
    document.addEventListener('say', (event) => {
      text.textContent = String((event as CustomEvent).detail)
    })
    const finger = add(
      'width:44px;height:44px;margin:-22px;border-radius:50%;background:#ff8a0066;border:2px solid #ff8a00;opacity:0;transition:opacity .5s',
    )
    const follow = (event: PointerEvent) => {
      Object.assign(finger.style, { left: `${event.clientX}px`, top: `${event.clientY}px`, opacity: '1' })
      // The ring stays for a moment after the finger lifts, so that even a short tap is caught by
      // a screenshot.
      if (event.type === 'pointerup') setTimeout(() => Object.assign(finger.style, { opacity: '0' }), 250)
    }
    // Listening in the capture phase, the ring also follows events that the app stops further
    // down.
    for (const type of ['pointerdown', 'pointermove', 'pointerup'] as const) addEventListener(type, follow, true)
  })
}

/** In a page: plays the frames once and records that. */
async function encode({ frames, width, height }: { frames: Frame[]; width: number; height: number }) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const pen = canvas.getContext('2d')!
  // Decoded before the recording starts, so that decoding doesn't delay any frame.
  const pictures = await Promise.all(
    frames.map(async ({ picture }) =>
      createImageBitmap(await (await fetch(`data:image/jpeg;base64,${picture}`)).blob()),
    ),
  )
  const recorder = new MediaRecorder(canvas.captureStream(20), {
    mimeType: 'video/mp4;codecs=avc1.64001f',
    videoBitsPerSecond: 1_200_000,
  })
  const parts: Blob[] = []
  recorder.ondataavailable = ({ data }) => parts.push(data)
  recorder.start()
  const started = performance.now()
  for (const [at, picture] of pictures.entries()) {
    // Measured from the start and not from the previous frame, so delays don't add up: a picture
    // due at 2.4 s waits 300 ms if 2.1 s have passed.
    const wait = frames[at]!.at * 1000 - (performance.now() - started)
    if (wait > 0) await new Promise((resolve) => setTimeout(resolve, wait))
    pen.drawImage(picture, 0, 0, width, height)
  }
  // The last picture stays; a recorder only takes what is drawn.
  for (let left = 20; left > 0; left--) {
    await new Promise((resolve) => setTimeout(resolve, 100))
    pen.drawImage(pictures.at(-1)!, 0, 0, width, height)
  }
  // The handler is set before stopping, so the event can't be missed. The last data arrives before
  // it, which makes the parts complete.
  const ended = new Promise((resolve) => {
    recorder.onstop = resolve
  })
  recorder.stop()
  await ended
  const reader = new FileReader()
  reader.readAsDataURL(new Blob(parts))
  await new Promise((resolve) => {
    reader.onload = resolve
  })
  // What follows the comma of a data URL is the base64 text, which the test turns back into bytes.
  return String(reader.result).split(',')[1]!
}
