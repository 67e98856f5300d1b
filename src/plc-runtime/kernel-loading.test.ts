/*
 * Checks the panel's and the pages' way of loading the kernel. The `source` that comes back with
 * the instance tells which way the bytes took: the copy in the code or the path of a file. `serve`
 * puts a table of files in place of `fetch` and records the addresses asked for, so the order of
 * the attempts can be checked too. The platform object is shared by all tests, so each one's
 * changes to it are taken back afterwards.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { embeddedKernel } from './kernel-files.ts'
import { platform, type RequestOptions, setKernelPlatform } from './kernel-platform.ts'
import { PAGE_LAYER } from './page-kernel.ts'
import { isIosApp, kernelFilePath, PANEL_LAYER } from './panel-kernel.ts'

const APP = 'static/app/wasm/plc_kernel.wasm'
const WEB = 'static/web/wasm/plc_kernel.wasm'
const imports = { env: {} }
const log = vi.fn()

beforeEach(() => {
  log.mockReset()
  platform.log = log
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
  delete platform.request
  delete platform.deviceInfo
  setKernelPlatform('')
})

/** Answers from a table of files; everything else is a 404. */
function serve(files: Record<string, Uint8Array<ArrayBuffer>>) {
  const asked: string[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url)
    return url in files ? new Response(files[url]) : new Response('', { status: 404 })
  })
  return asked
}

describe('the panel', () => {
  const systems: [string, boolean][] = [
    ['ios', true],
    ['Android', false],
    ['harmonyos', false],
  ]
  for (const [name, ios] of systems)
    test(`${name}: the copy in the code`, async () => {
      setKernelPlatform(name)
      expect([isIosApp(), kernelFilePath()]).toEqual([ios, APP])
      // The path given here has no effect: on these systems the panel's layer answers from the
      // copy in the code.
      expect((await PANEL_LAYER.instantiateWasm('anything', imports)).source).toBe('base64:plc_kernel.wasm')
    })

  test('in a browser: a file, found beside the app when the page lies in a folder', async () => {
    setKernelPlatform('h5')
    vi.stubGlobal('location', { href: 'https://app.test/x/www/pages/a.html' })
    const place = `https://app.test/x/www/${WEB}`
    const asked = serve({ [place]: embeddedKernel() })
    // The first two addresses get a 404, as the table holds only the third, which lies one folder
    // above the page's own.
    expect((await PANEL_LAYER.instantiateWasm(kernelFilePath(), imports)).source).toBe(place)
    expect(asked).toEqual([WEB, `/${WEB}`, place])
  })

  test('a file that is nowhere or empty', async () => {
    setKernelPlatform('h5')
    serve({})
    await expect(PANEL_LAYER.instantiateWasm(WEB, imports)).rejects.toThrow(`/${WEB} 读取失败：HTTP 404`)
    // An empty file still comes with status 200, so the length needs a check of its own.
    serve({ [WEB]: new Uint8Array() })
    await expect(PANEL_LAYER.instantiateWasm(WEB, imports)).rejects.toThrow(`${WEB} 读取结果为空`)
  })
})

describe('the pages', () => {
  for (const path of [APP, `/${APP}`, `${APP}?v=2`, `${APP}#1`])
    test(`${path} is the copy in the code`, async () => {
      // Leading slashes, query and fragment don't count in the match, yet `source` keeps the path
      // as it was asked for.
      expect((await PAGE_LAYER.instantiateWasm(path, imports)).source).toBe(path)
      expect(log).toHaveBeenCalledExactlyOnceWith(
        'info',
        'at common/platform/wasm:249',
        '[plc-wasm] 加载模式: app-base64',
        { wasmPath: path, bytes: embeddedKernel().length },
      )
    })

  test('the platform is asked when fetching fails, and base64 is an answer too', async () => {
    serve({})
    const asked: string[] = []
    platform.request = ({ url, success }: RequestOptions) => {
      asked.push(url)
      const data = `data:application/wasm;base64,${Buffer.from(embeddedKernel()).toString('base64')}`
      // The first answer fails by its status; the second has no status at all and must still count
      // as a success.
      success(asked.length === 1 ? { statusCode: 500, data: '' } : { data })
      return undefined
    }
    expect((await PAGE_LAYER.instantiateWasm(WEB, imports)).source).toBe(WEB)
    expect(asked).toEqual([`/${WEB}`, WEB])
  })

  test('a request without an answer is given up after five seconds', async () => {
    vi.useFakeTimers()
    serve({})
    const abort = vi.fn()
    platform.request = () => ({ abort })
    const loading = PAGE_LAYER.instantiateWasm('k.wasm', imports)
    // The expectation is attached before the clock moves, or the rejection would come with nobody
    // to handle it. Ten seconds cover two requests of five, one after the other.
    const outcome = expect(loading).rejects.toThrow('/k.wasm 读取失败：/k.wasm 读取超时')
    await vi.advanceTimersByTimeAsync(10_000)
    await outcome
    expect(abort).toHaveBeenCalledTimes(2)
  })
})
