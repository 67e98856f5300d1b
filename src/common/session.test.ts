/*
 * Runs cloud calls, the refresh of the signed-in user, guarded navigation and the account gate
 * against a scripted cloud, with dialogs and page changes replaced by mocks. A test puts replies
 * into `answers`, acts, and then looks at the stored login, the mocks and `asked`. Before each
 * test Li is signed in with a working session on the index page, so a test states just what
 * differs. Much of it turns on one distinction: a cloud that can't be heard leaves the login
 * alone, while one that refuses ends it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { refreshSession } from '#kit/cloud.ts'
import { showModal, toast } from '#kit/dialogs.ts'
import { pushPage, relaunch } from '#kit/pages.ts'
import { ensureAccountActive } from './accounts/account-gate.ts'
import { loginPageLeft } from './accounts/login-page.ts'
import { type LoginRecord, readLogin, removeLogin, toAccountStatus, writeLogin } from './accounts/login-record.ts'
import { CloudSession } from './cloud-session.ts'
import { guardUnsavedWork } from './unsaved-work.ts'
import { navigateGuarded, UserStore } from './user.ts'

vi.mock('#kit/dialogs.ts', () => ({ showModal: vi.fn(), toast: vi.fn(), showLoading: () => () => {} }))
/**
 * The path of the page on top. A test changes it to play a user who has gone on elsewhere while
 * something was still pending.
 */
let top = 'pages/index/index'
/** It knows which page it leads back to. */
const LOGIN = `/pages/login/login?from=${encodeURIComponent('/pages/index/index')}`
// The route helpers stay real, so addresses are built as in the app; the functions that would
// change the page are mocks that record their arguments.
vi.mock('#kit/pages.ts', async () => ({
  ...(await vi.importActual('#kit/pages/routes.ts')),
  // Reads `top` at each call, so a change in the middle of a test is seen by code that is already
  // running.
  pageStack: () => [{ path: top, query: {} }],
  onTopPageLeft: vi.fn(),
  pushPage: vi.fn(),
  replacePage: vi.fn(),
  switchTab: vi.fn(),
  relaunch: vi.fn(),
  onPageUnload: vi.fn(),
}))

/**
 * The token is made from the name, so a test can tell whose login is stored and can search the log
 * for `token of`.
 */
const login = (name: string, fields: Partial<LoginRecord> = {}): LoginRecord => ({
  _id: `id of ${name}`,
  userName: name,
  avatar: '',
  phoneNumber: '',
  accountStatus: 'active',
  isBlock: 0,
  channel_code: '',
  sessionToken: `token of ${name}`,
  ...fields,
})
/**
 * A login as the cloud sends it: without the token, which a refresh therefore has to carry over
 * from the stored login.
 */
const record = ({ sessionToken: _, ...user }: LoginRecord) => user

/** An answer that comes when the test wants it. */
function later() {
  // Replaced at once, since a promise runs its executor synchronously; whoever gets the returned
  // pair holds the real `settle`.
  let resolve: (reply: unknown) => void = () => {}
  const promise = new Promise<unknown>((settle) => {
    resolve = settle
  })
  return { promise, resolve }
}

/** The cloud's answers by action or address, and what it was asked. A missing answer is a line that went dead. */
let answers: Record<string, unknown>
/**
 * Holds calls that have a `type`, that is, an action of a cloud function. Session refresh and
 * sign-out have none and are not listed here.
 */
let asked: { name: string; type: string; data: Record<string, unknown> }[]
const failures = { error: vi.spyOn(console, 'error'), warn: vi.spyOn(console, 'warn') }
/**
 * In these replies `success: 0` means that it worked and 1 that it was refused.
 */
const REPLACED = { success: 1, data: { reasonCode: 'SESSION_REPLACED' }, message: '账号已在其他设备登录，请重新登录' }
const SESSION = { success: 0, data: { session: 'longer' } }

