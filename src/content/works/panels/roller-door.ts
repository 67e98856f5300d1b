/*
 * Describes a roller door run by a three-button box, where a limit switch ends the travel in each
 * direction and the two contactors lock each other out.
 */
import { SWAPPED_BEHIND } from '#content/exercises/reversing.ts'
import { MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * SQ1 and SQ2 come after the point where button and hold contact join, so an open limit breaks
 * both paths. A click leaves a limit switch actuated, so the proof clicks SQ1 a second time. That
 * last click on SQ2 frees it before the final start and stop.
 */
export const rollerDoor: WorkSource = {
  key: 'roller-door',
  title: '车库卷帘门',
  description:
    '合上 QF。按按钮盒的绿键升门，点上限位 SQ1：门到顶，自动停。再点一下 SQ1 让门离开，按黑键降门，点下限位 SQ2：门到底。' +
    '红键随时停。',
  isHot: true,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      SB: 'ThreeSwitchSprite',
      SQ1: 'LimitSwitchSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
      SQ2: 'LimitSwitchSprite',
    },
    wires: [
      ...SWAPPED_BEHIND,
      ...['QF.2 FR.95/NC', 'FR.96/NC SB.31', 'SB.32 SB.13', 'SB.13 SB.23'],
      ...['SB.14 SQ1.11/NC', 'SQ1.12/NC KM2.61/NC', 'KM2.62/NC KM1.A1'],
      ...['SB.24 SQ2.11/NC', 'SQ2.12/NC KM1.61/NC', 'KM1.62/NC KM2.A1'],
      ...['SB.23 KM1.53/NO', 'KM1.54/NO SB.14', 'KM1.53/NO KM2.53/NO', 'KM2.54/NO SB.24'],
      ...['KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  proof: [
    ['QF, SB:up', 'KM1 down, KM2 up, M forward'],
    ['SB:mid', 'KM1 down, KM2 up, M forward'],
    ['SQ1', 'KM1 up, M stop'],
    ['SQ1, SB:mid', 'KM1 up, KM2 down, M reverse'],
    ['SQ2', 'KM2 up, M stop'],
    ['SQ2, SB:up, SB:down', 'KM1 up, KM2 up, M stop'],
  ],
}
