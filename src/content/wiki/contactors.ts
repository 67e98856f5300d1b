/*
 * Builds the study pages of the AC contactors from one template. It supplies the main contacts,
 * the coil and the usual faults, and each page adds its auxiliary contacts and what they are used
 * for. Own terminals come after the three common rows, the own fault is second in its list and the
 * own caution last. The own wiring text stands between two full sentences, so it needs its own
 * full stop.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

/** All have the same main contacts and coil, and differ by what their auxiliary contacts are good for. */
const contactor = (
  differs: Pick<ComponentPage, 'purpose' | 'principle' | 'terminals' | 'wiring'> & { fault: string; caution: string },
): ComponentPage => ({
  purpose: differs.purpose,
  principle: differs.principle,
  terminals: [
    ['1/L1 3/L2 5/L3', '主触点（考试里称触头）进线，接电源侧'],
    ['2/T1 4/T2 6/T3', '主触点出线，接热继电器或电动机'],
    ['A1 A2', '线圈；两个 A2 在内部相通，接哪个都行'],
    ...differs.terminals,
  ],
  wiring: `三相电源经断路器接 1、3、5，从 2、4、6 引到负载。${differs.wiring}在面板上线圈得电会显示“吸合”，接到直流上会提示“仅支持AC”；没有得电时点它一下，就像用手把它压合一下。`,
  faults: [
    '不吸合：控制回路断线，停止按钮或热继电器的常闭触点没有复位。',
    differs.fault,
    '噪声大：短路环断裂、铁心有油污或电压偏低。',
    '断电不释放：主触点熔焊或铁心卡住。',
  ],
  cautions: [
    '它没有短路和过载保护，前面要装断路器或熔断器，后面配热继电器。',
    '线圈电压要按控制电路的电压订货，面板上不区分：220V 线圈误接 380V，几分钟就会烧毁。',
    differs.caution,
  ],
})

/**
 * The pages differ by contact: a normally open pair lies parallel to the start button and holds
 * the coil, as 13–14 do; a normally closed pair lies in the other contactor's coil circuit and
 * locks it out, as 21–22 do. The last type has both.
 */
export const contactors = {
  AcNoContactorSprite: contactor({
    purpose: '用小电流的按钮远距离通断电动机、电热等大电流负载，适合频繁操作。本型带一对常开辅助触点，常用来自锁。',
    principle:
      '线圈通电，铁心吸合，三对主触点和常开辅助触点一起闭合；线圈断电，弹簧使它们全部断开。停电后接触器释放，来电时不会自行起动，这就是失压保护。',
    terminals: [['13/NO 14/NO', '常开辅助触点，吸合时闭合']],
    wiring: '线圈串在停止按钮、起动按钮后面，13、14 并联在起动按钮两端，松手后线圈仍有电。',
    fault: '松开起动按钮就停：自锁线没接好。',
    caution: '辅助触点只能接控制电路，不能带主负载。',
  }),
  AcNcContactorSprite: contactor({
    purpose: '通断电动机等大电流负载。本型带一对常闭辅助触点，常用来与另一只接触器互锁，或在停机时点亮指示灯。',
    principle: '线圈通电，铁心吸合，三对主触点闭合，常闭辅助触点断开；线圈断电，主触点断开，常闭辅助触点重新闭合。',
    terminals: [['21/NC 22/NC', '常闭辅助触点，吸合时断开']],
    wiring: '互锁时，把 21、22 串在对方接触器的线圈回路里：这只吸合，那只就不能吸合。',
    fault: '吸合后马上释放、反复抖动：常闭触点误串在自己的线圈回路里。',
    caution: '它没有常开辅助触点，不能自锁；需要自锁时，选带常开辅助触点的型号。',
  }),
  AcContactorSprite: contactor({
    purpose:
      '通断电动机等大电流负载。本型带两对常开、两对常闭辅助触点，自锁、互锁和信号灯可以同时用，适合正反转和星形—三角形起动。',
    principle: '线圈通电，铁心吸合，常闭辅助触点断开，主触点和常开辅助触点闭合；线圈断电，全部返回原位。',
    terminals: [
      ['53/NO 54/NO 83/NO 84/NO', '53–54、83–84 两对常开辅助触点'],
      ['61/NC 62/NC 71/NC 72/NC', '61–62、71–72 两对常闭辅助触点'],
    ],
    wiring: '53、54 并联在起动按钮两端作自锁，61、62 串在对方线圈回路里作互锁，其余两对接指示灯。',
    fault: '松开起动按钮就停：自锁线没接好，或误接到常闭触点。',
    caution: '正反转必须互锁：两只同时吸合就是相间短路。',
  }),
} satisfies ComponentPages
