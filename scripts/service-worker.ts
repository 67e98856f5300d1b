/*
 * Bundles the service worker during a build of the app and fills in three constants: the addresses
 * of the app's files, those of its pictures, and a version. The pictures are collected from the
 * public folder once the configuration is known. The rest waits for generateBundle, since only
 * then are the names of the built files there to be listed.
 */
import { createHash } from 'node:crypto'
import { readdir } from 'node:fs/promises'
import type { Plugin } from 'vite'
import { bundleWorker } from './bundle-worker.ts'
import { LEGAL_FILES } from './legal-pages.ts'
import { PATH_WORKER_FILE } from './path-worker.ts'

/** Not those of devices and works, which are many. */
const DRESS =
  /^(icon|banner|static\/img|static\/img\/icon|static\/app\/icon|pages\/[^/]+\/static)\/[^/]+\.(png|jpg|svg)$/

/** Adds /service-worker.js to the app: it must lie at the root under a fixed name, and know every file of its build. */
export function serviceWorker(): Plugin {
  let pictures: string[] = []
  return {
    name: 'service-worker',
    apply: (config, { command }) => command === 'build' && !config.build?.ssr,
    enforce: 'post',
    async configResolved({ publicDir }) {
      const names = publicDir ? await readdir(publicDir, { recursive: true }) : []
      // Windows gives names with backslashes, while DRESS and the addresses need slashes.
      pictures = names.map((name) => name.replaceAll('\\', '/')).filter((name) => DRESS.test(name))
    },
    async generateBundle(_options, bundle) {
      const files = Object.keys(bundle).filter(
        (name) => /\.(js|css|wasm|woff2)$/.test(name) || name === PATH_WORKER_FILE,
      )
      const page = bundle['index.html']
      // Covers the file names and the content of index.html, so the version stays the same while
      // neither changes.
      const version = createHash('sha256')
        .update(files.join())
        .update(page?.type === 'asset' ? page.source : '')
      const source = await bundleWorker('src/app/service-worker.ts', {
        APP_FILES: JSON.stringify(['/', ...[...files, ...LEGAL_FILES].map((name) => `/${name}`)]),
        APP_PICTURES: JSON.stringify(pictures.map((name) => `/${name}`)),
        APP_VERSION: JSON.stringify(version.digest('hex').slice(0, 12)),
      })
      this.emitFile({ type: 'asset', fileName: 'service-worker.js', source })
    },
  }
}
