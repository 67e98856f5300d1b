/*
 * Plays a user who takes exams in one or more windows, while pages, dialogs, sign-in and the cloud
 * are fakes and time moves only when told to. `openExam` opens a window and returns the actions on
 * it; each makes that window the top one for as long as it lasts. Dialogs are confirmed unless
 * `meanwhile` has prepared the next one. Storage and the login record are not replaced, so opening
 * another window shows what the earlier ones have kept.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getCurrentUserId, removeLogin, writeLogin } from '#common/accounts/login-record.ts'
import { CloudSession } from '#common/cloud-session.ts'
import { hasUnsavedWork } from '#common/unsaved-work.ts'
import { requireSignIn } from '#common/user.ts'
import { showModal } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import type { SentExam } from '#records/exam.ts'
import { useMockExam } from './use-mock-exam.ts'

const MINUTE = 60_000

/** The page that is being used: its exam's, in one of several windows. */
let top: { isOpen: boolean; result: string; hooks: Record<'show' | 'hide' | 'back' | 'unload', (() => unknown)[]> }
vi.mock('#kit/pages.ts', async () => {
  // Looks at `top` when a listener is added, so `top` must be the new page before its exam is set
  // up.
  const listen = (name: keyof typeof top.hooks) => (listener: () => unknown) => top.hooks[name].push(listener)
  const goBack = () => {
    // Going back twice would close a page that isn't the exam's, so a second call has to fail the
    // test.
    if (!top.isOpen) throw new Error('This closes the page below')
    top.isOpen = false
    for (const listener of top.hooks.unload) listener()
  }
  return {
    ...(await vi.importActual<object>('#kit/pages/routes.ts')),
    usePage: () => ({}),
    // The listener runs as soon as it is added: loading has no later moment of its own here.
    onPageLoad: (listener: () => unknown) => listener(),
    onPageShow: listen('show'),
    onPageHide: listen('hide'),
    onPageBack: listen('back'),
    onPageUnload: listen('unload'),
    goBack,
    replacePage(url: string) {
      top.result = url
      goBack()
    },
  }
})
vi.mock('#common/user.ts', () => ({ requireSignInToStay: () => getCurrentUserId() !== '', requireSignIn: vi.fn() }))
vi.mock('#kit/dialogs.ts', () => ({ showModal: vi.fn(), toast() {}, showLoading: () => () => {} }))

/** Its papers are five statements that are all right. `exams` is what has been handed in. */
const cloud = { isReached: true, papers: 0, exams: [] as [user: string, score: number][] }
async function answerCall(_name: string, type: string, exam: SentExam) {
  if (!cloud.isReached) return null
  if (type !== 'getExamQuestionList') {
    // Booked for whoever is signed in at this moment, not for the exam's owner, so an exam sent
    // under the wrong account shows up.
    cloud.exams.push([getCurrentUserId(), exam.user_score])
    return { code: 0 }
  }
  // The number goes into the ids, such as "2-1", so answers to one paper never fit another.
  cloud.papers += 1
  return { records: [1, 2, 3, 4, 5].map((at) => ({ _id: `${cloud.papers}-${at}`, type: 2, answer: '正确' })) }
}

const signIn = (_id: string) => writeLogin({ _id } as never)

/** What was asked or told since the last look. */
function told() {
  const { calls } = vi.mocked(showModal).mock
  // Emptying the mock's own list of calls is what makes the next look start afresh.
  return calls.splice(0).map(([{ content }]) => content)
}
/** The next question is answered so once this has happened; all others are confirmed. */
const meanwhile = (work: () => unknown, answer = true) =>
  vi.mocked(showModal).mockImplementationOnce(async () => {
    // The exam is still waiting for its dialog while this runs, so the work falls between question
    // and answer.
    await work()
    return answer
  })

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
  for (const key of storage.keys()) storage.remove(key)
  Object.assign(cloud, { isReached: true, papers: 0, exams: [] })
  vi.spyOn(CloudSession, 'call').mockImplementation(answerCall as never)
  // The reset also drops answers that an earlier test prepared and never used.
  vi.mocked(showModal).mockReset().mockResolvedValue(true)
  signIn('Li')
})
afterEach(() => vi.useRealTimers())

