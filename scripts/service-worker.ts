import { createHash } from 'node:crypto'
import type { Plugin } from 'vite'
import { bundleWorker } from './bundle-worker.ts'
import { LEGAL_FILES } from './legal-pages.ts'
import { PATH_WORKER_FILE } from './path-worker.ts'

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
      const source = await bundleWorker('src/app/service-worker.ts', {
        APP_FILES: JSON.stringify(['/', ...[...files, ...LEGAL_FILES].map((name) => `/${name}`)]),
        APP_VERSION: JSON.stringify(version.digest('hex').slice(0, 12)),
      })
      this.emitFile({ type: 'asset', fileName: 'service-worker.js', source })
    },
  }
}
