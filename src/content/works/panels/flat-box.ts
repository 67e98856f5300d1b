/*
 * Describes a practice panel of a home distribution box: a residual-current device feeds four
 * branch breakers, two for sockets and two for switched lamps.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * The live side is chained from Q1 to Q4, so opening one breaker leaves the others fed: with Q3
 * off, H1 goes out and H2 stays lit. Branch neutrals return through bar N0, which is fed from the
 * outgoing side of QF, so their current is counted there. All five holes of N0 are taken.
 */
export const flatBox: WorkSource = {
  key: 'flat',
  title: '家庭配电箱',
  description: '依次合上总开关和各分路断路器，再按两个墙壁开关：灯亮，插座有电。',
  isHot: true,
  panel: {
    supplies: ['L', 'N', 'E'],
    devices: {
      QF: 'Rcd1PNSprite',
      Q1: 'AirSwitchSprite',
      Q2: 'AirSwitchSprite',
      Q3: 'AirSwitchSprite',
      Q4: 'AirSwitchSprite',
      N0: 'NBarSprite',
      PE: 'PEBarSprite',
      X1: 'ReceptacleSprite',
      X2: 'ReceptacleSprite',
      S1: 'SpstSwitchSprite',
      H1: 'LampSprite',
      S2: 'SpstSwitchSprite',
      H2: 'LampSprite',
    },
    wires: [
      ...['L QF.1', 'N QF.#1', 'E PE.1', 'QF.2 Q1.1', 'Q1.1 Q2.1', 'Q2.1 Q3.1', 'Q3.1 Q4.1', 'QF.#4 N0.1'],
      ...['Q1.2 X1.L', 'N0.2 X1.N', 'PE.2 X1.PE', 'Q2.2 X2.L', 'N0.3 X2.N', 'PE.3 X2.PE'],
      ...['Q3.2 S1.L', 'S1.L1 H1.L', 'N0.4 H1.N', 'Q4.2 S2.L', 'S2.L1 H2.L', 'N0.5 H2.N'],
    ],
  },
  proof: [
    ['QF, Q1, Q2, Q3, Q4', 'H1 off, H2 off'],
    ['S1, S2', 'H1 on, H2 on'],
    ['Q3', 'H1 off, H2 on'],
  ],
}
