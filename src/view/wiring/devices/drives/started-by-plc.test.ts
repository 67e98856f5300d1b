import { expect, test, vi } from 'vitest'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { setKernelPlatform } from '#plc-runtime/kernel-platform.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const V20 = {
  type: 'V20Sprite',
  power: ['L1', 'L2', 'L3', 'U', 'V', 'W'],
  data: { v20PanelState: { frequencySelectionCompleted: true, parameters: { P0700: 2, P0701: 1, P1040: 20 } } },
}
const MS300 = {
  type: 'MS300Sprite',
  power: ['R/L1', 'S/L2', 'T/L3', 'U/T1', 'V/T2', 'W/T3'],
  data: { ms300PanelState: { parameters: { '00-21': 1, '00-24': 20 } } },
}
const MD200 = {
  type: 'MD200Sprite',
  power: ['R', 'S', 'T', 'U', 'V', 'W'],
  data: { md200PanelState: { parameters: { 'F0-02': 1, 'F4-00': 1, 'F0-08': 20, 'F0-17': 5, 'F0-18': 5 } } },
}
const RELAY = 'Plc3umrSprite'
const TRANSISTOR = 'Plc3umtSprite'

/** How the PLC's first output lies between a supply and the drive's input: it switches the plus or the minus. */
const cases: [drive: typeof V20 | typeof MS300 | typeof MD200, plc: string, wires: string[]][] = [
  [V20, RELAY, ['A1.Y0', 'VF.8 DI1', 'VF.13 24V', 'A1.COM1', 'VF.14 0V', 'VF.12 DIC']],
  [V20, RELAY, ['A1.Y0', 'VF.8 DI1', 'VF.14 0V', 'A1.COM1', 'VF.13 24V', 'VF.12 DIC']],
  [V20, TRANSISTOR, ['A1.Y0', 'VF.8 DI1', 'A1.24V', 'A1.+V0', 'A1.0V', 'VF.12 DIC']],
  [MS300, RELAY, ['A1.Y0', 'VF.MI1', 'VF.+24V-1', 'A1.COM1']],
  [MS300, TRANSISTOR, ['A1.Y0', 'VF.MI1', 'A1.24V', 'A1.+V0', 'A1.0V', 'VF.DCM-1']],
  [MD200, RELAY, ['A1.Y0', 'VF.DI1', 'VF.COM', 'A1.COM1']],
  [MD200, TRANSISTOR, ['A1.Y0', 'VF.DI1', 'A1.24V', 'A1.+V0', 'A1.0V', 'VF.COM']],
]
for (const [{ type, power, data }, plc, wires] of cases)
  test(`${type}: ${plc} starts and stops its motor, ${wires.join(' ')}`, async () => {
    vi.spyOn(console, 'log').mockReturnValue()
    setKernelPlatform('android')
    const panel = testPanel({
      A1: plc,
      VF: type,
      M: 'ThreePhaseMotorSprite',
      SB1: 'ComplexSwitchGreenSprite',
      SB2: 'ComplexSwitchRedSprite',
    })
    panel.device('VF').takeData(data)
    panel.wire('L', 'A1.L', 'N', 'A1.N', 'A1.0V', 'A1.S/S', 'A1.24V', 'SB1.23/NO', 'SB1.24/NO', 'A1.X0')
    panel.wire('A1.24V', 'SB2.23/NO', 'SB2.24/NO', 'A1.X1', ...wires)
    for (const [at, end] of ['L1', 'L2', 'L3', 'M.U', 'M.V', 'M.W'].entries()) panel.wire(end, `VF.${power[at]}`)
    let download: unknown
    panel.panel.circuit.openDialog = (_type, request) => {
      download = (request as { cb: unknown }).cb
    }
    panel.tap('A1', 'download')
    await (download as (program: unknown) => Promise<void>)(
      builtInExampleItems.find(({ path }) => path.endsWith('32-self-lock-fx.json'))!.data,
    )
    panel.wait(100).press('SB1').wait(100).release('SB1').wait(6000)
    expect(panel.device('M').caption).toBe('中速正转')
    panel.press('SB2').wait(100).release('SB2').wait(6000)
    expect([panel.device('M').caption, panel.toasts]).toEqual(['', []])
  })