beforeEach(() => {
  top = 'pages/index/index'
  answers = { '/api/session/refresh': SESSION, '/api/session/sign-out': { success: 0 } }
  asked = []
  // Forgets what the last test logged and keeps the console quiet, as many tests provoke failures
  // on purpose.
  for (const spy of Object.values(failures)) spy.mockReset().mockReturnValue()
  vi.mocked(showModal).mockReset().mockResolvedValue(true)
  for (const mock of [toast, relaunch, pushPage]) vi.mocked(mock).mockReset()
  vi.stubGlobal('navigator', { onLine: true })
  // Stands in for the network. An action is looked up by its `type`, anything else by its address:
  // `getUserInfo` in the first case, `/api/session/refresh` in the second.
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
    const { type, data } = JSON.parse(body)
    if (type) asked.push({ name: address.split('/').at(-1)!, type, data })
    // The entry may also be a promise, as `later()` makes it; the request then hangs until the
    // test resolves it.
    const answer = await answers[type ?? address]
    // `fetch` itself rejects with a TypeError when no connection can be made.
    if (answer === undefined) throw new TypeError('Failed to fetch')
    // A response's body can be read once, and the same entry may answer several tries, so each try
    // gets a copy.
    return answer instanceof Response ? answer.clone() : Response.json(answer)
  })
  writeLogin(login('Li'))
})
afterEach(() => vi.unstubAllGlobals())

describe('calls', () => {
  test('say who is calling, to the function of the short name', async () => {
    answers.getWorkById = { success: 0, data: { _id: 'w1' } }
    await CloudSession.call('schemWorks', 'getWorkById', { id: 'w1' })
    await CloudSession.call('klTest', 'getProgress')
    removeLogin()
    await CloudSession.call('exercise', 'stady', { id: 'e1' })
    // Two of the names go out with `-app` added while `exercise` stays as it is. The last call was
    // made signed out, so it carries the protocol version but no token.
    expect(asked).toEqual([
      {
        name: 'schemWorks-app',
        type: 'getWorkById',
        data: { id: 'w1', sessionProtocolVersion: 1, sessionToken: 'token of Li' },
      },
      { name: 'klTest-app', type: 'getProgress', data: { sessionProtocolVersion: 1, sessionToken: 'token of Li' } },
      { name: 'exercise', type: 'stady', data: { id: 'e1', sessionProtocolVersion: 1 } },
    ])
  })

  test('a name that the cloud does not know does not compile', async () => {
    // @ts-expect-error the function
    await CloudSession.call('exam', 'getProgress')
    // @ts-expect-error the action
    await CloudSession.call('klTest', 'getProgres')
    // @ts-expect-error what it is sent
    await CloudSession.call('exercise', 'stady', { key: 'e1' })
  })

  // The result is what a plain call gives: the data of a success, or null. An empty list must not
  // be taken for null, and a reply that states neither success nor code doesn't count as a
  // success.
  const results: [name: string, reply: unknown, result: unknown][] = [
    ['data of a success', { success: 0, data: { a: 1 } }, { a: 1 }],
    ['a success written as text', { success: '0', data: { a: 1 } }, { a: 1 }],
    ['a success by its code', { code: 0, data: { a: 1 } }, { a: 1 }],
    ['an empty list is something', { success: 0, data: [] }, []],
    ['a placeholder is nothing', { success: 0, data: { type: 'object', data: null } }, null],
    ['a refusal', { success: 1, code: 'PHONE_CODE_INVALID', data: { reasonCode: 'PHONE_CODE_INVALID' } }, null],
    ['neither success nor code', { data: { a: 1 } }, null],
  ]
  for (const [name, reply, result] of results)
    test(name, async () => {
      answers.getBindings = reply
      expect(await CloudSession.call('usersV2', 'getBindings')).toEqual(result)
      // With `true` as the fourth argument the caller gets the whole reply, refusals included.
      expect(await CloudSession.call('usersV2', 'getBindings', {}, true)).toEqual(reply)
    })

  test('a dead line gives null, and no token gets into the log', async () => {
    expect(await CloudSession.call('usersV2', 'getBindings', {}, true)).toBeNull()
    expect(failures.error).toHaveBeenCalledWith(
      'cloud function call failed',
      'usersV2',
      'getBindings',
      expect.any(Error),
    )
    expect(JSON.stringify(failures.error.mock.calls)).not.toContain('token of')
  })
})

