/*
 * Checks that path-finding works from either source of the worker's script: the served file, or a
 * blob when that file can't be fetched. The same question is put to both workers from inside, and
 * both must give the same way.
 */
import { expect, test } from 'vitest'
import { app, openPage, runApp } from './running-app.ts'

runApp()

/** Opens the panel and asks its path-finding worker for a way. */
async function askWorker(isFileBlocked: boolean) {
  // Requests that a service worker handles would not reach the route below, and the file would not
  // be blocked.
  const page = await openPage({ serviceWorkers: 'block' })
  if (isFileBlocked) await page.route('**/workers/*', (route) => route.abort())
  await page.goto(app.url)
  await page.click('text=家庭电路工坊')
  // Blocked means a blob: address is wanted, not blocked means any other.
  const isAlive = () => page.workers().find((worker) => worker.url().startsWith('blob:') === isFileBlocked)
  await expect.poll(isAlive).toBeTruthy()
  const worker = isAlive()!
  const answer = await worker.evaluate(
    () =>
      new Promise((resolve) => {
        // The worker's answer would go to the app; replacing its postMessage hands the path to
        // this promise instead.
        const scope = globalThis as unknown as { postMessage(answer: { data: { path: unknown } }): void }
        scope.postMessage = ({ data }) => resolve(data.path)
        const query = {
          requestId: '1',
          lineId: 'w',
          start: { x: 0, y: 0 },
          end: { x: 9, y: 0 },
          exemptCells: [],
          isOh: true,
        }
        // As long as the worker's script hasn't run, nobody listens.
        const ask = () => dispatchEvent(new MessageEvent('message', { data: { type: 'findPath', data: query } }))
        ask()
        // Repeated until the script listens. Later answers do no harm, since a promise settles
        // once.
        setInterval(ask, 50)
      }),
  )
  return { url: worker.url(), answer }
}

test('the path-finding worker comes from its address, else from the text inside the app', async () => {
  const served = await askWorker(false)
  expect(served).toEqual({ url: `${app.url}/static/app/workers/path-worker`, answer: [0, 0, 9, 0] })
  expect((await askWorker(true)).answer).toEqual(served.answer)
})
