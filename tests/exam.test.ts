/*
 * Drives the app in a browser through training, mock exams and signing in, against one running app
 * whose database holds two small fields of questions. A statement says in its own text whether it
 * is right, and a choice has the same right option each time, so the helpers can answer rightly or
 * wrongly on purpose, in whatever order questions come. The tests share that database and keep
 * apart by phone number, so a new test needs a number of its own. The browser's time is moved with
 * page.clock, the app's with app.pass, and a number that signs in again needs the latter.
 */
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import type { FieldText } from '#content/questions/question.ts'
import { loadQuestions } from '#server/database/starter-data.ts'
import { PHONE, press as pressOnly, startAt, untilTold } from './browser.ts'
import { app, browser, openPage, openSignedIn, runApp } from './running-app.ts'
import { signIn, signInAtHome } from './sign-in.ts'

/** A field whose statements say themselves whether they are right; of the options it is always "这一项". */
const field = (key: string, name: string, judgments: number, choices: number): FieldText => ({
  key,
  name,
  judgments: Array.from({ length: judgments }, (_, index) => ({
    ...{ key: `${key}-j${index + 1}`, analysis: '题目已经说明。', point: '看清题目' },
    stem: `${name}判断${index + 1}，答案是${index % 3 ? '正确' : '错误'}。`,
    answer: index % 3 > 0,
  })),
  choices: Array.from({ length: choices }, (_, index) => ({
    ...{ key: `${key}-c${index + 1}`, analysis: '选项已经说明。', point: '看清选项' },
    stem: `${name}单选${index + 1}，应选哪一项？`,
    options: ['不是它', '也不是它', '这一项', '更不是它'],
    answer: 'C',
  })),
})

runApp()
// The tests count on these sizes: 20 + 2 make the 22 places of the field that is trained, 60 + 40
// the 100 of the other.
beforeAll(() =>
  app.db.tx((queries) => loadQuestions(queries, [field('guard', '防触电技术', 20, 2), field('law', '法规', 60, 40)])),
)

async function openExamTab(phoneNumber: string): Promise<Page> {
  const page = await openSignedIn(phoneNumber)
  await press(page, '理论考试')
  return page
}

const press = (page: Page, name: string) =>
  page.locator('.page:not([inert])').getByText(name, { exact: true }).first().click()
/**
 * Exact, because "答题进度 1/1" would otherwise be found in "答题进度 1/100" too. Waiting for it also
 * keeps a test from acting on the question before.
 */
const number = (page: Page, text: string) => page.getByText(`答题进度 ${text}`, { exact: true }).waitFor()
const title = (page: Page) => page.locator('.page:not([inert]) .question h2').textContent()

/** A question that has only just come takes no answer yet. */
const READING_MS = 300

/** Taps what the question says, or the opposite. */
async function answer(page: Page, isRight = true) {
  // Takes the two characters after 答案是. For "法规判断1，答案是错误。" that is 错误, which is tapped, or 正确 if
  // the answer is to be wrong. A choice has no such words, so wanted is undefined and one of the
  // fixed options is taken.
  const wanted = /答案是(..)/.exec((await title(page)) ?? '')?.[1]
  const text = wanted ? (isRight ? wanted : { 正确: '错误', 错误: '正确' }[wanted]!) : isRight ? '这一项' : '不是它'
  await page.locator('.answers button').getByText(text, { exact: true }).click()
}

test('a field is trained, goes on on another device, and the book of wrong answers is emptied in one go', async () => {
  const page = await openExamTab('13800000061')
  await press(page, '考点突破')
  await press(page, '防触电技术')
  for (let place = 1; place <= 22; place++) {
    await number(page, `${place}/22`)
    await answer(page, false)
    await page.getByText('正确答案：').waitFor()
    if (place < 22) await press(page, '下一题')
  }
  await press(page, '下一题')
  await untilTold(page, '已经是最后一题了')
  // One step back from 22 leaves the training at 21, the place where the tablet has to take it up.
  await press(page, '上一题')
  await page.goBack()
  await page.goBack()
  await page.close()

  // Nobody gets two codes within a minute.
  app.pass(60_000)
  const tablet = await openExamTab('13800000061')
  await press(tablet, '考点突破')
  await press(tablet, '防触电技术')
  await number(tablet, '21/22')
  await press(tablet, '上一题')
  await number(tablet, '20/22')
  await tablet.goBack()
  await tablet.goBack()

  await press(tablet, '我的错题')
  const seen = new Set<string | null>()
  for (let place = 1; place <= 22; place++) {
    // The round keeps its 22 places while right answers settle its questions; a list that shrank
    // meanwhile would show another number or pass over a question.
    await number(tablet, `${place}/22`)
    seen.add(await title(tablet))
    await answer(tablet)
    if (place < 22) await press(tablet, '下一题')
  }
  expect(seen.size).toBe(22)
  await press(tablet, '下一题')
  await untilTold(tablet, '已经是最后一题了')
  await tablet.goBack()
  await press(tablet, '错题巩固')
  await tablet.getByText('恭喜您，暂无错题！').waitFor()
})

