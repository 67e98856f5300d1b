/*
 * Builds the study pages of residual-current devices by pole count. One builder holds the common
 * account: the device compares outgoing with returning current and trips on a difference. The four
 * entries add which conductors pass through, and the mistake typical of that form. Those mistakes
 * follow from one rule: a neutral that bypasses the device makes the currents unequal, so an
 * ordinary load trips it.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

interface Kind {
  purpose: string
  terminals: ComponentPage['terminals']
  /**
   * Stands before the common sentences of the wiring section and is joined without a separator, so
   * it must end with a full stop; `purpose` is appended at the end of its section instead.
   */
  wiring: string
  fault: string
  caution: string
}

/**
 * `fault` lands between the two common faults and `caution` after the common cautions, so each is
 * a single list item and must not contain a line break.
 */
const residualCurrent = ({ purpose, terminals, wiring, fault, caution }: Kind): ComponentPage => ({
  purpose: `设备外壳漏电或有人触到相线时自动跳闸。本型也管短路；有的产品只管漏电，前面要另装断路器。${purpose}`,
  principle:
    '它比较流出去和流回来的电流。正常时两者相等；有电流经外壳或人体流入大地，两者就不相等，差值达到动作电流（防触电用 30mA），立即脱扣。',
  terminals,
  wiring: `${wiring}PE 线不能从它里面穿过。在面板上点一下合闸、分闸；短路、相线碰到 E，或经过它的中性线在出线侧碰到 E，都显示“跳闸”；负载接在 L 和 E 之间只提示“漏电”，中性线没有经过它时看不出错，真实的它都会跳闸。`,
  faults: ['一合就跳：线路或电器漏电，逐路断开查找。', fault, '通着电按试验按钮却不跳：立即停用更换。'],
  cautions: ['每月在通电时按一次试验按钮。', '一手摸相线、一手摸中性线时它不会跳，不能因此大意。', caution],
})

export const residualCurrentDevices = {
  Rcd1PNSprite: residualCurrent({
    purpose: '1P+N 型占的位置小，用于单相支路，如插座回路。',
    terminals: [
      ['1 2', '相线，1 进 2 出'],
      ['N', '中性线，上端进，下端出'],
    ],
    wiring: '电源从上端的 1 和 N 进，负载接下端的 2 和 N，两根线都要经过它。',
    fault: '一用电就跳：负载的中性线没有接到它的出线 N 上，或与 PE 碰在一起。',
    caution: '面板上分闸只断相线，N 一直相通；有的真实产品也这样，检修前要验电。',
  }),
  Rcd2PSprite: residualCurrent({
    purpose: '2P 型把相线和中性线同时断开，用于单相进线和重要的单相支路。',
    terminals: [
      ['1 3', '进线，接相线和中性线'],
      ['2 4', '出线，依次与 1、3 对应'],
    ],
    wiring: '相线 1 进 2 出，中性线 3 进 4 出；产品标有 N 的，中性线必须接标 N 的一极。',
    fault: '一用电就跳：负载的中性线借用了别的回路，或与 PE 碰在一起。',
    caution: '出线侧的中性线不能再接地，也不能与别的回路共用。',
  }),
  Rcd3PSprite: residualCurrent({
    purpose: '3P 型没有中性线，只用于三相电动机这类三相三线的负载。',
    terminals: [
      ['1 3 5', '进线，接三根相线'],
      ['2 4 6', '出线，接负载'],
    ],
    wiring: '三根相线从 1、3、5 进，从 2、4、6 引到接触器和电动机。',
    fault: '后面接了一盏 220V 的灯就跳：灯的中性线没有经过它，电流对不上。',
    caution: '带有 220V 负载的三相四线电路要用 4P 型，不能用它代替。',
  }),
  Rcd4PSprite: residualCurrent({
    purpose: '4P 型让三根相线和中性线都经过，用于既有 380V 又有 220V 负载的电路。',
    terminals: [
      ['1 3 5 7', '进线，接三根相线和中性线'],
      ['2 4 6 8', '出线，依次与 1、3、5、7 对应'],
    ],
    wiring: '三根相线走前三极，中性线 7 进 8 出；产品标有 N 的，中性线必须接标 N 的一极。',
    fault: '三相电动机正常，一开照明就跳：照明的中性线没有接到它的 8 上。',
    caution: '中性线要接牢：它松脱后各相电压不平衡，会烧坏 220V 电器。',
  }),
} satisfies ComponentPages
