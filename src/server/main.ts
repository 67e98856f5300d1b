import { serve } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'

/** Starts the one process that serves the app, its cloud functions and its files. */
export async function start({ port = Number(process.env.PORT ?? 8080) } = {}) {
  const app = new Hono()
  app.use('*', serveStatic({ root: 'dist/app' }))
  return new Promise<{ port: number; close(): Promise<void> }>((resolve) => {
    const server = serve({ fetch: app.fetch, port }, (info) => {
      console.log(`Voltrune is open at http://localhost:${info.port}`)
      resolve({
        port: info.port,
        close: () => new Promise((done) => server.close(() => done())),
      })
    })
  })
}
