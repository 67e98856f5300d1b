import { createReadStream, createWriteStream } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { createBrotliDecompress } from 'node:zlib'
import { type OpenBrowser, SIZE } from './browser.ts'

/** The browser of most Android phones of 2021. It comes packed, and only a playwright of its own time speaks to it. */
export const openChromium90: OpenBrowser = async (packages) => {
  const folder = await mkdtemp(join(tmpdir(), 'chromium90-'))
  const executablePath = join(folder, 'chromium')
  await pipeline(
    createReadStream(join(packages, 'chrome-aws-lambda/bin/chromium.br')),
    createBrotliDecompress(),
    createWriteStream(executablePath, { mode: 0o700 }),
  )
  const { chromium } = createRequire(join(packages, 'x'))('playwright-core') as typeof import('playwright-core')
  const browser = await chromium.launch({
    executablePath,
    args: ['--no-sandbox', '--disable-gpu', '--disable-software-rasterizer'],
  })
  // A phone lets a tap copy; without a window the browser asks, and nobody answers.
  const permissions = ['clipboard-write']
  const page = await browser.newPage({ viewport: SIZE, hasTouch: true, isMobile: true, locale: 'zh-CN', permissions })
  return {
    async open(url) {
      await page.goto('about:blank')
      await page.goto(url)
    },
    evaluate: page.evaluate.bind(page),
    tapAt: (x, y) => page.touchscreen.tap(x, y),
    type: (text) => page.keyboard.insertText(text),
    look: () => page.screenshot(),
    async close() {
      await browser.close()
      await rm(folder, { recursive: true, force: true })
    },
  }
}
