import { isIPv6 } from 'node:net'
import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context } from 'hono'

/** Where a call comes from. Only what our own proxies wrote is believed: the sender may write anything before it. */
export function addressOf(c: Context, proxies: number): string {
  const forwarded = () => c.req.header('X-Forwarded-For')?.split(',').at(-proxies)?.trim()
  const connected = () => (c.env?.incoming ? getConnInfo(c).remote.address : undefined)
  return networkOf((proxies > 0 ? forwarded() : connected()) || 'unknown')
}

/** A line with IPv6 has more addresses than anyone can count; only the first four groups belong to it alone. */
function networkOf(address: string): string {
  if (!isIPv6(address) || address.includes('.')) return address
  const [head = '', tail = ''] = address.split('::')
  const [before, after] = [head, tail].map((part) => part.split(':').filter(Boolean))
  const zeros = Array(Math.max(0, 8 - before!.length - after!.length)).fill('0')
  return [...before!, ...zeros, ...after!].slice(0, 4).join(':')
}
