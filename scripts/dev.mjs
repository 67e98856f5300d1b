// The server on its own port, rebuilt by hand; the app through Vite with hot reload, which passes the cloud's addresses on.
import { fileURLToPath } from 'node:url'
import { createServer } from 'vite'
import { buildServer, generate } from './build.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const port = Number(process.env.PORT ?? 8080)
await generate()
await buildServer()
const { run } = await import(`${root}dist/server/main.js`)
// The app itself comes from Vite; its pictures answer under the cloud's address too.
await run({ port, appFolder: `${root}build/public` })
const vite = await createServer({
  root,
  server: { host: true, proxy: { '/api': `http://localhost:${port}`, '/files': `http://localhost:${port}` } },
})
await vite.listen()
vite.printUrls()
