/*
 * Holds the study pages of devices that stop or watch a machine. The two light curtains share a
 * template for principle, terminals and basic wiring, while the hoist's limit switch is written
 * out in full, since it breaks the power lines themselves.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

interface Curtain {
  purpose: string
  /**
   * Closes the principle: whether a free light path means contact or no contact.
   */
  output: string
  /**
   * Closes the wiring text, after the tap that puts a hand into the light.
   */
  panel: string
  /**
   * Given whole by each page, because the same event means opposite things for the two kinds.
   */
  faults: readonly string[]
  cautions: readonly string[]
}

const lightCurtain = ({ purpose, output, panel, faults, cautions }: Curtain): ComponentPage => ({
  purpose,
  principle: `发射器射出一排看不见的红外光，对面的接收器逐束检查。只要有一束被挡住，输出就翻转。${output}`,
  terminals: [
    ['+ -', '工作电源，24V 正极和负极'],
    ['COM-', 'NPN 输出的公共端，接 24V 负极'],
    ['COM+', 'PNP 输出的公共端，接 24V 正极'],
    ['NPN', '与 COM- 配成一对触点'],
    ['PNP', '与 COM+ 配成一对触点'],
  ],
  wiring: `+、- 接开关电源，再按 PLC 的输入类型选用一路输出。在面板上得电后光束亮起；点一下，模拟手伸进去，再点一下收回。${panel}`,
  faults,
  cautions,
})

/**
 * The normally closed curtain opens when blocked and also when its supply fails, so the machine
 * stops either way. The normally open one closes only when blocked, so a lost supply looks like a
 * free path; its page therefore rules out guarding people.
 */
export const machineGuards = {
  LimitSwitch2Sprite: {
    purpose: '装在电动葫芦上，吊钩升到最高或降到最低时，直接切断主电路，防止冲顶和钢丝绳放完反卷。',
    principle:
      '导绳器碰到挡块，推动杠杆，断开这个方向的两根相线，电动机立即停下；相反方向仍然接通，可以反向开出来。它断的是动力线，所以叫“断火”，接触器触点粘住了它也能停车。',
    terminals: [
      ['进1 进2', '两根相线的进线'],
      ['上1 上2', '引到上升接触器'],
      ['下1 下2', '引到下降接触器'],
      ['PE', '外壳的保护线'],
    ],
    wiring:
      '三根相线中的两根接进1、进2，第三根直接通过；上1、上2接上升接触器的进线，下1、下2接下降接触器的进线。在面板上每点一下，依次为上限位、正常、下限位、正常；到了上限位，上1、上2断开。',
    faults: [
      '到顶不停：相序接反，上升变成了下降，限位断错了方向。',
      '一个方向不能动：杠杆没有回位，或触点烧坏。',
      '触点烧黑：平时总用它来停车。',
    ],
    cautions: [
      '它是最后一道保护，平时要在到达限位前用按钮停车。',
      '每班开工前空载试一次上限位。',
      '换过电源线或电动机线，要重新核对升降方向。',
    ],
  },
  GratingNcSprite: lightCurtain({
    purpose: '装在冲床、剪板机等机器的危险区前面，手一伸进去，机器就停。',
    output: '本型是常闭型：光路畅通时输出接通，被挡住或断电时断开。',
    panel: '光束被挡住时，两路输出都断开。',
    faults: [
      '没有人挡也停机：镜面有油污，或两边没有对正。',
      '手伸进去不停：立即停用机器，检查输出是否真的串在停机回路里。',
      '上电后没有输出：COM 端没有接电源。',
    ],
    cautions: [
      '保护人身要用有安全认证的光幕，配安全继电器，不能只靠普通 PLC。',
      '离危险点要有足够的距离，保证手到达以前机器已经停住。',
      '它不能代替断电：检修、换模具时要停电、上锁。',
    ],
  }),
  GratingNoSprite: lightCurtain({
    purpose: '发现有物体穿过一个平面，用于计数、测量高度，或在有人经过时接通提示。',
    output: '本型是常开型：光路畅通时输出断开，被挡住时才接通。',
    panel: '光束被挡住时，两路输出接通。',
    faults: [
      '没有物体也有信号：镜面有油污，或两边没有对正。',
      '有物体没有信号：COM 端没有接电源，或物体比光束的间隔还小。',
      '信号时有时无：支架振动，光束对不准。',
    ],
    cautions: [
      '不能用来保护人身：断线、断电时它没有信号，机器不会停；要用常闭型。',
      '避免阳光和电焊弧光直射接收器。',
      '两组装在一起时，要防止光束互相照到。',
    ],
  }),
} satisfies ComponentPages
