/*
 * Describes a traffic light driven by a PLC, where the wiring carries buttons in and lamps out and
 * the loaded program decides the sequence.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * S/S is tied to 24V and the buttons to 0V, so a press closes the input circuit of X0 or X1. COM1
 * brings the live to the outputs. Y0, Y1 and Y2 must keep matching green, yellow and red in the
 * program, as nothing in the wires orders the lamps.
 */
export const trafficLight: WorkSource = {
  key: 'traffic-light',
  title: 'PLC 交通灯',
  description:
    '合上 QF，按绿色按钮 SB1：绿灯亮 5 秒，黄灯 1 秒，红灯 5 秒，再从绿灯开始。按红色按钮 SB2：全灭。' +
    '点 PLC 上的“状态监视”，看梯形图怎样一步步走。',
  isHot: true,
  panel: {
    supplies: ['L', 'N', 'E'],
    devices: {
      QF: 'Air2PSwitchSprite',
      PLC: 'Plc3umrSprite',
      HG: 'GreenLightSprite',
      HY: 'YellowLightSprite',
      HR: 'RedLightSprite',
      SB1: 'ComplexSwitchGreenSprite',
      SB2: 'ComplexSwitchRedSprite',
    },
    settings: { PLC: { program: '44-traffic-light-fx' } },
    wires: [
      ...['L QF.1', 'N QF.3', 'QF.2 PLC.L', 'QF.4 PLC.N', 'E PLC.E'],
      ...['PLC.24V PLC.S/S', 'PLC.0V SB1.23/NO', 'SB1.23/NO SB2.23/NO', 'SB1.24/NO PLC.X0', 'SB2.24/NO PLC.X1'],
      ...['QF.2 PLC.COM1', 'PLC.Y0 HG.X1', 'PLC.Y1 HY.X1', 'PLC.Y2 HR.X1'],
      ...['QF.4 HG.X2', 'HG.X2 HY.X2', 'HY.X2 HR.X2'],
    ],
  },
  proof: [
    ['QF, SB1', 'HG on, HY off, HR off'],
    ['3 s', 'HG on, HY off, HR off'],
    ['1 s', 'HG off, HY on, HR off'],
    ['1 s', 'HG off, HY off, HR on'],
    ['4 s', 'HG on, HY off, HR off'],
    ['SB2', 'HG off, HY off, HR off'],
  ],
}
