// How the pages load a kernel for a debug run: the app's own path is served from the copy that the code carries, any
// other path is read as a file.
import {
  APP_KERNEL_PATH,
  candidatePaths,
  embeddedKernel,
  fetchBytes,
  instantiateNow,
  type KernelLayer,
  type LoadedKernel,
  requestBytes,
  requestCandidates,
  xhrBytes,
} from './kernel-files.ts'
import { platform } from './kernel-platform.ts'

const REQUEST_TIMEOUT = 5000

function isAppKernelPath(path: string): boolean {
  // `/static/app/wasm/plc_kernel.wasm?v=2` loses its query and leading slash and matches. The rest
  // must be equal as a whole, so a full address with a host doesn't match.
  return path.replace(/[?#].*$/s, '').replace(/^\/+/, '') === APP_KERNEL_PATH
}

function loadEmbeddedKernel(url: string): Uint8Array<ArrayBuffer> {
  const bytes = embeddedKernel()
  platform.log('info', 'at common/platform/wasm:249', '[plc-wasm] 加载模式: app-base64', {
    wasmPath: url,
    bytes: bytes.length,
  })
  return bytes
}

function reasonOf(failure: unknown): string {
  if (failure === undefined) return '未知错误'
  if (typeof failure === 'string') return failure
  // `Object()` makes an empty object of null, which could not be taken apart otherwise; the text
  // is then "null".
  const { message, errMsg } = Object(failure) as { message?: string; errMsg?: string }
  return message ?? errMsg ?? JSON.stringify(failure)
}

async function requestBytesFromCandidates(url: string): Promise<Uint8Array<ArrayBuffer>> {
  let failure: unknown
  for (const candidate of requestCandidates(url)) {
    try {
      return await requestBytes(candidate, REQUEST_TIMEOUT)
    } catch (error) {
      failure = error
    }
  }
  throw new Error(`${url} 读取失败：${reasonOf(failure)}`)
}

function isLocalFile(url: string): boolean {
  try {
    return new URL(url, globalThis.location?.href).protocol === 'file:'
  } catch {
    // Without a page address a relative path can't be resolved; it then counts as not local, and
    // `fetch` gets its try.
    return false
  }
}

/**
 * Tries `fetch`, then the platform's request, then XHR. A later way's error replaces the one
 * remembered, except for XHR, whose error is thrown only if no way before it has failed.
 */
async function readBytes(url: string): Promise<Uint8Array<ArrayBuffer>> {
  if (isAppKernelPath(url)) return loadEmbeddedKernel(url)
  let remembered: unknown
  if (typeof fetch === 'function' && !isLocalFile(url)) {
    try {
      return await fetchBytes(url)
    } catch (error) {
      remembered = error
    }
  }
  if (platform.request) {
    try {
      return await requestBytesFromCandidates(url)
    } catch (error) {
      remembered = error
    }
  }
  try {
    return await xhrBytes(url)
  } catch (error) {
    throw remembered ?? error
  }
}

async function instantiateWasm(path: string, imports: WebAssembly.Imports): Promise<LoadedKernel> {
  // A shell with its own instantiator gets no second way: its failure goes straight to the caller.
  if (platform.instantiateFile) return { ...(await platform.instantiateFile(path, imports)), source: path }
  if (typeof WebAssembly === 'undefined' || !WebAssembly.instantiate) throw new Error('当前环境不支持标准 WebAssembly')
  let failure: unknown = new Error(`${path} 读取失败`)
  for (const source of candidatePaths(path)) {
    try {
      const bytes = await readBytes(source)
      // Thrown inside the `try`, so an empty file, like a module that doesn't compile, only leads
      // on to the next candidate. The caller gets the last failure.
      if (bytes.length === 0) throw new Error(`${source} 读取结果为空`)
      const started = await (isAppKernelPath(source) ? instantiateNow : WebAssembly.instantiate)(bytes, imports)
      return { ...started, source }
    } catch (error) {
      failure = error
    }
  }
  throw failure
}

export const PAGE_LAYER: KernelLayer = {
  instantiateWasm,
  reportLoaded: (text, source) => platform.log('log', 'at common/plc-kernel-wasm:146', text, source),
}
