/*
 * Plays trainees who draw ladder programs by touch, run them, publish them and open them again.
 * `ladderHand` works out where to tap from a program document, so each tap needs the document as
 * it stands at that moment, and the tests wait for the draft to catch up before they go on. Each
 * test signs in with a number of its own, which keeps their works and drafts apart.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { topLevelNodes } from '#plc/logic-tree.ts'
import type { Dialect, PlcProgramDocument } from '#plc/types.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { startAt, tapTwice, untilOpen, untilTold } from './browser.ts'
import { ladderHand, lastOf } from './ladder-hand.ts'
import { ownPhone } from './own-phone.ts'
import { publicWork, savedBy } from './public-work.ts'
import { app, openSignedIn, runApp } from './running-app.ts'
import { signInAtHome } from './sign-in.ts'
import { leaveStored } from './storage.ts'

runApp()

const EDITOR = '#/pages/plc-editor/index'

/**
 * Where several buttons bear the same name, the last one in the document is tapped.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().tap()
/** One of the things that a sheet offers, by its title. */
const choose = (page: Page, title: string) => page.getByRole('dialog').getByText(title, { exact: true }).tap()

/** What a device of the running program holds, as the panel shows it. */
const device = (page: Page, name: string) => page.locator('.cell').filter({ hasText: name })
const shownAt = (page: Page, name: string) => device(page, name).locator('b').innerText()

/**
 * The order counts: the program has to be running before the panel is opened whose cells the tests
 * tap and read.
 */
async function run(page: Page) {
  await press(page, '调试')
  await press(page, '运行')
  await press(page, '设备监控')
}

/** Saves the program for all to see; the answer is what the square then gives of it. */
async function publish(page: Page, name: string) {
  await untilOpen(page)
  await press(page, '保存')
  await page.getByPlaceholder('请输入程序名称').fill(name)
  const id = await savedBy(page, '发布')
  await untilTold(page, '发布成功')
  return publicWork(app.url, 'ladder', id)
}

/** As the works square hands it over. */
async function openWork(page: Page, { _id: id, config }: { _id: string; config: string }) {
  // The handoff is stored before the editor is loaded with the id, so it is there when the editor
  // starts.
  await leaveStored(page, WORK_KINDS.ladder.handoffKey, { id, config })
  await startAt(page, `${app.url}/${EDITOR}?id=${id}`)
  await untilOpen(page)
}

test('twelve taps draw a rung that holds itself; it outlives a crash, is published and opened again', async () => {
  const phone = await ownPhone()
  // Changes when the phone crashes. `tryIt` reads the variable anew at each call and so works on
  // the new page, while `hand` stays bound to the old one and isn't used after the crash.
  let { page } = phone
  await signInAtHome(page, app, '13800000031')
  await startAt(page, `${app.url}/${EDITOR}?dialect=fx`)
  await untilOpen(page)

  const hand = ladderHand(page, 'fx')
  let program: PlcProgramDocument = createEmptyPlcDocument('fx')
  // A function, because the rung is still empty when the steps are listed; the element exists only
  // after the first step.
  const start = () => topLevelNodes(program.rungs[0]!.condition)[0]!.id
  /** Each with what it leaves in the program. */
  const steps: [isDone: (document: PlcProgramDocument) => unknown, ...taps: (() => Promise<void>)[]][] = [
    [
      (document) => lastOf(document, 'condition'),
      () => hand.tapPlace(program, 'condition'),
      () => choose(page, '常开'),
      () => press(page, '确认'),
    ],
    [
      (document) => topLevelNodes(document.rungs[0]!.condition).length === 2,
      () => hand.tapPlace(program, 'condition'),
      () => choose(page, '常闭'),
      () => press(page, '确认'),
    ],
    [
      (document) => lastOf(document, 'output'),
      () => hand.tapPlace(program, 'output'),
      () => choose(page, '线圈输出'),
      () => press(page, '确认'),
    ],
    [
      (document) => topLevelNodes(document.rungs[0]!.condition)[0]!.type === 'parallel',
      () => hand.tapElement(program, start()),
      () => press(page, '并联'),
      () => page.getByRole('menuitem', { name: '并联当前符号' }).tap(),
    ],
  ]
  // Four steps of three taps each keep the number in the test's name true.
  expect(steps.flatMap(([, ...taps]) => taps)).toHaveLength(12)
  for (const [isDone, ...taps] of steps) {
    for (const tap of taps) await tap()
    // The next tap is computed from this document. With an older one the finger would land where
    // things stood before the step.
    program = await hand.until((document) => Boolean(isDone(document)))
  }

  const tryIt = async () => {
    await run(page)
    await device(page, 'X000').tap()
    await expect.poll(() => shownAt(page, 'Y000')).toBe('1')
    await device(page, 'X000').tap()
    // A poll would be content with the 1 that is still shown from before. The pause gives the
    // program time to drop the output if the parallel contact didn't hold it.
    await page.waitForTimeout(200)
    expect(await shownAt(page, 'Y000')).toBe('1')
    // The contact of X001 is normally closed, so switching the input on opens the rung and ends
    // the holding.
    await device(page, 'X001').tap()
    await expect.poll(() => shownAt(page, 'Y000')).toBe('0')
    await press(page, '停止')
  }
  await tryIt()

  page = await phone.crash()
  await page.goto(`${app.url}/${EDITOR}?dialect=fx`)
  await page.getByText('的梯形图草稿，是否恢复？').waitFor()
  // Leaving the question open doesn't write the empty program over the draft.
  await page.reload()
  await press(page, '恢复')

  const published = await publish(page, '自锁')
  // The dialect of a ladder program is found in the field `sprites` of its public work.
  expect([published.title, published.sprites]).toEqual(['自锁', 'fx'])
  await openWork(page, published)
  await tryIt()
  await press(page, '保存')
  const name = page.getByPlaceholder('请输入程序名称')
  expect(await name.inputValue()).toBe('自锁')
  await press(page, '关闭')

  // A program for the third family is another work.
  await press(page, '更多')
  await press(page, '新建程序')
  await page.getByRole('menuitem', { name: '汇川风格 国产中小型通用PLC(H兼容)' }).tap()
  await press(page, '新增梯级')
  const begun = await publish(page, '新程序')
  // The editor had the published work open just before, so the new program needs an id of its own,
  // or it would replace that work.
  expect([begun.sprites, begun._id === published._id]).toEqual(['inovance-h', false])
})

