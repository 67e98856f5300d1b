/*
 * Builds the study pages of a clock-driven switch and two eight-pin time relays. The relays share
 * a builder, because their pins are the same and only the behaviour of the delayed contact
 * differs. The clock switch works by time of day and has other terminals, so it stands alone.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

/**
 * `delayed` is woven into the row for pins 8, 6 and 5, `fault` and `caution` each become the
 * middle item of their list, and the remaining three sections pass through `...page` unchanged.
 */
const timeRelay = ({
  delayed,
  fault,
  caution,
  ...page
}: Pick<ComponentPage, 'purpose' | 'principle' | 'wiring'> &
  Record<'delayed' | 'fault' | 'caution', string>): ComponentPage => ({
  ...page,
  terminals: [
    ['2/A1 7/A2', '线圈电源'],
    ['8/COM 6/NO 5/NC', `延时触点：${delayed}`],
    ['1/COM 3/NO 4/NC', '瞬动触点，随线圈立即换边'],
  ],
  faults: ['到时间不动作：线圈电压不对，或线接到了瞬动触点上。', fault, '延时不准：设定的单位是秒还是分，先看清楚。'],
  cautions: [
    '同样是八脚的时间继电器，触点功能并不都一样，接线前看外壳上的接线图。',
    caution,
    '触点只接控制电路，不能直接带电动机。',
  ],
})

/**
 * Set to 10 seconds, the on-delay relay closes 8–6 ten seconds after the coil is energised and
 * opens it at once when the coil drops. The off-delay relay closes 8–6 at once and opens it ten
 * seconds after the coil drops. Pins 1, 3 and 4 follow the coil without delay in both.
 */
export const timers = {
  TimeSwitchSprite: {
    purpose: '按设定的钟点自动开关，用于路灯、广告灯、鱼缸和定时抽水。',
    principle:
      '内部时钟走到设定的“开”时间，继电器吸合，进线与出线接通；走到“关”时间就断开。它靠进线的 L、N 供电，停电时由电池保持走时。',
    terminals: [
      ['L', '左边是进线，接电源相线；右边是出线，接负载'],
      ['N', '左边是进线，接电源中性线；右边是出线，接负载'],
    ],
    wiring:
      '断路器的出线接进线侧的 L、N，负载接出线侧的 L、N。三相负载或较大的负载，出线只接接触器线圈。在面板上不用等钟点，点一下接通，再点一下断开。',
    faults: [
      '到点不动作：时钟不准，或停在“手动”方式。',
      '只开不关：“关”的时间没有设，或星期设错。',
      '触点烧坏：灯具合闸冲击大，要加接触器。',
    ],
    cautions: [
      '进线和出线不能接反，否则它自己得不到电。',
      '它会随时自动送电：检修负载要断开前面的断路器并验电。',
      '会伤人的机械不要用它直接起动。',
    ],
  },
  OnDelayTimeRelaySprite: timeRelay({
    purpose: '通电后过一段时间才动作，用于星形—三角形起动的切换、几台电动机依次起动。',
    principle: '线圈通电后开始计时，时间到，延时触点换边；线圈一断电，全部触点立即返回，下次重新计时。',
    delayed: '通电后，时间到才换边',
    wiring:
      '线圈 2、7 与先起动的接触器线圈并联，第二只接触器的线圈经 8、6 得电，就会晚一步吸合。在面板上点它可以设定 0 到 30 秒，计时中不能改；线圈接到直流上会提示“仅支持AC”。',
    fault: '中途重新计时：线圈断过电，查自锁触点。',
    caution: '时间到以后线圈还要一直通电，触点才能保持。',
  }),
  OffDelayTimeRelaySprite: timeRelay({
    purpose: '断电后过一段时间才返回，用于停机后风扇继续散热、楼梯灯延时熄灭。',
    principle: '线圈通电，全部触点立即换边；线圈断电后开始计时，时间到，延时触点才返回。计时中又通电，就保持动作状态。',
    delayed: '通电立即换边，断电后时间到才返回',
    wiring:
      '线圈 2、7 与主接触器线圈并联，风扇接触器的线圈经 8、6 得电：主机停了，风扇再转一会儿。在面板上点它可以设定 0 到 30 秒，要在断电并计时结束后设；线圈接到直流上会提示“仅支持AC”。',
    fault: '断电立即返回：线接到了瞬动触点 1、3 上。',
    caution: '断电后输出仍然接通一段时间，检修前要断开电源并验电。',
  }),
} satisfies ComponentPages
