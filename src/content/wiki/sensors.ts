/*
 * Builds the study pages of proximity and photoelectric sensors, a contact gauge and a float
 * switch. Two things vary independently: what is sensed, held in a `Kind`, and how the output is
 * wired, held in a builder. The map combines them, so a correction to a physical principle reaches
 * all wirings of that sensor. The NPN and PNP texts come from one table, which keeps load side and
 * output side consistent. The gauge and the float switch have changeover contacts of their own and
 * are written out whole.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

/**
 * The half of a page that does not depend on the number of wires. `purpose` and `principle` are
 * full sentences, as the builders append theirs directly, while `target` is a bare phrase set
 * between commas after 表示.
 */
interface Kind {
  purpose: string
  principle: string
  /** What a finger on the sensor stands for. */
  target: string
  /**
   * Spread ahead of the faults that belong to the wiring form, so there may be several; `caution`
   * is a single item.
   */
  faults: readonly string[]
  caution: string
}

const PROXIMITY: Kind = {
  purpose: '不用接触就能发现金属，用于计数、限位和检测工件是否到位。',
  principle: '前端的线圈发出高频磁场，金属靠近时，金属里产生涡流，振荡减弱，电路就使输出翻转。',
  target: '有金属靠近',
  faults: [
    '离得近也不动作：距离超过额定检测距离，或工件是铝、铜，检测距离要打折。',
    '一直动作：周围的金属安装件离得太近。',
  ],
  caution: '检测面与工件之间留出间隙，不能当挡铁用，撞坏了外壳就漏进油水。',
}

const PHOTO: Kind = {
  purpose: '用光发现物体，距离比接近开关远，塑料、纸箱、木头都能检测。',
  principle: '发光管射出红光或红外光，物体把光反射回来或把光挡住，接收管收到的光改变，电路就使输出翻转。',
  target: '有物体出现',
  faults: ['时灵时不灵：镜头有灰尘、油污，或没有对正。', '一直动作：灵敏度太高，照到了背景，调低旋钮。'],
  caution: '黑色物体反光弱，镜面、透明物体也容易误判，要用实物试过再定位置；避免强光直射镜头。',
}

/** A plain contact in series with its load. */
const twoWire = ({ purpose, principle, target, faults, caution }: Kind): ComponentPage => ({
  purpose: `${purpose}本型只有两根线，接线和普通触点一样。`,
  principle: `${principle}两线型靠流过负载的微小电流维持自己工作。`,
  terminals: [['1 2', '输出两端，与负载串联']],
  wiring: `像按钮的常开触点一样，与中间继电器的线圈或 PLC 的输入串联后接电源。直流型分正负，按说明书接。在面板上按住它，表示${target}，1、2 接通；松开就断开。`,
  faults: [...faults, '断开时负载仍不释放：漏电流太大，在负载两端并联一只电阻，或换成三线型。'],
  cautions: ['决不能不带负载直接接到电源两端，会立即烧毁。', '交流型和直流型不能混用，先看铭牌。', caution],
})

/** What the panel says of a wrong supply. */
const SUPPLY_WORDS = '正负极接反会提示“正负接反”，接到 220V 上会提示“仅支持DC”。'

/**
 * `joined` is the pole the output connects to when it acts, `to` the pole at the load's other end.
 * They must be opposite, or the load would see no voltage: NPN pulls OUT to −, so its load hangs
 * on +. `use` has no full stop because the builders add one, and `input` continues a sentence that
 * ends in 输入的.
 */
const TYPES = {
  NPN: { joined: '−', to: '+', use: 'NPN 型动作时，输出与负极接通，电流从负载流进输出端', input: '公共端接 24V 正极' },
  PNP: { joined: '+', to: '−', use: 'PNP 型动作时，输出与正极接通，电流从输出端流向负载', input: '公共端接 24V 负极' },
}

/**
 * For `('PNP', PHOTO)` the wiring text puts the load between OUT and − and says that, with an
 * object present, OUT connects to +.
 */
const threeWire = (type: keyof typeof TYPES, kind: Kind): ComponentPage => {
  const { joined, to, use, input } = TYPES[type]
  return {
    purpose: `${kind.purpose}本型是三线 ${type} 输出。`,
    principle: `${kind.principle}${use}。`,
    terminals: [
      ['+', '24V 正极，多为棕色线'],
      ['−', '24V 负极（0V），多为蓝色线'],
      ['OUT', '信号输出，多为黑色线'],
    ],
    wiring: `+、− 接开关电源。负载接在 OUT 和 ${to} 之间；接 PLC 输入时，输入的${input}。在面板上按住它，表示${kind.target}，OUT 与 ${joined} 接通；松开就断开。${SUPPLY_WORDS}`,
    faults: [...kind.faults, `动作灯亮而 PLC 收不到：${type} 和输入的接法不配，或两边的 0V 没有相连。`],
    cautions: [
      '正负极不能接反，OUT 不能直接碰电源，会烧坏输出管。',
      '输出电流小，带接触器要经过中间继电器。',
      kind.caution,
    ],
  }
}

