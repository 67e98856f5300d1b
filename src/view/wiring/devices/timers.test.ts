import { expect, test } from 'vitest'
import type { TextNode } from '#view/canvas/index.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const timed = (type: string) =>
  testPanel({ S1: 'SpstSwitchSprite', KT: type }).wire(
    'L',
    'S1.1',
    'S1.2',
    'KT.2/A1',
    'N',
    'KT.7/A2',
    'L1',
    'KT.1/COM',
    'L2',
    'KT.8/COM',
  )

const contacts = (panel: ReturnType<typeof timed>) =>
  ['3/NO', '4/NC', '5/NC', '6/NO'].filter((mark) => panel.code(`KT.${mark}`) !== 2)

// After each step: which contacts are closed.
const relays: [string, string[], string[], string[], string[]][] = [
  ['OnDelayTimeRelaySprite', ['3/NO', '5/NC'], ['3/NO', '6/NO'], ['4/NC', '5/NC'], ['4/NC', '5/NC']],
  ['OnDelayRelaySprite', ['4/NC', '5/NC'], ['3/NO', '6/NO'], ['4/NC', '5/NC'], ['4/NC', '5/NC']],
  ['OffDelayTimeRelaySprite', ['3/NO', '6/NO'], ['3/NO', '6/NO'], ['4/NC', '6/NO'], ['4/NC', '5/NC']],
  ['OffDelayRelaySprite', ['3/NO', '6/NO'], ['3/NO', '6/NO'], ['3/NO', '6/NO'], ['4/NC', '5/NC']],
]
test.each(relays)('%s switches at once or after five seconds', (type, fed, later, released, atRest) => {
  const panel = timed(type)
  expect(contacts(panel)).toEqual(['4/NC', '5/NC'])
  expect(contacts(panel.tap('S1').wait(4900))).toEqual(fed)
  expect(contacts(panel.wait(200))).toEqual(later)
  expect(contacts(panel.tap('S1').wait(4900))).toEqual(released)
  expect(contacts(panel.wait(200))).toEqual(atRest)
})

test.each(relays)('%s counts all of its delay anew when its coil changed meanwhile', (type) => {
  const panel = timed(type)
  const isOff = type.startsWith('Off')
  if (isOff) panel.tap('S1')
  panel.tap('S1').wait(3000).tap('S1').wait(1000).tap('S1')
  expect([panel.wait(4900).state('KT'), panel.wait(200).state('KT')]).toEqual(['working', isOff ? 'stop' : 'finished'])
})

test('the delay is chosen from a list, kept with the work, and not while the relay counts', () => {
  const panel = timed('OnDelayTimeRelaySprite')
  let choose: ((index: number) => void) | null = null
  panel.panel.circuit.openDialog = (_type, request) => {
    expect(request).toMatchObject({ value: 6 })
    choose = (request as unknown as { cb(index: number): void }).cb
  }
  panel.tap('S1').tap('KT')
  expect(choose).toBeNull()
  panel.tap('S1').tap('KT')
  choose!(3)
  expect(panel.device('KT').data.delayTime).toBe(2)
  expect(panel.tap('S1').wait(2010).state('KT')).toBe('finished')
})

test('a relay that has switched says so until its coil is let go, whatever is edited or undone meanwhile', () => {
  const panel = timed('OnDelayTimeRelaySprite')
  const relay = panel.device('KT')
  const display = () => relay.node.children.flatMap((child) => ('text' in child ? [(child as TextNode).text] : []))[0]
  panel.tap('S1').wait(5100)
  relay.takeData({ ...relay.data, alias: 'KT' })
  expect([display(), panel.message('KT')]).toEqual(['00:00', '动作'])

  // As an undo of "everything back to its first state" does.
  relay.setState('stop')
  relay.setState('working')
  expect([display(), panel.message('KT')]).toEqual(['00:05', '计时'])
  expect([panel.wait(5100).state('KT'), display()]).toEqual(['finished', '00:00'])
  expect([panel.tap('S1').state('KT'), display(), panel.message('KT')]).toEqual(['stop', '00:05', ''])
})

test('the time switch shows when it came', () => {
  const panel = testPanel({ S1: 'TimeSwitchSprite' }).wire('L', 'S1.L', 'N', 'S1.3')
  expect([panel.tap('S1').code('S1.4'), panel.code('S1.2'), panel.message('S1')]).toEqual([1, 2, '吸合'])
})

test.each([[Number.POSITIVE_INFINITY], [-3], ['7'], [null]])(
  'a stored delay of %j gives way to the usual one',
  (delayTime) => {
    const panel = timed('OnDelayTimeRelaySprite')
    panel.device('KT').takeData({ delayTime })
    expect(panel.device('KT').data.delayTime).toBe(5)
    expect([panel.tap('S1').wait(4900).state('KT'), panel.wait(200).state('KT')]).toEqual(['working', 'finished'])
  },
)
