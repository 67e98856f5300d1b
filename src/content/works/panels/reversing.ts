/*
 * Describes a forward and reverse motor starter with two interlocked contactors, adding its
 * control wires to the shared ones.
 */
import { REVERSING_DEVICES, SWAPPED_BEHIND } from '#content/exercises/reversing.ts'
import { MOTOR_SUPPLY, TO_START_BUTTON } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * Each coil is fed through the other contactor's NC contact, placed after the hold contact. With
 * KM1 down, 61-62 is open, so SB3 does nothing until SB1 has released KM1.
 */
export const reversing: WorkSource = {
  key: 'reversing',
  title: '电动机正反转',
  description: '合上断路器，按绿色按钮正转，先停再按黑色按钮反转。看两个接触器怎样互锁。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: REVERSING_DEVICES,
    wires: [
      ...SWAPPED_BEHIND,
      ...TO_START_BUTTON,
      ...['SB2.23/NO SB3.23/NO', 'SB2.24/NO KM1.54/NO', 'KM1.54/NO KM2.61/NC', 'KM2.62/NC KM1.A1'],
      ...['SB3.24/NO KM2.54/NO', 'KM2.54/NO KM1.61/NC', 'KM1.62/NC KM2.A1'],
      ...['SB3.23/NO KM1.53/NO', 'KM1.53/NO KM2.53/NO', 'KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  proof: [
    ['QF, SB2', 'KM1 down, M forward'],
    ['SB3', 'KM1 down, KM2 up, M forward'],
    ['SB1, SB3', 'KM1 up, KM2 down, M reverse'],
  ],
}
