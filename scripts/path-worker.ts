import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { bundleWorker } from './bundle-worker.ts'

const SOURCE = 'src/workers/path-worker.ts'
const entry = fileURLToPath(new URL(`../${SOURCE}`, import.meta.url))
/** Its place in the built app. */
export const PATH_WORKER_FILE = 'static/app/workers/path-worker'

const bundle = () => bundleWorker(SOURCE)

/**
 * The path-finding worker has one source and two ways to the browser: as a file at a fixed address, and as text inside
 * the app (`import text from './path-worker.ts?script'`) for web views that can't load the file.
 */
export function pathWorker(): Plugin {
  let isApp = false
  return {
    name: 'path-worker',
    enforce: 'pre',
    configResolved({ command, build }) {
      isApp = command === 'build' && !build.ssr
    },
    configureServer({ middlewares }) {
      middlewares.use(`/${PATH_WORKER_FILE}`, async (_request, response) => {
        response.setHeader('Content-Type', 'text/javascript')
        response.end(await bundle())
      })
    },
    async load(id) {
      return id === `${entry}?script` ? `export default ${JSON.stringify(await bundle())}` : undefined
    },
    async generateBundle() {
      if (isApp) this.emitFile({ type: 'asset', fileName: PATH_WORKER_FILE, source: await bundle() })
    },
  }
}