test('a thumb that confirms an address twice deletes nothing', async () => {
  const page = await openSignedIn('13800000032')
  await startAt(page, `${app.url}/${EDITOR}?dialect=fx`)
  await untilOpen(page)
  const hand = ladderHand(page, 'fx')
  // The editor starts with the same empty program, so the first place can be worked out before
  // there is a draft.
  await hand.tapPlace(createEmptyPlcDocument('fx'), 'condition')
  await choose(page, '常开')
  const key = page.getByRole('button', { name: '确认', exact: true })
  // Once it no longer moves.
  await key.tap({ trial: true })
  // The point is taken once, before the taps, as the key is gone when the second one lands. A key
  // of 100 by 40 at 10, 500 is touched at 70, 514.
  const { x, y, width, height } = (await key.boundingBox())!
  // The tool that deletes comes up under this part of the key.
  await tapTwice(page, { x: x + 0.6 * width, y: y + 0.35 * height })
  await press(page, '新增梯级')
  // The new rung comes after both taps, so a draft that has it also shows what the second tap did.
  const program = await hand.until(({ rungs }) => rungs.length === 2)
  expect(lastOf(program, 'condition', 0)).toBeDefined()
  await page.close()
})

test('keys reach no tool behind an open picker, which keeps its words until it has gone', async () => {
  const page = await openSignedIn('13800000033')
  await startAt(page, `${app.url}/${EDITOR}?dialect=fx`)
  await untilOpen(page)
  const hand = ladderHand(page, 'fx')
  await hand.tapPlace(createEmptyPlcDocument('fx'), 'condition')
  const picker = page.getByLabel('选择输入元件')
  await picker.waitFor()
  await page.keyboard.press('a')
  await choose(page, '常开')
  const { rungs } = await hand.until((program) => lastOf(program, 'condition', 0) !== undefined)
  // Had the letter reached a tool behind the picker and added a rung, there would be two.
  expect(rungs).toHaveLength(1)
  await press(page, '确认')
  await press(page, '切换')
  await picker.waitFor()
  await press(page, '取消')
  // Read right after the cancelling: the picker must still speak of replacing and not change its
  // words while it leaves.
  expect(await picker.textContent()).toContain('替换当前条件元件')
  await page.close()
})

