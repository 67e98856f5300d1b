/*
 * Data for three lamps switched together by a contactor that a time switch controls. The lamp
 * current goes through QF and the main contacts of KM, one phase per lamp, while KT carries just
 * the coil current. In the proof a click on KT stands in for the set time, and a second click for
 * switching off.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING } from '#content/exercises/starter.ts'

/**
 * The info text calls both line terminals of KT L, so the wires use numbers: #1 is the incoming
 * line, #4 the outgoing one and #2 the neutral. The drawing shows KT as a plain two-pin switch, so
 * #2 has no counterpart there. In the mistake KM.A1 is fed from #1, which is live as soon as QF
 * closes, so toggling KT changes nothing.
 */
export const streetLamps: ExerciseSource = {
  key: 'common-street-lamps',
  type: 1,
  title: '时控开关控制路灯',
  desc: '时控开关只带接触器线圈，三路灯由接触器通断。',
  level: 2,
  info: `
## 任务

到了设定的时间，时控开关 KT 使接触器 KM 吸合，三路灯 EL1、EL2、EL3 同时亮。练习时不用等钟点，点一下 KT 就接通。

## 怎么接

- 主电路：QF 的 2、4、6 → KM 主触头 → 三路灯，每路接**不同的相**。灯的另一端接 N。
- KT 左边是**进线**：L 接 QF 的 2，N 接中性线。
- KT 右边的 L 是**出线**，接 KM 的 A1；A2 接 N。

## 为什么

灯多了，合闸冲击电流很大，会烧坏时控开关的小触点，所以让它只通断线圈。三路灯分接三相，负荷才平衡。

## 容易接错

A1 要接 KT **出线**的 L。如果接在进线的 L 上，KT 就不起作用：合上 QF，**白天黑夜灯都亮**。

灯灭时 KT 随时会自动送电。换灯前断开 QF，并验电。金属灯杆要接 PE，每个灯单独装熔断器。

${BEFORE_WIRING}`,
  panel: {
    supplies: ['L1', 'L2', 'L3', 'N'],
    devices: {
      QF: 'Air3PSwitchSprite',
      KT: 'TimeSwitchSprite',
      KM: 'AcContactorSprite',
      EL1: 'LampSprite',
      EL2: 'LampSprite',
      EL3: 'LampSprite',
    },
    wires: [
      ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'QF.2 KM.1/L1', 'QF.4 KM.3/L2', 'QF.6 KM.5/L3'],
      ...['KM.2/T1 EL1.L', 'KM.4/T2 EL2.L', 'KM.6/T3 EL3.L', 'QF.2 KT.#1', 'KT.#4 KM.A1', 'KT.#2 EL3.N'],
      ...['EL3.N EL2.N', 'EL2.N EL1.N', 'EL1.N KM.A2', 'KM.A2 N'],
    ],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM main': 'main_contact',
      EL1: 'lamp',
      EL2: 'lamp',
      EL3: 'lamp',
      KT: 'spst_switch',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 |     |     |
      QF         |     |     | KT
      KM main    |     |     | KM
      EL1        | EL2 | EL3 |
      N          |     |     |`,
    wires: `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM main.1/2/3
      KM main.4 - EL1.1
      KM main.5 - EL2.1
      KM main.6 - EL3.1
      EL1.2 - N
      EL1.2 - EL2.2 - EL3.2 - KM.2
      QF.4 - KT.1
      KT.2 - KM.1`,
  },
  proof: [
    ['QF', 'KM up, EL1 off, EL2 off, EL3 off'],
    ['KT', 'KM down, EL1 on, EL2 on, EL3 on'],
    ['KT', 'KM up, EL1 off, EL2 off, EL3 off'],
  ],
  mistake: [
    'KT.#4 KM.A1',
    'KT.#1 KM.A1',
    [
      ['QF', 'KM down, EL1 on'],
      ['KT', 'KM down, EL1 on'],
    ],
  ],
  film: {
    wiring: {
      'L1 QF.1': '三路灯分接三相：负荷才平衡',
      'QF.2 KT.#1': '时控开关的触点小，只让它通断接触器的线圈',
      'KT.#4 KM.A1': '去线圈的线接出线 L：到了时间才有电',
      'KT.#2 EL3.N': '灯、线圈和时控开关的中性线接在一起',
    },
    proof: ['合上 QF：时间没到，灯不亮', '点一下 KT，代替到点：KM 吸合，三路灯一起亮', '再点一下，代替天亮：自动关灯'],
    mistake: ['线圈接在时控开关的进线上', '时控开关不起作用：白天黑夜灯都亮'],
  },
}
