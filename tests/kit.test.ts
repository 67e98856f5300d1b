/*
 * Drives a built copy of the small kit app in a real browser and checks pages, history, dialogs,
 * storage and pictures from the user's side. One server serves the whole file, while `open`
 * without an argument makes a new browser context, so neither history nor stored data passes from
 * one test to the next. Steps run inside the page through `window.kit`. What the app noted in
 * `kit.events` is mostly read by polling, because navigation and dialogs settle after the call
 * that started them.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { PHONE } from './browser.ts'
import { serveKit } from './kit/serve.ts'
import { browser, runBrowser } from './running-app.ts'

let kit: Awaited<ReturnType<typeof serveKit>>
beforeAll(async () => {
  kit = await serveKit()
})
// `kit` is still undefined if the build or the server failed, and the optional call then keeps a
// second error from joining the first.
afterAll(() => kit?.close())
runBrowser()

/**
 * Pages of one context share the browser's database, so a test that needs a second tab hands in
 * the context of the first. The wait is needed because the app sets `window.kit` last, after its
 * storage is open and it is mounted.
 */
async function open(context?: BrowserContext): Promise<Page> {
  const page = await (context ?? (await browser.newContext(PHONE))).newPage()
  await page.goto(kit.url)
  await page.waitForFunction(() => window.kit)
  return page
}
/**
 * Hands back an unfinished assertion: the matcher that a test appends is tried again on a fresh
 * copy of the events until it holds or time runs out. With `toEqual` the whole list since the
 * app's start counts, so an extra event fails too.
 */
const heard = (page: Page) => expect.poll(() => page.evaluate(() => window.kit.events))
/** The page on top, as the user sees it. */
const sees = (page: Page) => expect.poll(() => page.locator('.page:not([inert]) main').textContent())
/**
 * Finds the page by its name and not by being on top, so it reads a covered page as well. A number
 * that still grows shows that the page's component is alive.
 */
const count = (page: Page, path: string) =>
  page.locator(`[data-page=${path}] main`).evaluate((main) => Number((main as HTMLElement).dataset.count))

test('a page under another lives on, and the phone’s back key uncovers it', async () => {
  const page = await open()
  // Unless the id is encoded and then decoded exactly once, `&` would end the value early and `%`
  // would be taken for the start of an escape.
  await page.evaluate(() => window.kit.pushPage(window.kit.buildQueryUrl('/detail', { id: '50% & more' })))
  await sees(page).toBe('detail 50% & more')
  const before = await count(page, 'home')
  await expect.poll(() => count(page, 'home')).toBeGreaterThan(before)
  await page.goBack()
  // The space at the end belongs here: a page prints its name, a space and the query's id, which
  // home doesn't have.
  await sees(page).toBe('home ')
  // `home load` stands here once, since coming back shows the page that was kept instead of
  // building it anew.
  await heard(page).toEqual([
    'home load {}',
    'home show',
    'home hide',
    'detail load {"id":"50% & more"}',
    'detail show',
    'detail unload',
    'home show',
  ])
})

test('whoever has switched animations off sees no empty frame between two pages', async () => {
  const page = await open()
  const seen = await page.evaluate(async () => {
    const { kit } = window
    const pages: (string | undefined)[] = []
    for (const go of [() => kit.pushPage('/detail'), () => kit.replacePage('/careful'), () => kit.goBack()]) {
      go()
      for (let frame = 0; frame < 5; frame++) {
        // Lets the browser draw between two looks; a plain loop would see the same state five
        // times.
        await new Promise(requestAnimationFrame)
        // A frame in which no page lies at this point gives undefined, which fails the comparison
        // below.
        pages.push(document.elementFromPoint(195, 422)?.closest<HTMLElement>('.page')?.dataset.page)
      }
    }
    return pages
  })
  // Fifteen looks, five after each move. The last five are `home` because `careful` took the place
  // of `detail` and so has nothing but home below it.
  expect(seen).toEqual(['detail', 'careful', 'home'].flatMap((name) => Array(5).fill(name)))
})

