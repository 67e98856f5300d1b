// Example wirings of a drive's application macros: the control terminals, what is connected and what each one does.
import type { Picture } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, RED, TONES } from '../engine/paint.ts'
import { circle, line, path, rect, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

/** What closes an input: a switch that stays, a button that springs back, or a button that opens. */
type Contact = 'switch' | 'button' | 'opener'

/**
 * The inputs go by position: the first entry is DI1, the sixth DI6. An input without a task is
 * therefore kept as '未使用' and not left out, or the ones after it would move up a terminal. That
 * exact word also makes `wiring` skip the contact and `tasks` grey the label. The keys of `relays`
 * must be names from TERMINALS.
 */
interface Macro {
  title: string
  /** DI1 to DI6: the task, and what is wired there unless it is a switch. */
  inputs: [task: string, contact?: Contact][]
  /** The tasks of AI1 and AI2; a macro without them takes no analog reference. */
  analog?: [string, string?]
  /** What each relay tells, at the contact that closes then. */
  relays: Record<string, string>
}

/**
 * Macros 7 and 15 take single texts from here and leave out RO3A, because their third relay is
 * described at RO3B.
 */
const USUAL = { RO1B: '停机待命', RO2B: '运行', RO3A: '故障（正转 A，反转 B）' }
/** The relay for the second motor follows its input. */
const SECOND_MOTOR = { RO3B: '2号电机（DI5 接通）' }
const PUMPS: Macro['inputs'] = [
  ['启动/停止（外部1）'],
  ['运行允许'],
  ['外部1/外部2 选择'],
  ['1号电机联锁'],
  ['2号电机联锁'],
  ['启动/停止（外部2）'],
]

/**
 * The key appears in the title and in the file name. Gaps in the numbers do no harm.
 */
const MACROS: Record<string, Macro> = {
  1: {
    title: '标准宏',
    inputs: [['启动/停止'], ['正转/反转'], ['恒速选择 1'], ['恒速选择 2'], ['加减速时间选择'], ['未使用']],
    analog: ['频率给定'],
    relays: USUAL,
  },
  2: {
    title: '三线宏',
    inputs: [['启动', 'button'], ['停止', 'opener'], ['正转/反转'], ['恒速选择 1'], ['恒速选择 2'], ['未使用']],
    analog: ['频率给定'],
    relays: USUAL,
  },
  3: {
    title: '交变宏',
    inputs: [['正转启动'], ['反转启动'], ['恒速选择 1'], ['恒速选择 2'], ['加减速时间选择'], ['运行允许']],
    analog: ['频率给定'],
    relays: USUAL,
  },
  4: {
    title: '电动电位器宏',
    inputs: [['启动/停止'], ['正转/反转'], ['频率升高', 'button'], ['频率降低', 'button'], ['恒速 1'], ['运行允许']],
    relays: USUAL,
  },
  5: {
    title: '手动/自动宏',
    inputs: [
      ['启动/停止（手动）'],
      ['正转/反转（手动）'],
      ['手动/自动 选择'],
      ['运行允许'],
      ['正转/反转（自动）'],
      ['启动/停止（自动）'],
    ],
    analog: ['频率给定（手动）', '频率给定（自动）'],
    relays: USUAL,
  },
  6: {
    title: 'PID 控制宏',
    inputs: [
      ['启动/停止（手动）'],
      ['手动/PID 选择'],
      ['恒速选择 1'],
      ['恒速选择 2'],
      ['运行允许'],
      ['启动/停止（PID）'],
    ],
    analog: ['频率给定（手动）/ PID 设定', 'PID 反馈'],
    relays: USUAL,
  },
  7: {
    title: 'PFC 控制宏',
    inputs: PUMPS,
    analog: ['频率给定 / PID 设定', 'PID 反馈'],
    relays: { RO1B: USUAL.RO1B, RO2B: USUAL.RO2B, ...SECOND_MOTOR },
  },
  15: {
    title: 'SPFC 控制宏',
    inputs: PUMPS,
    analog: ['频率给定 / PID 设定', 'PID 反馈'],
    relays: { RO1B: USUAL.RO1B, RO2B: '不动作', ...SECOND_MOTOR },
  },
}

const WIDTH = 356
const TOP = 44
const PITCH = 19
const STRIP = { x: 132, width: 50 }
/**
 * The x of the terminal screws, 140. Wires from the left end here, while the tasks start 8 past
 * the strip's right edge, at 190.
 */
const POINT = STRIP.x + 8

/**
 * From top to bottom as drawn, in three blocks of nine. `diagram` rules a line at every ninth
 * terminal, so a block of another length would put the lines in the wrong place.
 */
const TERMINALS = [
  ...['SCR', 'AI1', 'AGND', '+10V', 'AI2', 'AGND', 'AO1', 'AO2', 'AGND'],
  ...['+24V', 'GND', 'DCOM', 'DI1', 'DI2', 'DI3', 'DI4', 'DI5', 'DI6'],
  ...['RO1C', 'RO1A', 'RO1B', 'RO2C', 'RO2A', 'RO2B', 'RO3C', 'RO3A', 'RO3B'],
]
/**
 * 27 terminals give 44 + 27 × 19 + 12 = 569.
 */
const height = TOP + TERMINALS.length * PITCH + 12
/**
 * The middle of a terminal's row: AI1 has index 1 and lies at 44 + 19 × 1.5 = 72.5. AGND occurs
 * three times, so `nth` chooses, counted from 0: the first lies at 91.5, the second at 148.5. A
 * name that is not in the list gives NaN and no error.
 */
const rowOf = (name: string, nth = 0) => {
  const rows = TERMINALS.flatMap((terminal, i) => (terminal === name ? [i] : []))
  return TOP + PITCH * (rows[nth]! + 0.5)
}

const draw = (d: string, colour = INK, thick = 1.3): Svg => path(d, { stroke: colour, line: thick, cap: 'round' })

/** From the +24 V line at the left, through the contact, to the input. */
const contact = (y: number, kind: Contact): Svg => {
  const [left, right] = [72, 92]
  // An opener rests closed: its blade slopes down to meet a short stop below the right end. The
  // others rest open, the blade ending 7 above the line.
  const blade =
    kind === 'opener'
      ? `M${left} ${y}L${right + 1} ${y + 4}M${right} ${y}V${y + 6}`
      : `M${left} ${y}L${right - 2} ${y - 7}`
  // The push rod starts on the blade at its middle, x 82: 4 above the line for a button, 2 below
  // it for an opener. A switch has none.
  const cap = kind === 'switch' ? '' : `M82 ${y - (kind === 'opener' ? -2 : 4)}V${y - 9}M78 ${y - 9}H86`
  return draw(`M30 ${y}H${left}M${right} ${y}H${POINT}`) + draw(blade + cap)
}

/** The wiper leads to the input, the ends to the reference supply and its ground. */
const potentiometer = (signal: number, ground: number, supply: number): Svg =>
  draw(`M${POINT} ${supply}H66V${ground + 10}M66 ${signal - 4}H104V${ground}H${POINT}`) +
  rect(61, signal - 4, 10, ground + 14 - signal, 1, { fill: '#FFFFFF', stroke: INK, line: 1.3 }) +
  draw(`M${POINT} ${signal}H112V${signal + 8}H73M77 ${signal + 5}L73 ${signal + 8}L77 ${signal + 11}`, ACCENT)

/**
 * The box reaches 5 beyond both rows, so the signal's row must lie above the ground's. With AI2 at
 * 129.5 and the second AGND at 148.5 it is 29 high.
 */
const transmitter = (signal: number, ground: number): Svg =>
  draw(`M${POINT} ${signal}H100M${POINT} ${ground}H100`) +
  rect(54, signal - 5, 46, ground - signal + 10, 2, { fill: '#FFFFFF', stroke: INK, line: 1.3 }) +
  text('变送器', 77, (signal + ground) / 2, { size: 8.5 })

const wiring = ({ inputs, analog }: Macro): Svg => {
  const [supply, ground, common] = ['+24V', 'GND', 'DCOM'].map((name) => rowOf(name))
  // The terminal number is taken from the index before unused inputs drop out, so the remaining
  // ones keep their rows.
  const used = inputs.flatMap(([task, kind], i) => (task === '未使用' ? [] : [{ y: rowOf(`DI${i + 1}`), kind }]))
  // The red supply line runs down to the last input in use and no further: with DI6 unused it
  // stops at DI5, y 357.5. At least one input must be in use. The ground line ties GND to DCOM.
  // Without `analog` neither potentiometer nor transmitter is drawn; the transmitter needs the
  // second task as well.
  return (
    (analog ? potentiometer(rowOf('AI1'), rowOf('AGND'), rowOf('+10V')) : '') +
    (analog?.[1] ? transmitter(rowOf('AI2'), rowOf('AGND', 1)) : '') +
    draw(`M${POINT} ${supply}H30V${used.at(-1)!.y}`, RED, 1.6) +
    draw(`M${POINT} ${ground}H112V${common}H${POINT}`, ACCENT, 1.6) +
    used.map(({ y, kind = 'switch' }) => contact(y, kind) + circle(30, y, 1.8, { fill: RED })).join('')
  )
}

const tasks = ({ inputs, analog, relays }: Macro): Svg => {
  const task = (content: string, y: number, colour = INK) =>
    text(content, STRIP.x + STRIP.width + 8, y, { size: 10, align: 'left', fill: colour })
  // The digit in a contact's name is the relay's number: RO1B has '1' at index 2. The output,
  // supply and common labels are the same for every macro.
  return (
    (analog ? task(analog[0], rowOf('AI1')) : '') +
    (analog?.[1] ? task(analog[1], rowOf('AI2')) : '') +
    task('输出频率', rowOf('AO1'), INK_SOFT) +
    task('输出频率', rowOf('AO2'), INK_SOFT) +
    task('辅助电源 +24 V DC', rowOf('+24V'), INK_SOFT) +
    task('数字输入公共端', rowOf('DCOM'), INK_SOFT) +
    inputs.map(([name], i) => task(`${name}`, rowOf(`DI${i + 1}`), name === '未使用' ? INK_SOFT : INK)).join('') +
    Object.entries(relays)
      .map(([contact, name]) => task(`继电器 ${contact[2]}：${name}`, rowOf(contact)))
      .join('')
  )
}

/**
 * The wiring follows the strip so that its wires lie over the screws and end at their centres. The
 * strip is drawn 3 higher and lower than the rows.
 */
const diagram = (number: string, macro: Macro): Picture => ({
  width: WIDTH,
  height,
  content:
    rect(0, 0, WIDTH, height, 0, { fill: '#FFFFFF' }) +
    text(`宏 ${number}　${macro.title}`, 16, 22, { size: 15, align: 'left' }) +
    solid(STRIP.x, TOP - 3, STRIP.width, TERMINALS.length * PITCH + 6, 3, TONES.light) +
    TERMINALS.map((name, i) => {
      const y = TOP + PITCH * (i + 0.5)
      // The dividing line belongs to the upper edge of a row, hence half a pitch back. It appears
      // at index 9 and 18, y 215 and 386; the test for `i` keeps it off the top.
      return (
        circle(POINT, y, 3.6, { fill: '#FFFFFF', stroke: INK, line: 1.2 }) +
        text(name, POINT + 8, y, { size: 8.5, align: 'left' }) +
        (i && i % 9 === 0 ? line(STRIP.x, y - PITCH / 2, STRIP.x + STRIP.width, y - PITCH / 2, INK_SOFT, 1) : '')
      )
    }).join('') +
    wiring(macro) +
    tasks(macro),
})

export const macroDiagrams: Readonly<Record<string, Picture>> = Object.fromEntries(
  Object.entries(MACROS).map(([number, macro]) => [`vfd/vfd-macro-${number}.png`, diagram(number, macro)]),
)
