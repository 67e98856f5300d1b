/**
 * Lets the app start without a network. Every build carries its own list of files and keeps them together, so that an
 * old page never meets new code; pictures and sounds are kept as they are used.
 */
import '#older-browsers.ts'

declare const self: ServiceWorkerGlobalScope
/** Written by the build: the first page and every script and style of this version. */
declare const APP_FILES: string[]
declare const APP_VERSION: string
/** What all pages are dressed with: icons, buttons, banners. */
declare const APP_PICTURES: string[]

const APP_CACHE = `app-${APP_VERSION}`
const MEDIA_CACHE = 'media'
/** Names with a hash in them may also be those of an earlier version, which another window still runs. */
const isCode = (pathname: string) =>
  pathname !== '/' && (APP_FILES.includes(pathname) || /^\/assets\/.+\.(js|css|wasm|woff2)$/.test(pathname))
/** What users stored in the cloud, told by the long names: there is no end to that. */
const isUpload = (pathname: string) => /^\/files\/.+-[0-9A-Za-z]{32}\.\w+$/.test(pathname)
/** What comes with the app. */
const isMedia = ({ origin, pathname }: URL) =>
  origin === location.origin && /\.(png|jpg|svg|mp3)$/.test(pathname) && !isUpload(pathname)
/** A picture that fails once would stay missing until the app starts anew. Pauses before it is asked for again. */
const RETRY_MS = [1000, 2000, 3000, 6000]
/** How long a start waits for a newer first page before it takes the one at hand. */
const PATIENCE_MS = 1500
/** How long what is fetched ahead gives way to what a page has asked for, and how often it looks. */
const GIVE_WAY = { longestMs: 5000, lookMs: 100 }

self.addEventListener('install', (event) => {
  event.waitUntil(
    (async () => {
      const cache = await caches.open(APP_CACHE)
      // One by one: all at once would take the line from the page that is open.
      for (const file of APP_FILES) await cache.add(file)
    })(),
  )
})

self.addEventListener('activate', (event) => {
  event.waitUntil(
    (async () => {
      // Whoever asked for this version opens it at once; other windows go on with theirs, and need its files.
      const windows = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
      const old = (await caches.keys()).filter((name) => name !== APP_CACHE && name !== MEDIA_CACHE)
      if (windows.length <= 1) await Promise.all(old.map((name) => caches.delete(name)))
      await self.clients.claim()
    })(),
  )
})

self.addEventListener('fetch', (event) => {
  const { request } = event
  const url = new URL(request.url)
  if (request.method !== 'GET' || url.origin !== location.origin || request.headers.has('range')) return
  const answer = (response: Promise<Response>) => {
    asked++
    event.respondWith(response.finally(() => asked--))
  }
  if (request.mode === 'navigate' && url.pathname === '/') answer(firstPage(request))
  else if (isCode(url.pathname)) answer(fromCache(request))
  else if (isMedia(url)) answer(media(request, event))
})

/** What pages have asked for and don't have yet. */
let asked = 0

async function giveWay() {
  const until = Date.now() + GIVE_WAY.longestMs
  while (asked > 0 && Date.now() < until) await pause(GIVE_WAY.lookMs)
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** People who pay for every megabyte tell their browser. */
const savesData = () => Boolean((navigator as Navigator & { connection?: { saveData?: boolean } }).connection?.saveData)

/** The page tells what it loaded before this worker was there, and what it will need; or that its user wants this version. */
self.addEventListener('message', (event: ExtendableMessageEvent) => {
  if (event.data === 'take-over') return void self.skipWaiting()
  const names = [...(event.data as string[]), ...(savesData() ? [] : APP_PICTURES)]
  const wanted = names.map((name) => new URL(name, location.origin)).filter(isMedia)
  event.waitUntil(
    (async () => {
      const cache = await caches.open(MEDIA_CACHE)
      for (const { pathname } of wanted) {
        if (await cache.match(pathname)) continue
        await giveWay()
        await cache.add(pathname).catch(() => {})
      }
    })(),
  )
})

async function firstPage(request: Request): Promise<Response> {
  const kept = await caches.match('/', { cacheName: APP_CACHE })
  if (!kept) return fetch(request)
  try {
    const fresh = await fetch(request, { signal: AbortSignal.timeout(PATIENCE_MS) })
    return fresh.ok ? fresh : kept
  } catch {
    return kept
  }
}

/** A few files have the same name in each version. */
const fromCache = async (request: Request): Promise<Response> =>
  (await caches.match(request, { cacheName: APP_CACHE })) ?? (await caches.match(request)) ?? fetch(request)

/** What is at hand at once, and a newer copy for the next time. */
async function media(request: Request, event: FetchEvent): Promise<Response> {
  const cache = await caches.open(MEDIA_CACHE)
  const kept = await cache.match(request)
  // Whoever asks past all caches has asked before, and comes again.
  const waits = !kept && request.cache !== 'reload'
  const fresh = (waits ? fetchPatiently(request) : fetch(request)).then(async (response) => {
    // A device that is full keeps nothing, but still shows it.
    if (response.ok) await cache.put(request, response.clone()).catch(() => {})
    return response
  })
  if (!kept) return fresh
  event.waitUntil(fresh.catch(() => {}))
  return kept
}

async function fetchPatiently(request: Request): Promise<Response> {
  for (const ms of RETRY_MS) {
    const response = await fetch(request).catch(() => null)
    // A proxy answers for a server that is away.
    if (response && response.status < 500) return response
    await pause(ms)
  }
  return fetch(request)
}
