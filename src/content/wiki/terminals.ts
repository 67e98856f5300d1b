/*
 * Builds the study pages of rail terminals, neutral and earth bars, terminal blocks and lever
 * connectors. Each family has a builder, and the map passes in what sets a member apart: a colour,
 * a number of columns or ways, or a whole set of texts for the bars. From the number, the builders
 * derive both the Chinese numeral in the prose and the terminal marks, so the two cannot drift
 * apart. Across the families the thing to learn is which points are joined inside and which are
 * insulated.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

/**
 * Shared by rail terminals and blocks, which clamp with screws. Lever connectors press the wire
 * with a spring and carry their own text.
 */
const CONTACT_PRINCIPLE = '螺钉把导线压紧在金属件上，电流从一端流到另一端。接触是否可靠，全看有没有压紧。'

const railTerminal = (colour: string, use: string, caution: string): ComponentPage => ({
  purpose: `装在导轨上，连接柜内和柜外的导线，不必把两根线直接绞在一起。${colour}：${use}`,
  principle: `${CONTACT_PRINCIPLE}相邻的两片端子互相绝缘，要连通得另插短接条。`,
  terminals: [['1 2', '上、下两端，内部相通']],
  wiring:
    '柜内的线接一端，柜外的线接另一端，按图纸编号。多股线先压针形端子。在面板上，它只把两端连通，颜色不影响导电；一端可以接几根线。',
  faults: [
    '发热、塑料变色：螺钉松动，或电流超过额定值，断电后处理。',
    '电路时通时断：导线的绝缘皮也被压进去了，没有压到铜。',
    '拉一下线就脱落：线头太短，或截面与端子不配。',
  ],
  cautions: ['一端一般只接一根线，最多两根，真实的接线要照此做。', caution, '紧固以前先停电、验电。'],
})

interface Bar {
  purpose: string
  principle: string
  /**
   * A plain string here, unlike the rows in `ComponentPage`: it is only the description, and `bar`
   * supplies the marks.
   */
  terminals: string
  wiring: string
  faults: readonly string[]
  cautions: readonly string[]
}
/**
 * Takes `terminals` out and puts it back as one row for five holes. A single row suits a bar,
 * since all its holes are joined; a bar with another number of holes would need different marks.
 */
const bar = ({ terminals, ...texts }: Bar): ComponentPage => ({ ...texts, terminals: [['1 2 3 4 5', terminals]] })

const NUMBERS = '一二三四五六'
/**
 * The numeral for a quantity, where Chinese says 两 rather than 二. Others are looked up one place
 * lower: 3 reads index 2, 三. Valid from 1 to 6; for 7 the lookup yields undefined, which the `!`
 * hides from the compiler, and the page would print that word. Extend `NUMBERS` before adding a
 * larger block.
 */
const count = (columns: number) => (columns === 2 ? '两' : NUMBERS[columns - 1]!)

/** Columns with a clamp above and one below, joined inside. */
const block = (columns: number, use: string): ComponentPage => ({
  purpose: `连接两段线路，便于检修时拆开。这种有${count(columns)}列，${use}`,
  principle: `${CONTACT_PRINCIPLE}同一列的上、下两端相通，列与列之间有隔板绝缘。`,
  terminals: [[Array.from({ length: columns }, (_, column) => column + 1).join(' '), '每列上、下各一个端子，两端相通']],
  wiring:
    '电源侧的线接上端，负载侧的线接同一列的下端，两边的线号要一致。要把几列连成一点，就加短接片。在面板上，相邻的列互不相通，可以用导线跨接。',
  faults: [
    '一路不通：螺钉没有压紧，或线接错了列。',
    '发热、变色：接触不良或过载，断电后重新压接。',
    '一通电就跳闸：多股线散开的铜丝碰到了旁边的列。',
  ],
  cautions: [
    '多股线要压上接线端子，不能剪掉几股去迁就孔径。',
    '一个端子最多接两根线。',
    '盖好保护罩；拆线以前先停电、验电，并记下线号。',
  ],
})

/**
 * A single way has nothing to be told apart from, so its marks carry no number. Otherwise index 1
 * gives `第2路上方端子 第2路下方端子`. Its description is an ordinal, which needs 二, so the 两 from `count` is
 * swapped back to give 第二路.
 */
const connector = (ways: number, use: string): ComponentPage => ({
  purpose: `快速接通两段导线，常用在灯具接线和接线盒里。这种有${count(ways)}路，${use}`,
  principle: '里面的弹簧片把剥好的线头紧紧压在铜片上，一路的两端由铜片连通，各路之间绝缘。',
  terminals:
    ways === 1
      ? [['上方端子 下方端子', '两端相通，不分进出']]
      : Array.from({ length: ways }, (_, way) => [
          `第${way + 1}路上方端子 第${way + 1}路下方端子`,
          `第${count(way + 1).replace('两', '二')}路的两端，内部相通`,
        ]),
  wiring:
    '按外壳上标的长度剥皮，扳开压把，把线头插到底，再压下，最后拉一拉，看有没有夹紧。在面板上，上、下两端相通，同一端可以接几根线。',
  faults: [
    '发热、熔化：剥皮太短没有夹到铜，或电流超过额定值。',
    '灯时亮时灭：线头没有插到底。',
    '碰到外面有电：剥皮太长，铜线露了出来。',
  ],
  cautions: [
    '接头要放在接线盒里，不能埋在墙内或塞进线管。',
    '真实的连接器一个孔只插一根线。',
    '导线截面要在它标明的范围以内，铝线要用允许接铝线的产品。',
  ],
})

