/*
 * Starts the app and a phone's browser, opens a drive's keypad and reports frame rate and work per
 * frame in three situations: the knob turned before RUN is pressed, the motor running alone, and
 * both together. The finger's touches come over the DevTools protocol while a script added to the
 * page counts the frames. The last measurement is taken while the rows are being put together,
 * after the motor alone has been watched.
 */
import type { CDPSession, Locator } from 'playwright-core'
import { openBrowser, PHONE } from '../browser.ts'
import { bundlePage } from '../bundle.ts'
import { openDrive } from '../drive-on-phone.ts'
import { startServer } from './server.ts'

/**
 * Three seconds at sixty frames a second; a slower page is watched for longer.
 */
const FRAMES = 180
const FRAME_MS = 1000 / 60

/** A finger that turns a knob to and fro, sixty moves a second, for as long as `watched` takes. */
async function turn<Seen>(knob: Locator, devtools: CDPSession, watched: () => Promise<Seen>): Promise<Seen> {
  // The place is read once, so the knob must be visible and stay where it is during the turn.
  const { x, y, width, height } = (await knob.boundingBox())!
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', degrees?: number) => {
    // Zero degrees is at the top and the angle grows clockwise: 90 puts the finger 30 px to the
    // right of the centre.
    const angle = ((degrees ?? 0) * Math.PI) / 180
    const at = { x: x + width / 2 + 30 * Math.sin(angle), y: y + height / 2 - 30 * Math.cos(angle) }
    return devtools.send('Input.dispatchTouchEvent', { type, touchPoints: degrees === undefined ? [] : [at] })
  }
  // The swing below starts at its cosine's peak, also 130 degrees, so the finger doesn't jump. One
  // swing there and back takes 2π × 400, about 2500 ms.
  await touch('touchStart', 130)
  const began = performance.now()
  // A finger doesn't wait for the page.
  const moving = setInterval(() => touch('touchMove', 130 * Math.cos((performance.now() - began) / 400)), FRAME_MS)
  const seen = await watched()
  // No move may follow the lifting of the finger, so the timer goes first.
  clearInterval(moving)
  await touch('touchEnd')
  return seen
}

/** The knob of a drive's large keypad under a finger, on a phone: four times slower than this machine. */
export default async () => {
  const server = await startServer()
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    const ms300 = await openDrive(page, server.url, 'MS300Sprite', 'VORIVA-MS300', [21, 22, 23, 24, 25, 26])
    const { dialog, press } = ms300
    await ms300.openKeypad()
    // The knob gives the frequency.
    await press('ENTER', 'ENTER', ...'▲▲▲▲▲▲', 'ENTER', ...'▲▲▲▲▲▲', 'ENTER', 'MODE')
    await dialog.getByText('频率源：数字操作器旋钮').waitFor()
    await page.addScriptTag({ content: await bundlePage('tests/bench/knob-page.ts') })
    const devtools = await page.context().newCDPSession(page)
    // The page's own work, whatever else the machine does.
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    const busyMs = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics')
      return 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value
    }
    const watch = async () => {
      const began = await busyMs()
      const { fps, longestMs } = await page.evaluate<{ fps: number; longestMs: number }>(`bench.frames(${FRAMES})`)
      // Busy time for each frame counted, without the idle time: 900 ms over 180 frames is 5.0 ms.
      const busy = ((await busyMs()) - began) / FRAMES
      return `${fps} frames/s, longest ${longestMs} ms, ${busy.toFixed(1)} ms of work each`
    }
    const knob = dialog.getByRole('slider')
    const standing = await turn(knob, devtools, watch)
    await press('RUN')
    await page.waitForTimeout(2000)
    const resting = await watch()
    return [
      { what: "a finger turns the knob of a drive's keypad", goal: '60', result: standing },
      {
        what: 'the same while the drive follows with its motor',
        goal: '60',
        result: await turn(knob, devtools, watch),
      },
      { what: 'the motor alone, behind the keypad', goal: '', result: resting },
    ]
  } finally {
    await browser.close()
    await server.close()
  }
}
