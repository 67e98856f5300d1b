import { randomUUID } from 'node:crypto'
import { rename, rm } from 'node:fs/promises'
import { connect, createServer, type Server } from 'node:net'
import { join, relative } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { CannotStart } from '#server/cannot-start.ts'

/** In bytes; what is longer, systems cut off without a word. */
const LONGEST_SOCKET = 100

/** Asks whoever listens on the socket for its name; undefined when nobody does. */
const ownerOf = (socket: string) =>
  new Promise<string | undefined>((resolve) => {
    let name = ''
    connect(socket)
      .setEncoding('utf8')
      .on('data', (part) => {
        name += part
      })
      .on('end', () => resolve(name))
      .on('error', () => resolve(undefined))
  })

const listen = (server: Server, socket: string) =>
  new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(socket, resolve)
  })

/**
 * Keeps a second process out of a folder whose files only one may write.
 * A listening socket can't outlive its process, so what a killed one leaves behind is known to be stale.
 */
export async function lockFolder(folder: string): Promise<() => Promise<void>> {
  // Relative, because the system takes only about 100 characters here.
  const socket = relative('.', join(folder, 'lock')) || 'lock'
  if (Buffer.byteLength(socket) > LONGEST_SOCKET - String(process.pid).length) {
    throw new CannotStart(`The path of the data folder is too long (${folder}). Set DATA_DIR to a shorter one.`)
  }
  const taken = new CannotStart(
    `Another process uses the data folder ${folder}. Stop it, or set DATA_DIR to another folder.`,
  )
  if ((await ownerOf(socket)) !== undefined) throw taken
  const name = randomUUID()
  const server = createServer((visitor) => visitor.on('error', () => {}).end(name))
  server.unref()
  const mine = `${socket}-${process.pid}`
  await rm(mine, { force: true })
  await listen(server, mine)
  await rename(mine, socket)
  // Of two processes that found the folder free at once, the later one stays; the other sees it here.
  await wait(50)
  if ((await ownerOf(socket)) !== name) {
    server.close()
    throw taken
  }
  return async () => {
    await rm(socket, { force: true })
    server.close()
  }
}
