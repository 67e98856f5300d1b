import { once } from 'node:events'
import { chmod, rm } from 'node:fs/promises'
import { connect, createServer, type Socket } from 'node:net'
import { join, relative } from 'node:path'
import { json } from 'node:stream/consumers'
import { CannotStart, codeOf } from '#server/cannot-start.ts'
import type { Database } from '#server/database/database.ts'
import { logError } from '#server/log.ts'
import { operate, type Told } from './commands.ts'

/** Relative, because the system takes only about 100 characters here. */
const socketIn = (dataDir: string) => relative('.', join(dataDir, 'operator'))

/**
 * Nobody else can open the embedded database while the server runs, so the server itself carries out what its operator
 * types. Only who runs it may speak to the socket.
 */
export async function letOperatorIn(db: Database, dataDir: string): Promise<Database> {
  const socket = socketIn(dataDir)
  const door = createServer({ allowHalfOpen: true }, (visitor) => answer(db, visitor))
  await rm(socket, { force: true })
  await new Promise<void>((open, fail) => door.on('error', fail).listen(socket, open))
  await chmod(socket, 0o600)
  return {
    ...db,
    async close() {
      door.close()
      await db.close()
    },
  }
}

async function answer(db: Database, visitor: Socket) {
  let typed = ''
  visitor
    .setEncoding('utf8')
    .on('error', () => {})
    .on('data', (part) => {
      typed += part
    })
  try {
    await once(visitor, 'end')
    visitor.end(JSON.stringify(await operate(db, JSON.parse(typed))))
  } catch (error) {
    logError('What the operator asked for failed', error)
    visitor.destroy()
  }
}

/** Undefined where no server runs. */
export async function askServer(dataDir: string, typed: string[]): Promise<Told | undefined> {
  const server = connect(socketIn(dataDir))
  try {
    await once(server, 'connect')
  } catch (error) {
    if (['ENOENT', 'ECONNREFUSED'].includes(codeOf(error))) return undefined
    throw error
  }
  server.end(JSON.stringify(typed))
  return json(server).catch(() => {
    throw new CannotStart('The server could not finish this. Its log says why.')
  }) as Promise<Told>
}
