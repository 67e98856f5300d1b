import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const REFUSED = expect.stringMatching('：点显示屏可打开大键盘')

/** A fed drive that its terminals command. */
function byTerminals(type: string, mains: string, field: string, parameters: Record<string, number>) {
  const panel = testPanel({ VF: type })
  panel.device('VF').takeData({ [field]: { frequencySelectionCompleted: true, parameters } })
  for (const [at, pin] of mains.split(' ').entries()) panel.wire(`L${at + 1}`, `VF.${pin}`)
  /** The toast that lies over the panel, as long as none has had its time. */
  const toast = () => {
    let shown = ''
    for (const { type, payload } of panel.requests) {
      if (type === 'host.toast.request') shown = payload.title
      else if (type === 'host.toast.hide' && payload.title === shown) shown = ''
    }
    return shown
  }
  return { panel: panel.wait(500), toast }
}

const DRIVES = [
  ['V20Sprite', 'L1 L2 L3', 'v20PanelState', { P0700: 2 }],
  ['MS300Sprite', 'R/L1 S/L2 T/L3', 'ms300PanelState', { '00-21': 1 }],
  ['MD200Sprite', 'R S T', 'md200PanelState', { 'F0-02': 1 }],
] as const

test.each(DRIVES)(
  '%s: why a key was refused is past once the large keypad opens, or the next key works',
  (...drive) => {
    const { panel, toast } = byTerminals(...drive)
    const menu = { V20Sprite: 'menu', MS300Sprite: 'mode', MD200Sprite: 'program' }[drive[0]]
    const after = (part: string) => panel.tap('VF', part) && toast()
    expect([after('run'), after(menu), after('run'), after('screen')]).toEqual([REFUSED, '', REFUSED, ''])
  },
)

test('V20: STOP that stops the motor after all takes back that it was refused', () => {
  const { panel, toast } = byTerminals(...DRIVES[0])
  const touch = () => panel.tap('VF', 'stop').wait(300) && toast()
  expect([touch(), touch()], 'pressed twice').toEqual([REFUSED, ''])
  panel.wait(5000).press('VF', 'stop')
  expect([toast(), panel.wait(600) && toast()], 'held').toEqual([REFUSED, ''])
})