/** Opens the exam in one more window. */
async function openExam() {
  // Exams of one owner are told apart by when they began, so no two may begin in the same
  // millisecond.
  await vi.advanceTimersByTimeAsync(1000)
  const page: typeof top = { isOpen: true, result: '', hooks: { show: [], hide: [], back: [], unload: [] } }
  top = page
  const exam = useMockExam()
  // `work` is not awaited: moving the time, even by 0 ms, is what lets its promises go on. Actions
  // can be nested, when one window acts during another's dialog, so the former top page is put
  // back.
  const use = async (work: () => unknown, ms = 0) => {
    const before = top
    top = page
    work()
    await vi.advanceTimersByTimeAsync(ms)
    top = before
  }
  // Lets the opening finish, with its question about a kept exam and the loading of a paper.
  await use(() => {})
  return {
    exam,
    isOpen: () => page.isOpen,
    result: () => page.result,
    /** The number of the question that shows; none where there is no paper. */
    place: () => exam.question.value?.sort,
    tap: (answer: boolean, ms = 0) => use(() => exam.answer(answer), ms),
    /** The right answer, which leads on to the next question; that is read before anything else happens. */
    answer: () => use(() => exam.answer(true), 1000),
    previous: () => use(exam.previous),
    next: () => use(exam.next),
    handIn: () => use(exam.handIn),
    // A listener that returns something true holds the page. Where none does, the page would close
    // without a question, and the action fails.
    pressBack: () => use(() => page.hooks.back.some((listener) => listener()) || expect.fail('It closes unasked')),
    /** Another page comes to lie over it, or the app goes to the background. */
    cover: () => use(() => page.hooks.hide.forEach((listener) => void listener())),
    /** It is in sight again. */
    comeBack: () => use(() => page.hooks.show.forEach((listener) => void listener())),
    /** The phone has ended the app. */
    crash: () => use(() => page.hooks.unload.forEach((listener) => void listener())),
  }
}

test('an exam stays with its owner: what they answer signed out is kept, and the next pupil gets none of it', async () => {
  const exam = await openExam()
  await exam.answer()
  // Another device has signed them out. The login page lies over an exam, and takes no place of it.
  expect(hasUnsavedWork()).toBe(true)
  removeLogin()
  await exam.comeBack()
  await exam.answer()
  // Being signed out is not being somebody else: the exam stays open and moves on to question 3.
  expect(exam.place()).toBe(3)

  signIn('Wang')
  await exam.comeBack()
  expect([exam.isOpen(), exam.place(), hasUnsavedWork()]).toEqual([false, undefined, false])
  const next = await openExam()
  // Wang is asked nothing, since the exam that is kept belongs to Li.
  expect([next.place(), told()]).toEqual([1, []])
  await next.handIn()

  signIn('Li')
  const again = await openExam()
  // Both answers were kept, also the one given while nobody was signed in, so question 3 is the
  // first open one.
  expect(again.place()).toBe(3)
  await again.handIn()
  expect(cloud.exams).toEqual([
    ['Wang', 0],
    ['Li', 2],
  ])
})

const signInAsWang = () => signIn('Wang')
/** `comeBack`: the exam's page comes into sight once more. */
const changes: [when: string, next: 'answer' | 'handIn' | 'pressBack', (comeBack: () => unknown) => unknown][] = [
  ['before the next answer', 'answer', signInAsWang],
  ['before it is handed in', 'handIn', signInAsWang],
  ['while it asks whether to hand in', 'handIn', () => meanwhile(signInAsWang)],
  ['while it asks whether to give up', 'pressBack', () => meanwhile(signInAsWang)],
  ['to hand it in', 'handIn', askedToSignIn],
  ['while it asks, and sees it', 'pressBack', (comeBack) => meanwhile(() => [signInAsWang(), comeBack()][1])],
]
/**
 * Nobody is signed in when the exam is to be sent, so it asks for a login, and it is Wang who
 * signs in. The owner has to be checked again after that.
 */
function askedToSignIn() {
  removeLogin()
  vi.mocked(requireSignIn).mockImplementationOnce(async () => {
    signInAsWang()
    return true
  })
}
for (const [when, next, change] of changes)
  test(`an exam closes as it was for whoever signs in over it ${when}`, async () => {
    const exam = await openExam()
    await exam.answer()
    // Some changes happen right here, others only wait for the dialog or the login that the next
    // action brings up.
    change(exam.comeBack)
    await exam[next]()
    expect([exam.isOpen(), exam.place(), cloud.exams]).toEqual([false, undefined, []])
    signIn('Li')
    // Li's one answer is still there: closing the page for somebody else neither hands the exam in
    // nor forgets it.
    expect((await openExam()).place()).toBe(2)
  })

