// How the wiring panel's PLCs load their kernel: in the app from the copy that the code carries, on the web from a file.
import {
  APP_KERNEL_PATH,
  candidatePaths,
  embeddedKernel,
  fetchBytes,
  instantiateNow,
  type KernelLayer,
  type LoadedKernel,
  requestBytes,
  xhrBytes,
} from './kernel-files.ts'
import { namedPlatform, platform } from './kernel-platform.ts'

const WEB_KERNEL_PATH = 'static/web/wasm/plc_kernel.wasm'
const EMBEDDED_SOURCE = 'base64:plc_kernel.wasm'
const APP_SHELLS = ['app', 'app-plus']
const WEB = 'h5'

/**
 * The platform may have no `deviceInfo`, or it may throw; both end as undefined, so callers must
 * bring their own fallback.
 */
const deviceInfo = () => {
  try {
    return platform.deviceInfo?.()
  } catch {
    return undefined
  }
}
const isAppShell = () => APP_SHELLS.includes(deviceInfo()?.shell ?? '')

/**
 * A name from `namedPlatform` settles the matter, and anything but `h5` counts as native. Only
 * without a name do the bridge and the shell decide.
 */
function isNativeApp(): boolean {
  const named = namedPlatform()
  if (named) return named !== WEB
  return platform.bridge !== undefined || isAppShell()
}

export function isIosApp(): boolean {
  if (!isNativeApp()) return false
  const named = namedPlatform()
  // A name outside `APP_SHELLS` tells the system by itself. `app` and `app-plus` don't, so for
  // them the bridge is asked first, then the device info.
  if (named && !APP_SHELLS.includes(named)) return named === 'ios'
  const system = platform.bridge?.osName ?? deviceInfo()?.system ?? ''
  return system.toLowerCase() === 'ios'
}

export function kernelFilePath(): string {
  const named = namedPlatform()
  const native = named ? named !== WEB : isAppShell()
  return native ? APP_KERNEL_PATH : WEB_KERNEL_PATH
}

type KernelBytes = { bytes: Uint8Array<ArrayBuffer>; source: string }
type Reader = (url: string) => Promise<Uint8Array<ArrayBuffer>>

/** The first candidate that some reader gets; else the last failure. */
async function firstRead(path: string, readers: Reader[], nothing: string): Promise<KernelBytes> {
  // This error is thrown only if there was no candidate or no reader to try; otherwise a real
  // failure replaces it.
  let failure: unknown = new Error(nothing)
  for (const source of candidatePaths(path)) {
    for (const read of readers) {
      try {
        return { bytes: await read(source), source }
      } catch (error) {
        failure = error
      }
    }
  }
  throw failure
}

async function readKernelBytes(path: string): Promise<KernelBytes> {
  // In an app `path` isn't read at all; it then serves only the message for empty bytes.
  if (isNativeApp()) return { bytes: embeddedKernel(), source: EMBEDDED_SOURCE }
  const readers: Reader[] = []
  if (typeof fetch === 'function') readers.push(fetchBytes)
  if (platform.request) readers.push((url) => requestBytes(url))
  try {
    // Without `await` a rejection would leave the function past the `catch`, and XHR would never
    // get its turn.
    return await firstRead(path, readers, `${path} 读取失败`)
  } catch (failure) {
    // If XHR fails too, the caller gets the failure of the first round and not that of XHR.
    return firstRead(path, [xhrBytes], `${path} XHR 读取失败`).catch(() => {
      throw failure
    })
  }
}

async function instantiateWasm(path: string, imports: WebAssembly.Imports): Promise<LoadedKernel> {
  if (typeof WebAssembly === 'undefined') throw new Error('当前环境不支持 WebAssembly')
  const { bytes, source } = await readKernelBytes(path)
  if (bytes.length === 0) throw new Error(`${path} 读取结果为空`)
  const started = await (isIosApp() ? instantiateNow : WebAssembly.instantiate)(bytes, imports)
  return { ...started, source }
}

export const PANEL_LAYER: KernelLayer = {
  instantiateWasm,
  reportLoaded: (text, source) => console.log(text, source),
}
