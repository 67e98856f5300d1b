/*
 * Checks which words come out of a failure; every row works out its text while the file loads and
 * becomes a test.
 */
import { expect, test } from 'vitest'
import { errorText, isCancel, replyText } from './shown-error.ts'

/**
 * `reasonCode` stays because `code` is secret only as a whole key. The long reply is cut to 1200
 * characters before "..." is added, hence 'x...'.
 */
const cases: [name: string, shown: string, expected: string][] = [
  ['an error', errorText(new Error('没有网络')), '没有网络'],
  ['a service’s own form', errorText({ errMsg: 'login:fail', code: 5 }), 'login:fail'],
  [
    'a reply without words keeps its secrets',
    replyText({
      success: 1,
      data: { ticket: 't', sessionToken: 's', flowNonce: 'n', flowId: 'f', reasonCode: 'X' },
    } as object),
    '{"success":1,"data":{"reasonCode":"X"}}',
  ],
  ['no reply', replyText(null), '网络连接失败，请检查网络后重试'],
  ['a reply as long as a page', errorText({ rows: 'x'.repeat(5000) }).slice(-4), 'x...'],
]
for (const [name, shown, expected] of cases) test(name, () => expect(shown).toBe(expected))

test('turning back is no failure', () => {
  expect([{ errMsg: 'login:fail Cancelled' }, '用户取消', new Error('没有网络')].map(isCancel)).toEqual([
    true,
    true,
    false,
  ])
})
