/*
 * Data for a self-holding motor starter with a running lamp and a stop lamp. The main circuit and
 * part of the drawing come from the shared starter pieces, and this exercise adds the control
 * wires and the two lamp branches. Both lamps hang on contacts of the one contactor KM, so its
 * position decides which of them is lit.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  BEFORE_WIRING,
  DRAWN_HOLD,
  DRAWN_STARTER,
  drawnMainCircuit,
  FILMED_MAIN_CIRCUIT,
  MOTOR_SUPPLY,
  mainCircuit,
} from '#content/exercises/starter.ts'

/**
 * The lamp feed runs QF.2, FR.95, KM.83, KM.71, ahead of the relay contact 95-96, so an overload
 * trip releases KM yet leaves HL2 supplied. Pressing SB2 closes 83-84 and opens 71-72, which swaps
 * the lamps, and 53-54 keeps KM in after release. In the mistake HL2 hangs on 71, the supplied
 * side of its contact, so after SB2 both lamps are lit. The neutral is a chain from HL2 through
 * HL1 and KM.A2 to N.
 */
export const runLamps: ExerciseSource = {
  key: 'common-run-lamps',
  type: 1,
  title: '运行与停止指示',
  desc: '接触器的常开触头点亮运行灯，常闭触头点亮停止灯。',
  level: 2,
  info: `
## 任务

在自锁电路上加两盏灯：运转时绿灯 HL1 亮，停止时白灯 HL2 亮。

## 怎么接

- 自锁电路照常接：FR 常闭 → SB1 → SB2 → KM 线圈，53、54 自锁。
- 两盏灯从 FR 的 95 取电，接到 KM 的 83，再接到 71。
- **常开** 83、84 → 绿灯 HL1。
- **常闭** 71、72 → 白灯 HL2。两盏灯的另一端接 N。

## 为什么

同一个接触器的触头一起动作：常开闭合时，常闭断开，所以两盏灯总是只亮一盏。灯的额定电压要与控制电路相同，这里是 220V。

配电柜习惯用红灯表示合闸，机器上红灯表示危险。同一处的含义要统一，并在灯旁写明。

## 容易接错

HL2 要接在 KM 的 **72** 上。如果接在 71 上，它一直亮着，电动机转的时候也显示停止，会骗人伸手。

灯灭不等于没电。检修前断开 QF，并验电。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      HL1: 'GreenLightSprite',
      HL2: 'WhiteLightSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...['QF.2 FR.95/NC', 'FR.95/NC KM.83/NO', 'KM.83/NO KM.71/NC', 'FR.96/NC SB1.11/NC'],
      ...['SB1.12/NC SB2.23/NO', 'SB2.23/NO KM.53/NO', 'SB2.24/NO KM.54/NO', 'KM.54/NO KM.A1'],
      ...['KM.84/NO HL1.X1', 'KM.72/NC HL2.X1', 'HL2.X2 HL1.X2', 'HL1.X2 KM.A2', 'KM.A2 N'],
    ],
  },
  schematic: {
    parts: { ...DRAWN_STARTER.parts, 'KM no': 'contact_no', 'KM nc': 'contact_nc', HL1: 'lamp_green', HL2: 'lamp' },
    sheet: `
      L1, L2, L3 | FR nc |         |       |
      QF         | SB1   |         |       |
      KM main    | SB2   | KM hold | KM no | KM nc
      FR         | KM    |         | HL1   | HL2
      M          | N     |         |       |
      PE         |       |         |       |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      ${DRAWN_HOLD}
      FR nc.1 - KM no.1 - KM nc.1
      KM no.2 - HL1.1
      KM nc.2 - HL2.1
      KM.2 - N
      KM.2 - HL1.2 - HL2.2`,
  },
  proof: [
    ['QF', 'HL1 off, HL2 on, M stop'],
    ['SB2', 'HL1 on, HL2 off, M forward'],
    ['SB1', 'HL1 off, HL2 on, M stop'],
  ],
  mistake: ['KM.72/NC HL2.X1', 'KM.71/NC HL2.X1', [['QF, SB2', 'HL1 on, HL2 on, M forward']]],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'QF.2 FR.95/NC': '指示灯从 FR 前面取电：过载停机以后，停止灯还能亮',
      'FR.96/NC SB1.11/NC': '停止、起动和自锁，和平常一样',
      'KM.84/NO HL1.X1': '运行灯 HL1 经过常开，停止灯 HL2 经过常闭：总是只亮一盏',
    },
    proof: ['合上 QF：停止灯 HL2 亮', '按 SB2：运行灯 HL1 亮，停止灯灭', '按 SB1：又换回来'],
    mistake: ['停止灯接在 71 上，没有经过触头', '电动机在转，停止灯还亮着，会骗人伸手'],
  },
}
