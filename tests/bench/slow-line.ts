/*
 * Relays TCP connections to a local server and holds back what the server sends, while requests
 * pass at full speed. The connections share one schedule, so they divide the given rate between
 * them.
 */
import { connect, createServer, type Socket } from 'node:net'
import { Transform } from 'node:stream'

const SLICE_MS = 20

/**
 * A mobile line to a server at `url`: all that comes over it shares so many bytes a second, whoever in the browser asked
 * for it.
 */
export async function slowLine(url: string, bytesPerSecond: number) {
  let freeAt = 0
  let carried = 0
  const sockets = new Set<Socket>()
  const pass = () =>
    new Transform({
      highWaterMark: 4096,
      transform(chunk: Buffer, _encoding, done) {
        carried += chunk.length
        const now = performance.now()
        // At 100,000 bytes a second, 4,000 bytes book 40 ms; another 4,000 arriving at the same
        // moment, on any connection, wait 80 ms.
        freeAt = Math.max(freeAt, now) + (1000 * chunk.length) / bytesPerSecond
        const wait = freeAt - now
        // Short waits are skipped but stay booked in `freeAt`, so the rate still holds over many
        // small chunks.
        setTimeout(() => done(null, chunk), wait < SLICE_MS ? 0 : wait)
      },
    })
  const server = createServer((near) => {
    const far = connect({ port: Number(new URL(url).port), host: 'localhost' })
    for (const socket of [near, far]) {
      sockets.add(socket)
      socket.on('error', () => {}).on('close', () => void [near.destroy(), far.destroy()])
    }
    near.pipe(far)
    far.pipe(pass()).pipe(near)
  })
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve))
  return {
    url: `http://localhost:${(server.address() as { port: number }).port}`,
    carried: () => carried,
    async close() {
      for (const socket of sockets) socket.destroy()
      await new Promise((resolve) => server.close(resolve))
    },
  }
}
