import { single, staticSprite } from './looks.ts'
import type { DeviceRecord, Pin, PinGroup } from './record.ts'

/** Each way has a clamp above and one below, joined inside. */
const connector = (ways: number, title: string, names?: { pins: string[]; groups: PinGroup[] }): DeviceRecord => ({
  title,
  code: `jxdz${ways}p`,
  isJunction: true,
  width: 25 * ways - 9.5,
  height: 59.5,
  pins: Array.from({ length: 2 * ways }, (_, i): Pin => {
    const x = 2.5 + 25 * (i >> 1)
    const label = names?.pins[i]
    return i % 2 ? { label, mark: '', x, y: 46.5, joins: i } : { label, mark: '', x, y: 2.5 }
  }),
  groups: names?.groups,
  ...single(undefined, staticSprite(`wire-connector-${ways}p`), 'default'),
})

export const connectors = {
  WireConnector1pSprite: connector(1, '接线端子(1P)', {
    pins: ['上方端子', '下方端子'],
    groups: [{ pins: [1, 2], label: '接线端子', bridged: true }],
  }),
  WireConnector2pSprite: connector(2, '接线端子(2P)'),
  WireConnector3pSprite: connector(3, '接线端子(3P)'),
} satisfies Record<string, DeviceRecord>
