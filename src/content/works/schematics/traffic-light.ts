import type { WorkSource } from '#content/works/work.ts'

/** Each timer starts the next one; the last one lets all of them go, and the first begins anew. */
export const drawnTrafficLight: WorkSource = {
  key: 'drawn-traffic-light',
  title: '时间继电器交通灯',
  description:
    '合上 QF，拧 SA：红灯 HR 亮 6 秒，绿灯 HG 亮 6 秒，黄灯 HY 亮 2 秒，再从红灯开始。' +
    '看 KT1、KT2、KT3 怎样一个接一个计时。',
  isHot: true,
  schematic: {
    parts: {
      QF: 'circuit_breaker_1p',
      SA: 'rotary_switch_no',
      'KT3 nc': 'on_delay_contact_nc',
      KT1: { symbolType: 'on_delay_time_coil', delaySeconds: 6 },
      'KT1 nc': 'on_delay_contact_nc',
      HR: 'lamp_red',
      'KT1 no': 'on_delay_contact_no',
      KT2: { symbolType: 'on_delay_time_coil', delaySeconds: 6 },
      'KT2 nc': 'on_delay_contact_nc',
      HG: 'lamp_green',
      'KT2 no': 'on_delay_contact_no',
      KT3: { symbolType: 'on_delay_time_coil', delaySeconds: 2 },
      HY: 'lamp',
    },
    sheet: `
      L      |        |        |        |        |
      QF     |        |        |        |        |
      SA     |        |        |        |        |
      KT3 nc | KT1 nc | KT1 no |        |        |
             |        |        | KT2 nc | KT2 no |
      KT1    | HR     | KT2    | HG     | KT3    | HY
      N      |        |        |        |        |`,
    wires: `
      L - QF.1
      QF.2 - SA.1
      SA.2 - KT3 nc.1 - KT1 nc.1 - KT1 no.1
      KT3 nc.2 - KT1.1
      KT1 nc.2 - HR.1
      KT1 no.2 - KT2.1
      KT1 no.2 - KT2 nc.1 - KT2 no.1
      KT2 nc.2 - HG.1
      KT2 no.2 - KT3.1
      KT2 no.2 - HY.1
      KT1.2 - N
      KT1.2 - HR.2 - KT2.2 - HG.2 - KT3.2 - HY.2`,
  },
  proof: [
    ['QF, SA', 'HR on, HG off, HY off'],
    ['6 s', 'HR off, HG on, HY off'],
    ['6 s', 'HR off, HG off, HY on'],
    ['2 s', 'HR on, HG off, HY off'],
    ['SA', 'HR off, HG off, HY off'],
  ],
}
