import { createHash } from 'node:crypto'
import { fileURLToPath } from 'node:url'
import { build, type Plugin, type Rolldown } from 'vite'
import { PATH_WORKER_FILE } from './path-worker.ts'

const entry = fileURLToPath(new URL('../src/app/service-worker.ts', import.meta.url))

/** Adds /service-worker.js to the app: it must lie at the root under a fixed name, and know every file of its build. */
export function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: (config, { command }) => command === 'build' && !config.build?.ssr,
    enforce: 'post',
    async generateBundle(_options, bundle) {
      const files = Object.keys(bundle).filter((name) => /\.(js|css|wasm)$/.test(name) || name === PATH_WORKER_FILE)
      const page = bundle['index.html']
      const version = createHash('sha256')
        .update(files.join())
        .update(page?.type === 'asset' ? page.source : '')
      const built = await build({
        configFile: false,
        logLevel: 'warn',
        define: {
          APP_FILES: JSON.stringify(['/', ...files.map((name) => `/${name}`)]),
          APP_VERSION: JSON.stringify(version.digest('hex').slice(0, 12)),
        },
        build: { write: false, lib: { entry, formats: ['iife'], name: 'serviceWorker' } },
      })
      const [{ output }] = built as [Rolldown.RolldownOutput]
      this.emitFile({ type: 'asset', fileName: 'service-worker.js', source: output[0].code })
    },
  }
}
