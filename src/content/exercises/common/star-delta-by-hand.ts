/*
 * Data for a star-delta start in which the operator chooses the moment of changeover. The main
 * circuit and the common parts come from star-delta.ts, and this exercise adds the control wires
 * around SB3. KM1 stays in throughout, and SB3 moves the supply from KM3's coil to KM2's. The two
 * coil branches each pass through the other contactor's normally closed contact.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, FILMED_STOP, MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import { DRAWN_STAR_DELTA, STAR_DELTA, STAR_DELTA_PARTS } from './star-delta.ts'

/**
 * SB2 pulls in KM1, whose 53-54 holds the control line, and KM3 follows through SB3.11-12 and
 * KM2.61-62. Pressing SB3 breaks that branch and feeds KM2 through SB3.23-24 and KM3.61-62, so KM3
 * must drop first. KM2 then holds itself through 53-54, and its open 61-62 keeps KM3 out when SB3
 * is released. The mistake feeds KM3 from 61, ahead of that contact: on release KM3 closes while
 * KM2 is in, joins the three phases and trips QF.
 */
export const starDeltaByHand: ExerciseSource = {
  key: 'common-star-delta-by-hand',
  type: 1,
  title: '手动星三角起动',
  desc: '先按星形起动，转速升上来后，再按一下换成三角形。',
  level: 4,
  info: `
## 任务

按 SB2，电动机接成星形起动；转速稳定以后按 SB3，换成三角形运行。按 SB1 停止。

## 怎么接

- KM1 送电到 U1、V1、W1。KM3 把另外三个端子接在一起，是**星形**。
- KM2 是**三角形**：L1 接 W2，L2 接 U2，L3 接 V2，这样 U1–W2、V1–U2、W1–V2 各连在一起。
- KM1 自锁以后：SB3 **常闭** → KM2 常闭 → KM3 线圈。
- SB3 **常开** → KM3 常闭 → KM2 线圈，KM2 的 53、54 自锁。

## 为什么

星形起动时，线路上的电流只有直接起动的三分之一，转矩也只有三分之一，所以只能空载或轻载起动。运行时必须是三角形接法的电动机才能这样用。

FR 串在绕组回路里，按电动机额定电流的 0.58 倍整定。

## 容易接错

KM3 的 A1 要接 KM2 的 **62**。如果接在 61 上，没有了互锁：按 SB3 换成三角形，一松手 KM3 又吸合，**三相短路**。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      SB3: 'ComplexSwitchBlackSprite',
      KM2: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      KM3: 'AcContactorSprite',
      M: 'AsyncMotorSprite',
    },
    wires: [
      ...STAR_DELTA,
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC KM1.53/NO', 'SB1.12/NC SB2.23/NO'],
      ...['SB2.24/NO KM1.A1', 'KM1.A1 KM1.54/NO', 'KM1.54/NO KM2.53/NO', 'KM2.53/NO SB3.11/NC'],
      ...['SB3.11/NC SB3.23/NO', 'SB3.12/NC KM2.61/NC', 'KM2.62/NC KM3.A1', 'SB3.24/NO KM3.61/NC'],
      ...['SB3.24/NO KM2.54/NO', 'KM3.62/NC KM2.A1', 'KM3.A2 KM2.A2', 'KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  schematic: {
    parts: { ...STAR_DELTA_PARTS, 'SB3 nc': 'button_nc', SB3: 'button_no', 'KM2 hold': 'contact_no' },
    sheet: `
      L1, L2, L3 |          | FR nc |          |        |        |
      QF         |          | SB1   |          |        |        |
      KM1 main   | KM2 main | SB2   | KM1 hold |        |        |
      FR         |          |       |          | SB3 nc | SB3    | KM2 hold
      M          |          |       |          | KM2 nc | KM3 nc |
      KM3 main   | PE       | KM1   |          | KM3    | KM2    |
                 |          | N     |          |        |        |`,
    wires: `${DRAWN_STAR_DELTA}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM1 hold.1
      SB2.2 - KM1 hold.2 - SB3 nc.1 - SB3.1 - KM2 hold.1
      SB2.2 - KM1.1
      SB3 nc.2 - KM2 nc.1
      KM2 nc.2 - KM3.1
      SB3.2 - KM2 hold.2
      SB3.2 - KM3 nc.1
      KM3 nc.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM3.2 - KM2.2`,
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, KM3 down, M forward'],
    ['SB3', 'KM1 down, KM2 down, KM3 up, M forward'],
    ['SB1', 'KM1 up, KM2 up, KM3 up, M stop'],
  ],
  mistake: [
    'KM2.62/NC KM3.A1',
    'KM2.61/NC KM3.A1',
    [
      ['QF, SB2', 'KM3 down, M forward'],
      ['SB3', 'QF off, M stop'],
    ],
  ],
  film: {
    wiring: {
      'L1 QF.1': 'KM1 供电，FR 串在绕组回路里，接 U1、V1、W1',
      'KM1.1/L1 KM2.1/L1': 'KM2 把绕组首尾相接：合上就是三角形',
      'KM2.2/T1 M.W2': 'W2 接 L1，U2 接 L2，V2 接 L3：错开一相，才是首尾相接',
      'KM2.2/T1 KM3.1/L1': 'KM3 把三个尾端短接在一起：合上就是星形',
      ...FILMED_STOP,
      'SB2.24/NO KM1.A1': 'KM1 自锁，一直供电',
      'KM2.53/NO SB3.11/NC': 'SB3 的常闭断开星形，常开接通三角形',
      'SB3.24/NO KM3.61/NC': 'KM2 和 KM3 互锁：同时吸合就是三相短路',
    },
    proof: ['按 SB2：星形起动，线路电流只有直接起动的三分之一', '转速升上来，按 SB3：换成三角形运行', '按 SB1：停'],
    mistake: ['KM3 的线圈接在 KM2 的 61 上，没有了互锁', '换成三角形后一松手，KM3 又吸合：三相短路'],
  },
}