test('choosing and then pressing "next", as in the real exam, skips nothing; handing in tells what is open', async () => {
  const page = await openExamTab('13800000063')
  await page.clock.install()
  await press(page, '模拟考试')
  await press(page, '开始考试')
  await number(page, '1/100')
  // From here the page's time moves only by runFor, so each pause is exact, however slow the
  // machine is.
  await page.clock.pauseAt(Date.now() + 5000)
  // Whether the pause ends before or after the page has gone on by itself, pressing 下一题 must lead
  // just one question further: from 1 to 2, and so on up to 5.
  for (const [place, pause] of [100, 500, 1000, 2000].entries()) {
    await number(page, `${place + 1}/100`)
    await answer(page)
    await page.clock.runFor(pause)
    // A thumb that taps twice.
    if (pause === 500) await answer(page)
    await press(page, '下一题')
  }
  await number(page, '5/100')
  // With no fresh answer the same button does move on, and 5 stays open.
  await press(page, '下一题')
  await number(page, '6/100')
  await page.clock.resume()
  await press(page, '提前交卷')
  await page.getByText('还有 96 题未答').waitFor()
  await page.getByRole('button', { name: '取消' }).click()
  // Cancelling leads to the first open question, not back to 6.
  await number(page, '5/100')
  await page.close()
})

test('a mock exam is not left by mistake, outlives the app, is handed in again after a broken line, and counts once', async () => {
  const page = await openExamTab('13800000062')
  await press(page, '模拟考试')
  await press(page, '开始考试')
  // 下一题 isn't pressed here: an answer in an exam brings the next question by itself.
  for (const [place, isRight] of [true, true, false].entries()) {
    await number(page, `${place + 1}/100`)
    await page.waitForTimeout(READING_MS)
    await answer(page, isRight)
  }
  await number(page, '4/100')
  await page.goBack()
  await page.getByText('考试还未交卷').waitFor()
  await page.getByRole('button', { name: '取消' }).click()
  await page.reload()
  await page.getByRole('button', { name: '继续考试' }).click()
  await number(page, '4/100')

  await page.context().setOffline(true)
  await press(page, '提前交卷')
  await pressOnly(page, '确定')
  await untilTold(page, '提交失败')
  // Nobody has to wait there for the network.
  await page.goBack()
  await page.getByRole('button', { name: '退出', exact: true }).click()
  await page.context().setOffline(false)
  await startAt(page, `${app.url}/#/pages/kl-test/quiz?mode=exam`)
  await page.getByRole('button', { name: '继续考试' }).click()
  await number(page, '4/100')

  // Signed out by another device, they keep what they have answered, and are asked to sign in for it.
  app.pass(60_000)
  await (await openSignedIn('13800000062')).close()
  await press(page, '提前交卷')
  await pressOnly(page, '确定')
  await pressOnly(page, '重新登录')
  await page.getByPlaceholder('请输入手机号').waitFor()
  await page.goBack()
  await press(page, '提前交卷')
  await pressOnly(page, '确定')
  app.pass(60_000)
  await signIn(page, app, '13800000062')

  // The test doesn't confirm again after signing in: the hand-in that was waiting goes through.
  await page.getByText('很遗憾，未通过考试').waitFor()
  // Two right, one wrong and 97 open make 100, and a right answer is worth one point. The numbers
  // may come after the heading, hence the poll; the 98 entries below are the wrong one and the
  // open ones.
  await expect.poll(() => page.locator('.result dd').allTextContents()).toEqual(['2', '2', '1', '97'])
  expect(await page.locator('.result article').count()).toBe(98)
  await press(page, '重新考试')
  await page.getByText('三、考试时间 90分钟').waitFor()
  await startAt(page, `${app.url}/#/pages/index/exam-index`)
  await press(page, '成绩单')
  // The hand-in was confirmed three times, offline, signed out and once more, and still makes a
  // single exam.
  await expect.poll(() => page.locator('.report dd').allTextContents()).toEqual(['1', '0', '1'])
  await press(page, '重做错题')
  // Only the wrong answer is there to be done again, not the 97 open questions.
  await number(page, '1/1')
})