test('the result of an exam is not shown to whoever signs in while it is on its way', async () => {
  const exam = await openExam()
  // The cloud accepts the exam, but by then its page has closed, and showing the result would
  // replace the page below.
  vi.mocked(CloudSession.call).mockImplementationOnce((async () => {
    signInAsWang()
    await exam.comeBack()
    return { code: 0 }
  }) as never)
  await exam.handIn()
  expect([exam.isOpen(), exam.result()]).toEqual([false, ''])
  signIn('Li')
  expect((await openExam()).place()).toBe(1)
  // One question in all: Li was not offered the old exam again, so it was forgotten although Wang
  // was signed in when the answer came.
  expect(told()).toEqual(['确认交卷吗？还有 5 题未答'])
})

test('a kept exam is neither shown nor written over for whoever signs in while its owner is asked about it', async () => {
  await (await openExam()).answer()
  // Neither "go on" nor "begin anew" may take effect: the first would show Li's paper, the second
  // would begin one for Wang.
  for (const answer of [true, false]) {
    signIn('Li')
    meanwhile(signInAsWang, answer)
    const exam = await openExam()
    expect([exam.isOpen(), exam.place()]).toEqual([false, undefined])
  }
  signIn('Li')
  expect((await openExam()).place()).toBe(2)
})

test('an exam from before accounts had places of their own is its owner’s alone', async () => {
  await (await openExam()).answer()
  // Moves the exam to the shared place, where only the `owner` inside it tells whose it is.
  storage.set('KL_TEST_EXAM', storage.get('own:Li:KL_TEST_EXAM'))
  storage.remove('own:Li:KL_TEST_EXAM')
  signIn('Wang')
  expect((await openExam()).place()).toBe(1)
  signIn('Li')
  const exam = await openExam()
  expect(exam.place()).toBe(2)
  await exam.handIn()
  // Handing in has cleared the shared place too, or Li would be back at question 2.
  expect((await openExam()).place()).toBe(1)
})

test('what was handed in in one window is over in all others, which leave the next exam alone', async () => {
  const exam = await openExam()
  await exam.answer()
  const { asking, leaving, answering, handingIn } = {
    asking: await openExam(),
    leaving: await openExam(),
    answering: await openExam(),
    handingIn: await openExam(),
  }
  told()
  // While the second window asks whether to hand in, the first one does so. The second finds out
  // only after its own question was confirmed, hence two questions before the notice.
  meanwhile(exam.handIn)
  await asking.handIn()
  const TOLD = '本次考试已在另一个窗口交卷，以那次的成绩为准。'
  expect([exam.result(), asking.isOpen(), told()]).toEqual([
    expect.stringContaining('score=1'),
    false,
    ['确认交卷吗？还有 4 题未答', '确认交卷吗？还有 4 题未答', TOLD],
  ])

  await (await openExam()).handIn()
  // A third exam is begun and kept while three windows still show the first.
  await (await openExam()).answer()
  told()
  await leaving.pressBack()
  await answering.answer()
  // The first exam is still known as handed in although another has followed it, since several
  // start times are remembered.
  await handingIn.handIn()
  expect(told()).toEqual([TOLD, TOLD, TOLD])
  expect([leaving, answering, handingIn].map((other) => other.isOpen())).toEqual([false, false, false])
  expect(cloud.exams).toEqual([
    ['Li', 1],
    ['Li', 0],
  ])
  // The old windows closed without touching what is kept, so the third exam goes on at question 2.
  expect((await openExam()).place()).toBe(2)
})

for (const end of ['pressBack', 'handIn'] as const)
  test(`an exam that was begun anew in another window outlives the one before: ${end}`, async () => {
    const exam = await openExam()
    // The second window declines to go on, so its new exam takes the place of the first one in
    // storage.
    meanwhile(() => {}, false)
    await (await openExam()).answer()
    await exam[end]()
    // Giving up or handing in the first exam removes a kept one only if it began at the same time,
    // and this one began later.
    expect([exam.isOpen(), (await openExam()).place()]).toEqual([false, 2])
  })

