import { DRAWN_SWAPPED_BEHIND, drawnBackAndForth } from '#content/exercises/reversing.ts'
import type { WorkSource } from '#content/works/work.ts'

/** Two switches turn the table round, two more stop it should one of those fail. */
export const drawnShuttle: WorkSource = {
  key: 'drawn-shuttle',
  title: '工作台自动往返',
  description:
    '合上 QF，按 SB2：工作台向右走。按一下右端的 SQ1：自动掉头向左；按一下左端的 SQ2：又向右。' +
    'SQ3、SQ4 是两头的极限保护，碰到就停。按 SB1 停。',
  schematic: drawnBackAndForth(DRAWN_SWAPPED_BEHIND),
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['press SQ1', 'KM1 up, KM2 down, M reverse'],
    ['release SQ1', 'KM2 down, M reverse'],
    ['press SQ2', 'KM1 down, KM2 up, M forward'],
    ['release SQ2', 'KM1 down, M forward'],
    ['SQ3', 'KM1 up, KM2 up, M stop'],
    ['SB3, SQ4', 'KM1 up, KM2 up, M stop'],
  ],
}