test('an exam whose time ran out while the app was closed is handed in, and took no longer than it may', async () => {
  const page = await openExamTab('13800000064')
  await press(page, '模拟考试')
  await press(page, '开始考试')
  await number(page, '1/100')
  await answer(page)
  await number(page, '2/100')
  // The exam lasts 90 minutes, so a page that loads 100 minutes on finds it over. The report must
  // still say 90.
  await page.clock.install({ time: Date.now() + 100 * 60_000 })
  await page.reload()
  await page.getByText('上次考试时间已到').waitFor()
  await pressOnly(page, '去交卷')
  await page.getByText('还有 99 题未答').waitFor()
  await pressOnly(page, '确定')
  await page.getByText('很遗憾，未通过考试').waitFor()
  await startAt(page, `${app.url}/#/pages/kl-test/score-report`)
  await page.getByText('用时: 90分0秒').waitFor()
})

test('an exam that is open in two windows counts as it was handed in; the other window leaves it and the next one alone', async () => {
  // One context for all the windows: they share its storage, and with it the sign-in and the exam
  // under way.
  const phone = await browser.newContext({ ...PHONE, deviceScaleFactor: 1 })
  const page = await phone.newPage()
  await signInAtHome(page, app, '13800000065')
  await startAt(page, `${app.url}/#/pages/kl-test/mock-exam-start`)
  await press(page, '开始考试')
  await number(page, '1/100')
  await answer(page)
  await number(page, '2/100')
  const [asked, open] = [await phone.newPage(), await phone.newPage()]
  for (const other of [asked, open]) {
    await other.goto(`${app.url}/#/pages/kl-test/quiz?mode=exam`)
    await pressOnly(other, '继续考试')
    await number(other, '2/100')
  }
  // This window is left asking for confirmation, with one answer given. It gets it only after the
  // exam has been handed in elsewhere and another has begun.
  await press(asked, '提前交卷')
  await asked.getByText('还有 99 题未答').waitFor()

  await page.waitForTimeout(READING_MS)
  await answer(page)
  await number(page, '3/100')
  await press(page, '提前交卷')
  await pressOnly(page, '确定')
  await page.getByText('很遗憾，未通过考试').waitFor()
  // A result that is loaded again still tells of its own exam.
  const later = await phone.newPage()
  // With no exam under way, this address begins a new one; handed in without an answer, it lists
  // all 100 questions.
  await later.goto(`${app.url}/#/pages/kl-test/quiz?mode=exam`)
  await press(later, '提前交卷')
  await pressOnly(later, '确定')
  await expect.poll(() => later.locator('.result article').count()).toBe(100)
  await page.reload()
  await expect.poll(() => page.locator('.result article').count()).toBe(98)
  await press(page, '重新考试')
  await press(page, '开始考试')
  await number(page, '1/100')

  // Both windows still hold the first exam: one tries to hand it in, the other to answer it.
  // Neither may touch the new exam, which must still be at question 1 after the reload.
  await pressOnly(asked, '确定')
  await answer(open)
  for (const other of [asked, open]) await other.getByText('已在另一个窗口交卷').waitFor()
  await page.reload()
  await pressOnly(page, '继续考试')
  await number(page, '1/100')
  await startAt(page, `${app.url}/#/pages/kl-test/score-report`)
  // Two points, from both answers of the window that handed in; the one that came too late knew of
  // only one.
  await page.getByText('2分', { exact: true }).waitFor()
  await phone.close()
})

test('what needs an account asks for it, loads afterwards, and takes back whoever would rather not', async () => {
  const pages = [
    ['kl-test/quiz?mode=practice&category_id=law', '答题进度 1/100'],
    ['kl-test/quiz?mode=exam', '答题进度 1/100'],
    ['kl-test/score-report', '暂无考试记录'],
    ['study-center/sprite-detail?key=AcContactorSprite', '接线端子'],
    ['schema-editor/index?id=common-jog&sceneType=4&editorMode=study&workName=点动', '分析'],
    ['user/blocked-users', '暂无已屏蔽用户'],
  ]
  // All run at once, each on its own page; the index ends the phone number, so no two sign in with
  // the same one.
  await Promise.all(
    pages.map(async ([address, shown], at) => {
      const page = await openPage()
      const url = `${app.url}/#/pages/${address}`
      await startAt(page, url)
      await page.waitForURL(/login/)
      // The page has loaded, and holds the back key.
      await expect.poll(() => page.evaluate(() => history.state.position)).toBe(1)
      await page.reload()
      await page.getByText('微信登录').first().waitFor()
      // Going back from the login must lead home, not to the page that would only ask for it
      // again.
      await page.goBack()
      await page.waitForURL(/pages\/index\/index/)
      await startAt(page, url)
      await signIn(page, app, `1380000016${at}`)
      await page.getByText(shown!).first().waitFor()
    }),
  )
})
