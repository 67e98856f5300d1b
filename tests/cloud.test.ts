/*
 * Runs the app's cloud client against a test cloud in the same process. The global fetch is
 * replaced by the cloud's request function, so the client's calls and the test's own fetch both
 * end there.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import * as client from '#kit/cloud.ts'
import { pngOf } from '#records/testing.ts'
import { testCloud } from '#server/testing.ts'

let cloud: Awaited<ReturnType<typeof testCloud>>
beforeAll(async () => {
  cloud = await testCloud()
  vi.stubGlobal('fetch', cloud.request)
})
afterAll(async () => {
  vi.unstubAllGlobals()
  await cloud.close()
})

/**
 * Takes the code from the cloud's own record instead of a message, so it must be requested first.
 * The ticket that the login returns is then what opens the client's session.
 */
async function signIn(phoneNumber: string) {
  const call = (type: string, data: object) => client.callFunction('users-app', { type, data: { ...data } })
  const { flowId } = (await call('loginBySmsSendCode', { phoneNumber })).data as { flowId: string }
  const signedIn = await call('loginBySms', { flowId, verificationCode: cloud.codes.get(phoneNumber) })
  await client.signInWithTicket((signedIn.data as { ticket: string }).ticket)
}

test('the app’s cloud client signs in, uploads a picture and signs out', async () => {
  await signIn('13900000001')
  await client.refreshSession()

  const path = `image-avatar/image-avatar-${'a'.repeat(32)}.png`
  const picture = new Blob([pngOf()])
  const ticket = (await client.requestUpload(path)).data as client.UploadTicket
  const stored = await client.putFile(ticket.url, picture, { authorization: ticket.authorization })
  expect(stored.ok).toBe(true)
  expect((await fetch(client.staticUrl(path))).status).toBe(200)

  await client.signOut()
  // The same call went through after signing in, so its failure now shows that the session is
  // gone.
  await expect(client.refreshSession()).rejects.toThrow('未完成业务登录')
})