test('a page that holds the back key stays, until it lets go', async () => {
  const page = await open()
  await page.evaluate(() => window.kit.pushPage('/careful'))
  await sees(page).toBe('careful ')
  await page.goBack()
  await heard(page).toContain('careful asked by key')
  // A refused step has to leave the history as it was. If the first one had used up an entry, this
  // one would lead out of the app instead of asking the page again.
  await page.goBack()
  await page.getByRole('button', { name: '返回' }).click()
  await heard(page).toContain('careful asked by bar')
  await sees(page).toBe('careful ')
  // The careful page returns `!kit.answer`: undefined gave true, which held the page, and from now
  // on it gives false, which lets go.
  await page.evaluate(() => {
    window.kit.answer = true
  })
  await page.goBack()
  await sees(page).toBe('home ')
})

test('after a reload "back" leads to what lay below, each page once, and from the first one out of the app', async () => {
  const page = await open()
  const detail = (id: string) => page.evaluate((id) => window.kit.pushPage(`/detail?id=${id}`), id)
  const reload = () => page.reload().then(() => page.waitForFunction(() => window.kit))
  await detail('1')
  await detail('2')
  // `void` keeps `evaluate` from waiting for an answer that never comes. The reload then happens
  // with the dialog open, and that must not cost a step on the way back.
  await page.evaluate(() => void window.kit.showModal({ title: '放在最上面' }))
  await page.getByRole('alertdialog').waitFor()
  await reload()
  await sees(page).toBe('detail 2')
  await page.goBack()
  await sees(page).toBe('detail 1')
  // Pushed after a step back from detail 2, so the way down from here is 3, 1, home, and detail 2
  // must not turn up again.
  await detail('3')
  await reload()
  await page.getByRole('button', { name: '返回' }).click()
  await sees(page).toBe('detail 1')
  await page.goBack()
  await sees(page).toBe('home ')
  await page.goBack()
  // The tab was blank before `open` loaded the app, so this address shows that no entry of the app
  // was left below home.
  expect(page.url()).toBe('about:blank')
})

test('over a page that an older version has left in the history "back" leads to the first one', async () => {
  const page = await open()
  for (const id of ['1', '2']) await page.evaluate((id) => window.kit.pushPage(`/detail?id=${id}`), id)
  // Takes `below` out of the entry of detail 2 and keeps the rest. `replaceState` doesn't
  // navigate, so the app meets the shorter state at the reload.
  await page.evaluate(() => {
    const { below: _, ...older } = history.state
    history.replaceState(older, '')
  })
  await page.reload()
  await sees(page).toBe('detail 2')
  // With the pages below unknown, detail 2 has to stand directly over the first page, which is at
  // position 0. The history moves asynchronously, so the step back must wait for this.
  await expect.poll(() => page.evaluate(() => history.state.position)).toBe(1)
  await page.goBack()
  await sees(page).toBe('home ')
  await page.goBack()
  expect(page.url()).toBe('about:blank')
})

test('who goes home after a reload leaves the app from there, not through old pages', async () => {
  const page = await open()
  for (const id of ['1', '2']) await page.evaluate((id) => window.kit.pushPage(`/detail?id=${id}`), id)
  await page.reload()
  await sees(page).toBe('detail 2')
  await page.evaluate(() => window.kit.switchTab('/home'))
  await sees(page).toBe('home ')
  // Going back before the history has arrived at position 0 could land on an old page instead of
  // leaving the app.
  await expect.poll(() => page.evaluate(() => history.state.position)).toBe(0)
  await page.goBack()
  expect(page.url()).toBe('about:blank')
})

test('an address without a page gives a message, not a blank', async () => {
  const page = await open()
  expect(await page.evaluate(() => window.kit.pushPage('/nowhere'))).toBe(false)
  await expect.poll(() => page.getByRole('status').textContent()).toContain('页面不存在')
  await sees(page).toBe('home ')
})

