import type { WorkSource } from '#content/works/work.ts'

/** Two floats: the pump starts below the lower one and goes on until the upper one is reached. */
export const drawnWaterTank: WorkSource = {
  key: 'drawn-water-tank',
  title: '水箱自动补水',
  description:
    '合上漏电保护器 QF，水箱是空的，水泵马上补水。点 SL1：水过了低水位，水泵靠自锁继续转；点 SL2：水满，停泵。' +
    '再点 SL2、SL1，水位落回低位，水泵又起动。点 FR 模拟过载：停泵，红灯亮。',
  isHot: true,
  schematic: {
    parts: {
      QF: 'rcd_3pn',
      'KM main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      'FR nc': 'thermal_relay_contact_nc',
      SL2: 'float_switch_nc',
      SL1: 'float_switch_nc',
      'KM hold': 'contact_no',
      KM: 'coil',
      HG: 'lamp_green',
      'FR no': 'thermal_relay_contact_no',
      HR: 'lamp_red',
    },
    sheet: `
      L1, L2, L3, N | FR nc |         |
      QF         | SL2   |         | FR no
      KM main    | SL1   | KM hold |
      FR         | KM    | HG      | HR
      M          |       |         |
      PE         |       |         |`,
    wires: `
      L1 - QF.1
      L2 - QF.3
      L3 - QF.5
      N - QF.7
      QF.2 - KM main.1
      QF.4 - KM main.2
      QF.6 - KM main.3
      KM main.4/5/6 - FR.1/2/3
      FR.4/5/6 - M.1/2/3
      PE - M.4
      QF.2 - FR nc.1 - FR no.1
      FR nc.2 - SL2.1
      SL2.2 - SL1.1 - KM hold.1
      SL1.2 - KM hold.2
      SL1.2 - KM.1 - HG.1
      QF.8 - KM.2
      KM.2 - HG.2 - HR.2
      FR no.2 - HR.1`,
  },
  proof: [
    ['QF', 'KM down, M forward, HG on, HR off'],
    ['SL1', 'KM down, M forward'],
    ['SL2', 'KM up, M stop, HG off'],
    ['SL2', 'KM up, M stop'],
    ['SL1', 'KM down, M forward'],
    ['FR', 'KM up, M stop, HG off, HR on'],
  ],
}