/**
 * Takes no `Kind`: the terminal rows themselves speak of metal, so this form is tied to
 * `PROXIMITY`. The two outputs share one pole and swap. For NPN, NC connects to − at rest, and
 * holding the sensor moves that connection to NO.
 */
const fourWire = (type: keyof typeof TYPES): ComponentPage => {
  const { joined, to, use, input } = TYPES[type]
  return {
    purpose: `${PROXIMITY.purpose}本型是四线 ${type} 输出，同时有常开和常闭两路信号。`,
    principle: `${PROXIMITY.principle}${use}。两路输出的状态总是相反。`,
    terminals: [
      ['+', '24V 正极，多为棕色线'],
      ['−', '24V 负极（0V），多为蓝色线'],
      ['NO', '常开输出，发现金属时接通'],
      ['NC', '常闭输出，没有金属时接通'],
    ],
    wiring: `+、− 接开关电源，负载接在 NO 或 NC 与 ${to} 之间；接 PLC 输入时，输入的${input}。在面板上得电后，NC 与 ${joined} 接通；按住它，表示${PROXIMITY.target}，改为 NO 与 ${joined} 接通。${SUPPLY_WORDS}`,
    faults: [...PROXIMITY.faults, '信号正好相反：NO 和 NC 接错了。'],
    cautions: [
      '限位停机宜用 NC：断线或失电时信号消失，设备也会停。',
      '正负极不能接反，两路输出不能直接碰电源，也不能并在一起。',
      PROXIMITY.caution,
    ],
  }
}

/**
 * The gauge's click order matters to panels that use it. Starting from normal, click one is above
 * the upper limit, two normal, three below the lower limit, four normal; hence three clicks to
 * call for pressure. Its terminal marks are also the names used in wires, such as `SP.下限`.
 */
export const sensors = {
  ProximitySensorSprite: twoWire(PROXIMITY),
  ProximityNPNSensorSprite: threeWire('NPN', PROXIMITY),
  ProximityPNPSensorSprite: threeWire('PNP', PROXIMITY),
  ProximityNPNSensor4WireSprite: fourWire('NPN'),
  ProximityPNPSensor4WireSprite: fourWire('PNP'),
  PhotoElectricSensorSprite: twoWire(PHOTO),
  PhotoElectricNPNSensorSprite: threeWire('NPN', PHOTO),
  PhotoElectricPNPSensorSprite: threeWire('PNP', PHOTO),
  EContactGaugeSprite: {
    purpose: '既显示压力，又在压力到达上限或下限时发出信号，常用来自动控制水泵和空气压缩机。',
    principle:
      '压力使弹簧管伸张，带动指针转动。表盘上有两根可以调节的限位针，各带一个触点；指针碰到哪一根，公共端就与哪个触点接通。',
    terminals: [
      ['COM', '公共端，通活动指针'],
      ['下限', '压力低到下限时与 COM 接通'],
      ['上限', '压力高到上限时与 COM 接通'],
    ],
    wiring:
      '自动供水：COM 接控制电源，下限触点使中间继电器吸合并自锁，起动水泵；上限触点带动另一只继电器，切断自锁，使水泵停下。在面板上每点一下，压力依次为高于上限、正常、低于下限、正常。',
    faults: [
      '到了上限不停泵：触点烧黑或接线断开。',
      '水泵频繁起停：上、下限调得太近，或管路漏水。',
      '指针抖动、触点打火：水泵出口脉动大，加装缓冲管。',
    ],
    cautions: [
      '触点很小，只能带继电器线圈，不能直接带接触器和电动机。',
      '普通型的触点会打火，不能用在有爆炸危险的地方。',
      '拆表以前先关阀、泄压。',
    ],
  },
  FloatSwitchSprite: {
    purpose: '随水位高低接通和断开，自动控制水泵上水或排水。',
    principle: '密封的浮球里装着微动开关和重球。水涨时浮球翻起，重球滚动，触点换向；水落时浮球下垂，触点换回来。',
    terminals: [
      ['黑', '公共线'],
      ['棕', '水位高时与黑接通'],
      ['蓝', '水位低时与黑接通'],
    ],
    wiring:
      '往水箱上水，用黑和蓝：水低时接通，起动水泵。从水坑排水，用黑和棕：水高时接通。不用的一根要包好绝缘。触点串在接触器线圈回路里。在面板上点一下它，水位在高低之间变换。',
    faults: [
      '该停不停：浮球被绳子、管子挂住，翻不过来。',
      '动作正好相反：棕、蓝接错了。',
      '漏电保护器跳闸：浮球或电缆进水，整只更换。',
    ],
    cautions: [
      '各厂的线色不一样，接线前用万用表量一量。',
      '水里用 220V，供电回路必须装 30mA 的漏电保护器。',
      '电缆在水中不能有接头，也不能用来吊挂水泵。',
      '缺水会烧泵的地方，要另装低水位保护。',
    ],
  },
} satisfies ComponentPages
