/*
 * Describes a greenhouse panel whose temperature controller swaps between two heating tubes and an
 * exhaust fan, with a proof of the states expected after each click.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * BT.COM and BT.ALM11 share the live from QF.2, so BT.NO feeds the coil of KM1 and BT.ALM12 that
 * of KM2. The proof steps build on each other: the second BT click undoes the first.
 */
export const greenhouse: WorkSource = {
  key: 'greenhouse',
  title: '温室加热和排风',
  description:
    '合上漏电保护器 QF：温控器 BT 得电，KM1 吸合，两根发热管加热。点一下温控器：温度超限，停止加热，排风扇转动；再点恢复。' +
    '真的温室还要另装独立的超温保护。',
  panel: {
    supplies: ['L', 'N', 'E'],
    devices: {
      QF: 'Rcd1PNSprite',
      BT: 'TemperatureControllerSprite',
      KM1: 'HomeAc2NoContactorSprite',
      N0: 'NBarSprite',
      KM2: 'HomeAc2NoContactorSprite',
      EH1: 'HeatingTubeSprite',
      EH2: 'HeatingTubeSprite',
      M: 'SinglePhaseMotorSprite',
    },
    wires: [
      ...['L QF.1', 'N QF.#1', 'QF.#4 N0.1', 'QF.2 KM1.1/NO', 'KM1.1/NO KM2.1/NO'],
      ...['KM1.2/NO EH1.1', 'EH1.1 EH2.1', 'N0.2 KM1.3/NO', 'KM1.4/NO EH1.2', 'EH1.2 EH2.2'],
      ...['KM2.2/NO M.正转', 'N0.3 KM2.3/NO', 'KM2.4/NO M.N', 'E M.PE'],
      ...['QF.2 BT.A1', 'BT.A1 BT.COM', 'BT.COM BT.ALM11', 'N0.4 BT.A2'],
      ...['BT.NO KM1.A1', 'BT.ALM12 KM2.A1', 'KM1.A2 N0.5', 'KM2.A2 KM1.A2'],
    ],
  },
  proof: [
    ['QF', 'KM1 on, EH1 on, EH2 on, M stop'],
    ['BT', 'KM1 off, EH1 off, EH2 off, KM2 on, M forward'],
    ['BT', 'EH1 on, EH2 on, M stop'],
  ],
}
