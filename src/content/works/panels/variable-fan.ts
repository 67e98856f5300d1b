/*
 * Describes a fan on a frequency converter, started by a rotary switch and given its speed by a
 * potentiometer.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * The proof closes SA while the converter still ignores its terminals, so the fan starts only at
 * VFD:control. GND is tied to DCOM to give the 24 V through SA into DI1 a way back.
 */
export const variableFan: WorkSource = {
  key: 'variable-fan',
  title: '变频调速风机',
  description:
    '合上 QF，按变频器 VFD 的 LOC/REM 键，改由端子控制。拧旋钮 SA：风机起动；点电位器 RP 换一个电压，看频率和转速跟着变。' +
    '停机后变频器里仍有高压，检修要断开 QF 并等它放完电。',
  panel: {
    supplies: ['L1', 'L2', 'L3', 'E'],
    devices: {
      QF: 'Air3PSwitchSprite',
      VFD: 'VFDSprite',
      SA: 'RotarySwitch2Sprite',
      RP: 'PotentiometerSprite',
      RB: 'BrakingResistorSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'QF.2 VFD.U1', 'QF.4 VFD.V1', 'QF.6 VFD.W1'],
      ...['VFD.U2 M.U', 'VFD.V2 M.V', 'VFD.W2 M.W', 'E M.PE', 'VFD.BRK+ RB.1', 'VFD.BRK- RB.2'],
      ...['VFD.GND VFD.DCOM', 'VFD.+24V SA.23/NO', 'SA.24/NO VFD.DI1'],
      ...['VFD.+10V RP.+10V', 'RP.OUT VFD.AI1', 'RP.GND VFD.AGND'],
    ],
  },
  proof: [
    ['QF, SA', 'VFD stop, M stop'],
    ['VFD:control', 'VFD run, M forward'],
    ['SA', 'VFD stop, M stop'],
    ['SA', 'VFD run, M forward'],
  ],
}
