/**
 * Holds the four onboarding slides as plain data, in the order of the array. The first three pair
 * a picture of a scene at rest with one of the same scene running, plus a status label. The last
 * has a single picture and three cards instead, so code that reads a slide must cope with either
 * set of optional fields being absent.
 */
export interface Slide {
  key: string
  eyebrow: string
  title: string
  /** A "|" marks where its line may break. */
  description: string
  image: string
  /** Drawn over the other once the slide has come to rest: the same scene under power. */
  runningImage?: string
  statusLabel?: string
  cards?: { title: string; description: string }[]
}

/**
 * `image('plc-off')` gives `/static/app/onboarding/plc-off.png`: pass the bare name, without
 * folder or extension.
 */
const image = (name: string) => `/static/app/onboarding/${name}.png`

export const SLIDES: readonly Slide[] = [
  {
    key: 'physical',
    eyebrow: '实物仿真',
    title: '实物电路，接上就能跑',
    description: '自由搭建 220V / 380V 电路，通电|观察|元件|动作与|回路状态',
    image: image('physical-off'),
    runningImage: image('physical-running'),
    statusLabel: '通电运行',
  },
  {
    key: 'schematic',
    eyebrow: '可运行原理图',
    title: '原理图，不只是画出来',
    description: '连接、运行、检查，让每条|回路的|通断与|负载|状态|一目了然',
    image: image('schematic-off'),
    runningImage: image('schematic-running'),
    statusLabel: '路径已导通',
  },
  {
    key: 'plc',
    eyebrow: 'PLC 编程仿真',
    title: '梯形图，边写边调',
    description: '支持 S7、FX 等风格，可视化 I/O，轻松|调试 PLC 程序',
    image: image('plc-off'),
    runningImage: image('plc-running'),
    statusLabel: '可视化I/O',
  },
  {
    key: 'features',
    eyebrow: '学电更轻松',
    title: '常用电路练习、原理分析，一站完成',
    description: '常用工具和|优质内容，随时查找、验证与分享',
    image: image('feature-cluster'),
    cards: [
      { title: '常用电路', description: '模拟运行，辅助校验' },
      { title: '接线圈', description: '查看与分享接线作品' },
      { title: '原理图库', description: '快速查找优质原理图' },
    ],
  },
]