test('an exam that was given up is gone, also for whoever was signed out meanwhile', async () => {
  const exam = await openExam()
  await exam.answer()
  // Giving up must clear the owner's place even while nobody is signed in.
  removeLogin()
  await exam.pressBack()
  expect(told()).toEqual(['考试还未交卷，是否放弃本次考试？'])
  signIn('Li')
  expect([exam.isOpen(), (await openExam()).place(), told()]).toEqual([false, 1, []])
})

test('the time goes on while the phone sleeps or the app is closed, and stands still while it asks something', async () => {
  const minutesLeft = ({ exam }: Awaited<ReturnType<typeof openExam>>) => Math.round(exam.left.value / 60)
  const exam = await openExam()
  // Moves the clock without running any timer, as on a phone that sleeps; the next tick then takes
  // off all 20 minutes at once.
  vi.setSystemTime(Date.now() + 20 * MINUTE)
  await vi.advanceTimersByTimeAsync(1000)
  expect(minutesLeft(exam)).toBe(70)
  meanwhile(() => vi.advanceTimersByTimeAsync(10 * MINUTE), false)
  await exam.pressBack()
  await vi.advanceTimersByTimeAsync(MINUTE)
  // Of the eleven minutes that went by, the ten during the question don't count: 70 becomes 69.
  expect(minutesLeft(exam)).toBe(69)
  await exam.answer()
  await exam.crash()

  await vi.advanceTimersByTimeAsync(30 * MINUTE)
  const again = await openExam()
  // The time while the app was closed is taken off: 69 less 30.
  expect(minutesLeft(again)).toBe(39)
  await again.crash()
  told()
  await vi.advanceTimersByTimeAsync(60 * MINUTE)
  // The window that was ended last has stopped its clock, so nothing is asked at zero.
  expect(told()).toEqual([])
  await openExam()
  // Going on had kept nothing anew, so 90 minutes are taken off the 69 left at the last answer.
  // None remain, and the exam moves straight to handing in.
  expect(told()).toEqual(['上次考试时间已到，还没有交卷。', '确认交卷吗？还有 4 题未答'])
  expect(cloud.exams).toEqual([['Li', 1]])
})

test('an exam whose time runs out below the login page asks for itself once its owner is back', async () => {
  const exam = await openExam()
  await exam.answer()
  removeLogin()
  await exam.cover()
  await vi.advanceTimersByTimeAsync(95 * MINUTE)
  expect(told()).toEqual([])
  signIn('Li')
  await exam.comeBack()
  // At zero the clock calls again each second, so the first tick in sight brings up the question
  // that was held back.
  await vi.advanceTimersByTimeAsync(1000)
  expect([told(), cloud.exams]).toEqual([['确认交卷吗？还有 4 题未答'], [['Li', 1]]])
})

test('a page that has closed begins no exam and asks nothing, whatever it was waiting for', async () => {
  // The page closes while its paper is on the way. The paper still arrives, but must not start or
  // keep an exam.
  const closeAtOnce = async (...asked: Parameters<typeof answerCall>) => {
    for (const listener of top.hooks.unload) listener()
    return answerCall(...asked)
  }
  vi.mocked(CloudSession.call).mockImplementationOnce(closeAtOnce as never)
  await openExam()
  const exam = await openExam()
  expect(told()).toEqual([])

  for (let place = 1; place < 5; place++) await exam.answer()
  meanwhile(() => top.hooks.unload.forEach((listener) => void listener()))
  expect((await openExam()).place()).toBeUndefined()
  const asking = await openExam()
  // The page closes during its own question, and the clock that stood still for it must not start
  // again afterwards.
  meanwhile(asking.crash, false)
  await asking.handIn()
  // This is the last question: 300 ms after the answer the exam would ask to be handed in, had the
  // page not closed first.
  await exam.tap(true, 100)
  await exam.crash()
  told()
  await vi.advanceTimersByTimeAsync(95 * MINUTE)
  expect(told()).toEqual([])
})

