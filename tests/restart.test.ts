import { expect, test } from 'vitest'
import type { Reply } from '#server/testing.ts'
import { dataFolder, kill, startServer } from './server-process.ts'

const caller = (url: string) => async (type: string, data: object) => {
  const init = { method: 'POST', body: JSON.stringify({ type, data }) }
  return ((await (await fetch(`${url}/api/functions/users-app`, init)).json()) as Reply).data
}

test('what was answered is still there after the process was killed, and a second one is kept out', async () => {
  const folder = await dataFolder()
  const first = startServer(folder)
  const call = caller(await first.wait(/open at (\S+)/))
  const { flowId } = await call('loginBySmsSendCode', { phoneNumber: '13800000001' })
  const verificationCode = await first.wait(/SMS to 13800000001: (\d{6})/)
  const { sessionToken } = await call('loginBySms', { flowId, verificationCode })

  const second = startServer(folder)
  await second.wait(/(Another process uses the data folder)/)

  for (let n = 1; n <= 20; n++) await call('updateUserBaseInfo', { sessionToken, userName: `Name ${n}` })
  await kill(first.server)
  const third = startServer(folder)
  const info = await caller(await third.wait(/open at (\S+)/))('getUserInfo', { sessionToken })
  expect(info.userName).toBe('Name 20')
})
