/*
 * Describes a practice panel for a crane hook run from a remote control. KM1 feeds both direction
 * contactors, KM2 raises and KM3 lowers, so dropping KM1 removes power from the motor whichever
 * direction is chosen.
 */
import { MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * KM3 crosses the first and third phases at the outputs and leaves the middle one, which reverses
 * the motor. Both contactors closed together would short those phases, so each coil passes through
 * the other's closed contact, 61–62. The limit switch sits in the raising path alone, which is why
 * lowering still works at the top. The proof releases up before pressing down for the same
 * interlock.
 */
export const crane: WorkSource = {
  key: 'crane',
  title: '遥控行车吊钩',
  description:
    '合上 QF，按遥控器的“启”：总接触器 KM1 吸合。按住“上”起吊，按住“下”放下，松手就停。点上限位 SQ：吊钩到顶，只能下降。' +
    '按“停”，KM1 断开，什么都不动。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      A: 'VehicleRemoteSprite',
      KM1: 'AcContactorSprite',
      SQ: 'LimitSwitchSprite',
      KM2: 'AcContactorSprite',
      KM3: 'AcContactorSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'QF.2 KM1.1/L1', 'QF.4 KM1.3/L2', 'QF.6 KM1.5/L3'],
      ...['KM1.2/T1 KM2.1/L1', 'KM1.4/T2 KM2.3/L2', 'KM1.6/T3 KM2.5/L3'],
      ...['KM2.1/L1 KM3.1/L1', 'KM2.3/L2 KM3.3/L2', 'KM2.5/L3 KM3.5/L3'],
      ...['KM3.2/T1 KM2.6/T3', 'KM3.4/T2 KM2.4/T2', 'KM3.6/T3 KM2.2/T1'],
      ...['KM2.2/T1 M.U', 'KM2.4/T2 M.V', 'KM2.6/T3 M.W', 'E M.PE'],
      ...['QF.2 A.L', 'A.L A.COM', 'N A.N', 'A.停 KM1.A1', 'KM1.A2 N'],
      ...['A.上 SQ.11/NC', 'SQ.12/NC KM3.61/NC', 'KM3.62/NC KM2.A1'],
      ...['A.下 KM2.61/NC', 'KM2.62/NC KM3.A1', 'KM2.A2 KM1.A2', 'KM3.A2 KM2.A2'],
    ],
  },
  proof: [
    ['QF, A:start', 'KM1 down, KM2 up, KM3 up, M stop'],
    ['press A:up', 'KM2 down, M forward'],
    ['SQ', 'KM2 up, M stop'],
    ['release A:up, press A:down', 'KM3 down, M reverse'],
    ['release A:down', 'KM1 down, KM3 up, M stop'],
    ['A:stop, press A:down', 'KM1 up, KM3 up, M stop'],
  ],
}