test('a paper that does not come can be left unasked, or asked for again; an exam begun anew has all its time', async () => {
  await (await openExam()).crash()
  await vi.advanceTimersByTimeAsync(30 * MINUTE)
  cloud.isReached = false
  meanwhile(() => {}, false)
  const { exam, place, pressBack } = await openExam()
  expect([exam.failed.value, place()]).toEqual([true, undefined])
  // Without a paper there is nothing to give up, so going back needs no question.
  await expect(pressBack()).rejects.toThrow('It closes unasked')
  cloud.isReached = true
  // The failed attempt has left the kept exam in place, so it is offered, and declined, once more.
  meanwhile(() => {}, false)
  await exam.open()
  expect([exam.failed.value, place(), exam.left.value]).toEqual([false, 1, 5400])
})

test('who moves on right after an answer, or back, gets where they wanted and stays there', async () => {
  const exam = await openExam()
  const placeSoon = async () => {
    await vi.advanceTimersByTimeAsync(1000)
    return exam.place()
  }
  await exam.tap(true, 100)
  // Pressed before the exam moves by itself: the waiting move is dropped, and both together make
  // one step.
  await exam.next()
  expect(await placeSoon()).toBe(2)
  await exam.tap(true, 100)
  await exam.previous()
  expect(await placeSoon()).toBe(1)
  await exam.next()
  await exam.next()
  await exam.answer()
  await exam.previous()
  // Going back has ended the wait for a repeated "next", so this one counts although the exam
  // moved by itself just before.
  await exam.next()
  expect(exam.place()).toBe(4)
  // Whoever would rather not hand in yet is led to what is open.
  await exam.previous()
  meanwhile(() => {}, false)
  await exam.handIn()
  // Questions 1 to 3 have answers, so declining leads to 4.
  expect(exam.place()).toBe(4)
})

test('a double tap counts once, on an answer and on "hand in"; so does "next" after an answer', async () => {
  const exam = await openExam()
  await exam.tap(false, 200)
  // This replaces the first answer but doesn't restart the wait: the exam moves on 300 ms after
  // the first tap, 100 ms before the next one, which is too soon to count for question 2.
  await exam.tap(true, 200)
  await exam.tap(true)
  // Less than two seconds after the exam moved by itself, this "next" means that same move and is
  // used up by it.
  await exam.next()
  expect([exam.place(), exam.exam.chosen.value]).toEqual([2, undefined])
  await exam.next()
  expect(exam.place()).toBe(3)
  // Whoever thinks better of an answer stays there.
  await exam.previous()
  await exam.previous()
  await exam.tap(false, 1000)
  await exam.tap(true, 1000)
  expect(exam.place()).toBe(1)
  // The second call finds the first one asking and does nothing.
  await Promise.all([exam.handIn(), exam.handIn()])
  expect([told(), cloud.exams]).toEqual([['确认交卷吗？还有 4 题未答'], [['Li', 1]]])
})

test('an exam that the cloud has not got is kept, goes on, and counts once when it is handed in again', async () => {
  const exam = await openExam()
  await exam.answer()
  cloud.isReached = false
  await exam.handIn()
  await exam.answer()
  expect([exam.isOpen(), exam.place()]).toEqual([true, 3])
  // The failed attempt has stopped the clock only while it lasted.
  expect(exam.exam.left.value).toBeLessThan(5400 - 1)
  told()
  // A full device has refused it: the user would rather stay.
  vi.spyOn(storage, 'isKept').mockResolvedValueOnce(false)
  meanwhile(() => {}, false)
  await exam.pressBack()
  expect([exam.isOpen(), told()]).toEqual([true, ['答卷没能记在本机，退出后可能会丢失。请联网后再交卷。']])
  // Leaving after a failed attempt keeps the exam, whereas giving up would remove it.
  await exam.pressBack()
  expect([exam.isOpen(), told()]).toEqual([false, ['答卷已记在本机，下次打开模拟考试时可以继续交卷。']])

  const again = await openExam()
  await again.handIn()
  const { value: left } = again.exam.left
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect([again.place(), again.exam.left.value]).toEqual([3, left - 60])
  cloud.isReached = true
  await again.handIn()
  // Only the attempt that reached the cloud is booked, with the two answers given before and after
  // the first failure.
  expect([cloud.exams, again.result()]).toEqual([
    [['Li', 2]],
    '/pages/kl-test/exam-result?score=2&correct=2&incorrect=0&unfinished=3',
  ])
  expect((await openExam()).place()).toBe(1)
})
