import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'

/** A store for uploads that takes files from anybody, and that browsers are sent to for them. */
export async function openBucket() {
  const held = new Map<string, Buffer>()
  const server = createServer(async (request, response) => {
    const { method, url = '' } = request
    if (method === 'PUT') held.set(url, await buffer(request))
    const found = held.get(url)
    response.writeHead(found ? 200 : 404, { 'Content-Type': 'image/jpeg', 'Access-Control-Allow-Origin': '*' })
    response.end(found)
  })
  await new Promise<void>((ready) => server.listen(0, ready))
  const url = `http://localhost:${(server.address() as AddressInfo).port}`
  return {
    settings: { url, publicUrl: url, keyId: 'key', secret: 'secret', region: 'us-east-1' },
    close: () => void server.close(),
  }
}
