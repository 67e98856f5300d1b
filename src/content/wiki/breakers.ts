/*
 * Builds the study pages of breakers and isolating switches from three templates, one per
 * construction. A template holds the sentences its kind has in common and sets the page's own
 * phrases between them, while the terminal table follows from the number of poles. The phrases are
 * joined without separators, so their punctuation has to fit the place they land in. Changing a
 * template changes all pages made with it.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

type Poles = 1 | 2 | 3 | 4

/** Odd terminals stand above, even ones below; each pole switches the pair 1–2, 3–4 and so on. */
const terminals = (poles: Poles, loads: string): ComponentPage['terminals'] => {
  // Three poles give '1 3 5' for first = 1 and '2 4 6' for first = 2.
  const marks = (first: number) => Array.from({ length: poles }, (_, pole) => `${2 * pole + first}`).join(' ')
  return [
    [marks(1), '上端进线，接电源侧'],
    [marks(2), `下端出线，${loads}`],
  ]
}

interface Differs {
  purpose: string
  /** What its poles switch. */
  switches: string
  /**
   * Ends the row of the lower terminals after a comma, so it is a phrase without a full stop.
   */
  loads: string
  /**
   * The template's sentence on using the panel follows directly, so this must end with its own
   * full stop.
   */
  wiring: string
  /**
   * Comes last, after two faults that the whole kind shares.
   */
  fault: string
  /**
   * First of the cautions for both kinds of breaker, second for isolators, where the order of
   * switching comes first.
   */
  caution: string
}

/**
 * For the two breaker templates only; isolators have no release and say so instead.
 */
const TRIPPING = '过载时，双金属片受热弯曲，延时跳闸；短路时，电磁脱扣器瞬时跳闸。'
const RESET_ONCE = '跳闸后先查明原因再合闸；过载跳闸的，要等双金属片冷却才合得上。'

/**
 * The text tells the trainee that this kind shows a trip on the panel when a short circuit occurs
 * behind it.
 */
const miniature = (poles: Poles, { purpose, switches, loads, wiring, fault, caution }: Differs): ComponentPage => ({
  purpose,
  principle: `${switches}${TRIPPING}`,
  terminals: terminals(poles, loads),
  wiring: `${wiring}在面板上点一下合闸，再点一下分闸；它后面发生短路时会显示“跳闸”，改好接线再合。`,
  faults: ['一合就跳：线路短路，逐路断开查找。', '用一阵才跳：过载，或接线端松动发热。', fault],
  cautions: [caution, RESET_ONCE, '它保护的是导线：总跳闸时不能只换大一号的，导线会烧着。'],
})

/**
 * Unlike the miniature kind, these do not trip on the panel: a shorted wire is marked in orange
 * until it is put right. The page says so and sends the trainee to the other kind to practise
 * short circuits.
 */
const moulded = (poles: 3 | 4, { purpose, switches, loads, wiring, fault, caution }: Differs): ComponentPage => ({
  purpose,
  principle: `${switches}${TRIPPING}脱扣后手柄停在中间位置。`,
  terminals: terminals(poles, loads),
  wiring: `${wiring}在面板上点一下合闸，再点一下分闸；面板上的塑壳断路器不会自动跳闸，短路的导线会用橙色标出，直到改好；练习短路保护请用空气开关。`,
  faults: ['手柄在中间合不上：已经脱扣，先扳到“分”再合。', '接线端变色发热：螺钉松动，停电后紧固。', fault],
  cautions: [caution, RESET_ONCE, '垂直安装，电源接上端；额定电流不能大于导线的允许载流量。'],
})

/**
 * Leaves out both shared texts on tripping. What matters here is the order: breaker off before the
 * isolator, isolator on before the breaker.
 */
const isolator = (poles: 3 | 4, { purpose, switches, loads, wiring, fault, caution }: Differs): ComponentPage => ({
  purpose,
  principle: `${switches}它没有脱扣器，过载和短路都不会跳闸，只能用手操作；断开后有看得见的断口或可靠的“分”标志。`,
  terminals: terminals(poles, loads),
  wiring: `${wiring}在面板上点一下合闸，再点一下分闸。`,
  faults: ['触头发热变色：接触不良，或长期超过额定电流。', '拉开时电弧很大：带着负荷拉闸，属于误操作。', fault],
  cautions: [
    '不得带负荷操作。停电先断断路器，再拉隔离开关；送电先合隔离开关，再合断路器。',
    caution,
    '看见断口不等于无电，检修前仍要验电、上锁、挂牌。',
  ],
})

/**
 * For three-pole pages whose load is a motor or other three-phase equipment.
 */
const PHASE_LOSS = '三相电动机嗡嗡响：有一极接触不良造成缺相，立即断电。'
/**
 * Shared by the three four-pole pages, where the neutral runs through the fourth pole.
 */
const NEUTRAL_LOST = '220V 的灯特别亮或烧毁：中性线这一极接触不良，立即断开总开关。'

