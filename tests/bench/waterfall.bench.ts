import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { STARTER_WORKS } from '#content/works/works.ts'
import { createEmbedded } from '#server/database/embedded.ts'
import { emptyDump } from '#server/database/empty-database.ts'
import { loadStarterData } from '#server/database/starter-data.ts'
import { openBrowser, PHONE, startAt } from '../browser.ts'
import { startServer } from './server.ts'

const CARDS = 200
/** From the answer to the picture, as in a shop with a poor signal. */
const PICTURE_MS = 150
const PICTURES = STARTER_WORKS.filter(({ kind }) => kind === 'wiring')

const SWIPE = { from: 720, to: 220, step: 50, stepMs: 16, glideMs: 300 }

/** Frames a second while a thumb swipes so many times, and the longest frame. */
async function swipe(page: Page, times: number, up = false) {
  const devtools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 195, y }] })
  await page.evaluate(() => {
    const frames: number[] = []
    Object.assign(window, { frames })
    const next = (time: number) => {
      if ((window as unknown as { frames?: number[] }).frames !== frames) return
      frames.push(time)
      requestAnimationFrame(next)
    }
    requestAnimationFrame(next)
  })
  const { from, to, step, stepMs, glideMs } = SWIPE
  for (let at = 0; at < times; at++) {
    const place = (moved: number) => (up ? to + moved : from - moved)
    await touch('touchStart', place(0))
    for (let moved = step; moved <= from - to; moved += step) {
      await touch('touchMove', place(moved))
      await page.waitForTimeout(stepMs)
    }
    await touch('touchEnd')
    await page.waitForTimeout(glideMs)
  }
  const frames = await page.evaluate(() => {
    const { frames } = window as unknown as { frames: number[] }
    Object.assign(window, { frames: undefined })
    return frames
  })
  const gaps = frames.slice(1).map((time, at) => time - frames[at]!)
  const total = gaps.reduce((sum, gap) => sum + gap, 0)
  return `${Math.round((1000 * gaps.length) / total)} frames/s, longest ${Math.round(Math.max(...gaps))} ms`
}

/** Copies of the works that the square begins with, each with a picture of its own. */
async function fillSquare(dataDir: string) {
  const db = await createEmbedded({ dataDir: join(dataDir, 'database'), loadDataDir: await emptyDump() })
  await loadStarterData(db)
  await db.query(`insert into users (id, user_name, created_at) values ('maker', '用户', now())`)
  await db.query(
    `insert into uploads (path, user_id, stored_at, width, height)
     select 'work-thumb/' || n || '-' || id, 'maker', now(), width, height
     from works join uploads on path = image_url, generate_series(1, 20) n where kind = 'wiring'`,
  )
  await db.query(
    `insert into works (id, user_id, kind, title, description, config, sprites, sprite_count, scene_type, image_url,
       created_at, updated_at, published_at)
     select n || '-' || id, 'maker', kind, title, description, config, sprites, sprite_count, scene_type,
       'work-thumb/' || n || '-' || id, at, at, at
     from works, generate_series(1, 20) n, lateral (select now() - n * interval '1 hour' as at) t where kind = 'wiring'`,
  )
  await db.close()
}

/** The works square of a phone, four times slower than this machine, with 200 works that have a picture each. */
export default async () => {
  const [app, browser] = await Promise.all([startServer(fillSquare), openBrowser()])
  try {
    // The worker that keeps the app's files does so once, at the first start.
    const page = await browser.newPage({ ...PHONE, serviceWorkers: 'block' })
    await page.route('**/work-thumb/**', async (route) => {
      const { key } = PICTURES.find(({ key }) => route.request().url().endsWith(`starter-${key}`))!
      await new Promise((resolve) => setTimeout(resolve, PICTURE_MS))
      await route.fulfill({
        body: await readFile(`src/content/works/made/pictures/${key}.webp`),
        contentType: 'image/webp',
      })
    })
    await startAt(page, `${app.url}/#/pages/workssquare/works-square?productType=1`)
    await page.locator('article').first().waitFor()
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    // Where each card stands when it comes, to compare with where it stands in the end.
    await page.evaluate(() => {
      const places = new Map<Element, number>()
      const look = () => {
        for (const card of document.querySelectorAll<HTMLElement>('article'))
          if (!places.has(card)) places.set(card, card.offsetTop)
      }
      new MutationObserver(look).observe(document.body, { childList: true, subtree: true })
      look()
      Object.assign(window, { places })
    })
    const rows: Record<string, string>[] = []
    const cards = page.locator('article')
    rows.push({ what: 'scrolling down while cards and pictures arrive', goal: '55', result: await swipe(page, 15) })
    for (let tries = 0; tries < 20 && (await cards.count()) < CARDS; tries++) await swipe(page, 5)
    // Not as far as the top, where one more swipe would load the list anew.
    const up = await swipe(page, 5, true)
    rows.push({ what: `scrolling up again past ${await cards.count()} cards`, goal: '55', result: up })
    const moved = await page.evaluate(() => {
      const { places } = window as unknown as { places: Map<HTMLElement, number> }
      return [...places].filter(([card, top]) => card.offsetTop !== top).length
    })
    rows.push({ what: 'cards that moved when a picture arrived', goal: '0', result: String(moved) })
    return rows
  } finally {
    await browser.close()
    await app.close()
  }
}