test('only its buttons answer a modal; what may be left open closes as cancelled', async () => {
  const page = await open()
  await page.evaluate(() => {
    const { kit } = window
    // The promise isn't returned, so `evaluate` ends while the modal is still open and the answer
    // is noted later.
    kit.showModal({ title: '登录已失效' }).then((answer) => kit.events.push(`modal ${answer}`))
  })
  await page.getByRole('alertdialog').waitFor()
  // Neither this step nor the tap beside the dialog may answer it. Otherwise the button pressed
  // next would be gone, or the list at the end would hold another answer than `modal true`.
  await page.goBack()
  await page.touchscreen.tap(20, 20)
  expect(await touchedAfter(page, '确定')).not.toContain('overlay')
  await page.evaluate(() => {
    const { kit } = window
    kit.showActions(['拍照', '相册']).then((answer) => kit.events.push(`actions ${answer}`))
  })
  await page.getByRole('menuitem', { name: '拍照' }).waitFor()
  await page.goBack()
  await heard(page).toEqual(['home load {}', 'home show', 'modal true', 'actions null'])
})

test('a message covers no question that comes up under it', async () => {
  const page = await open()
  await page.evaluate(() => {
    // Lasts a minute, so the message is still there when both boxes are measured.
    window.kit.toast('本机存储失败，内容可能未保存', { duration: 60_000 })
    void window.kit.showModal({ title: '发现新版本', content: '但最近的改动没能记在本机，可能会丢失。' })
  })
  const boxOf = async (name: string) => (await page.locator(name).boundingBox())!
  await page.getByText('发现新版本').waitFor()
  const [message, question] = [await boxOf('.toast'), await boxOf('.alert')]
  // `y` grows downwards, so the lower edge of the message has to lie above the upper edge of the
  // question.
  expect(message.y + message.height).toBeLessThan(question.y)
})

test('Enter doesn’t press a button once more that lies under the dialog it has opened', async () => {
  const page = await open()
  await page.evaluate(() => {
    const button = document.createElement('button')
    button.onclick = () => void window.kit.showModal({ title: '删除作品' })
    document.body.append(button)
    button.focus()
  })
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog').waitFor()
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: '取消' }).click()
  // This wait is the real check: had the second Enter reached the button below, another modal
  // would be open and an `alertdialog` would remain after the cancelling.
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
})

test('Escape first takes back the letters that a Chinese keyboard holds, then closes what is open', async () => {
  const page = await open()
  await page.evaluate(() => {
    const { kit } = window
    kit.promptText({ title: '设置别名' }).then((answer) => kit.events.push(`prompt ${answer}`))
  })
  await page.getByRole('textbox').click()
  // The letters have to be held in an unfinished composition, which the DevTools protocol can set
  // up and ordinary key presses can't.
  const keyboard = await page.context().newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: 'km', selectionStart: 2, selectionEnd: 2 })
  await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Escape', windowsVirtualKeyCode: 229 })
  await keyboard.send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 })
  await heard(page).not.toContain('prompt null')
  // Nothing is being composed any more, so this Escape reaches the prompt, which closes and
  // answers null.
  await page.keyboard.press('Escape')
  await heard(page).toContain('prompt null')
})

/** What a finger finds beside a dialog right after it was answered. */
const touchedAfter = (page: Page, answer: string) =>
  page.getByRole('button', { name: answer }).evaluate(async (button: HTMLElement) => {
    button.click()
    // The frames are counted inside the page, since a round trip to the test could take longer
    // than the short moment that matters here.
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
    return document.elementFromPoint(20, 20)?.className
  })

