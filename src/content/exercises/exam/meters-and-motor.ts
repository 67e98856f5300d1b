/*
 * Describes a motor starter that measures the current of L3 through a transformer and the voltage
 * between L1 and L3, with a fuse ahead of its control circuit. The shared metered circuit brings
 * the main wires and the transformer; this exercise adds the voltmeter and the start, stop and
 * hold wiring. The proof goes from supply to running to an overload trip, which stops the motor
 * through the FR contact in the coil circuit.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, DRAWN_HOLD, FILMED_MAIN_CIRCUIT, MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import { DRAWN_METERED_CIRCUIT, METERED_CIRCUIT, METERED_PARTS } from './metered-circuit.ts'

/**
 * PV lies between KM.1 and TA.P1, both ahead of the main contacts, so it reads 380 V while KM is
 * still up. The wrong wire puts both ends of PA on TA.S1: no current can pass through the meter,
 * so PA stays off although the motor runs. It takes two steps to show this, since PA is off before
 * the start in the right circuit too. Two captions are taken singly from FILMED_MAIN_CIRCUIT,
 * because the wire from QF.6 to KM.5 does not exist here and the way through TA needs captions of
 * its own.
 */
export const metersAndMotor: ExerciseSource = {
  key: 'exam-meters-and-motor',
  type: 4,
  title: '带仪表和互感器的电动机电路',
  desc: '电流表经互感器测一相电流，电压表测线电压，熔断器保护控制电路。',
  level: 4,
  info: `
## 任务

在电动机起停电路里加上仪表：电流互感器 TA 和电流表 PA 测 L3 相的电流，电压表 PV 测 L1 与 L3 之间的电压。控制电路由熔断器 FU 保护。

## 怎么接

- L3 相从 QF 的 6 进互感器 P1，从 P2 出来再到 KM；L1、L2 直接到 KM。
- 互感器 S1 → PA → S2，S2 再接地（E）。
- PV 的一端接 KM 的 1（L1 相），另一端接 TA 的 P1（L3 相），显示 380 V。
- 控制电路：QF 的 2 → FU → FR 常闭 → SB1 → SB2 → KM 线圈 → N，KM 的 53、54 自锁。

## 为什么

互感器把大电流按比例变小，电流表读数乘变比才是线路电流。变比 100/5，表上 3 A，线路就是 60 A。

## 容易接错

电流表的两端要分别接 S1 和 S2。如果两端都接到了 S1 上，二次侧就**开路**了：会感应出很高的电压，能击穿绝缘、伤人。所以二次侧不装开关，也不装熔断器；带电换表前，先用导线把 S1、S2 可靠短接。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      TA: 'InstrumentTransformerSprite',
      PA: 'AmmeterSprite',
      PV: 'VoltmeterSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
      FU: 'Fuse1PSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
    },
    wires: [
      ...METERED_CIRCUIT,
      'KM.1/L1 PV.1',
      'PV.2 TA.P1',
      'QF.2 FU.1',
      'FU.2 FR.95/NC',
      'FR.96/NC SB1.11/NC',
      'SB1.12/NC SB2.23/NO',
      'SB2.24/NO KM.A1',
      'SB2.23/NO KM.53/NO',
      'KM.54/NO SB2.24/NO',
      'KM.A2 N',
    ],
  },
  schematic: {
    parts: METERED_PARTS,
    sheet: `
      L1, L2, L3 |      |       |
      QF         | PV   | FU    |
      , , TA     | PA   | FR nc |
      KM main    | PE b | SB1   |
      FR         |      | SB2   | KM hold
      M          |      | KM    |
      PE         |      | N     |`,
    wires: `${DRAWN_METERED_CIRCUIT}
      QF.4 - PV.1
      QF.6 - PV.2
      QF.4 - FU.1
      FU.2 - FR nc.1
      ${DRAWN_HOLD}
      KM.2 - N`,
  },
  proof: [
    ['QF', 'PV v380, KM up'],
    ['SB2', 'KM down, M forward, PA on'],
    ['FR', 'KM up, M stop'],
  ],
  mistake: [
    'PA.2 TA.S2',
    'PA.2 TA.S1',
    [
      ['QF', 'PA off'],
      ['SB2', 'M forward, PA off'],
    ],
  ],
  film: {
    wiring: {
      'L1 QF.1': FILMED_MAIN_CIRCUIT['L1 QF.1'],
      'QF.6 TA.P1': 'L3 穿过互感器 TA 的一次侧：测的就是这一相的电流',
      'KM.2/T1 FR.1/L1': '三相都经过 FR 的热元件：过载时它动作',
      'E M.PE': FILMED_MAIN_CIRCUIT['E M.PE'],
      'TA.S1 PA.1': '电流表接在二次侧：大电流按比例变小了才能测',
      'TA.S2 E': '二次侧一端接地：万一绝缘损坏，高电压不会留在仪表上',
      'KM.1/L1 PV.1': '电压表并联在两根相线之间，测线电压',
      'QF.2 FU.1': '控制电路先经熔断器 FU：防这一路短路',
      'FR.96/NC SB1.11/NC': '再经 FR 的常闭和停止按钮：哪个断开，都能停机',
      'SB2.23/NO KM.53/NO': '自锁：53、54 并联在 SB2 两端',
      'KM.A2 N': '线圈是 220V 的：一端是相线，另一端接 N',
    },
    proof: ['合上 QF：电压表指示 380V', '按 SB2：电动机转，电流表有读数', '过载时 FR 动作，电动机停'],
    mistake: ['电流表两端都接到了 S1 上', '二次侧开路：表不动，却会感应出很高的电压，能伤人'],
  },
}
