/** Ends a hold; only once that is done can the same page hold it again. */
export type Release = () => Promise<void>

/** Gives what ends the hold, or null while another page has it. It also ends when its window does, however that was. */
export function hold(key: string): Promise<Release | null> {
  const { locks } = globalThis.navigator ?? {}
  return locks ? holdLock(locks, key) : holdByWord(key)
}

/** Without locks a window that slept may have lost what it held: nobody answered for it. */
export const isStillHeld = (key: string) => Boolean(globalThis.navigator?.locks) || holds.has(key)

const holdLock = (locks: LockManager, key: string) =>
  new Promise<Release | null>((resolve) => {
    const held: Promise<unknown> = locks.request(key, { ifAvailable: true }, (lock) => {
      if (!lock) return resolve(null)
      return new Promise<void>((end) => {
        resolve(async () => {
          end()
          await held
        })
      })
    })
    held.catch(() => resolve(async () => {}))
  })

/** A window that is busy drawing needs a while to answer. */
const ANSWER_MS = 200
const after = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** What this window holds is 0; what it only asks for has a number, and of two windows that ask the lower one gets it. */
const holds = new Map<string, number>()
let others: BroadcastChannel | undefined

/**
 * Browsers lend locks to secure addresses alone, which a school's own server may not have, and old ones to none. There the
 * windows ask each other.
 */
async function holdByWord(key: string): Promise<Release | null> {
  if (holds.has(key)) return null
  holds.set(key, Math.random())
  if (globalThis.window) {
    others ??= openChannel()
    others.postMessage([key, holds.get(key), Date.now()])
    await after(ANSWER_MS)
    // After a sleep the time is up before the answers that lie there have been read.
    await after(0)
    if (!holds.has(key)) return null
  }
  holds.set(key, 0)
  return async () => void holds.delete(key)
}

function openChannel(): BroadcastChannel {
  const channel = new BroadcastChannel('voltrune-holds')
  channel.onmessage = ({
    data: [key, theirs, sentAt],
  }: MessageEvent<[key: string, number: number, sentAt: number]>) => {
    const ours = holds.get(key)
    if (ours === undefined) return
    // An answer may come too late as well.
    const isLate = ours === 0 && Date.now() - sentAt > ANSWER_MS / 2
    if (ours > theirs || (isLate && theirs > 0)) holds.delete(key)
    else if (ours < theirs) channel.postMessage([key, ours, Date.now()])
  }
  return channel
}
