// Where the bytes of the kernel module come from: the copy inside the app, or a file read in whichever way works.
import { EmbeddedKernelBase64 } from './generated/kernel.js'
import { platform, REQUEST_SERVICE } from './kernel-platform.ts'

export interface LoadedKernel {
  instance: WebAssembly.Instance
  /** To start a fresh instance; absent when the platform keeps it to itself. */
  module?: WebAssembly.Module
  /** The place that the bytes came from. */
  source: string
}

/** Pages and panel load the kernel by different roads and log in different places. */
export interface KernelLayer {
  instantiateWasm(path: string, imports: WebAssembly.Imports): Promise<LoadedKernel>
  reportLoaded(text: string, source: string): void
}

export const APP_KERNEL_PATH = 'static/app/wasm/plc_kernel.wasm'

/** Decoded anew for every kernel: a page holds few, and keeps no copy for those it never makes. */
export const embeddedKernel = () => decodeBase64(EmbeddedKernelBase64.join(''))

const unique = (paths: string[]) => [...new Set(paths)].filter((path) => path !== '')
const withoutSlash = (path: string) => path.replace(/^\/+/, '')
const pageAddress = () => globalThis.location?.href ?? ''

/** The page's address up to the folder of the app's files. */
function appFilesBase(): string {
  const address = pageAddress()
  const folder = address.indexOf('/www/')
  return folder < 0 ? '' : address.slice(0, folder + '/www/'.length)
}

export function candidatePaths(path: string): string[] {
  const bare = withoutSlash(path)
  const base = appFilesBase()
  return unique([path, `/${bare}`, bare, base && base + bare])
}

/** The addresses at which the platform's request service may know a file. */
export function requestCandidates(url: string): string[] {
  const bare = withoutSlash(url)
  const candidates = bare.startsWith('static/') ? [`/${bare}`, bare] : []
  const absolute = pageAddress() ? new URL(url, pageAddress()).href : url
  const folder = absolute.indexOf('/www/')
  if (folder >= 0) {
    const inside = absolute.slice(folder + '/www/'.length)
    candidates.push(`/${inside}`, inside)
  }
  return unique([...candidates, url])
}

function decodeBase64(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text.replace(/\s/g, ''))
  const bytes = new Uint8Array(characters.length)
  for (let i = 0; i < characters.length; i++) bytes[i] = characters.charCodeAt(i)
  return bytes
}

/** A buffer, a view of one, or base64 text with or without the head of a data address. */
function toBytes(data: unknown): Uint8Array<ArrayBuffer> {
  if (data instanceof ArrayBuffer) return new Uint8Array(data)
  if (ArrayBuffer.isView(data)) return new Uint8Array(data.buffer, data.byteOffset, data.byteLength).slice()
  if (typeof data === 'string') return decodeBase64(data.slice(data.indexOf(',') + 1))
  throw new Error('WASM 读取未返回可用数据')
}

export async function fetchBytes(url: string): Promise<Uint8Array<ArrayBuffer>> {
  const response = await fetch(url)
  if (!response.ok) throw new Error(`${url} 读取失败：HTTP ${response.status}`)
  return new Uint8Array(await response.arrayBuffer())
}

const succeeded = (status: number) => status === 0 || (status >= 200 && status <= 299)

/** One request of the platform's service; with a time-out it is given up after that many ms. */
export function requestBytes(url: string, timeout?: number): Promise<Uint8Array<ArrayBuffer>> {
  return new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    if (!platform.request) throw new Error(`当前环境不支持平台 ${REQUEST_SERVICE}`)
    const task = platform.request({
      url,
      method: 'GET',
      responseType: 'arraybuffer',
      ...(timeout && { timeout }),
      success({ statusCode = 200, data }) {
        clearTimeout(timer)
        try {
          if (!succeeded(statusCode)) throw new Error(`${url} 读取失败：HTTP ${statusCode}`)
          resolve(toBytes(data))
        } catch (error) {
          reject(error)
        }
      },
      fail(reason) {
        clearTimeout(timer)
        reject(reason)
      },
    })
    const giveUp = () => {
      reject(new Error(`${url} 读取超时`))
      try {
        task?.abort?.()
      } catch {
        // Its answer counts no more either way.
      }
    }
    if (timeout) timer = setTimeout(giveUp, timeout)
  })
}

export function xhrBytes(url: string): Promise<Uint8Array<ArrayBuffer>> {
  return new Promise((resolve, reject) => {
    if (typeof XMLHttpRequest === 'undefined') throw new Error(`${url} 读取失败：当前环境不支持 XMLHttpRequest`)
    const request = new XMLHttpRequest()
    request.open('GET', url, true)
    request.responseType = 'arraybuffer'
    request.onload = () => {
      if (succeeded(request.status)) resolve(toBytes(request.response))
      else reject(new Error(`${url} 读取失败：HTTP ${request.status}`))
    }
    request.onerror = () => reject(new Error(`${url} 读取失败`))
    request.send()
  })
}

/** Compiled and started in one go. Older browsers do that only for tiny modules and want the rest done beside them. */
export function instantiateNow(bytes: Uint8Array<ArrayBuffer>, imports: WebAssembly.Imports) {
  try {
    const module = new WebAssembly.Module(bytes)
    return { module, instance: new WebAssembly.Instance(module, imports) }
  } catch (error) {
    if (error instanceof RangeError) return WebAssembly.instantiate(bytes, imports)
    throw error
  }
}
