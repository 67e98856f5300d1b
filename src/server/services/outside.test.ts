import { expect, test, vi } from 'vitest'
import { readSettings } from '#server/settings.ts'
import { askService } from './outside.ts'
import { smsSender } from './sms.ts'

/** Nothing listens there, and no test can be given this port. */
const NOBODY = 'http://127.0.0.1:2/of-secret-address'

test.each([
  [
    'the SMS gateway',
    () => smsSender(readSettings({ SMS_URL: NOBODY, SMS_KEY: 'secret' }), fetch)('13800000001', '123456'),
  ],
  ['another service', () => askService(fetch, 'Apple', `${NOBODY}?secret=13800000001`)],
])('the log tells why %s can’t be reached, and neither address nor secrets', async (_, ask) => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  await expect(ask()).rejects.toThrow('请稍后重试')
  const told = log.mock.calls.map(([, what]) => what).join()
  log.mockRestore()
  expect(told).toContain('ECONNREFUSED')
  expect(told).not.toMatch(/127\.0|secret|138|123456/)
})
