import { onOff } from './looks.ts'
import { poles } from './poles.ts'
import type { DeviceRecord } from './record.ts'

/** Miniature breakers, isolators and moulded-case breakers: a tap switches all poles together. */
export const breakers = {
  AirSwitchSprite: {
    title: '空气开关(1P)',
    code: 'kqkg1p',
    width: 29,
    height: 106,
    pins: poles([9.5], 5.5, 90.5),
    ...onOff('airSwitch1p', 'sprite-v2/air-switch-1p'),
  },
  Air2PSwitchSprite: {
    title: '空气开关(2P)',
    code: 'kqkg2p',
    width: 58,
    height: 106,
    pins: poles([10, 37.5], 5.5, 90.5),
    ...onOff('airSwitch2p', 'sprite-v2/air-switch-2p'),
  },
  Air3PSwitchSprite: {
    title: '空气开关(3P)',
    code: 'kqkg3p',
    width: 87,
    height: 106,
    pins: poles([10.5, 38, 65.5], 5.5, 90.5),
    ...onOff('airSwitch3p', 'sprite-v2/air-switch-3p'),
  },
  Air4PSwitchSprite: {
    title: '空气开关(4P)',
    code: 'kqkg4p',
    width: 116,
    height: 106,
    pins: poles([11.5, 39, 66.5, 94], 5.5, 90.5),
    ...onOff('airSwitch4p', 'sprite-v2/air-switch-4p'),
  },
  Isolation3PSwitchSprite: {
    title: '隔离开关(3P)',
    code: 'glkg3p',
    width: 87,
    height: 106,
    pins: poles([10.5, 38, 65.5], 2.5, 93.5),
    ...onOff('isolation3p', 'sprite-v2/isolation-3p'),
  },
  Isolation4PSwitchSprite: {
    title: '隔离开关(4P)',
    code: 'glkg4p',
    width: 116,
    height: 106,
    pins: poles([11.5, 39, 66.5, 94], 2.5, 93.5),
    ...onOff('isolation4p', 'sprite-v2/isolation-4p'),
  },
  CircuitBreaker3PSprite: {
    title: '塑壳断路器(3P)',
    code: 'skdlq3p',
    width: 80,
    height: 128,
    pins: poles([7.75, 35.25, 62.75], 2.25, 115.25),
    ...onOff('circuitBreaker3p', 'sprite-v2/circuit-breaker-3p'),
  },
  CircuitBreaker4PSprite: {
    title: '塑壳断路器(4P)',
    code: 'skdlq4p',
    width: 110,
    height: 149,
    pins: poles([8.75, 36.25, 63.75, 91.25], 2.25, 136.25),
    ...onOff('circuitBreaker4p', 'sprite-v2/circuit-breaker-4p'),
  },
} satisfies Record<string, DeviceRecord>
