/*
 * Builds the study pages of control relays, from which `toMarkdown` can make the displayed text.
 * Two builders hold the wording shared by a family of relays, and their arguments supply what
 * differs: the number of contact sets, the kind of coil, a few sentences. Relays that share too
 * little are written out whole. The builders run while the module loads, so the coils and builders
 * they use must stand above the exported map. Marks within a terminal row are separated by one
 * space, because `toMarkdown` turns each space into a list comma.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

/**
 * The part of a plug-in relay's page that depends on its coil. `plugIn` spreads these texts over
 * four sections, so a new coil needs no change to the contact wording.
 */
interface Coil {
  marks: string
  use: string
  /**
   * `plugIn` puts its sentence about the load straight after this text with nothing between, so it
   * has to end with a full stop.
   */
  wiring: string
  fault: string
  caution: string
}

/**
 * One constant serves both the two-set and the four-set AC relay, since their coil pins carry the
 * same marks. With no polarity to observe, it needs no parameters.
 */
const AC: Coil = {
  marks: '14/A1 13/A2',
  use: '交流线圈，不分极性',
  wiring: '线圈 14、13 接交流控制电源，电压与铭牌相符。在面板上得电显示“吸合”，接到直流上会提示“仅支持AC”。',
  fault: '嗡嗡响或抖动：电压偏低，或铁心没有吸牢。',
  caution: '交流线圈卡住不吸合时电流很大，会很快烧毁，听到异响要断电检查。',
}

/**
 * A function, because the two DC relays print different marks on the same pins: `dc('14/+',
 * '13/-')` gives the row `14/+ 13/-`. The positive mark comes first. The fixed texts speak of pin
 * 14 as plus and 13 as minus, so marks for other pins would contradict them.
 */
const dc = (plus: string, minus: string): Coil => ({
  marks: `${plus} ${minus}`,
  use: '24V 直流线圈，14 接正，13 接负',
  wiring:
    '线圈 14 接开关电源的 +V，13 接 −V。在面板上得电显示“吸合”；接反会提示“14正13负”，接到 220V 上会提示“仅支持DC”。',
  fault: '不吸合：极性接反，带指示灯和二极管的线圈反接后不工作。',
  caution: '由晶体管输出点驱动时，线圈两端要反并联续流二极管，否则断电时的高压会打坏输出点。',
})

/** Plug-in relays: every contact set has a common terminal, one that is closed at rest and one that closes. */
const plugIn = (sets: '两' | '四', kind: '交流' | '直流', coil: Coil): ComponentPage => ({
  purpose:
    sets === '两'
      ? `用一个${kind}信号控制两条互不相通的电路，或把小信号放大后去控制接触器。`
      : `用一个${kind}信号同时控制四条互不相通的电路，触点不够用时最常选它。`,
  principle: `线圈通电，${sets}组触点一起换边：COM 与 NC 断开，与 NO 接通；线圈断电，弹簧使它们返回。线圈与触点之间没有电的联系，所以可以用低电压控制高电压。`,
  terminals: [
    ...(sets === '两'
      ? ([
          ['9/COM 1/NC 5/NO', '第一组：公共端、常闭、常开'],
          ['12/COM 4/NC 8/NO', '第二组'],
        ] as const)
      : ([
          ['9/COM 1/NC 5/NO', '第一组：公共端、常闭、常开'],
          ['10/COM 2/NC 6/NO', '第二组'],
          ['11/COM 3/NC 7/NO', '第三组'],
          ['12/COM 4/NC 8/NO', '第四组'],
        ] as const)),
    [coil.marks, coil.use],
  ],
  wiring: `${coil.wiring}负载的电源接 COM，从 NO 引出就是得电接通，从 NC 引出就是得电断开。`,
  faults: [
    '吸合了负载却没电：线接到了 NC，或触点氧化。',
    coil.fault,
    '继电器发热、时好时坏：没有插到底座底部，压紧卡扣。',
  ],
  cautions: ['触点电流小，不能代替接触器带电动机。', coil.caution, '断开电源再插拔继电器。'],
})

/** Relays whose terminals say which contact set they belong to. */
const builtIn = (
  sets: '两' | '四',
  { purpose, wiring, fault }: Record<'purpose' | 'wiring' | 'fault', string>,
): ComponentPage => ({
  purpose,
  principle: `线圈通电，${sets}组触点一起换边：COM 与 NC 断开，与 NO 接通；断电后返回。触点没有主、辅之分，彼此互不相通。`,
  terminals: [
    ['A1 A2', '线圈，接控制电源'],
    ...Array.from({ length: sets === '两' ? 2 : 4 }, (_, at) => {
      // `at` counts from 0 while the printed marks count from 1. For `at` = 1 the row is `COM2 NC2
      // NO2` with 第二组. The first set takes the other branch, which also explains the order common,
      // closed, open; later rows rely on that order and give just the ordinal. `as const` makes
      // the result a readonly pair, the shape of a terminals row.
      const set = at + 1
      return [
        `COM${set} NC${set} NO${set}`,
        set === 1 ? '第一组：公共端、常闭、常开' : `第${'一二三四'[at]}组`,
      ] as const
    }),
  ],
  wiring: `${wiring}在面板上线圈得电显示“吸合”。`,
  faults: [
    '吸合了负载却没电：线接到了 NC，或触点氧化。',
    '反复吸合又释放：自己的常闭触点串进了线圈回路，面板上会提示“异常”。',
    fault,
  ],
  cautions: [
    '触点电流小，只接控制电路，不能代替接触器带电动机。',
    '线圈电压必须与铭牌相符，接高了会烧毁，接低了吸不牢。',
    '同一组的 NO 和 NC 不要接不同的电源：触点粘连时会短路。',
  ],
})

