/*
 * Builds the study pages of mains sockets. The two single-phase sockets are written out and share
 * constants for their terminals and two cautions. The two three-phase sockets go through a builder
 * that adds the faults and cautions common to motor loads. Throughout, PE is kept apart from the
 * neutral and from any switch, and texts added here should keep to that.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

/**
 * `as const` keeps the rows as pairs; otherwise they would be inferred as `string[]` and would not
 * fit `terminals`. The hole positions hold when facing the socket, so they appear mirrored from
 * behind, where the wires go in.
 */
const SINGLE_PHASE_TERMINALS = [
  ['L', '相线，面对插座的右孔'],
  ['N', '中性线，左孔'],
  ['PE', '保护线，上孔，用绿/黄双色线'],
] as const

/**
 * The danger comes through the appliance: with the neutral broken, its live side still reaches the
 * N terminal through the load, and a bridge from N to PE passes that on to the metal case.
 */
const EARTH_ONLY = '没有地线时，决不能把 PE 端子与 N 短接：中性线一断，电器外壳就带 220V。'
const REPLACE_DEAD = '更换插座先断开保护电器，并验明无电。'

/**
 * The caller supplies the four sections that differ and one `fault`, which is listed after the two
 * about phase order and a lost phase.
 */
const threePhase = (
  differs: Pick<ComponentPage, 'purpose' | 'principle' | 'terminals' | 'wiring'> & { fault: string },
): ComponentPage => {
  // `fault` is taken out before the spread; left in, it would travel along as a stray property of
  // the returned page.
  const { fault, ...page } = differs
  return {
    ...page,
    faults: [
      '电动机反转：相序不对，断电后对调任意两根相线。',
      '电动机嗡嗡响、不转：缺一相，立即关机并断开电源，查熔断器和插套。',
      fault,
    ],
    cautions: [
      '同一场所的三相插座相序要一致，否则设备换个插座就反转。',
      'PE 接上孔，不得与中性线相连，也不得经过开关。',
      '先关设备再插拔，不要带负荷拔插头。',
    ],
  }
}

/**
 * The three-phase pair differs in the neutral: four holes give only 380V between phases, while the
 * fifth adds 220V from a phase to N. That is why a flickering lamp is a fault of the second alone.
 */
export const sockets = {
  ReceptacleSprite: {
    purpose: '家里最常见的五孔插座，由一组两孔和一组三孔组成：两孔插台灯、充电器，三孔插带金属外壳的电器。',
    principle:
      '两组插孔在内部并联，只把固定线路接到插头上。三孔插头的 PE 脚接电器外壳，外壳漏电时，电流经 PE 流回，使保护电器跳闸。',
    terminals: SINGLE_PHASE_TERMINALS,
    wiring:
      '三根线一次接好，两组插孔同时有电。从漏电保护器的出线端引来 L 和 N，PE 从地排引来，不经过开关。在面板上，PE 端子接电源 E；接到带电的线上会提示“漏电”。',
    faults: [
      '两组孔都没电：保护电器跳闸，或 L、N 松脱。',
      '接着电器时，验电笔测左右两孔都亮：多为中性线断开。',
      '插头发热：插套松弛或超负荷，要更换插座。',
    ],
    cautions: [EARTH_ONLY, '不要把三脚插头的接地脚掰掉去插两孔。', REPLACE_DEAD],
  },
  Receptacle3Sprite: {
    purpose: '给带接地插头的单相电器供电，如冰箱、洗衣机、电热水器和手持电动工具。',
    principle:
      '插座本身不控制电路，只把三根固定线路接到插头上：相线和中性线供电，PE 接电器的金属外壳。外壳一旦漏电，电流经 PE 流回，保护电器跳闸。',
    terminals: SINGLE_PHASE_TERMINALS,
    wiring:
      '记住“左零右火上接地”。从漏电保护器的出线端引来 L 和 N，PE 从地排单独引来，不经过任何开关。在面板上，PE 端子要接到电源 E；错接到带电的线上，会提示“漏电”。',
    faults: [
      '插上电器不工作：先看保护电器是否跳闸，再查 L、N 是否松脱。',
      '插头发热、插座发黄：插套松了或超负荷，断电后更换插座。',
      '一用电就跳闸：电器漏电，或 N 与 PE 接在了一起。',
    ],
    cautions: [EARTH_ONLY, '插座回路要装不大于 30mA 的漏电保护器。', REPLACE_DEAD],
  },
  Receptacle4Sprite: threePhase({
    purpose: '给不用中性线的三相设备供电，如水泵、风机、砂轮机和三相电焊机。',
    principle: '三个孔接三根相线，两两之间是 380V；上孔接 PE，保护设备外壳。它没有中性线孔，取不出 220V。',
    terminals: [
      ['L1 L2 L3', '三根相线，黄、绿、红'],
      ['PE', '保护线，上孔，绿/黄双色线'],
    ],
    wiring:
      '三相电源经断路器和漏电保护器接 L1、L2、L3，PE 从地排直接引来。接好后先点动一下，看电动机的转向。在面板上，PE 端子接电源 E，接到相线上会提示“漏电”。',
    fault: '设备外壳麻手：PE 断开，立即停用，查地线。',
  }),
  Receptacle5Sprite: threePhase({
    purpose: '给既要 380V 又要 220V 的三相设备供电，如带照明和控制电路的机床、移动配电箱。',
    principle: '比四孔插座多一个中性线孔：相线之间是 380V，任一相线与中性线之间是 220V。PE 只保护外壳，平时没有电流。',
    terminals: [
      ['L1 L2 L3', '三根相线，黄、绿、红'],
      ['N', '中性线，淡蓝色'],
      ['PE', '保护线，上孔，绿/黄双色线'],
    ],
    wiring:
      '三根相线和 N 都从同一只四极漏电保护器的出线端引来，PE 从地排引来。N 与 PE 要分清，不能互换。在面板上，PE 端子接电源 E，接到带电的线上会提示“漏电”。',
    fault: '220V 的灯忽亮忽暗或烧毁：中性线断开，先断总开关再查。',
  }),
} satisfies ComponentPages
