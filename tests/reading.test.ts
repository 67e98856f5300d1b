// For those who work with the keyboard, have the pages read out, or see badly.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { pressOnTop, startAt, untilOpen } from './browser.ts'
import { ladderHand, lastOf } from './ladder-hand.ts'
import { app, openSignedIn, runApp } from './running-app.ts'

runApp()

/**
 * The editor's address, the button to press, the name of what it opens, and an entry of the menu
 * 更多 to try as well, if there is one.
 */
const EDITORS = [
  ['editor/index?sceneType=1', '添加', '元器件', undefined],
  ['schema-editor/index?sceneType=1', '添加', '添加原理图符号', '模板'],
  ['plc-editor/index?dialect=fx', '更多', '更多', '新建程序'],
] as const

test('after Escape the focus is on the button that has opened what is gone', async () => {
  const page = await openSignedIn('13800000091')
  const { keyboard } = page
  for (const [path, opener, name, entry] of EDITORS) {
    await startAt(page, `${app.url}/#/pages/${path}`)
    await untilOpen(page)
    // Polled, as the focus may return a moment after the key was pressed.
    const isBackOn = (button: string) =>
      expect.poll(() => page.evaluate(() => document.activeElement?.textContent?.trim())).toBe(button)
    const open = async (button: string, sheet: string) => {
      // Opened by keyboard, so the button has the focus beforehand and there is a place to return
      // to.
      await page.getByRole('button', { name: button, exact: true }).focus()
      await keyboard.press('Enter')
      // Both conditions must hold, as in the last row the button and its sheet have the same name.
      const opened = page.locator('[role=dialog], section').and(page.getByLabel(sheet, { exact: true }))
      // Moves the focus inside, so that finding it on the button later proves it was brought back.
      await opened.getByRole('button').last().focus()
      return opened
    }
    await open(opener, name)
    await keyboard.press('Escape')
    await isBackOn(opener)
    if (!entry) continue
    // What a menu's entry opens leads back to the menu's button.
    await (await open('更多', '更多')).getByRole('button', { name: entry, exact: true }).focus()
    await keyboard.press('Enter')
    // Escape must meet what the entry has opened, and not the menu while that is still closing.
    await page.getByRole('dialog', { name: '更多' }).waitFor({ state: 'hidden' })
    await keyboard.press('Escape')
    await isBackOn('更多')
  }
  // The only rung can't be moved or removed.
  for (const name of ['上移', '下移', '删除'])
    expect(await page.getByRole('button', { name, exact: true, disabled: true }).count(), name).toBe(1)
  await startAt(page, `${app.url}/#/pages/user/user`)
  const nickname = await page.locator('main b').first().innerText()
  // A name given as plain text matches any part of a button's name, so it is enough that the
  // nickname is within one.
  await page.getByRole('button', { name: nickname }).waitFor()
  await page.close()
})

test('a value that was typed leads back to its row, and the sheet with the rows to the tool that opened it', async () => {
  const page = await openSignedIn('13800000093')
  const { keyboard } = page
  await startAt(page, `${app.url}/#/pages/plc-editor/index?dialect=fx`)
  await untilOpen(page)
  const hand = ladderHand(page, 'fx')
  // The empty document tells the hand where the places of the untouched program lie.
  await hand.tapPlace(createEmptyPlcDocument('fx'), 'output')
  await page.getByRole('dialog').getByText('MOV', { exact: true }).tap()
  // Waits until the program has its output and gives that document, which is needed to find the
  // element on the page.
  const program = await hand.until((document) => lastOf(document, 'output') !== undefined)
  await page.getByRole('button', { name: '完成' }).tap()
  await hand.tapElement(program, lastOf(program, 'output')!.id)
  const steps = [
    ['编辑', '属性编辑'],
    ['目标 地址 D0 ›', '目标'],
  ] as const
  for (const [button, sheet] of steps) {
    // The arrow isn't part of the button's accessible name, but it is part of its text. So "目标 地址
    // D0 ›" is looked up as "目标 地址 D0" and later compared as "目标地址D0›".
    await page.getByRole('button', { name: button.replace(' ›', ''), exact: true }).focus()
    await keyboard.press('Enter')
    await page.getByRole('region', { name: sheet, exact: true }).waitFor()
  }
  // The sheets lie on one another, so the one opened last closes first.
  for (const [button] of steps.toReversed()) {
    await keyboard.press('Escape')
    const inFocus = () => page.evaluate(() => document.activeElement?.textContent?.trim())
    await expect.poll(inFocus).toBe(button.replaceAll(' ', ''))
  }
  await page.close()
})

