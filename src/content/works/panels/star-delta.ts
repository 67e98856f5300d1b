/*
 * Describes a star-delta starter in which a timer hands over from KM3 to KM2 while KM1 stays in.
 */
import { STAR_DELTA } from '#content/exercises/common/star-delta.ts'
import { MOTOR_SUPPLY, TO_START_BUTTON } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * KT.5/NC feeds KM3 first, and KT.6/NO feeds KM2 after the delay. Each goes through the other's NC
 * contact, so KM2 has to wait until KM3 has let go. No setting gives KT a delay here, so the 5 s
 * in the proof rests on the relay's default.
 */
export const starDelta: WorkSource = {
  key: 'starDelta',
  title: '星三角降压启动',
  description: '合上断路器，按绿色按钮：先星形启动，时间继电器到时后换成三角形运行。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      KT: 'OnDelayTimeRelaySprite',
      KM3: 'AcContactorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      M: 'AsyncMotorSprite',
    },
    wires: [
      ...STAR_DELTA,
      ...TO_START_BUTTON,
      ...['SB2.23/NO KM1.53/NO', 'SB2.24/NO KM1.A1', 'KM1.A1 KM1.54/NO', 'KM1.54/NO KT.2/A1', 'KT.2/A1 KT.8/COM'],
      ...['KT.5/NC KM2.61/NC', 'KM2.62/NC KM3.A1', 'KT.6/NO KM3.61/NC', 'KM3.62/NC KM2.A1'],
      ...['KM1.A2 N', 'KM2.A2 KM1.A2', 'KM3.A2 KM2.A2', 'KT.7/A2 KM3.A2'],
    ],
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, KM3 down, M forward'],
    ['5 s', 'KM1 down, KM2 down, KM3 up, M forward'],
    ['SB1', 'KM1 up, M stop'],
  ],
}
