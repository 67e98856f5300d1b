/*
 * Draws a three-player buzzer in which the first relay to pull in blocks the other two. Parts and
 * branch wires are generated for each player, while the sheet and the common wires are written by
 * hand and must use the same names. A relay holds itself across its button, lights its lamp and
 * rings the shared bell until SB4 cuts the supply to all branches.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * The order of the rivals is the order of their NC contacts in the branch and should match the
 * sheet. For player 2 the path runs from SB2 through 'KA1 against 2' and 'KA3 against 2' to KA2
 * and HL2.
 */
const RIVALS = { 1: [2, 3], 2: [1, 3], 3: [1, 2] } as const
/**
 * The literal types from 'as const' let a player index RIVALS. Another player would also need new
 * sheet columns, a link to SB4.2, bell and neutral wires, and a place in the other players' rival
 * lists.
 */
const PLAYERS = [1, 2, 3] as const

/** Whoever is first locks the others out until the host lets go of all. */
export const drawnQuiz: WorkSource = {
  key: 'drawn-quiz',
  title: '三人抢答器',
  description:
    '合上 QF，三位选手抢按 SB1、SB2、SB3：先按的灯亮、电铃响，后按的不起作用。主持人按 SB4 复位，开始下一题。',
  schematic: {
    parts: {
      QF: 'circuit_breaker_1p',
      SB4: 'button_nc',
      ...Object.fromEntries(
        PLAYERS.flatMap((player) => [
          [`SB${player}`, 'button_no'],
          [`KA${player} hold`, 'contact_no'],
          ...RIVALS[player].map((rival) => [`KA${rival} against ${player}`, 'contact_nc']),
          [`KA${player}`, 'coil'],
          [`HL${player}`, 'lamp_red'],
          [`KA${player} bell`, 'contact_no'],
        ]),
      ),
      HA: 'bell',
    },
    sheet: `
      L              |          |                |          |                |          |          |          |
      QF             |          |                |          |                |          |          |          |
      SB4            |          |                |          |                |          |          |          |
      SB1            | KA1 hold | SB2            | KA2 hold | SB3            | KA3 hold | KA1 bell | KA2 bell | KA3 bell
      KA2 against 1  |          | KA1 against 2  |          | KA1 against 3  |          |          |          |
      KA3 against 1  |          | KA3 against 2  |          | KA2 against 3  |          |          |          |
      KA1            | HL1      | KA2            | HL2      | KA3            | HL3      | HA       |          |
      N              |          |                |          |                |          |          |          |`,
    wires: `
      L - QF.1
      QF.2 - SB4.1
      SB4.2 - SB1.1 - KA1 hold.1 - SB2.1 - KA2 hold.1 - SB3.1 - KA3 hold.1 - KA1 bell.1 - KA2 bell.1 - KA3 bell.1
      ${PLAYERS.map(
        (player) => `
      SB${player}.2 - KA${player} hold.2
      SB${player}.2 - KA${RIVALS[player][0]} against ${player}.1
      KA${RIVALS[player][0]} against ${player}.2 - KA${RIVALS[player][1]} against ${player}.1
      KA${RIVALS[player][1]} against ${player}.2 - KA${player}.1 - HL${player}.1`,
      ).join('')}
      KA1 bell.2 - KA2 bell.2 - KA3 bell.2
      KA1 bell.2 - HA.1
      KA1.2 - N
      KA1.2 - HL1.2 - KA2.2 - HL2.2 - KA3.2 - HL3.2 - HA.2`,
  },
  proof: [
    ['QF, SB2', 'HL1 off, HL2 on, HL3 off, HA on'],
    ['SB1, SB3', 'HL1 off, HL2 on, HL3 off'],
    ['SB4', 'HL1 off, HL2 off, HL3 off, HA off'],
    ['SB3, SB1', 'HL1 off, HL2 off, HL3 on, HA on'],
  ],
}