/** A number on the keypad, in the place of the one that stands there. */
async function type(page: Page, address: string) {
  // `T37` gives the area `T` and the number `37`, so the keys are T, 清空, 3, 7 and 确认. An address
  // with a dot, such as `I0.0`, doesn't match; the addresses typed here are those of timers.
  const [, area = '', number = ''] = /^([A-Z]+)(\d+)$/.exec(address) ?? []
  for (const key of [area, '清空', ...number, '确认']) await press(page, key)
}

/**
 * The addresses are those the editor offers first, as the test confirms them without typing. The
 * place in this list also ends the phone number, which gives each dialect its own account.
 */
const LIGHTS: [dialect: Dialect, start: string, green: string, red: string][] = [
  ['fx', 'X000', 'Y000', 'Y001'],
  ['siemens', 'I0.0', 'Q0.0', 'Q0.1'],
  ['inovance-h', 'X000', 'Y000', 'Y001'],
]
for (const [dialect, start, green, red] of LIGHTS) {
  test(`a traffic light with timers, drawn by hand, changes by itself: ${dialect}`, async () => {
    // So tall that nothing has to be scrolled.
    const page = await openSignedIn(`1380000004${LIGHTS.findIndex(([one]) => one === dialect)}`, {
      viewport: { width: 390, height: 1400 },
    })
    await startAt(page, `${app.url}/${EDITOR}?dialect=${dialect}`)
    await untilOpen(page)
    const hand = ladderHand(page, dialect)
    let program = createEmptyPlcDocument(dialect)
    const place = async (where: 'condition' | 'output', title: string, address?: string, at = -1) => {
      // A rung may hold an element already, so being there proves nothing; the new one is known by
      // an id that differs from this.
      const before = lastOf(program, where, at)
      await hand.tapPlace(program, where, at)
      await choose(page, title)
      if (address) await type(page, address)
      else await press(page, title.endsWith('定时器') ? '完成' : '确认')
      // With a typed address the wait goes on until the element bears it, since the draft may
      // first hold the one that was offered.
      program = await hand.until((document) => {
        const now = lastOf(document, where, at)
        return now !== undefined && now.id !== before?.id && (!address || ('ref' in now && now.ref === address))
      })
    }
    const addRung = async () => {
      const { length } = program.rungs
      await press(page, '新增梯级')
      program = await hand.until(({ rungs }) => rungs.length > length)
    }
    // Looks at the last rung, so it has to be read after the timer is placed and before another
    // rung is added.
    const lastTimer = () => program.rungs.at(-1)!.actions[0]!.timer!

    // Start and a contact that the second timer opens feed the first timer, and the first feeds
    // the second. Green burns until the first timer is up, then red until the second is. That cuts
    // off the first timer, which releases the second, and the round begins again.
    await place('condition', '常开')
    await place('output', '通电延时定时器')
    const first = lastTimer()
    await addRung()
    await place('condition', '常开', first)
    await place('output', '通电延时定时器')
    const second = lastTimer()
    // The first tap on another rung selects that.
    await hand.tapPlace(program, 'condition', 0)
    await page.getByRole('toolbar', { name: '梯级 1' }).waitFor()
    await place('condition', '常闭', second, 0)
    await addRung()
    await place('condition', '常闭', first)
    await place('output', '线圈输出')
    await addRung()
    await place('condition', '常开', first)
    await place('output', '线圈输出')

    // Green comes first, so `10` is green alone and `01` red alone.
    const lights = async () => `${await shownAt(page, green)}${await shownAt(page, red)}`
    const tryIt = async (...turns: string[]) => {
      await run(page)
      await device(page, start).tap()
      for (const now of turns) await expect.poll(lights, { interval: 30 }).toBe(now)
      await press(page, '停止')
    }
    // Two full rounds, so the second timer must have reset the first at least once.
    await tryIt('10', '01', '10', '01')

    // Its text goes to the software of the real device.
    await press(page, '更多')
    await press(page, '导出源码')
    await press(page, '复制')
    await untilTold(page, '已复制')
    const source = await page.getByRole('textbox', { name: '导出源码' }).inputValue()
    expect(source).toMatch(/\b(OUT_T|TON)\b/)
    // Which is another maker's in two of the three families.
    expect(await page.getByText('GX Works3').count()).toBe(source.includes('GX Works3') ? 1 : 0)

    await page.reload()
    await press(page, '恢复')
    // Published from the restored draft, so the run that follows also shows that nothing was lost
    // in the reload.
    const published = await publish(page, `红绿灯 ${dialect}`)
    expect(published.sprites).toBe(dialect)
    await openWork(page, published)
    await tryIt('10', '01')
    await page.close()
  })
}
