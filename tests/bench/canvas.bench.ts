import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { build, type Rollup } from 'vite'
import { openBrowser, PHONE } from '../browser.ts'

type Row = Record<string, string | number>
type Frames = { fps: number; longestMs: number }

const root = fileURLToPath(new URL('../..', import.meta.url))

const HTML = `<meta name="viewport" content="width=device-width">
<style>body { margin: 0 } #canvas { width: 100vw; height: 100vh }</style>
<div id="canvas"></div>`

/** The page's script, kept in memory: it must never ship with the app. */
export const bundlePage = async (): Promise<string> => {
  const result = (await build({
    root,
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    build: {
      write: false,
      lib: { entry: `${root}tests/bench/canvas-page.ts`, formats: ['iife'], name: 'page' },
    },
  })) as Rollup.RollupOutput[]
  return result[0]!.output[0].code
}

const run = <T>(page: Page, name: string, ...args: unknown[]): Promise<T> =>
  page.evaluate(
    ([name, args]) =>
      (window as unknown as { bench: Record<string, (...args: unknown[]) => T> }).bench[name as string]!(
        ...(args as unknown[]),
      ),
    [name, args],
  )

/** A phone: four times slower than this machine, three device pixels to each px. */
export default async (): Promise<Row[]> => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage(PHONE)
    await page.setContent(HTML)
    await page.addScriptTag({ content: await bundlePage() })
    const pictures: string[] = []
    for (const hue of [0, 90, 180, 270]) pictures.push(await run<string>(page, 'devicePicture', hue))
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    const rows: Row[] = []
    const time = async (what: string, goal: string, name: string, ...args: unknown[]): Promise<void> => {
      rows.push({ what, goal, result: `${Math.round(await run<number>(page, name, ...args))} ms` })
    }
    const rate = async (what: string, goal: string, name: string): Promise<void> => {
      const { fps, longestMs } = await run<Frames>(page, name)
      rows.push({ what, goal, result: `${fps} frames/s, longest ${longestMs} ms` })
    }
    await time('panel of 150 devices, 3000 pins, 400 wires: first picture', 'under 800 ms', 'panel', pictures)
    await rate('panning the whole panel', '60', 'pan')
    await rate('pinching it', '60', 'pinch')
    await rate('dragging a device with ten wires', '55', 'dragDevice')
    await time('recolouring all wires', 'under 50 ms', 'recolour')
    await time('ladder of 200 rungs: first picture', '', 'ladder')
    await rate('scrolling it', '60', 'pan')
    await time('300 running dashes: first picture', '', 'dashes')
    await rate('while they run', '', 'rest')
    await rate('panning them', '', 'pan')
    return rows
  } finally {
    await browser.close()
  }
}
