import { fileURLToPath } from 'node:url'
import { build, type Rolldown } from 'vite'

/** Phones of 2021. `src/older-browsers.ts` lends them what newer ones have. */
export const OLDEST_BROWSERS = ['chrome90', 'safari15']

/** A worker with all that it imports as one plain script. `define` fills in names that it is built with. */
export async function bundleWorker(file: string, define: Record<string, string> = {}): Promise<string> {
  const entry = fileURLToPath(new URL(`../${file}`, import.meta.url))
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    define,
    build: { write: false, target: OLDEST_BROWSERS, lib: { entry, formats: ['iife'], name: 'worker' } },
  })
  return (built as Rolldown.RolldownOutput[])[0]!.output[0].code
}
