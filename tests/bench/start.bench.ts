import type { Page } from 'playwright-core'
import { openBrowser, PHONE } from '../browser.ts'
import { startServer } from './server.ts'

type Row = Record<string, string | number>

/** How often each start is repeated; what else the machine does only adds time, so the best one counts. */
const STARTS = 5

/** A phone: four times slower than this machine. */
async function slowPage(context: { newPage(): Promise<Page> }): Promise<Page> {
  const page = await context.newPage()
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return page
}

/** Opens the app, taps an entry as soon as it is seen, and tells when each could be seen, in ms from the start. */
async function start(page: Page, url: string) {
  await page.addInitScript(() => {
    const times: Record<string, number> = {}
    Object.assign(window, { times })
    const seen = (name: string, selector: string, then = () => {}) => {
      const look = () => {
        if (!document.querySelector(selector)) return void requestAnimationFrame(look)
        // The frame that draws it has ended.
        requestAnimationFrame(() =>
          setTimeout(() => {
            times[name] = performance.now()
            then()
          }),
        )
      }
      requestAnimationFrame(look)
    }
    seen('home', '.home .entry', () => {
      document.querySelector<HTMLElement>('.home .entry')!.click()
      seen('answer', '[data-page="pages/editor/index"]')
    })
  })
  await page.goto(url)
  await page.waitForFunction(() => (window as unknown as { times: { answer?: number } }).times.answer)
  return page.evaluate(() => (window as unknown as { times: { home: number; answer: number } }).times)
}

/** Script that the first page loads before anything is tapped, packed as it travels. */
async function firstLoad(page: Page, url: string) {
  let bytes = 0
  const sizes: Promise<void>[] = []
  page.on('response', (response) => {
    if (response.request().resourceType() !== 'script') return
    sizes.push(
      response
        .request()
        .sizes()
        .then(({ responseBodySize }) => {
          bytes += responseBodySize
        }),
    )
  })
  // Not every browser takes the smaller packing.
  await page.setExtraHTTPHeaders({ 'Accept-Encoding': 'gzip' })
  await page.goto(url)
  await page.locator('.home .entry').first().waitFor()
  await page.waitForLoadState('networkidle')
  await Promise.all(sizes)
  return bytes
}

export default async (): Promise<Row[]> => {
  const [app, browser] = await Promise.all([startServer(), openBrowser()])
  try {
    const cold: Awaited<ReturnType<typeof start>>[] = []
    for (let at = 0; at < STARTS; at++) {
      const context = await browser.newContext({ ...PHONE, serviceWorkers: 'block' })
      cold.push(await start(await slowPage(context), app.url))
      await context.close()
    }
    const best = (name: 'home' | 'answer') => `${Math.round(Math.min(...cold.map((times) => times[name])))} ms`
    const context = await browser.newContext({ ...PHONE, serviceWorkers: 'block' })
    const bytes = await firstLoad(await context.newPage(), app.url)
    return [
      { what: 'first start: the home page is there', goal: 'under 1000 ms', result: best('home') },
      { what: 'a tap on it is answered', goal: 'under 1500 ms', result: best('answer') },
      { what: 'script of the first load, gzipped', goal: 'under 120 kB', result: `${Math.round(bytes / 1000)} kB` },
    ]
  } finally {
    await browser.close()
    await app.close()
  }
}