test('what was stored survives the death of the tab, far beyond 5 MB', async () => {
  const page = await open()
  await page.evaluate(async () => {
    const { storage } = window.kit
    // Not awaited by itself: when the later `set` resolves, this one must have been written too,
    // because the tab dies next.
    storage.set('draft', { picture: 'x'.repeat(20_000_000) })
    await storage.set('title', '双控灯')
  })
  const context = page.context()
  // The listener has to be there before the crash, and `goto` may fail in a dying tab, so its
  // error is dropped.
  await Promise.all([page.waitForEvent('crash'), page.goto('chrome://crash').catch(() => {})])
  const again = await open(context)
  const [title, size] = await again.evaluate(() => {
    const { storage } = window.kit
    // Sends back the length alone and not the twenty million characters.
    return [storage.get('title'), (storage.get('draft') as { picture: string }).picture.length]
  })
  expect([title, size]).toEqual(['双控灯', 20_000_000])
})

test('a storage whose connection was cut takes a new one', async () => {
  const page = await open()
  await page.evaluate(async () => {
    // The browser cuts it for whoever wants to delete the database.
    await new Promise((done) => {
      indexedDB.deleteDatabase('voltrune').onsuccess = done
    })
    // The deletion succeeds only after open connections have closed, so the one the kit had is
    // gone and `set` has to open another.
    await window.kit.storage.set('title', '双控灯')
  })
  const again = await open(page.context())
  expect(await again.evaluate(() => window.kit.storage.get('title'))).toBe('双控灯')
})

test('two open tabs see and keep each other’s writes', async () => {
  const one = await open()
  const two = await open(one.context())
  await one.evaluate(() => window.kit.storage.set('mine', 1))
  await two.evaluate(() => window.kit.storage.set('yours', 2))
  const both = () => ['mine', 'yours'].map((key) => window.kit.storage.get(key))
  // The third tab starts with nothing in memory and must find both values in the database, while
  // the first two have to hear of each other's write.
  for (const tab of [one, two, await open(one.context())]) await expect.poll(() => tab.evaluate(both)).toEqual([1, 2])

  // Written at the same time, both end with the same value.
  await Promise.all([one, two].map((tab, at) => tab.evaluate((value) => window.kit.storage.set('race', value), at)))
  await expect
    .poll(async () => {
      // Either 0 or 1 may win; the rule is that both tabs agree in the end.
      const [a, b] = await Promise.all([one, two].map((tab) => tab.evaluate(() => window.kit.storage.get('race'))))
      return a === b
    })
    .toBe(true)
})

test('a picked picture is a path that can be read, shrunk, shown and saved', async () => {
  const page = await open()
  const drawn = await page.evaluate(async () => {
    const canvas = document.createElement('canvas')
    Object.assign(canvas, { width: 1600, height: 1200 })
    return canvas.toDataURL()
  })
  const buffer = Buffer.from(drawn.split(',')[1]!, 'base64')
  const chooser = page.waitForEvent('filechooser')
  // Not awaited yet, because the function in the page waits in `pickPictures` until the test has
  // handed over the file.
  const result = page.evaluate(async () => {
    const { kit } = window
    const [picked] = await kit.pickPictures()
    // The longer side shrinks from 1600 to 800, so the shorter one goes from 1200 to 600. The
    // result is a JPEG although a PNG went in.
    const small = await kit.shrinkPicture(picked!.path, { longestSide: 800 })
    const dataUrl = await kit.blobToDataUrl(small)
    kit.previewPictures([picked!.path, dataUrl])
    return { name: picked!.name, size: await kit.pictureSize(dataUrl), type: kit.dataUrlToBlob(dataUrl).type }
  })
  await (await chooser).setFiles({ name: '面板.png', mimeType: 'image/png', buffer })
  expect(await result).toEqual({ name: '面板.png', size: { width: 800, height: 600 }, type: 'image/jpeg' })

  await page.getByText('1 / 2').waitFor()
  await page.goBack()
  await page.getByText('1 / 2').waitFor({ state: 'hidden' })

  const download = page.waitForEvent('download')
  await page.evaluate((picture) => window.kit.savePicture(picture, 'schema-hd-1.png'), drawn)
  expect((await download).suggestedFilename()).toBe('schema-hd-1.png')
})
