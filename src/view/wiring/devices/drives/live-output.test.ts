import { expect, test } from 'vitest'
import { DRIVES } from '#view/wiring/testing/drives.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

/** Its outputs lead to terminals, a motor hangs there behind switches, and a second drive runs beside it. */
function build(type: string, power: string) {
  const panel = testPanel({
    VF: type,
    M: 'ThreePhaseMotorSprite',
    X: 'DinRailTerminalGraySprite',
    S: 'SpstSwitchSprite',
    G: 'SwitchPowerSprite',
    T: 'ControlTransformerSprite',
    OTHER: 'VFDSprite',
    PV: 'VoltmeterSprite',
    HL: 'RedLightSprite',
    R: 'BrakingResistorSprite',
  })
  if (type === 'VFDSprite') panel.wire('VF.BRK+', 'R.1', 'VF.BRK-', 'R.2')
  const [r, s, t, u, v, w] = power.split(' ').map((name) => `VF.${name}`) as [string, string, string, ...string[]]
  panel.wire('L1', r, 'L2', s, 'L3', t, u!, 'X.1', 'X.2', 'S.L', 'S.L1', 'M.U', v!, 'M.V', w!, 'M.W').tap('S')
  panel.wire('L', 'G.L', 'N', 'G.N', 'L', 'T.1', 'N', 'T.2', 'L1', 'OTHER.U1', 'L2', 'OTHER.V1', 'L3', 'OTHER.W1')
  panel.wait(500).tap('OTHER', 'start').press('OTHER', 'up').wait(700).release('OTHER', 'up')
  if (type === 'V20Sprite') panel.tap('VF', 'menu')
  if (type === 'ACS510Sprite') panel.wait(1500).tap('VF', 'control')
  panel.wait(1500)
  const read = (end: string) => {
    panel.wire('X.2', 'PV.1', end, 'PV.2', 'X.2', 'HL.1', end, 'HL.2').wait(50)
    const shown = `${panel.state('PV')} ${panel.state('HL')}`
    panel.unwire('X.2', 'PV.1').unwire(end, 'PV.2').unwire('X.2', 'HL.1').unwire(end, 'HL.2')
    return shown
  }
  return { panel, u: u!, v: v!, read }
}

const SUPPLIES = ['L', 'L1', 'L2', 'L3', 'N']
const all = (ends: readonly string[], shown: unknown) => ends.map(() => shown)

test.each(DRIVES)('%s: its output is live as long as it runs, however slowly the motor turns', (type, power, start) => {
  const { panel, u, v, read } = build(type, power)
  const stopped = [...SUPPLIES, 'E', v]
  expect(stopped.map(read), 'stopped').toEqual(all(stopped, 'v0 off'))

  const hold = (key: string, ms: number) =>
    panel
      .press('VF', key)
      .wait(ms)
      .release('VF', key)
      .wait(ms + 900)
  panel.tap('VF', start)
  hold('down', 9000)
  for (const speed of ['at 0 Hz', 'slow', 'fast']) {
    const light = speed === 'at 0 Hz' ? 'off' : 'on'
    expect(SUPPLIES.map(read), speed).toEqual(all(SUPPLIES, `v220 ${light}`))
    // A light that hangs on earth doesn't shine: it leaks.
    expect(read('E'), speed).toBe('v220 off')
    expect(read('OTHER.U2') + read('OTHER.V2'), speed).toMatch(/v220.*v220/)
    const dead = [u, 'M.U', 'M.PE', 'G.+V1', 'G.-V1', 'T.24V']
    expect(dead.map(read), `${speed}: itself, across a closed contact, a free terminal, free supplies`).toEqual(
      all(dead, 'v0 off'),
    )
    hold('up', speed === 'slow' ? 9000 : 600)
  }
  expect(read(v), 'between two phases at full speed').toBe('v380 on')
  panel.wire('E', 'G.-V1', 'N', 'T.6')
  expect(read('G.+V1') + read('T.24V'), 'supplies with an earthed end').toMatch(/v220.*v220/)
})

test.each(DRIVES)(
  '%s: a voltmeter that stays at its output follows start and stop, also at 0 Hz',
  (type, power, start) => {
    const { panel, u } = build(type, power)
    panel.wire(u, 'PV.1', 'N', 'PV.2')
    const after = (key: string, ms: number) => panel.tap('VF', key).wait(ms).state('PV')
    const hold = (key: string) => panel.press('VF', key).wait(9000).release('VF', key).wait(9000)
    after(start, 100)
    hold('down')
    expect([after('stop', 3000), after(start, 300), after('stop', 3000)]).toEqual(['v0', 'v220', 'v0'])
    after(start, 100)
    hold('up')
    // Two of them let go of the motor at once.
    const isLetGo = type === 'ACS510Sprite' || type === 'VFDSprite'
    expect([after('stop', 300), panel.wait(60_000).state('PV')]).toEqual([isLetGo ? 'v0' : 'v220', 'v0'])
  },
)
