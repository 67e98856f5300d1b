/**
 * The line to the cloud. Whoever signs in trades a ticket for a session here; it is kept on the device and goes with
 * uploads. Who may do what is decided on the other side.
 */
import { isOnline } from './device.ts'
import { storage } from './storage.ts'

/** Uploaded files, and the pictures that come with the app, answer under it. */
export const STATIC_BASE = '/files/'

const SESSION_KEY = 'cloud-session'

/** How long an answer may take, in milliseconds. */
const timeout = { request: 60_000, upload: 60_000 }

/** Pending from the moment that the page is closed or reloaded; it settles only if the user comes back to it. */
let away: Promise<unknown> = Promise.resolve()

export function configureCloud(options: { timeout: typeof timeout }) {
  Object.assign(timeout, options.timeout)
  addEventListener('pagehide', () => {
    away = new Promise((back) => addEventListener('pageshow', back, { once: true }))
  })
}

/** What every address of the cloud answers; `success` is 0 when it went well. */
export interface Reply {
  success?: unknown
  code?: unknown
  message?: string
  data?: unknown
  [field: string]: unknown
}

export interface FunctionRequest {
  type: string
  data: Record<string, unknown>
  weRunData?: unknown
}

/** Calls a cloud function and gives its whole answer, also a refusal. Rejects when there is none. */
export const callFunction = (name: string, request: FunctionRequest): Promise<Reply> =>
  post(`/api/functions/${encodeURIComponent(name)}`, request)

/** Begins a session with the ticket that a sign-in gave. */
export async function signInWithTicket(ticket: string): Promise<void> {
  storage.set(SESSION_KEY, sessionOf(await post('/api/session/sign-in', { ticket })))
}

const AGAIN_AFTER_MS = 2000

/** Asks for a longer life of the session. Rejects when it is over, or when nobody answers. */
export async function refreshSession(): Promise<void> {
  const began = storage.get(SESSION_KEY)
  const ask = () => post('/api/session/refresh', {})
  const reply = await ask().catch(async (error) => {
    // To browsers that can't time a question themselves, one that took too long was broken off.
    if (!isOnline() || ['TimeoutError', 'AbortError'].includes(error.cause?.name)) throw error
    // A phone that wakes up, or goes from one network to the next, has no line for a moment.
    await new Promise((resolve) => setTimeout(resolve, AGAIN_AFTER_MS))
    return ask()
  })
  const session = sessionOf(reply)
  // Whoever signed in meanwhile has a session of their own.
  if (storage.get(SESSION_KEY) === began) storage.set(SESSION_KEY, session)
}

/** The session ends here in any case; rejects when the cloud could not be told. */
export async function signOut(): Promise<void> {
  // The page may be closed right afterwards.
  const ending = post('/api/session/sign-out', {}, { keepalive: true })
  storage.remove(SESSION_KEY)
  await ending
}

export interface UploadTicket {
  url: string
  authorization: string
  fileId: string
  download_url: string
  [field: string]: unknown
}

/** A small question before much is sent: on a dead line nobody looks at "saving" for a whole minute. */
const TICKET_MS = 20_000

/** Asks for leave to store a file under a path; the reply's `data` is an `UploadTicket` if it is granted. */
export const requestUpload = (cloudPath: string, contentType?: string): Promise<Reply> =>
  post('/api/storage/ticket', { cloudPath, contentType }, { signal: AbortSignal.timeout(TICKET_MS) })

/** Sends the bytes to where an upload ticket says. */
export const putFile = (url: string, body: Blob | BufferSource, headers: Record<string, string>): Promise<Response> =>
  reach(url, { method: 'PUT', body, headers, signal: AbortSignal.timeout(timeout.upload) })

/** The address of a stored file, or of a picture that comes with the app. */
export const staticUrl = (path: string): string => (path ? STATIC_BASE + path.replace(/^\/+/, '') : '')

/** The cloud was not reached, did not answer in time, or has trouble of its own: it has said nothing about the question. */
export class NoAnswer extends Error {
  constructor(cause: unknown, message = '网络连接失败，请检查网络后重试') {
    super(message, { cause })
  }
}

/** What the cloud says when it is itself at a loss. */
export const isTrouble = ({ code }: Reply) => code === 'SERVER_ERROR'

const reach = (address: string, request: RequestInit): Promise<Response> =>
  fetch(address, request).catch((cause) => {
    throw new NoAnswer(cause)
  })

async function post(address: string, body: unknown, options: RequestInit = {}): Promise<Reply> {
  const session = storage.get(SESSION_KEY)
  const request: RequestInit = {
    signal: AbortSignal.timeout(timeout.request),
    ...options,
    method: 'POST',
    headers: {
      'content-type': 'application/json',
      ...(typeof session === 'string' && { authorization: `Bearer ${session}` }),
    },
    body: JSON.stringify(body),
  }
  try {
    const response = await reach(address, request)
    const reply: unknown = await response.json().catch(() => null)
    // While the cloud restarts or has too many callers, whatever stands before it answers in its own way.
    if (typeof reply !== 'object' || reply === null || (!response.ok && !('success' in reply))) {
      throw new NoAnswer(response.status, '云服务暂时不可用，请稍后重试')
    }
    return reply as Reply
  } catch (error) {
    // A page that closes breaks off its calls. Nobody may take that for an answer: it would sign the user out.
    await away
    throw error
  }
}

function sessionOf(reply: Reply): string {
  const { success, message, data } = reply
  if (isTrouble(reply)) throw new NoAnswer(reply, message)
  const session = (data as { session?: unknown } | null | undefined)?.session
  if (Number(success) !== 0 || typeof session !== 'string') throw new Error(message || '登录状态已失效')
  return session
}
