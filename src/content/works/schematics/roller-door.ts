/*
 * Draws a roller door by putting two limit switches into the shared interlock schematic.
 */
import { DRAWN_SWAPPED_BEHIND, drawnInterlockWith } from '#content/exercises/reversing.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * The proof shows that SB3 is ignored while the door rises, and that releasing SQ1 does not start
 * the door again: it takes a press of a button.
 */
export const drawnRollerDoor: WorkSource = {
  key: 'drawn-roller-door',
  title: '卷帘门升降',
  description:
    '合上 QF。按 SB2 升门，按住上限位 SQ1：门到顶，自动停。按 SB3 降门，按住下限位 SQ2：门到底，自动停。' +
    '中途按 SB1 随时停。看 KM1、KM2 怎样互锁。',
  isHot: true,
  schematic: drawnInterlockWith('limit_switch_nc', 'SQ1', 'SQ2', DRAWN_SWAPPED_BEHIND),
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['SB3', 'KM1 down, KM2 up, M forward'],
    ['press SQ1', 'KM1 up, M stop'],
    ['release SQ1', 'KM1 up, M stop'],
    ['SB3', 'KM2 down, M reverse'],
    ['press SQ2', 'KM2 up, M stop'],
    ['release SQ2, SB2, SB1', 'KM1 up, KM2 up, M stop'],
  ],
}
