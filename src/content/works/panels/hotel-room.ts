/*
 * Describes hotel room wiring in which a card switch feeds the lamps and one socket, while the
 * other socket is tapped off ahead of it.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * SA1, SA2 and XS2 hang on SC.L1, but XS1 takes QF.2 directly. The proof closes both wall switches
 * first, so the lamps light as soon as SC does.
 */
export const hotelRoom: WorkSource = {
  key: 'hotel-room',
  title: '宾馆客房插卡取电',
  description:
    '合上 QF，点墙壁开关 SA1、SA2：灯不亮。点插卡开关 SC 插卡：两盏灯亮，书桌插座 XS2 有电；再点一下拔卡：都断电。' +
    '冰箱插座 XS1 接在插卡开关前面，一直有电。',
  panel: {
    supplies: ['L', 'N', 'E'],
    devices: {
      QF: 'Rcd1PNSprite',
      SC: 'CardSwitchSprite',
      SA1: 'SpstSwitchSprite',
      SA2: 'SpstSwitchSprite',
      XS1: 'ReceptacleSprite',
      XS2: 'ReceptacleSprite',
      EL1: 'LampSprite',
      EL2: 'LampSprite',
      N0: 'NBarSprite',
    },
    wires: [
      ...['L QF.1', 'N QF.#1', 'QF.#4 N0.1', 'QF.2 SC.L', 'N0.1 SC.N'],
      ...['SC.L1 SA1.L', 'SA1.L1 EL1.L', 'N0.2 EL1.N', 'SA1.L SA2.L', 'SA2.L1 EL2.L', 'N0.3 EL2.N'],
      ...['SC.L1 XS2.L', 'N0.4 XS2.N', 'E XS2.PE', 'QF.2 XS1.L', 'N0.5 XS1.N', 'E XS1.PE'],
    ],
  },
  proof: [
    ['QF, SA1, SA2', 'EL1 off, EL2 off'],
    ['SC', 'EL1 on, EL2 on'],
    ['SA1', 'EL1 off, EL2 on'],
    ['SC', 'EL1 off, EL2 off'],
  ],
}
