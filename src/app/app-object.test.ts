import { expect, test, vi } from 'vitest'
import { AppObject } from './app-object.ts'

const account = (signedIn: boolean) => ({
  isSignedIn: () => signedIn,
  refreshUser: vi.fn(async () => true),
  ensureAccountActive: vi.fn(async () => true),
})

test('shows in quick succession share one refresh, a later one starts anew', async () => {
  const user = account(true)
  const app = new AppObject(user)
  await Promise.all([app.show(), app.show()])
  expect(user.refreshUser).toHaveBeenCalledTimes(1)
  expect(user.ensureAccountActive).toHaveBeenCalledTimes(1)
  await app.show()
  expect(user.refreshUser).toHaveBeenCalledTimes(2)
})

test('nobody signed in: no call', async () => {
  const user = account(false)
  await new AppObject(user).show()
  expect(user.refreshUser).not.toHaveBeenCalled()
})

test('a failed refresh is only logged, and the next show tries again', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const user = account(true)
  const failure = new Error('no network')
  user.refreshUser.mockRejectedValueOnce(failure)
  const app = new AppObject(user)
  await app.show()
  expect(warn).toHaveBeenCalledWith('APP 账户状态刷新失败:', failure)
  await app.show()
  expect(user.ensureAccountActive).toHaveBeenCalledTimes(1)
})
