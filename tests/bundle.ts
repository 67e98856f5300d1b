import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { build, type Rollup } from 'vite'
import { pathWorker } from '../scripts/path-worker.ts'

const root = fileURLToPath(new URL('..', import.meta.url))

/** A script for a test page, kept in memory: it must never ship with the app. */
export const bundlePage = async (file: string): Promise<string> => {
  const result = (await build({
    root,
    configFile: false,
    plugins: [pathWorker()],
    publicDir: false,
    logLevel: 'warn',
    build: { write: false, lib: { entry: `${root}${file}`, formats: ['iife'], name: 'page' } },
  })) as Rollup.RollupOutput[]
  return result[0]!.output[0].code
}

/** A page that is all canvas. */
const CANVAS_HTML = `<meta name="viewport" content="width=device-width">
<style>body { margin: 0 } #canvas { width: 100vw; height: 100vh }</style>
<div id="canvas"></div>`

/** Shows a page that is all canvas and runs a script in it, with the built app's pictures and workers at hand. */
export const openCanvasPage = async (page: Page, file: string): Promise<void> => {
  const origin = 'http://canvas.test'
  await page.route(`${origin}/**`, (route) => {
    const { pathname } = new URL(route.request().url())
    return pathname === '/'
      ? route.fulfill({ body: CANVAS_HTML, contentType: 'text/html' })
      : route.fulfill({ path: `${root}dist/app${decodeURI(pathname)}` })
  })
  await page.goto(origin)
  await page.addScriptTag({ content: await bundlePage(file) })
}
