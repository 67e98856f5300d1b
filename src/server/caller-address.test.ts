/*
 * Runs `addressOf` inside a small app for each row of a table and compares the text it answers
 * with.
 */
import { Hono } from 'hono'
import { expect, test } from 'vitest'
import { addressOf } from './caller-address.ts'

const cases: [string, number, string | undefined, string][] = [
  ['without a proxy nothing that the sender writes counts', 0, '1.1.1.1', 'unknown'],
  ['one proxy wrote the last address', 1, 'forged, 1.1.1.1', '1.1.1.1'],
  ['of two proxies the outer one saw the caller', 2, 'forged, 1.1.1.1, 10.0.0.1', '1.1.1.1'],
  ['all addresses of one line count as one', 1, '2001:db8:1:2:3:4:5:6', '2001:db8:1:2'],
  ['also when they are written short', 1, '2001:db8::5:6', '2001:db8:0:0'],
  ['an old address in new clothes stays whole', 1, '::ffff:1.1.1.1', '::ffff:1.1.1.1'],
  ['a call that went around the proxy has no address', 1, undefined, 'unknown'],
]
for (const [name, proxies, forwarded, address] of cases) {
  test(name, async () => {
    const app = new Hono().get('/', (c) => c.text(addressOf(c, proxies)))
    const headers = new Headers(forwarded ? { 'X-Forwarded-For': forwarded } : {})
    // `app.request` opens no connection, so with 0 proxies there is no peer address either, and
    // `unknown` is left.
    expect(await (await app.request('/', { headers })).text()).toBe(address)
  })
}
