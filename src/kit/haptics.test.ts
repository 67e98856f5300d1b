import { expect, test, vi } from 'vitest'
import { type HapticOptions, IosHaptics, triggerHapticFeedback } from './haptics.ts'

function iPhone() {
  const sent: string[] = []
  const runtime = {
    osName: 'iOS',
    newObject: (name: string): unknown => ({ name: name.slice(2, 8) }),
    invoke: (object: unknown, method: string, ...args: unknown[]) =>
      void sent.push([(object as { name: string }).name, method, ...args].join(' ')),
  }
  const haptics = new IosHaptics()
  return { runtime, sent, tick: (now: number, options: HapticOptions = {}) => haptics.trigger(options, runtime, now) }
}

test('on iOS each generator is made once, and ticks keep their distance', () => {
  const { sent, tick } = iPhone()
  const dial = { kind: 'selection', type: 'light' } as const
  expect([tick(0, dial), tick(50), tick(100, dial)]).toEqual([true, false, true])
  expect(sent.splice(0)).toEqual(['Select prepare', 'Select selectionChanged', 'Select selectionChanged'])
  expect([tick(200, { type: 'rigid' }), tick(300, { type: 'strong' as never })]).toEqual([true, true])
  expect(sent).toEqual([
    ...['Impact initWithStyle: 4', 'Impact prepare', 'Impact impactOccurred'],
    ...['Impact initWithStyle: 0', 'Impact prepare', 'Impact impactOccurred'],
  ])
})

test('a tick that failed holds back none', () => {
  const { runtime, tick } = iPhone()
  const { newObject } = runtime
  runtime.newObject = () => null
  expect(tick(0)).toBe(false)
  runtime.newObject = newObject
  expect(tick(10)).toBe(true)
})

test('elsewhere the motor ticks, on HarmonyOS nothing', () => {
  const motor = vi.fn(() => true)
  vi.stubGlobal('navigator', { vibrate: motor })
  const options = { kind: 'selection', type: 'heavy' } as const
  expect(triggerHapticFeedback(options, {}, 'harmonyos')).toBe(false)
  expect(triggerHapticFeedback(options, { osName: 'Android' }, 'android')).toBe(true)
  expect(motor.mock.calls).toEqual([[35]])
  vi.unstubAllGlobals()
})
