import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build, preview } from 'vite'

/** The small app beside this file, built and served on a port of its own. */
export async function serveKit() {
  const outDir = await mkdtemp(join(tmpdir(), 'voltrune-kit-'))
  await build({
    root: 'tests/kit',
    publicDir: false,
    logLevel: 'warn',
    configFile: 'vite.config.ts',
    build: { outDir, emptyOutDir: true },
  })
  const server = await preview({ configFile: false, logLevel: 'warn', build: { outDir }, preview: { port: 0 } })
  return {
    url: server.resolvedUrls!.local[0]!,
    async close() {
      await server.close()
      await rm(outDir, { recursive: true, force: true })
    },
  }
}
