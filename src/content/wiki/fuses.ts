/*
 * Builds the study pages of fuses with one to four poles. A single template writes the principle,
 * the terminal rows and the common cautions, and takes the use, wiring and typical fault from the
 * page.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

interface Kind {
  /**
   * Follows a sentence saying that it protects against short circuits, so it starts with the
   * poles.
   */
  purpose: string
  /**
   * Must end with a full stop, as the panel's behaviour follows at once.
   */
  wiring: string
  fault: string
  caution: string
}

/** All poles are alike: odd numbers above, even ones below. */
const fuse = (poles: 1 | 2 | 3 | 4, { purpose, wiring, fault, caution }: Kind): ComponentPage => {
  // For two poles, first = 1 gives '1 3' and first = 2 gives '2 4'.
  const marks = (first: number) => Array.from({ length: poles }, (_, pole) => 2 * pole + first).join(' ')
  return {
    purpose: `电路的短路保护。${purpose}`,
    principle:
      '熔体是电路中最细弱的一段，短路电流一到，它先熔断，把故障切除；熔管里的石英砂负责灭弧。电流越大，断得越快。',
    terminals: [
      [marks(1), '上端，接电源'],
      [marks(2), '下端，接负载'],
    ],
    wiring: `${wiring}在面板上，后面短路而又没有更近的保护时，它显示“熔断”${poles > 1 ? '，各极一起断开（真实的只断短路的那几极）' : ''}；排除故障后点一下它，就换好了熔芯。`,
    faults: [fault, '换上又断：短路还在，或熔体选小了。', '熔座发热变色：熔芯没有插紧，或接线松动。'],
    cautions: [
      '先查原因，断电后再换同规格的熔芯，不能用铜丝代替。',
      '不能作电动机的过载保护：熔体要躲过起动电流，选得比额定电流大。',
      caution,
    ],
  }
}

/**
 * With more than one pole the wiring text also says that the panel opens all poles together,
 * unlike a real fuse; the single-pole page goes without that remark.
 */
export const fuses = {
  Fuse1PSprite: fuse(1, {
    purpose: '单极，装在一根相线上，常用于控制电路和单相支路。',
    wiring: '串联在相线上，1 接电源，2 接负载；中性线直接通过，不装熔断器。',
    fault: '后面全没电：用万用表分别量 1、2 对中性线的电压，1 有电、2 没电就是熔断了。',
    caution: '不要装在中性线上：它一断，设备停了，却仍然带电。',
  }),
  Fuse2PSprite: fuse(2, {
    purpose: '两极，常用于从两根相线取电的 380V 控制电路，也用在控制变压器的一次侧。',
    wiring: '两根相线分别从 1、3 进，从 2、4 引到控制电路。',
    fault: '控制电路没电：分别量两极的上下端，一极断了整个回路就不通。',
    caution: '单相 220V 电路只在相线上装单极的，不要用它把中性线也装上熔芯。',
  }),
  Fuse3PSprite: fuse(3, {
    purpose: '三极，常用于三相电动机的主电路，装在接触器前面。',
    wiring: '三根相线从 1、3、5 进，从 2、4、6 引到接触器。',
    fault: '电动机嗡嗡响、转不动：有一相熔断，立即断电，三只熔芯都要检查。',
    caution: '断一相会使电动机缺相运行而烧毁，所以后面还要有断相保护。',
  }),
  Fuse4PSprite: fuse(4, {
    purpose: '四极，可以把三相主电路和一路控制电路的熔芯装在一起。',
    wiring: '三根相线从 1、3、5 进，从 2、4、6 引出；控制电路的相线走 7、8。',
    fault: '主电路有电而按钮不起作用：多是控制电路那一极断了。',
    caution: '第四极不能接三相四线的中性线：它熔断后，各相电压不平衡，会烧坏 220V 电器。',
  }),
} satisfies ComponentPages
