/*
 * Data for a star-delta start in which a timer makes the changeover. It uses the same main circuit
 * and common parts as the manual version, but the contacts of KT take the place of the second
 * start button. SB2 energises KM1 and KT together, KM1 holds both, and KT's common terminal then
 * feeds either the star or the delta branch. SB1 breaks the supply to all of them.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, FILMED_STOP, MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import { DRAWN_STAR_DELTA, STAR_DELTA, STAR_DELTA_PARTS } from './star-delta.ts'

/**
 * KT.8 feeds KT.5 until the delay ends and KT.6 afterwards. KM2 waits for KM3.61-62 to close
 * again, so star opens before delta closes. KM2 needs no holding contact, because KT stays
 * energised through KM1. The '5 s' proof step is a wait, not a press. In the mistake KM2.2 goes to
 * U2, which KM2.4 also feeds, and W2 is left open: in star one winding carries nothing and the
 * motor stands still, and after 5 s KM2 joins L1 to L2 and trips QF.
 */
export const starDeltaByTimer: ExerciseSource = {
  key: 'common-star-delta-by-timer',
  type: 1,
  title: '自动星三角起动',
  desc: '时间继电器到时间，自动从星形换成三角形。',
  level: 5,
  info: `
## 任务

按 SB2，电动机接成星形起动，5 秒后自动换成三角形运行。按 SB1 停止。

## 怎么接

- 主电路：KM1 经 FR 送电到 U1、V1、W1。
- KM3 把 W2、U2、V2 接在一起，是**星形**；KM2 把 L1、L2、L3 送到 W2、U2、V2，是**三角形**。
- KM1 自锁以后，KM1 线圈和 KT 线圈同时得电；KT 的公共端 8 也接在这里。
- KT 的 **5**（延时常闭）→ KM2 常闭 → KM3 线圈。
- KT 的 **6**（延时常开）→ KM3 常闭 → KM2 线圈。

## 为什么

时间到，KT 从 5 换到 6：KM3 先释放，它的常闭合上以后，KM2 才能吸合。时间要设到转速接近额定，太短起不到降流的作用，太长电动机会发热。

FR 串在绕组回路里，按电动机额定电流的 0.58 倍整定。

## 容易接错

KM2 的 2 接 **W2**，4 接 U2，6 接 V2。如果把 2 也接到 U2 上，星形时**缺相转不动**，换成三角形就短路跳闸。接线后先对照端子标记查一遍，不要凭线的长短去接。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KT: 'OnDelayTimeRelaySprite',
      KM2: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      KM3: 'AcContactorSprite',
      M: 'AsyncMotorSprite',
    },
    wires: [
      ...STAR_DELTA,
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC KM1.53/NO', 'SB1.12/NC SB2.23/NO'],
      ...['SB2.24/NO KT.8/COM', 'KT.8/COM KT.2/A1', 'KT.2/A1 KM1.54/NO', 'KM1.54/NO KM1.A1'],
      ...['KT.5/NC KM2.61/NC', 'KM2.62/NC KM3.A1', 'KT.6/NO KM3.61/NC', 'KM3.62/NC KM2.A1'],
      ...['KM3.A2 KM2.A2', 'KM2.A2 KT.7/A2', 'KT.7/A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  schematic: {
    parts: {
      ...STAR_DELTA_PARTS,
      KT: 'on_delay_time_coil',
      'KT nc': 'on_delay_contact_nc',
      'KT no': 'on_delay_contact_no',
    },
    sheet: `
      L1, L2, L3 |          | FR nc |          |        |
      QF         |          | SB1   |          |        |
      KM1 main   | KM2 main | SB2   | KM1 hold |        |
      FR         |          |       |          | KT nc  | KT no
      M          |          |       |          | KM2 nc | KM3 nc
      KM3 main   | PE       | KM1   | KT       | KM3    | KM2
                 |          | N     |          |        |`,
    wires: `${DRAWN_STAR_DELTA}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM1 hold.1
      SB2.2 - KM1 hold.2 - KT nc.1 - KT no.1
      SB2.2 - KM1.1
      KM1 hold.2 - KT.1
      KT nc.2 - KM2 nc.1
      KM2 nc.2 - KM3.1
      KT no.2 - KM3 nc.1
      KM3 nc.2 - KM2.1
      KM1.2 - N
      KM1.2 - KT.2 - KM3.2 - KM2.2`,
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, KM3 down, M forward'],
    ['5 s', 'KM1 down, KM2 down, KM3 up, M forward'],
    ['SB1', 'KM1 up, KM2 up, KM3 up, M stop'],
  ],
  mistake: [
    'KM2.2/T1 M.W2',
    'KM2.2/T1 M.U2',
    [
      ['QF, SB2', 'M stop'],
      ['5 s', 'QF off, M stop'],
    ],
  ],
  film: {
    wiring: {
      'L1 QF.1': 'KM1 供电，经过 FR 接到绕组的首端 U1、V1、W1',
      'KM1.1/L1 KM2.1/L1': 'KM2 吸合，绕组首尾相接：就是三角形',
      'KM2.2/T1 M.W2': 'KM2 的 2、4、6 依次接 W2、U2、V2：接错会短路',
      'KM2.2/T1 KM3.1/L1': 'KM3 吸合，三个尾端短接在一起：就是星形',
      ...FILMED_STOP,
      'SB2.24/NO KT.8/COM': 'KM1 自锁供电，KT 同时开始计时',
      'KT.5/NC KM2.61/NC': 'KT 先接通 5，KM3 成星形；到时间换到 6，KM2 成三角形',
      'KT.6/NO KM3.61/NC': '互锁：KM3 断开以后 KM2 才能吸合，否则短路',
    },
    proof: ['按 SB2：星形起动，线路电流只有直接起动的三分之一', '5 秒到：自动换成三角形运行', '按 SB1：停'],
    mistake: ['W2 的线接到了 U2 上', '星形时缺相转不动，换成三角形就短路跳闸'],
  },
}