/**
 * The keys are component type names. The pole count passed in must agree with the terminal numbers
 * written in the wiring text: 4 gives 1 3 5 7 above and 2 4 6 8 below.
 */
export const breakers = {
  AirSwitchSprite: miniature(1, {
    purpose: '单极断路器，给单相照明或控制电路作过载和短路保护，也用来接通和断开这一路。',
    switches: '只有一个极，只断相线。',
    loads: '接灯、控制电路等负荷',
    wiring: '相线 L 接 1，从 2 引到负荷；中性线不经过它，直接接到负荷。',
    fault: '合闸后没有电：上端没有电源，或接线端松动。',
    caution: '它必须装在相线上。单独断中性线时，负荷虽停，线路仍带电。',
  }),
  Air2PSwitchSprite: miniature(2, {
    purpose: '两极断路器，常作家庭总开关，或用在要把相线、中性线一起断开的单相回路。',
    switches: '两个极用一个手柄联动，相线和中性线同时通断。',
    loads: '接同一路负荷的相线和中性线',
    wiring: '相线 L 接 1，中性线 N 接 3；从 2 引出相线，从 4 引出中性线，上下要对应。',
    fault: '灯特别亮、很快烧毁：两个进线端误接了两根相线，成了 380V。',
    caution: '出线的中性线只能供本回路使用，不要与别的回路混用。',
  }),
  Air3PSwitchSprite: miniature(3, {
    purpose: '三极断路器，给三相电动机等不用中性线的负荷作电源开关和短路保护。',
    switches: '三个极联动，三根相线同时通断；一相短路，三相一起跳开，避免缺相运行。',
    loads: '接接触器或三相负荷',
    wiring: 'L1、L2、L3 依次接 1、3、5，从 2、4、6 引到接触器的主触点。控制电路的相线也可从出线端引出。',
    fault: '电动机一起动就跳：短路，或瞬时脱扣类型选小了；电动机多用 D 型。',
    caution: '电动机的过载保护另用热继电器，不能只靠断路器。',
  }),
  Air4PSwitchSprite: miniature(4, {
    purpose: '四极断路器，用在三相四线供电、既有 380V 又有 220V 负荷的配电箱作总开关。',
    switches: '三根相线和中性线由一个手柄联动通断。',
    loads: '接三相负荷，第四极的出线接零排',
    wiring: 'L1、L2、L3、N 依次接 1、3、5、7，从 2、4、6、8 引出。实物上标有 N 的一极必须接中性线。',
    fault: NEUTRAL_LOST,
    caution: 'TN-C 系统的 PEN 线不得经过开关，不能接进第四极。',
  }),
  Isolation3PSwitchSprite: isolator(3, {
    purpose: '检修时把三相设备与电源可靠隔开，装在断路器或熔断器前面。',
    switches: '三把刀片联动，同时接通或断开三根相线。',
    loads: '接断路器或熔断器',
    wiring: 'L1、L2、L3 依次接 1、3、5，从 2、4、6 引到断路器。',
    fault: PHASE_LOSS,
    caution: '电源接上端，负荷接下端，这样拉开后刀片不带电。',
  }),
  Isolation4PSwitchSprite: isolator(4, {
    purpose: '检修时把三相四线的配电箱与电源可靠隔开，相线和中性线一起断开。',
    switches: '四个极联动，同时接通或断开三根相线和中性线。',
    loads: '接断路器，第四极的出线接零排',
    wiring: 'L1、L2、L3、N 依次接 1、3、5、7，从 2、4、6 引到断路器，从 8 引到零排。',
    fault: NEUTRAL_LOST,
    caution: 'PE 线和 PEN 线都不得经过开关。',
  }),
  CircuitBreaker3PSprite: moulded(3, {
    purpose: '三极塑壳断路器，电流和分断能力比小型断路器大，用作配电箱的分路开关和较大电动机的电源开关。',
    switches: '三个极联动，三根相线同时通断。',
    loads: '接三相负荷',
    wiring: 'L1、L2、L3 依次接 1、3、5，从 2、4、6 引到负荷；中性线不经过它。',
    fault: PHASE_LOSS,
    caution: '只供三相负荷。后面有 220V 负荷时，中性线另行引接，不得断开。',
  }),
  CircuitBreaker4PSprite: moulded(4, {
    purpose: '四极塑壳断路器，用作三相四线配电箱的总开关，分闸时连中性线一起断开。',
    switches: '四个极联动，三根相线和中性线同时通断。',
    loads: '接三相负荷，第四极的出线接零排',
    wiring: 'L1、L2、L3、N 依次接 1、3、5、7，从 2、4、6、8 引出，中性线接标有 N 的一极。',
    fault: NEUTRAL_LOST,
    caution: 'TN-C 系统的 PEN 线不得经过开关，要用三极的。',
  }),
} satisfies ComponentPages