test('Enter in a field answers its dialog once, and a thumb leaves no frame around what it has tapped', async () => {
  const page = await openSignedIn('13800000094')
  await startAt(page, `${app.url}/#/pages/schema-editor/index?sceneType=1`)
  await untilOpen(page)
  for (const name of ['添加', '通电延时线圈', '确定']) await pressOnTop(page, name)
  await page.getByRole('dialog', { name: '添加原理图符号' }).getByRole('button', { name: '关闭' }).click()
  await pressOnTop(page, '编辑')
  const dialog = page.getByRole('dialog', { name: '修改编号' })
  await dialog.getByLabel('延时时间').fill('7')
  const isBack = () => page.evaluate(() => document.activeElement?.textContent?.trim() === '编辑')
  await page.keyboard.press('Enter')
  // The focus returns to the button while Enter is being handled. If the key reached the button
  // too, the dialog would open again, so it must also be hidden afterwards.
  await expect.poll(isBack).toBe(true)
  await dialog.waitFor({ state: 'hidden' })
  // The button has the focus but mustn't match the selector that browsers draw the frame for.
  expect(await page.locator('button:focus-visible').count()).toBe(0)
  await page.close()
})

/** The words on a page that stand out from their ground by less than 4.5 to 1. */
const faintWords = (page: Page) =>
  page.evaluate(() => {
    type Colour = [red: number, green: number, blue: number, opacity: number]
    // A colour without opacity gets the 1 that is appended: "rgb(1, 2, 3)" becomes 1, 2, 3, 1. One
    // with four numbers keeps its own, as the fifth is cut off.
    const read = (text: string) => [...(text.match(/[\d.]+/g) ?? []).map(Number), 1].slice(0, 4) as Colour
    // Lays a colour over an opaque one by its opacity: black at 0.5 over white gives 127.5 for
    // each part.
    const over = ([r, g, b, a]: Colour, [R, G, B]: Colour): Colour => [
      r * a + R * (1 - a),
      g * a + G * (1 - a),
      b * a + B * (1 - a),
      1,
    ]
    // Relative luminance, from 0 for black to 1 for white. The parts are made linear first, since
    // the eye's share of each can only be added up in light.
    const light = ([r, g, b]: Colour) => {
      const [red, green, blue] = [r, g, b].map((part) =>
        part <= 10 ? part / 3294.6 : ((part / 255 + 0.055) / 1.055) ** 2.4,
      ) as [number, number, number]
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue
    }
    const isFaint = (element: Element, colour: string) => {
      const grounds: Colour[] = []
      for (let at: Element | null = element; at; at = at.parentElement)
        grounds.push(read(getComputedStyle(at).backgroundColor))
      // The list runs from the element outwards, so it is painted from its end: white first, then
      // each ground over what lies below it. A transparent one changes nothing.
      const ground = grounds.reduceRight((below, above) => over(above, below), [255, 255, 255, 1])
      // Translucent words are mixed with their ground before measuring. Sorting makes the ratio at
      // least 1, whichever of the two is brighter.
      const [dark, bright] = [light(ground), light(over(read(colour), ground))].sort((a, b) => a - b) as [
        number,
        number,
      ]
      // Black on white gives 1.05 / 0.05 = 21. The grey #777777 on white gives about 4.48 and is
      // just too faint.
      return (bright + 0.05) / (dark + 0.05) < 4.5
    }
    // Only elements with words of their own count, so a container isn't blamed for its children.
    // Pages that are inert or elements without a box are left out.
    const words = [...document.querySelectorAll('.page:not([inert]) *')].filter(
      (element) =>
        element.getClientRects().length > 0 &&
        [...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.textContent?.trim()),
    )
    // A placeholder is no text node, so fields are measured apart, with the colour of that
    // pseudo-element.
    const fields = [...document.querySelectorAll<HTMLInputElement>('.page:not([inert]) input')]
    return [
      ...words.filter((element) => isFaint(element, getComputedStyle(element).color)).map((one) => one.textContent),
      ...fields
        .filter((field) => isFaint(field, getComputedStyle(field, '::placeholder').color))
        .map((field) => field.placeholder),
    ]
  })

test('grey words can be read in sunlight', async () => {
  const page = await openSignedIn('13800000092')
  for (const [path, text] of [
    ['account-settings/index', '隐私设置'],
    ['workssquare/works-square', '热门'],
    ['account-deletion/confirm', '注销'],
  ] as const) {
    await startAt(page, `${app.url}/#/pages/${path}`)
    // A page that is still empty has no faint words and would pass.
    await page.getByText(text).first().waitFor()
    expect(await faintWords(page), path).toEqual([])
  }
  await page.close()
})
