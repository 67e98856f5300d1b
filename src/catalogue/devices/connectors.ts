/*
 * Builds wire connectors of one to three ways from a single formula. A pin's number is its
 * one-based place in the list, and the joins and the groups both rest on that count.
 */
import { single, staticSprite } from './looks.ts'
import type { DeviceFamily, DeviceRecord } from './record.ts'

/** Each way has a clamp above and one below, joined inside. */
const connector = (ways: number, title: string): DeviceRecord => {
  // Way 1 of a 3P connector gets x 27.5 and pins 3 and 4. The flatMap below must therefore list
  // upper before lower, way by way.
  const places = Array.from({ length: ways }, (_, way) => ({
    name: ways > 1 ? `第${way + 1}路` : '',
    x: 2.5 + 25 * way,
    pins: [2 * way + 1, 2 * way + 2],
  }))
  return {
    title,
    code: `jxdz${ways}p`,
    isJunction: true,
    width: 25 * ways - 9.5,
    height: 59.5,
    pins: places.flatMap(({ name, x, pins: [first] }) => [
      { label: `${name}上方端子`, mark: '', x, y: 2.5 },
      { label: `${name}下方端子`, mark: '', x, y: 46.5, joins: first },
    ]),
    groups: places.map(({ pins }) => ({ pins, label: '接线端子', bridged: true })),
    ...single(undefined, staticSprite(`wire-connector-${ways}p`), 'default'),
  }
}

export const connectors = {
  WireConnector1pSprite: connector(1, '接线端子(1P)'),
  WireConnector2pSprite: connector(2, '接线端子(2P)'),
  WireConnector3pSprite: connector(3, '接线端子(3P)'),
} satisfies DeviceFamily