describe('another device takes over', () => {
  test('however many calls notice, the user is told once', async () => {
    answers.getBindings = REPLACED
    answers.getProgress = REPLACED
    await Promise.all([CloudSession.call('usersV2', 'getBindings'), CloudSession.call('klTest', 'getProgress')])
    // Comes after the login has been removed, and still must not bring up a second dialog.
    await CloudSession.call('usersV2', 'getBindings')
    expect(showModal).toHaveBeenCalledTimes(1)
    expect(relaunch).toHaveBeenCalledExactlyOnceWith('/pages/login/login')
    expect(readLogin()).toBeNull()
  })

  test('unsaved work stays open under the login page', async () => {
    let unsaved = true
    // The guard asks this function when it matters, so the test can switch the unsaved work on and
    // off through the variable.
    guardUnsavedWork(() => unsaved)
    answers.getBindings = REPLACED
    await CloudSession.call('usersV2', 'getBindings')
    // The login page is pushed on top instead of relaunching the app, which would have closed the
    // page with the work.
    expect([vi.mocked(pushPage).mock.calls, vi.mocked(relaunch).mock.calls]).toEqual([[[LOGIN]], []])
    // The function may still be registered after this test; from here on it reports nothing to
    // guard.
    unsaved = false
  })

  test('an answer to the old token is nothing to whoever signed in since', async () => {
    const late = later()
    answers.getBindings = late.promise
    const calling = CloudSession.call('usersV2', 'getBindings')
    // The call went out with Li's token. By the time the refusal arrives the stored login is
    // Wang's, and the refusal says nothing about that one.
    writeLogin(login('Wang'))
    late.resolve(REPLACED)
    expect(await calling).toBeNull()
    expect(showModal).not.toHaveBeenCalled()
    expect(readLogin()).toEqual(login('Wang'))
  })
})

