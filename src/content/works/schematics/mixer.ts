/*
 * Draws the timed mixer as a schematic, extending the parts and main circuit of the shared starter
 * with a timer.
 */
import { DRAWN_STARTER, drawnMainCircuit } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * KT is fed from the hold contact, ahead of its own NC contact, which sits in front of KM. After 8
 * s and 2 s that contact opens, KM drops, and the open hold then releases KT.
 */
export const drawnMixer: WorkSource = {
  key: 'drawn-mixer',
  title: '定时搅拌机',
  description: '合上 QF，按 SB2：搅拌机转动，KT 开始计时；10 秒后自动停机。中途按 SB1 也能停。',
  schematic: {
    parts: {
      ...DRAWN_STARTER.parts,
      'KT nc': 'on_delay_contact_nc',
      KT: { symbolType: 'on_delay_time_coil', delaySeconds: 10 },
    },
    sheet: `
      L1, L2, L3 | FR nc |
      QF         | SB1   |
      KM main    | SB2   | KM hold
      FR         | KT nc |
      M          | KM    | KT
      PE         | N     |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM hold.1
      SB2.2 - KM hold.2
      SB2.2 - KT nc.1
      KM hold.2 - KT.1
      KT nc.2 - KM.1
      KM.2 - N
      KM.2 - KT.2`,
  },
  proof: [
    ['QF, SB2', 'KM down, KT down, M forward'],
    ['8 s', 'KM down, M forward'],
    ['2 s', 'KM up, KT up, M stop'],
    ['SB2, SB1', 'KM up, M stop'],
  ],
}