/**
 * In the rail terminal calls the order is colour, use, caution, all plain strings that the
 * compiler cannot tell apart. The horizontal strip is a six-column block with a different use, so
 * a change to `block` alters its page too.
 */
export const terminals = {
  DinRailTerminalGraySprite: railTerminal(
    '灰色',
    '通用，相线和控制线都可以用，柜子里最多。',
    '灰色端子分不出相别，要靠线号和标记条。',
  ),
  DinRailTerminalBlackSprite: railTerminal(
    '黑色',
    '没有统一的规定，常用来把一组线与别的线区分开，例如主电路。',
    '黑色不代表零线，也不代表没电，含义要写在图纸上。',
  ),
  DinRailTerminalGreenSprite: railTerminal(
    '绿色',
    '常用于三相中的 L2 相，相色为绿。',
    '保护线要用黄绿双色的接地端子，它与导轨相通；纯绿色的不能代替。',
  ),
  DinRailTerminalBlueSprite: railTerminal(
    '蓝色',
    '用于中性线 N。',
    '蓝色端子上不要接相线，别人会以为它是中性线；中性线也可能带电，照样要验电。',
  ),
  DinRailTerminalYellowSprite: railTerminal(
    '黄色',
    '常用于三相中的 L1 相，相色为黄。',
    '纯黄色的不是接地端子，PE 要接在黄绿双色的接地端子上。',
  ),
  DinRailTerminalRedSprite: railTerminal(
    '红色',
    '常用于三相中的 L3 相，相色为红。',
    '红色端子也有人用来接直流正极，看图纸，不要只凭颜色判断。',
  ),
  NBarSprite: bar({
    purpose: '把配电箱里各条支路的中性线汇集到一点，再接到进线的中性线。',
    principle: '它是一根铜排，上面的几个接线孔全部相通。单相负载的电流经它流回电源，所以用电时它有电流通过。',
    terminals: '五个接线孔，内部全部相通，各接一根中性线',
    wiring:
      '进线的中性线接一个孔，其余的孔接各支路的中性线；在面板上也是这样，先从电源 N 接一根过来。零排用绝缘座固定，不能碰到箱体。装了漏电保护器的支路，中性线要从保护器的出线端引出，不能再接回总零排。',
    faults: [
      '有的灯特别亮，有的变暗：零排上的总中性线松脱，立即断开总开关。',
      '漏电保护器一用电就跳：支路的中性线接错了零排。',
      '螺钉处发热变色：没有压紧。',
    ],
    cautions: [
      '零排和地排要分开，不能互相代替，也不能在这里短接。',
      '一个孔只压一根线，松动会引起火灾。',
      '中性线上不装熔断器；中性线断开后，零排也会带电，检修前要验电。',
    ],
  }),
  PEBarSprite: bar({
    purpose: '把各台设备外壳的保护线汇集到一点，再接到接地装置。',
    principle:
      '它是一根铜排，几个接线孔全部相通，并与金属箱体相连。平时没有电流；设备漏电时，故障电流经它流走，使保护电器跳闸。',
    terminals: '五个接线孔，内部全部相通，各接一根保护线',
    wiring:
      '进线的 PE 接一个孔，箱体、箱门和每台设备各用一根黄绿双色线，单独接到其余的孔。在面板上，先把一个孔接到电源 E，其余的孔就都接地了。',
    faults: [
      '设备外壳麻手：PE 松脱或没有接到地排，立即断电检查。',
      '漏电却不跳闸：地排与接地装置之间断开了。',
      '生锈、松动：定期停电紧固。',
    ],
    cautions: [
      'PE 线上不能装开关和熔断器。',
      '设备之间不能把 PE 一台接一台地串起来，一处松脱，后面的都失去保护。',
      '地排和零排要分开，N 线不能接在地排上。',
      '黄绿双色线只能作保护线。',
    ],
  }),
  TerminalBlock2PSprite: block(2, '正好接 220V 单相线路的相线和中性线。'),
  TerminalBlock3PSprite: block(3, '可以接单相的 L、N、PE，也可以接三相电动机的三根相线。'),
  TerminalBlock4PSprite: block(4, '可以接三相电动机的三根相线和 PE。'),
  TerminalBlock5PSprite: block(5, '正好接三相五线的 L1、L2、L3、N 和 PE。'),
  TerminalBlock6PSprite: block(6, '可以接星形—三角形起动的六根电动机线。'),
  TerminalStripHorizontalSprite: block(6, '横着安装，常用来把按钮、行程开关等柜外的控制线引进柜内。'),
  WireConnector1pSprite: connector(1, '用来接长一根导线。'),
  WireConnector2pSprite: connector(2, '用来接相线和中性线，两路分开，不会混在一起。'),
  WireConnector3pSprite: connector(3, '用来同时接相线、中性线和保护线。'),
} satisfies ComponentPages
