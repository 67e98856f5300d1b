/**
 * Lets the app start without a network. Every build carries its own list of files and keeps them together, so that an
 * old page never meets new code; pictures and sounds are kept as they are used.
 */
import '#older-browsers.ts'

declare const self: ServiceWorkerGlobalScope
/** Written by the build: the first page and every script and style of this version. */
declare const APP_FILES: string[]
declare const APP_VERSION: string

const APP_CACHE = `app-${APP_VERSION}`
const MEDIA_CACHE = 'media'
const isCode = (pathname: string) => pathname !== '/' && APP_FILES.includes(pathname)
/** What users stored in the cloud, told by the long names: there is no end to that. */
const isUpload = (pathname: string) => /^\/files\/.+-[0-9A-Za-z]{32}\.\w+$/.test(pathname)
/** What comes with the app. */
const isMedia = ({ origin, pathname }: URL) =>
  origin === location.origin && /\.(png|jpg|svg|mp3)$/.test(pathname) && !isUpload(pathname)
/** A picture that fails once would stay missing until the app starts anew. Pauses before it is asked for again. */
const RETRY_MS = [1000, 3000, 8000]
/** How long a start waits for a newer first page before it takes the one at hand. */
const PATIENCE_MS = 1500

self.addEventListener('install', (event) => {
  event.waitUntil(caches.open(APP_CACHE).then((cache) => cache.addAll(APP_FILES)))
})

self.addEventListener('activate', (event) => {
  event.waitUntil(
    (async () => {
      const old = (await caches.keys()).filter((name) => name !== APP_CACHE && name !== MEDIA_CACHE)
      await Promise.all(old.map((name) => caches.delete(name)))
      await self.clients.claim()
    })(),
  )
})

self.addEventListener('fetch', (event) => {
  const { request } = event
  const url = new URL(request.url)
  if (request.method !== 'GET' || url.origin !== location.origin || request.headers.has('range')) return
  if (request.mode === 'navigate' && url.pathname === '/') event.respondWith(firstPage(request))
  else if (isCode(url.pathname)) event.respondWith(fromCache(request))
  else if (isMedia(url)) event.respondWith(media(request, event))
})

/** The page tells what it loaded before this worker was there, and what it will need. */
self.addEventListener('message', (event: ExtendableMessageEvent) => {
  const loaded = (event.data as string[]).map((name) => new URL(name, location.origin)).filter(isMedia)
  event.waitUntil(
    (async () => {
      const cache = await caches.open(MEDIA_CACHE)
      for (const { pathname } of loaded) if (!(await cache.match(pathname))) await cache.add(pathname).catch(() => {})
    })(),
  )
})

async function firstPage(request: Request): Promise<Response> {
  const kept = await caches.match('/')
  if (!kept) return fetch(request)
  try {
    const fresh = await fetch(request, { signal: AbortSignal.timeout(PATIENCE_MS) })
    return fresh.ok ? fresh : kept
  } catch {
    return kept
  }
}

const fromCache = async (request: Request): Promise<Response> => (await caches.match(request)) ?? fetch(request)

/** What is at hand at once, and a newer copy for the next time. */
async function media(request: Request, event: FetchEvent): Promise<Response> {
  const cache = await caches.open(MEDIA_CACHE)
  const kept = await cache.match(request)
  const fresh = (kept ? fetch(request) : fetchPatiently(request)).then(async (response) => {
    // A device that is full keeps nothing, but still shows it.
    if (response.ok) await cache.put(request, response.clone()).catch(() => {})
    return response
  })
  if (!kept) return fresh
  event.waitUntil(fresh.catch(() => {}))
  return kept
}

async function fetchPatiently(request: Request): Promise<Response> {
  for (const pause of RETRY_MS) {
    try {
      return await fetch(request)
    } catch {
      await new Promise((resolve) => setTimeout(resolve, pause))
    }
  }
  return fetch(request)
}
