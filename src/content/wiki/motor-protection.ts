/*
 * Holds the study pages of devices that protect a motor from overload. Three electronic protectors
 * share a template, which describes the sensing, the main terminals and the common faults, and
 * takes supply, control contact and panel behaviour from the page. The thermal relay is written
 * out in full, as it works by heat and has a test button.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

interface Protector {
  /**
   * Follows the shared sentence on overload and phase loss, so it tells only what sets this type
   * apart.
   */
  purpose: string
  /**
   * Added after the two main circuit rows, in which 6, 5, 4 answer to 1, 2, 3 in that order.
   */
  terminals: ComponentPage['terminals']
  wiring: string
  /**
   * Continues a sentence that has already begun with the words for 'on the panel'.
   */
  panel: string
  fault: string
  caution: string
}

/** Three kinds that watch the motor alike and differ in their supply and their contact. */
const protector = ({ purpose, terminals, wiring, panel, fault, caution }: Protector): ComponentPage => ({
  purpose: `保护三相电动机，过载和断相都管。${purpose}`,
  principle:
    '内部的互感器分别检测三相电流。有一相没有电流，就判为断相；电流超过整定值一段时间，就判为过载。随后控制触点断开，接触器失电，电动机停下。',
  terminals: [
    ['1 2 3', '主电路进线，接接触器的出线'],
    ['6 5 4', '主电路出线，依次与 1、2、3 相通，接电动机'],
    ...terminals,
  ],
  wiring: `${wiring}旋钮调到电动机的额定电流。实物多是把三根电动机线分别穿过三个孔，面板上画成端子。在面板上，${panel}`,
  faults: ['一起动就跳：整定电流太小，或电源缺相。', '过载了不动作：整定电流太大，或触点没有串进线圈回路。', fault],
  cautions: [
    '它不能代替短路保护，前面要有断路器或熔断器。',
    '跳开后触点可能自己复位，所以要用按钮自锁起动，不要用旋钮开关直接控制。',
    caution,
  ],
})

/**
 * The contact decides what a lost working supply does. The normally closed type stays closed, so
 * the motor runs on unprotected; the normally open type opens and the contactor drops out. Hence
 * the latter must be fed from a point ahead of the contactor, or it would wait for its own
 * contact.
 */
export const motorProtection = {
  ThermalRelaySprite: {
    purpose: '电动机的过载保护。电动机长时间超过额定电流时，它断开接触器的线圈，使电动机停下。',
    principle:
      '主电路的电流流过热元件，过载时双金属片慢慢受热弯曲，推动触点：常闭触点断开，常开触点闭合。它有热惯性，躲得过起动电流，但对短路来不及反应。',
    terminals: [
      ['1/L1 3/L2 5/L3', '主电路进线，接接触器的出线'],
      ['2/T1 4/T2 6/T3', '主电路出线，接电动机'],
      ['95/NC 96/NC', '常闭触点，串联在接触器线圈回路里'],
      ['97/NO 98/NO', '常开触点，可接故障指示灯'],
    ],
    wiring:
      '热元件串在接触器和电动机之间，95、96 必须串进线圈回路，否则它动作了电动机也不会停。旋钮调到电动机的额定电流。在面板上点一下红色的测试按钮，模拟过载动作；再点一下复位。',
    faults: [
      '一起动就动作：整定值太小，起动时间太长或起动太频繁。',
      '按起动按钮没有反应：动作后没有复位，95、96 不通。',
      '过载了不动作：整定值太大，或热元件已经损坏。',
    ],
    cautions: [
      '它不能作短路保护，前面要有断路器或熔断器。',
      '动作后等几分钟冷却，查明原因再复位，不能靠调大整定值来应付。',
      '用转换开关直接控制时要选手动复位，否则冷却后电动机会自己转起来。',
    ],
  },
  MotorIntegratedProtectorNcSprite: protector({
    purpose: '本型要接工作电源，输出是常闭触点：平时接通，出故障才断开。',
    terminals: [
      ['A1 A2', '工作电源，电压看铭牌'],
      ['NC1 NC2', '常闭触点，串联在接触器线圈回路里'],
    ],
    wiring: 'A1、A2 接控制电源，NC1、NC2 与停止按钮串联。',
    panel: 'A1、A2 得电后显示“运行”，点一下模拟“过载”，再点恢复；少一相显示“断相”，直到下一次正常起动。',
    fault: '断相不跳：A1、A2 没有电。本型失去工作电源时触点仍然接通，电动机照转，却没有保护。',
    caution: 'A1、A2 的电压要与铭牌相符，接错会烧毁保护器。',
  }),
  MotorIntegratedProtectorNoSprite: protector({
    purpose: '本型要接工作电源，输出是常开触点：得电并且正常时才闭合，断电或出故障就断开。',
    terminals: [
      ['A1 A2', '工作电源，电压看铭牌'],
      ['NO1 NO2', '常开触点，串联在接触器线圈回路里'],
    ],
    wiring: 'A1、A2 要接在接触器前面一直有电的地方，NO1、NO2 与停止按钮串联。',
    panel: 'A1、A2 得电后显示“运行”，点一下模拟“过载”，再点恢复；少一相显示“断相”，直到下一次正常起动。',
    fault: '接触器吸不上：先查 A1、A2 有没有电。接到了接触器后面，就永远等不到电。',
    caution: '用它换下常闭型时，不要漏接 A1、A2：没有工作电源，触点不会闭合。',
  }),
  MotorIntegratedProtectorNcJd8Sprite: protector({
    purpose: '本型没有单独的工作电源端子，只有一对常闭触点，接线最简单。',
    terminals: [['NC1 NC2', '常闭触点，串联在接触器线圈回路里']],
    wiring: 'NC1、NC2 像热继电器的常闭触点一样，与停止按钮、线圈串联。',
    panel: '点一下模拟“过载”，触点断开，再点恢复；少一相显示“断相”，直到下一次正常起动。',
    fault: '接触器吸不上：NC1、NC2 之间不通，或保护还没有复位。',
    caution: 'NC1、NC2 只是一对触点，要与线圈串联；直接接到电源两端，就是短路。',
  }),
} satisfies ComponentPages
