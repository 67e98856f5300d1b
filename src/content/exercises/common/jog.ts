/*
 * Data for an exercise in which a motor turns only while SB is held. One circuit is described
 * twice: panel.wires joins device terminals, while schematic joins numbered pins of drawn symbols,
 * so a wiring change has to be made in both. Each proof row pairs an action with the states
 * expected after it, and film holds one caption per proof row.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, MOTOR_SUPPLY } from '#content/exercises/starter.ts'

/**
 * Nothing bridges SB, so letting go cuts KM.A1 and the contactor drops out; in the proof, KM down
 * means pulled in and KM up means released. The mistake replaces its first wire, spelled as in
 * panel.wires, by its second. SB.23 is already fed from QF.2, so closing QF alone energises KM.A1
 * through it and the motor runs.
 */
export const jog: ExerciseSource = {
  key: 'common-jog',
  type: 1,
  title: '点动控制',
  desc: '按住按钮电动机转，松手就停。',
  level: 1,
  info: `
## 任务

按住 SB，电动机 M 转动；松手，电动机停止。用来对刀、调整位置、试转向。

## 怎么接

- 先接主电路：电源 → QF → KM 主触头 → 电动机，外壳接 PE。
- 再接控制电路：QF 的 2 → SB 常开 23、24 → KM 线圈 A1，A2 接 N。

## 为什么

电动机的大电流走主触头，手按的按钮只通过线圈的小电流。点动每次时间很短，可以不装热继电器；连续运转的要装。

## 容易接错

去线圈的线要接在 SB 的 24 上。如果接在进线的 23 上，不用按按钮，**一合闸电动机就转**，站在机器旁的人会受伤。

第一次送电前，先看清机器周围没有人。${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      M: 'ThreePhaseMotorSprite',
      SB: 'ComplexSwitchGreenSprite',
    },
    wires: [
      ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5'],
      ...['QF.2 KM.1/L1', 'QF.4 KM.3/L2', 'QF.6 KM.5/L3'],
      ...['KM.2/T1 M.U', 'KM.4/T2 M.V', 'KM.6/T3 M.W', 'E M.PE'],
      ...['QF.2 SB.23/NO', 'SB.24/NO KM.A1', 'KM.A2 N'],
    ],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM main': 'main_contact',
      M: 'motor_3phase',
      SB: 'button_no',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 |
      QF         |
      KM main    | SB
      M          | KM
      PE         | N`,
    wires: `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM main.1/2/3
      KM main.4/5/6 - M.1/2/3
      PE - M.4
      QF.4 - SB.1
      SB.2 - KM.1
      KM.2 - N`,
  },
  proof: [
    ['QF', 'KM up, M stop'],
    ['press SB', 'KM down, M forward'],
    ['release SB', 'KM up, M stop'],
  ],
  mistake: ['SB.24/NO KM.A1', 'SB.23/NO KM.A1', [['QF', 'KM down, M forward']]],
  film: {
    wiring: {
      'L1 QF.1': '主电路走大电流，由 KM 的主触头通断',
      'E M.PE': '外壳接 PE：万一漏电，保护能跳闸',
      'QF.2 SB.23/NO': '按钮只管线圈的小电流：按住才通',
    },
    proof: ['合上 QF：没有按按钮，电动机不转', '按住 SB：KM 吸合，电动机转', '松手：马上停'],
    mistake: ['线圈接在按钮的进线 23 上', '不用按按钮，一合闸电动机就转'],
  },
}