describe('refreshing the user', () => {
  // Only `setTimeout` is faked, so pauses between tries can be skipped while promises run as
  // usual.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout'] }))
  afterEach(() => void vi.useRealTimers())

  test('takes the new record and keeps the token', async () => {
    answers.getUserInfo = { success: 0, data: record(login('Li', { phoneNumber: '13800000000' })) }
    expect(await UserStore.refreshUser()).toBe(true)
    expect(readLogin()).toEqual(login('Li', { phoneNumber: '13800000000' }))
  })

  // Replies that decide nothing about the sign-in: silence, a server's own error, and two answers
  // from a proxy in front of it.
  const unheard: [name: string, answer: unknown][] = [
    ['is silent', undefined],
    ['has trouble of its own', { success: 1, code: 'SERVER_ERROR', message: '服务暂时不可用' }],
    ['restarts behind a proxy', Response.json({ error: 'Bad Gateway' }, { status: 502 })],
    ['is not let through to by a proxy', Response.json({ message: 'rate limit exceeded' }, { status: 429 })],
  ]
  // Each of the two questions of a refresh gets the same checks. The number is how many toasts a
  // refusal brings: one for the session, none for the user's record.
  for (const [address, toasts] of [
    ['/api/session/refresh', 1],
    ['getUserInfo', 0],
  ] as const) {
    const ask = async (answer: unknown) => {
      // Set first, so that the other question has a good answer; when `address` is `getUserInfo`
      // itself, the next line overwrites it.
      answers.getUserInfo = { success: 0, data: record(login('Li')) }
      answers[address] = answer
      const refreshing = UserStore.refreshUser()
      // Lets the pauses between tries pass at once; awaiting the refresh first would hang on the
      // faked timers.
      await vi.runAllTimersAsync()
      return refreshing
    }
    for (const [name, answer] of unheard)
      test(`a cloud that ${name} signs nobody out: ${address}`, async () => {
        expect(await ask(answer)).toBe(true)
        expect(readLogin()).toEqual(login('Li'))
        expect(toast).not.toHaveBeenCalled()
      })
    test(`one that refuses does: ${address}`, async () => {
      expect(await ask({ success: 1, message: '未完成业务登录' })).toBe(false)
      expect(readLogin()).toBeNull()
      expect(toast).toHaveBeenCalledTimes(toasts)
    })
  }

  test('a line that is gone for a moment costs nobody their sign-in', async () => {
    answers.getUserInfo = { success: 0, data: record(login('Li')) }
    // A missing entry makes the stubbed `fetch` reject. The answer is put back after one second of
    // faked time, while the refresh is still under way.
    delete answers['/api/session/refresh']
    const refreshing = UserStore.refreshUser()
    await vi.advanceTimersByTimeAsync(1000)
    answers['/api/session/refresh'] = SESSION
    await vi.runAllTimersAsync()
    expect(await refreshing).toBe(true)
    expect(readLogin()).toEqual(login('Li'))
  })

  test('nor does one that breaks between the two questions', async () => {
    const replies = [undefined, { success: 0, data: record(login('Li', { userName: 'Lin' })) }]
    // A getter gives a new reply at each request: the first is lost, the second brings the record.
    // The name `Lin` appears in that one alone, so finding it stored proves that the question was
    // repeated. No timer is run here, so the repeat can't depend on a `setTimeout`.
    Object.defineProperty(answers, 'getUserInfo', { get: () => replies.shift() })
    expect(await UserStore.refreshUser()).toBe(true)
    expect(readLogin()).toEqual(login('Li', { userName: 'Lin' }))
  })

  // A request that ran out of time may be reported under either name, and both have to be
  // recognised. Other failures of the line are tried again.
  test.for(['TimeoutError', 'AbortError'])(
    'what took too long is not asked again, where it is called %s',
    async (name) => {
      const silent = vi.fn(() => Promise.reject(new DOMException('', name)))
      vi.stubGlobal('fetch', silent)
      const refreshing = refreshSession().catch(() => {})
      // Gives a second try the chance to happen; without it the count of one would prove little.
      await vi.runAllTimersAsync()
      await refreshing
      expect(silent).toHaveBeenCalledOnce()
    },
  )

  for (const address of ['/api/session/refresh', 'getUserInfo'])
    test(`without a network the user stays signed in: ${address}`, async () => {
      // The device says that it is offline, and the deleted entry makes the request fail as well.
      vi.stubGlobal('navigator', { onLine: false })
      delete answers[address]
      expect(await UserStore.refreshUser()).toBe(true)
      expect(await UserStore.checkBindPhone()).toBe(true)
      expect(readLogin()).toEqual(login('Li'))
      expect(toast).not.toHaveBeenCalled()
      // A cloud on the same machine can be asked all the same, and what it says counts.
      answers[address] = { success: 1, message: '未完成业务登录' }
      // `onLine` is still false here. A refusal that does arrive outweighs it and ends the login.
      expect(await UserStore.refreshUser()).toBe(false)
      expect(readLogin()).toBeNull()
    })

  test('who taps something on a dead line waits a moment for the cloud, not a minute', async () => {
    vi.useFakeTimers()
    // This promise is never resolved, so `checkBindPhone` has to give up waiting on its own.
    answers['/api/session/refresh'] = later().promise
    const allowed = UserStore.checkBindPhone()
    await vi.advanceTimersByTimeAsync(5000)
    vi.useRealTimers()
    // The race settles with the first entry that is already settled, in order. `allowed` wins only
    // if it was done within the five seconds; otherwise the plain string does.
    expect(await Promise.race([allowed, 'still waiting'])).toBe(true)
  })

  test('a network that comes back right after the last question got lost signs nobody out', async () => {
    const device = { onLine: false }
    vi.stubGlobal('navigator', device)
    let lost = 0
    Object.defineProperty(answers, 'getUserInfo', {
      get() {
        // The getter returns nothing, so both questions get lost. At the first, `lost` is 1 and
        // the device stays offline; at the second it is 2 and `onLine` turns true. Code that looks
        // at `onLine` only after the failure sees a working network, and must not read the silence
        // as a refusal.
        device.onLine = ++lost === 2
      },
    })
    expect(await UserStore.refreshUser()).toBe(true)
    expect(readLogin()).toEqual(login('Li'))
  })

  // Replies meant for Li that arrive when Wang is signed in. Neither good news nor bad may change
  // Wang's login.
  const late: [name: string, address: string, reply: unknown][] = [
    ['a record', 'getUserInfo', { success: 0, data: record(login('Li')) }],
    ['a refusal', 'getUserInfo', { success: 1 }],
    ['the end of the session', '/api/session/refresh', { success: 1, message: '未完成业务登录' }],
  ]
  for (const [name, address, reply] of late)
    test(`${name} that comes too late does not touch a newer sign-in`, async () => {
      answers.getUserInfo = { success: 0, data: record(login('Wang')) }
      const answer = later()
      answers[address] = answer.promise
      const refreshing = UserStore.refreshUser()
      // Waits until the record has been asked for with Li's login, so that the change of user
      // falls between question and answer. The session refresh is not listed in `asked`, so there
      // is nothing to wait for in that case.
      if (address === 'getUserInfo') await expect.poll(() => asked).not.toEqual([])
      writeLogin(login('Wang'))
      answer.resolve(reply)
      expect(await refreshing).toBe(true)
      expect(readLogin()).toEqual(login('Wang'))
    })

  test('nor does it bring back who signed out', async () => {
    const answer = later()
    answers.getUserInfo = answer.promise
    const refreshing = UserStore.refreshUser()
    await expect.poll(() => asked).not.toEqual([])
    await UserStore.logout()
    answer.resolve({ success: 0, data: record(login('Li')) })
    // False, since nobody is signed in any more; in the cases above it is true because Wang is.
    expect(await refreshing).toBe(false)
    expect(readLogin()).toBeNull()
  })
})

