/*
 * Starts an unseen X screen, a WebDriver server that shows its browser there, and a session in it,
 * and offers this as a Browser. Commands are HTTP requests to the local server: send makes them,
 * and ask puts the session's id before the path. All commands after start-up go to a second,
 * phone-sized window.
 */
import { spawn } from 'node:child_process'
import { keys, touch } from './actions.ts'
import { type OpenBrowser, SIZE } from './browser.ts'
import { until } from './hand.ts'

const DISPLAY = ':97'
const PORT = 4497
const PROGRAM = '/usr/lib/x86_64-linux-gnu/webkit2gtk-4.1/MiniBrowser'

/** The engine of Safari. It needs a screen, so it gets one that nobody sees. */
export const openWebKit: OpenBrowser = async () => {
  const env = { ...process.env, DISPLAY, LANG: 'zh_CN.UTF-8' }
  const screen = spawn('Xvfb', [DISPLAY, '-screen', '0', '800x1000x24'], { stdio: 'ignore' })
  const driver = spawn('WebKitWebDriver', [`--port=${PORT}`], { stdio: 'ignore', env })

  // A body makes it a POST and none a GET; ending the session needs its method named.
  async function send(path: string, body?: object, method = body ? 'POST' : 'GET') {
    const reply = await fetch(`http://127.0.0.1:${PORT}/session${path}`, {
      method,
      body: body && JSON.stringify(body),
      signal: AbortSignal.timeout(60_000),
    })
    const { value } = await reply.json()
    if (!reply.ok) throw new Error(`${path}: ${value.message}`)
    return value
  }
  const args = ['--automation', '--javascript-can-open-windows-automatically=true']
  const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': { binary: PROGRAM, args } } }
  // The driver takes a moment to listen; until then fetch throws, and the session is asked for
  // again.
  const { sessionId } = await until('WebKit starts', () => send('', { capabilities }))
  const ask = (path: string, body?: object) => send(`/${sessionId}${path}`, body)
  const run = (script: string) => ask('/execute/sync', { script, args: [] })
  const act = (...actions: object[]) => ask('/actions', { actions })
  // Only a window without bars gets as narrow as a phone.
  const [first] = await ask('/window/handles')
  // The session stays with its first window until told otherwise, so the new one is picked out as
  // the handle that isn't the first.
  await run(`open('about:blank', 'phone', 'toolbar=no,location=no,width=${SIZE.width},height=${SIZE.height}')`)
  const handle = await until('a window opens', async () =>
    (await ask('/window/handles')).find((one: string) => one !== first),
  )
  await ask('/window', { handle })
  return {
    async open(url) {
      await ask('/url', { url: 'about:blank' })
      await ask('/url', { url })
    },
    // The script is the body of a function, hence the return. The task goes as source text, and
    // WebDriver waits if it answers with a promise.
    evaluate: (task: unknown, about?: unknown) => run(`return (${task})(${JSON.stringify(about)})`),
    tapAt: (x, y) => act(touch(x, y, 'mouse')),
    type: (text) => act(keys(text)),
    look: async () => Buffer.from(await ask('/screenshot'), 'base64'),
    async close() {
      // The session ends while the driver can still answer, and the screen goes last because the
      // browser is shown on it.
      await send(`/${sessionId}`, undefined, 'DELETE').catch(() => {})
      driver.kill()
      screen.kill()
    },
  }
}
