// What the kernel's loaders use of the shell that the app runs in. A browser has none of it; a native shell announces
// its services here before the first PLC is made.

export interface RequestOptions {
  url: string
  method: 'GET'
  responseType: 'arraybuffer'
  timeout?: number
  success(answer: { statusCode?: number; data: unknown }): void
  fail(reason: unknown): void
}

export interface KernelPlatform {
  /** The platform's own way to request an address. */
  request?(options: RequestOptions): { abort?(): void } | undefined
  /** An instantiator that reads the module from its path itself. */
  instantiateFile?(path: string, imports: WebAssembly.Imports): Promise<{ instance: WebAssembly.Instance }>
  /** The native bridge, with the name of the operating system if it knows it. */
  bridge?: { osName?: string }
  /** The kind of shell ("app", "app-plus", "web") and its system ("ios", "android"). */
  deviceInfo?(): { shell?: string; system?: string }
  log(level: 'log' | 'info', position: string, ...values: unknown[]): void
}

export const platform: KernelPlatform = {
  log: (level, position, ...values) => console[level](...values, position),
}

export const REQUEST_SERVICE = 'request'

let named = ''

/** Which platform the page says it runs on; empty until it has told. */
export const namedPlatform = () => named

export function setKernelPlatform(name: unknown): void {
  named = String(name).toLowerCase()
}