/**
 * The keys are the sprite names that panels give their devices. `satisfies` checks the pages but
 * keeps these exact keys in the type, where an annotation with `ComponentPages` would widen them
 * to any string. In the `plugIn` calls the word 交流 or 直流 and the coil are separate arguments that
 * the types do not tie together, so change both at once.
 */
export const relays = {
  IntermediateRelay1Sprite: builtIn('两', {
    purpose: '增加触点数量，或把按钮、传感器的小信号放大后去控制接触器。本型有两组转换触点。',
    wiring:
      '按钮或传感器控制线圈 A1、A2。要自锁，就把起动按钮两端分别接 COM1 和 NO1；第二组从 COM2 进，从 NO2 引到接触器线圈。',
    fault: '松开按钮就释放：自锁线接到了 NC1。',
  }),
  IntermediateRelay2Sprite: builtIn('四', {
    purpose: '一个信号要同时控制几条电路时使用。本型有四组转换触点，自锁、联锁、信号灯可以各用一组。',
    wiring:
      '按钮或传感器控制线圈 A1、A2。第一组作自锁，COM1、NO1 并联在起动按钮两端；其余各组从 COM 进，按需要从 NO 或 NC 引出。',
    fault: '动作的不是想要的那一路：COM 与 NO 不是同一组的编号。',
  }),
  IntermediateRelayAc8Sprite: plugIn('两', '交流', AC),
  IntermediateRelayAc14Sprite: plugIn('四', '交流', AC),
  IntermediateRelayDc8Sprite: plugIn('两', '直流', dc('14/A1+', '13/A2-')),
  IntermediateRelayDc14Sprite: plugIn('四', '直流', dc('14/+', '13/-')),
  SolidStateRelaySprite: {
    purpose: '没有触点的继电器，适合频繁通断，如温控器控制发热管。动作无声，没有电弧。',
    principle:
      'A1、A2 加上控制电压，内部光耦使晶闸管导通，1、2 之间接通；撤去控制电压，交流电流过零时关断。控制侧与负载侧之间没有电的联系。',
    terminals: [
      ['A1 A2', '控制输入，直流型要分正负'],
      ['1 2', '负载侧，串在负载的相线上'],
    ],
    wiring:
      '相线接 1，从 2 引到发热管，发热管另一端接 N。A1、A2 接温控器的固态输出。A1 接正，A2 接负。在面板上输入得电显示“吸合”；接反会提示“A1正A2负”，接到交流上会提示“仅支持DC”。',
    faults: [
      '没有控制信号，负载仍有电：晶闸管击穿，最常见。',
      '用一阵就失灵：散热不良，要装散热器、涂导热硅脂。',
      '输入有电不动作：正负接反，或电压与铭牌不符。',
    ],
    cautions: [
      '关断后仍有漏电流，负载端会麻手。严禁用作隔离电器，检修要拉开前面的隔离开关。',
      '过载和短路能力差，前面要装快速熔断器。',
      '额定电流要留足余量。',
    ],
  },
  SafetyRelay1Sprite: {
    purpose: '专管急停、安全门、光栅的继电器。一处触点粘连或断线，它仍能停机，并阻止再起动。',
    principle:
      '两个通道同时监视同一个急停按钮，都闭合才允许吸合，任何一个断开就释放。刚通电时和释放以后，两个通道都闭合也不会自己吸合，要按复位按钮。',
    terminals: [
      ['A1 A2', '电源'],
      ['S11 S12', '通道一，接急停的一对常闭触点'],
      ['S21 S22', '通道二，接急停的另一对常闭触点'],
      ['S34 S52', '复位回路，接复位按钮的常开触点'],
      ['13 14 23 24 33 34', '13–14、23–24、33–34 三路安全输出，吸合时闭合'],
      ['41 42', '常闭触点，只作信号用'],
    ],
    wiring:
      '安全输出串在接触器的线圈回路里。在面板上，急停可用“自锁按钮(双常闭)”，两对触点各接一个通道；POWER、CH1、CH2 三盏灯都亮，表示已经吸合。',
    faults: [
      '按住复位按钮，CH1、CH2 有一盏不亮：那个通道断线，或急停没有复位。',
      '通电后或急停复位后不起动：还要按一次复位按钮。',
    ],
    cautions: [
      '不得短接通道，也不得把两个通道并在同一对触点上。',
      '复位后只应允许起动，不能让设备自己转起来。',
      '急停和安全门要定期试验。',
    ],
  },
  LiquidLevelRelaySprite: {
    purpose: '按水位自动开停水泵，用于水箱供水或水池排水。',
    principle:
      '三根长短不同的探头伸进水里，利用水能导电来判断水位。水位低时 COM 与 NO 接通，水位高时 COM 与 NC 接通。两个水位之间保持原状，水泵不会频繁起动。',
    terminals: [
      ['A1 A2', '交流电源'],
      ['COM', '触点公共端'],
      ['NO', '缺水时与 COM 接通，用于供水'],
      ['NC', '水满时与 COM 接通，用于排水'],
    ],
    wiring:
      '供水：把 COM、NO 串在水泵接触器的线圈回路里，缺水就开泵，水满就停。排水改用 NC。在面板上探头已经接好，点一下就换成水满或缺水。',
    faults: [
      '水满不停：高水位探头结垢或断线。',
      '水泵频繁起停：高、低两根探头离得太近。',
      '没有电源时 COM 与 NC 相通，排水泵可能误动。',
    ],
    cautions: [
      '触点只控制接触器线圈，不能直接带水泵。',
      '探头只用于能导电的水，不能用于油类和可燃液体。',
      '水泵外壳接 PE，并装漏电保护器。',
    ],
  },
} satisfies ComponentPages
