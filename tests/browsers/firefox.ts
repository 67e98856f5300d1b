/*
 * Starts a headless Firefox with a throwaway profile and offers it as a Browser, driven by JSON
 * commands over one WebSocket. Commands pass through send, which gives them a number and waits for
 * the reply that bears it. Start-up has a fixed order: profile, program, port, socket, session,
 * and then the page whose context the later commands name.
 */
import { spawn } from 'node:child_process'
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { keys, touch } from './actions.ts'
import { type OpenBrowser, SIZE } from './browser.ts'
import { until } from './hand.ts'

// biome-ignore lint/suspicious/noExplicitAny: each command answers in its own form.
type Reply = Record<string, any>

/** Firefox answers to WebDriver itself, over a socket. */
export const openFirefox: OpenBrowser = async (packages) => {
  const folder = await mkdtemp(join(tmpdir(), 'firefox-'))
  // Firefox reads user.js as it starts, so the file must be there before the program is.
  await writeFile(join(folder, 'user.js'), 'user_pref("intl.accept_languages", "zh-CN");')
  const program = spawn(
    'firefox-esr',
    ['--headless', '--no-remote', '--profile', folder, '--remote-debugging-port', '0'],
    { stdio: 'ignore' },
  )
  // Port 0 lets the system choose a free one, and Firefox writes its choice into the profile.
  // Until that file is there and holds whole JSON, reading or parsing it throws, and until asks
  // again.
  const { ws_port: port } = await until('Firefox starts', async () =>
    JSON.parse(await readFile(join(folder, 'WebDriverBiDiServer.json'), 'utf8')),
  )
  const WebSocket = createRequire(join(packages, 'x'))('ws') as typeof globalThis.WebSocket
  const socket = new WebSocket(`ws://127.0.0.1:${port}/session`)
  await new Promise((resolve) => socket.addEventListener('open', resolve))
  const waiting = new Map<number, (reply: Reply) => void>()
  socket.addEventListener('message', ({ data }) => {
    const reply = JSON.parse(data)
    // Events come over the same socket without the id of a command; nobody waits for them, so they
    // are dropped.
    waiting.get(reply.id)?.(reply)
  })
  let sent = 0
  async function send(method: string, params: object): Promise<Reply> {
    const id = ++sent
    const reply = await new Promise<Reply>((resolve) => {
      // Put down before the command goes out, so that no reply can find its place empty.
      waiting.set(id, resolve)
      socket.send(JSON.stringify({ id, method, params }))
    })
    waiting.delete(id)
    if (reply.type === 'error') throw new Error(`${method}: ${reply.message}`)
    return reply.result
  }

  await send('session.new', { capabilities: {} })
  const { contexts } = await send('browsingContext.getTree', {})
  const { context } = contexts[0]
  await send('browsingContext.setViewport', { context, viewport: SIZE })
  const act = (...actions: object[]) => send('input.performActions', { context, actions })
  return {
    async open(url) {
      // Going by way of a blank page makes it a true load: an address that differs only after the
      // # would leave the old page running.
      await send('browsingContext.navigate', { context, url: 'about:blank', wait: 'complete' })
      await send('browsingContext.navigate', { context, url, wait: 'complete' })
    },
    async evaluate(ask: unknown, about?: unknown) {
      // The function travels as its source text, so it can use nothing from around it, and its
      // argument must survive JSON. The answer comes back as JSON text too, which spares unpacking
      // the protocol's own form for objects and lists.
      const expression = `Promise.resolve((${ask})(${JSON.stringify(about)})).then((answer) => JSON.stringify(answer))`
      const answer = await send('script.evaluate', { expression, target: { context }, awaitPromise: true })
      if (answer.type === 'exception') throw new Error(answer.exceptionDetails.text)
      const { value } = answer.result
      // JSON.stringify makes no text of undefined, so then there is nothing to parse.
      return value === undefined ? undefined : JSON.parse(value)
    },
    tapAt: (x, y) => act(touch(x, y)),
    type: (text) => act(keys(text)),
    look: async () => Buffer.from((await send('browsingContext.captureScreenshot', { context })).data, 'base64'),
    async close() {
      // A refusal to close must not keep the program and its folder from being cleared away.
      await send('browser.close', {}).catch(() => {})
      program.kill()
      await rm(folder, { recursive: true, force: true })
    },
  }
}