test('a changed profile is saved in the cloud first, then in the record', async () => {
  // There is no answer yet, so saving fails, and the caller has to hear of it through the
  // rejection.
  await expect(UserStore.updateUserBaseInfo({ userName: 'Lin' })).rejects.toThrow()
  answers.updateUserBaseInfo = { success: 0, data: { userName: 'Lin' } }
  await UserStore.updateUserBaseInfo({ userName: 'Lin' })
  expect(readLogin()).toEqual(login('Li', { userName: 'Lin' }))
})

/**
 * A stored value is trimmed before it is compared. A missing one counts as active, and one that
 * isn't recognised becomes `unknown` instead of passing for active.
 */
const statuses: [stored: unknown, status: string][] = [
  [undefined, 'active'],
  [' pending_deletion ', 'pending_deletion'],
  ['frozen', 'unknown'],
]
for (const [stored, status] of statuses)
  test(`account status ${stored} counts as ${status}`, () => expect(toAccountStatus(stored)).toBe(status))

describe('the way to a page', () => {
  // `signedIn` null means that nobody is; otherwise it holds the fields in which Li's login
  // differs. `opened` lists the pushed addresses in order.
  type Way = [name: string, signedIn: Partial<LoginRecord> | null, loginRequired: boolean, opened: string[]]
  const ways: Way[] = [
    ['is open to everyone', null, false, ['/there']],
    ['leads to the login page where that is a must', null, true, [LOGIN]],
    ['is open to an active account', {}, true, ['/there']],
    ['is closed to a blocked user, also to the login page', { isBlock: 1 }, true, []],
  ]
  for (const [name, signedIn, loginRequired, opened] of ways)
    test(name, async () => {
      if (signedIn) writeLogin(login('Li', signedIn))
      else removeLogin()
      const opening = navigateGuarded('/there', 'default', loginRequired)
      await expect.poll(() => vi.mocked(pushPage).mock.calls.flat()).toEqual(opened)
      // Where the login page was opened, the navigation waits to hear how it was left; this ends
      // the wait.
      loginPageLeft.send({ signedIn: false })
      await opening
      // Checked again at the end, because an expected empty list already matches before anything
      // has happened.
      expect(vi.mocked(pushPage).mock.calls.flat()).toEqual(opened)
    })

  // `back` is the page on top once the login page is gone. The target opens only if somebody
  // signed in and that is still the page the user started from.
  const ends: [name: string, signedIn: boolean, back: string, opened: string[]][] = [
    ['goes on after a sign-in', true, top, [LOGIN, '/there']],
    ['ends where nobody signed in', false, top, [LOGIN]],
    ['ends where the user has gone on elsewhere', true, 'pages/user/user', [LOGIN]],
  ]
  for (const [name, signedIn, back, opened] of ends)
    test(`on the way ${name}`, async () => {
      removeLogin()
      const opening = navigateGuarded('/there', 'default', true)
      await expect.poll(() => pushPage).toHaveBeenCalledWith(LOGIN)
      // Has to be set before the signal, as the navigation compares pages when it goes on.
      top = back
      loginPageLeft.send({ signedIn })
      await opening
      expect(vi.mocked(pushPage).mock.calls.flat()).toEqual(opened)
    })
})

