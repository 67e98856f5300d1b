/*
 * Describes a motor starter with an ammeter behind a transformer, a voltmeter from one line to
 * neutral, and two lamps that tell "supply present" from "motor running". The main circuit and the
 * transformer wiring come from the shared metered circuit; the wires added here are the voltmeter,
 * the fused control circuit and the lamps. The white lamp hangs directly on the fuse, the green
 * one behind a contact of KM, and the proof tells them apart by stopping the motor while QF stays
 * closed.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, DRAWN_HOLD, MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import { DRAWN_METERED_CIRCUIT, METERED_CIRCUIT, METERED_PARTS } from './metered-circuit.ts'

/**
 * The voltmeter sits on KM.3, the incoming side of the contactor, so it shows 220 V as soon as QF
 * closes and before KM pulls in. HL1.X1 also passes the fused line on to KM.83, and HL1.X2 takes
 * the return of HL2 to N, so removing a wire at HL1 can put out HL2 too. Moving HL2 from KM.84 to
 * KM.83 skips the contact, and the lamp then burns with KM still up. The film captions keep the
 * order of the wires: those of TA.S1 come after "E M.PE" because METERED_CIRCUIT appends the
 * secondary side to the main circuit.
 */
export const metersAndLamps: ExerciseSource = {
  key: 'exam-meters-and-lamps',
  type: 4,
  title: '带仪表、互感器和指示灯的电动机电路',
  desc: '再加两盏灯：白灯表示有电源，绿灯表示电动机在运行。',
  level: 5,
  info: `
## 任务

在“带仪表和互感器的电动机电路”里再加两盏指示灯。合上 QF，白灯 HL1 亮；电动机运行时绿灯 HL2 亮。电压表 PV 改测相电压，显示 220 V。

## 怎么接

- 互感器装在 L3 相：QF 的 6 → P1，P2 → KM 的 5。S1 → 电流表 PA → S2，S2 接地（E）。
- PV 接在 KM 的 3（L2 相）和 N 之间。
- HL1 接在熔断器 FU 出线和 N 之间。
- HL2 前面串 KM 的常开触头 83、84，和线圈同时动作。

## 为什么

自锁用了 KM 的 53、54，指示灯用另一对常开触头，两个回路互不影响。

## 容易接错

HL2 要从 KM 的 84 取电。接在 83 上，一合闸绿灯就亮，电动机停着也显示“运行”。

灯灭**不等于没有电**：灯泡坏了、熔断器断了，灯也会灭。动手以前一定要验电。指示灯的颜色各处习惯不同，先看清标牌。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      TA: 'InstrumentTransformerSprite',
      PA: 'AmmeterSprite',
      FU: 'Fuse1PSprite',
      PV: 'VoltmeterSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      HL1: 'WhiteLightSprite',
      HL2: 'GreenLightSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...METERED_CIRCUIT,
      'KM.3/L2 PV.1',
      'PV.2 N',
      'QF.2 FU.1',
      'FU.2 FR.95/NC',
      'FR.96/NC SB1.11/NC',
      'SB1.12/NC SB2.23/NO',
      'SB2.24/NO KM.A1',
      'SB2.23/NO KM.53/NO',
      'KM.54/NO SB2.24/NO',
      'KM.A2 N',
      'FU.2 HL1.X1',
      'HL1.X1 KM.83/NO',
      'KM.84/NO HL2.X1',
      'HL2.X2 HL1.X2',
      'HL1.X2 N',
    ],
  },
  schematic: {
    parts: {
      ...METERED_PARTS,
      'KM lamp': 'contact_no',
      HL1: 'lamp',
      HL2: 'lamp_green',
    },
    sheet: `
      L1, L2, L3 |      |       |         |         |
      QF         | PV   | FU    |         |         |
      , , TA     | N b  | FR nc |         |         |
      KM main    | PA   | SB1   |         |         |
      FR         | PE b | SB2   | KM hold |         | KM lamp
      M          |      | KM    |         | HL1     | HL2
      PE         |      | N     |         |         |`,
    wires: `${DRAWN_METERED_CIRCUIT}
      QF.5 - PV.1
      PV.2 - N b
      QF.4 - FU.1
      FU.2 - FR nc.1
      ${DRAWN_HOLD}
      KM.2 - N
      FU.2 - HL1.1
      FU.2 - KM lamp.1
      KM lamp.2 - HL2.1
      KM.2 - HL1.2 - HL2.2`,
  },
  proof: [
    ['QF', 'PV v220, HL1 on, HL2 off'],
    ['SB2', 'KM down, M forward, PA on, HL2 on'],
    ['SB1', 'KM up, M stop, HL1 on, HL2 off'],
  ],
  mistake: ['KM.84/NO HL2.X1', 'KM.83/NO HL2.X1', [['QF', 'KM up, HL2 on']]],
  film: {
    wiring: {
      'L1 QF.1': '主电路走电动机的大电流：QF 防短路，KM 通断，FR 防过载',
      'QF.6 TA.P1': 'L3 先穿过互感器的一次侧，再到接触器：这样才能测电流',
      'KM.2/T1 FR.1/L1': '再经 FR 的热元件到电动机',
      'E M.PE': '外壳接 PE：万一漏电，保护能跳闸',
      'TA.S1 PA.1': '电流表接在互感器的二次侧，一端接地，不许开路',
      'KM.3/L2 PV.1': '电压表接在相线和中性线之间，测相电压',
      'QF.2 FU.1': '控制电路先经熔断器 FU：防这一路短路',
      'FR.96/NC SB1.11/NC': '再经 FR 的常闭和停止按钮：哪个断开，都能停机',
      'SB2.23/NO KM.53/NO': '自锁：53、54 并联在 SB2 两端，松手也不断电',
      'FU.2 HL1.X1': '白灯不经过触头：合上 QF 就亮',
      'HL1.X1 KM.83/NO': '绿灯经过 KM 的常开 83、84：吸合了才亮',
    },
    proof: ['合上 QF：白灯亮，表示有电源', '按 SB2：电动机转，绿灯亮', '按 SB1：绿灯灭，白灯还亮，设备仍然有电'],
    mistake: ['绿灯接在 KM 的 83 上，没有经过触头', '电动机停着，绿灯也显示“运行”'],
  },
}