test('who has gone on while the cloud was asked is left where they are', async () => {
  const opening = navigateGuarded('/there', 'default', true)
  // Changed while the navigation is still waiting for the cloud. Li is signed in and active, so
  // without this move `/there` would open.
  top = 'pages/user/user'
  await opening
  expect(pushPage).not.toHaveBeenCalled()
})

describe('the gate before an account', () => {
  const cancelled = { success: 0, message: '', data: {} }
  const active = { success: 0, data: record(login('Li')) }
  const tooLate = { success: 1, message: '账户注销已经开始', data: { reasonCode: 'ACCOUNT_DELETION_IN_PROGRESS' } }
  // `titles` are the dialogs in the order in which they appear. `showModal` resolves to true, so
  // the user agrees to take the deletion back. The gate then asks for the record again: without an
  // active one it stays closed, even though the cancellation itself worked.
  const cases: [name: string, status: string, replies: object, open: boolean, titles: string[]][] = [
    ['open', 'active', {}, true, []],
    ['deleted', 'deleted', {}, false, ['账户已注销']],
    ['a state that this app does not know', 'frozen', {}, false, ['暂时无法登录']],
    [
      'deletion taken back',
      'pending_deletion',
      { cancelAccountDeletion: cancelled, getUserInfo: active },
      true,
      ['账户正在注销中'],
    ],
    ['too late', 'pending_deletion', { cancelAccountDeletion: tooLate }, false, ['账户正在注销中', '无法取消注销']],
    ['no network', 'pending_deletion', {}, false, ['账户正在注销中', '取消注销失败']],
    [
      'taken back, but lost since',
      'pending_deletion',
      { cancelAccountDeletion: cancelled },
      false,
      ['账户正在注销中', '账户状态未恢复'],
    ],
  ]
  for (const [name, status, replies, open, titles] of cases)
    test(name, async () => {
      // The cast lets in `frozen`, a status outside the type.
      writeLogin(login('Li', { accountStatus: status as LoginRecord['accountStatus'] }))
      Object.assign(answers, replies)
      // Asked twice at once, it asks the user once.
      expect(await Promise.all([ensureAccountActive(), ensureAccountActive()])).toEqual([open, open])
      expect(vi.mocked(showModal).mock.calls.map(([{ title }]) => title)).toEqual(titles)
      expect(readLogin() !== null).toBe(open)
      // A closed gate removes the login and relaunches the app, once for both callers.
      expect(vi.mocked(relaunch).mock.calls.length).toBe(open ? 0 : 1)
    })
})
