/*
 * Turns the panel state into the words below the keypad: a title, some lines and, on parameter
 * screens, an effect badge. explain finds the selected row, classifies it with effectOf and hands
 * both to explainScreen, which answers a fault first and then branches by menu, leaving parameter
 * pages to explainParameter. That one joins describeParameter, which searches the specific tables
 * before deriving a text from the code's place in its group, with describeOption for the current
 * value. Texts travel as Pairs, Chinese first and English second, until the language is chosen at
 * the end.
 */
import type { DriveParameter, ParameterOption } from '#drives/panel-tables.ts'
import { changedParameters, effectiveParameter, parameterName, valueText } from './catalogue.ts'
import { describeCode, REAL_CODES } from './fault-codes.ts'
import { GROUPS } from './groups.ts'
import {
  ACTUAL_HELP,
  COMMAND_HELP,
  FEEDBACK_HELP,
  FORMAT_HELP,
  GROUP_HELP,
  LABEL_HELP,
  NOT_MODELLED,
  OPTION_HELP,
  PARAMETER_HELP,
  type Pair,
  PID_HELP,
  PUMP_HELP,
  REFERENCE_HELP,
  RELAY_HELP,
} from './help-texts.ts'
import { groupName, groupOf, isEnglish, parameterOf, showsFault } from './screen.ts'
import type { PanelState } from './state.ts'

/** What a parameter acts on in this simulator. */
export type Effect = 'runtime' | 'panel' | 'reserved' | 'parameter-only'

const EFFECTS: Readonly<Record<Effect, Pair>> = {
  runtime: ['已驱动运行', 'Runtime active'],
  panel: ['控制盘生效', 'Panel behavior'],
  reserved: ['保留入口', 'Reserved'],
  'parameter-only': ['参数可设置，暂不驱动运行', 'Can be set, changes nothing here'],
}
const PANEL_GROUPS: ReadonlySet<unknown> = new Set([16, 34, 99])

export const effectLabel = (effect: Effect, english: boolean) => EFFECTS[effect][english ? 1 : 0]

/**
 * The order of the tests matters: a help text that ends with the NOT_MODELLED sentence wins over
 * the group, so even a row of group 16, 34 or 99 becomes 'parameter-only' when its help says so.
 */
function effectOf(row: DriveParameter): Effect {
  const { group } = row
  // Compares the Chinese half whatever language the panel shows. The sentence has to stand at the
  // very end of the help; words added after it would change the badge.
  if (describeParameter(row)[0].endsWith(NOT_MODELLED[0])) return 'parameter-only'
  if (PANEL_GROUPS.has(group)) return 'panel'
  if (group === 98) return 'reserved'
  return group === 4 ? 'parameter-only' : 'runtime'
}

// ---- Values --------------------------------------------------------------------------------------------------------

const INPUT_CHOICES = new Set(['1102', '1601', '1604', '1606', '2109', '3003', '3004', '4022', '4122', '4027', '8120'])
/**
 * Choices of these codes change just the unit text on the panel, so describeOption answers them
 * all with one sentence.
 */
const UNITS = new Set(['3405', '3412', '3419', '4006', '4106'])
/** References that the drive follows; others keep the last one. */
const FOLLOWED: Readonly<Record<string, readonly number[]>> = { 1103: [1, 2, 12], 1106: [1, 2, 19] }
/** Setpoints that the controller can work with; without one it stops. */
const SETPOINTS: ReadonlySet<number> = new Set([0, 1, 2, 14, 15, 16, 17, 19])
const STOPS_CONTROLLER: Pair = [
  '本模拟器中，选择此来源时调节器不工作。',
  'In this simulator the controller stands still with this source.',
]
const KEEPS_LAST: Pair = [
  '本模拟器中，此来源保持原来的给定。',
  'In this simulator this source keeps the last reference.',
]

/**
 * Chinese sentences follow each other directly, English ones need the space between them.
 */
const join = (first: Pair, second: Pair): Pair => [first[0] + second[0], `${first[1]} ${second[1]}`]

/** What an input does that is chosen for it. */
const BY_INPUT: Readonly<Record<string, Pair>> = {
  1102: ['选择 EXT2', 'EXT2 is selected'],
  1601: ['允许运行', 'The drive may run'],
  1604: ['复位故障', 'The fault is reset'],
  2109: ['急停', 'The drive makes an emergency stop'],
  3003: ['跳外部故障 1', 'External fault 1 trips'],
  3004: ['跳外部故障 2', 'External fault 2 trips'],
  4027: ['使用第二组参数', 'The second set is used'],
}

/**
 * The size of the value is the input number and the sign its logic: for 1601, 2 gives "The drive
 * may run while DI2 is active." and -2 gives the same with "inactive (inverted logic)". Codes
 * without an entry in BY_INPUT get a general phrase. The result is undefined for values that name
 * no input, so that the caller can fall back on the label.
 */
function describeInput(code: string, value: number): Pair | undefined {
  if (value === 0) return ['不使用数字输入。', 'No digital input is used.']
  if (value === 8) return ['由通讯控制，本版本未启用。', 'Controlled by communication, not enabled in this version.']
  const input = Math.abs(value)
  // Has to come after the test for 8, which would otherwise be dropped here as well. 7, -7 and -8
  // end here.
  if (input > 6) return undefined
  const [chinese, english] = BY_INPUT[code] ?? ['此功能有效', 'The function is selected']
  return value > 0
    ? [`DI${input} 接通时${chinese}。`, `${english} while DI${input} is active.`]
    : [`DI${input} 断开时${chinese}（反逻辑）。`, `${english} while DI${input} is inactive (inverted logic).`]
}

/**
 * Tries the label as a reference name, then as a general one, and finally quotes it, so there is a
 * text for any label.
 */
const describeLabel = (label: string): Pair =>
  REFERENCE_HELP[label] ??
  LABEL_HELP[label] ?? [`选择“${label}”所表示的功能。`, `Selects the function that "${label}" stands for.`]

/**
 * Explains a source and adds a warning where the simulator doesn't act on it. With 1103, value 12
 * is in the followed list and gets the plain text; with 1106 the same 12 is not and gets
 * KEEPS_LAST added.
 */
function describeReference(code: string, value: number, label: string): Pair {
  const text = REFERENCE_HELP[label] ?? [`使用“${label}”作为给定源。`, `Uses "${label}" as the reference source.`]
  // The two setpoint codes are settled first because the consequence differs: an unusable source
  // stops the controller instead of keeping the last reference.
  if (code === '4010' || code === '4110') return SETPOINTS.has(value) ? text : join(text, STOPS_CONTROLLER)
  const followed = FOLLOWED[code]
  // 8 is exempt from the added sentence although it stands in neither list.
  return !followed || followed.includes(value) || value === 8 ? text : join(text, KEEPS_LAST)
}

/** What a value of a parameter means. */
export function describeOption({ code }: DriveParameter, { value, label }: ParameterOption): Pair {
  // A text written for exactly this code and value beats all the rules below. Those go by code,
  // and where a shared table lacks the value they end in describeLabel.
  const own = OPTION_HELP[code]?.[value]
  if (own) return own
  if (code === '1001' || code === '1002') return COMMAND_HELP[value] ?? describeLabel(label)
  if (code === '1101')
    return value === 1
      ? ['控制盘设定给定 1，单位为 Hz。', 'The keypad sets REF1, a frequency in Hz.']
      : ['控制盘设定给定 2，即过程给定百分比。', 'The keypad sets REF2, a process reference in percent.']
  // describeInput returns undefined for values outside its range, and the label then has to
  // explain the choice.
  if (INPUT_CHOICES.has(code)) return describeInput(code, value) ?? describeLabel(label)
  if (['1103', '1106', '4010', '4110'].includes(code)) return describeReference(code, value, label)
  if (['1401', '1402', '1403'].includes(code)) return RELAY_HELP[value] ?? describeLabel(label)
  if (code === '1602')
    return value === 0
      ? ['参数已锁定，不能修改。', 'Parameter editing is locked.']
      : ['允许修改参数；此选择本身不保存任何内容。', 'Editing is allowed; the choice itself saves nothing.']
  if (code === '1607')
    return value === 1
      ? ['开始保存参数，完成后回到“完成”。', 'Saves the parameters, then returns to DONE.']
      : ['没有等待保存的参数。', 'No save is pending.']
  if (code === '2005')
    return value === 1
      ? ['减速时启用过压控制器。', 'Overvoltage controller enabled while decelerating.']
      : ['关闭过压控制器。', 'Overvoltage controller disabled.']
  // These are the fourth places of the three display lines in group 34, so they share one table of
  // formats.
  if (['3404', '3411', '3418'].includes(code)) return FORMAT_HELP[value] ?? describeLabel(label)
  if (UNITS.has(code))
    return [
      `控制盘显示单位“${label}”，实际控制值不变。`,
      `The panel shows the unit "${label}"; the value itself stays.`,
    ]
  if (code === '4014' || code === '4114') return FEEDBACK_HELP[value] ?? describeLabel(label)
  if (['4016', '4017', '4116', '4117'].includes(code)) return ACTUAL_HELP[value] ?? describeLabel(label)
  if (code === '3502') return [`从 ${label} 读取电机温度信号。`, `The motor temperature signal is read from ${label}.`]
  return describeLabel(label)
}

// ---- Parameters ----------------------------------------------------------------------------------------------------

const SLOTS: readonly Pair[] = [
  ['显示哪个信号', 'signal selection'],
  ['信号最小值', 'source minimum'],
  ['信号最大值', 'source maximum'],
  ['显示格式', 'display format'],
  ['显示单位，不改变实际值', 'unit, which changes nothing but the text'],
  ['显示最小值', 'displayed minimum'],
  ['显示最大值', 'displayed maximum'],
]
/**
 * The order is that of the codes: the remainder of the code's number picks the entry, so moving
 * one would mislabel three parameters. The same holds for SLOTS, CURVE and OUTPUT.
 */
const WATCHED: readonly Pair[] = [
  ['监视哪个信号', 'signal selection'],
  ['低限', 'low limit'],
  ['高限', 'high limit'],
]
const CURVE: readonly Pair[] = [
  ['的频率', 'frequency'],
  ['的欠载转矩', 'underload torque'],
  ['的过载转矩', 'overload torque'],
]
const OUTPUT: readonly Pair[] = [
  [
    '表示哪个信号；99 和 100 给电机里的 PTC 或 PT100 温度传感器供电，见 3501',
    'signal selection; 99 and 100 feed a PTC or PT100 sensor in the motor, see 3501',
  ],
  ['信号的低端', 'low end of the signal'],
  ['信号的高端', 'high end of the signal'],
  ['最小输出电流', 'lowest output current in mA'],
  ['最大输出电流', 'highest output current in mA'],
  ['滤波时间', 'filter time'],
]

/** Parameters that stand in rows of like ones: their help follows from their place. */
function describeByPlace({ code, group, name, nameEn = name }: DriveParameter): Pair {
  // The leading zero is lost here, so code '0120' is compared as 120 and '0401' as 401.
  const number = Number(code)
  switch (group) {
    case 1:
      return number === 120 || number === 121
        ? [
            `${name} 信号的实际值，只能查看。没有信号，或信号与 ${name} 的 U/I 开关不符时为 0。`,
            `Live signal at ${name}, for observing only. 0 without one, or when it doesn't match the U/I switch of ${name}.`,
          ]
        : [`${name}：运行中的实际值，只能查看。`, `${nameEn}: live operating data, for observing only.`]
    case 4:
      if (number === 401)
        return ['最近一次故障的代码，从这里开始查找原因。', 'Code of the latest fault: where diagnosis begins.']
      if (number <= 403) return ['最近一次故障的时间记录。', 'Time record of the latest fault.']
      // The Chinese name may itself begin with the words for "at the fault"; they are cut off
      // because the sentence already contains them.
      if (number <= 407)
        return [`最近一次故障时的${name.replace(/^故障时/, '')}。`, `${nameEn}: value at the latest fault.`]
      return [
        '更早的故障代码，用来查看先后发生的故障。',
        'An earlier fault code, to trace faults that followed each other.',
      ]
    case 11:
      return [`${name}：选择或换算给定，由上下限约束。`, `${nameEn}: selects or scales a reference within its limits.`]
    case 12: {
      // Counts from 1202, so 1208 is constant speed 7, the one that gets the extra sentence. The
      // English extra brings its own leading space, so the other speeds end without a stray blank.
      const speed = number - 1201
      const more = speed === 7 ? ['也用作故障时的后备转速。', ' It is also the fallback speed on faults.'] : ['', '']
      return [
        `恒速 ${speed}：输入选中它时，按此频率运行。${more[0]}`,
        `Constant speed ${speed}: the reference while the inputs select it.${more[1]}`,
      ]
    }
    case 13: {
      const input = number < 1304 ? 'AI1' : 'AI2'
      // Hits 1303 and 1306, the third code of each input. The other two are told apart by the
      // Chinese name, so renaming a low limit in the table would turn its help into that of the
      // high one.
      if (number % 3 === 1)
        return [`${input} 的滤波时间：越长越平稳，反应也越慢。`, `Filter of ${input}: longer is calmer and slower.`]
      return name.includes('下限')
        ? [
            `${input} 信号的下限，对应 0%。4–20 mA 的 4 mA 在这里就是 0%；真机按 20% 读，下限要设为 20%。`,
            `Low scaling point of ${input}: counts as 0 %. 4 mA of 4 to 20 are 0 % here; the real drive reads 20 %, which this has to be set to.`,
          ]
        : [`${input} 信号的上限，对应 100%。`, `High scaling point of ${input}: counts as 100 %.`]
    }
    case 14: {
      if (number <= 1403)
        return [`继电器 RO${number - 1400} 在什么情况下动作。`, `When relay RO${number - 1400} switches.`]
      // Two delays for each relay: 1404 and 1405 give 1, 1406 and 1407 give 2, 1408 and 1409 give
      // 3. The even code delays switching on, the odd one switching off.
      const relay = Math.ceil((number - 1403) / 2)
      return number % 2 === 0
        ? [`条件持续这么久后，RO${relay} 才吸合。`, `RO${relay} energises once its condition has held so long.`]
        : [`条件消失这么久后，RO${relay} 才释放。`, `RO${relay} releases once its condition has been gone so long.`]
    }
    case 15: {
      const output = number <= 1506 ? 1 : 2
      // Six codes for each output: 1509 is 8 places after 1501, and 8 % 6 = 2 picks the high end
      // of the signal, for AO2.
      const [chinese, english] = OUTPUT[(number - 1501) % 6]!
      return [`模拟输出 AO${output}：${chinese}。`, `Analog output AO${output}: ${english}.`]
    }
    case 25: {
      if (number === 2501) return ['打开后跳过三段共振频率。', 'Skips the three set resonance bands when on.']
      // Low and high ends alternate after the switch in 2501: 2504 gives ceil(3 / 2) = 2 and is
      // even, hence the lower boundary of band 2.
      const band = Math.ceil((number - 2501) / 2)
      return number % 2 === 0
        ? [`第 ${band} 段危险频率的低端。`, `Lower boundary of critical band ${band}.`]
        : [`第 ${band} 段危险频率的高端。`, `Upper boundary of critical band ${band}.`]
    }
    case 31:
      return [
        `${name}：原因消除后，在允许次数内自动复位。`,
        `${nameEn}: resets that fault by itself once its cause is gone.`,
      ]
    case 32: {
      const [chinese, english] = WATCHED[(number - 3201) % 3]!
      // Counts from 3200 rather than 3201 because it rounds up: 3206 gives 6 / 3 = 2, and its
      // remainder above, 5 % 3 = 2, picks the high limit.
      const supervisor = Math.ceil((number - 3200) / 3)
      return [`监控器 ${supervisor}：${chinese}。`, `Supervisor ${supervisor}: ${english}.`]
    }
    case 34: {
      // Seven codes for each line: 3412 is 11 places after 3401, so 11 % 7 = 4 picks the unit and
      // floor(11 / 7) + 1 = 2 the line.
      const [chinese, english] = SLOTS[(number - 3401) % 7]!
      const line = Math.floor((number - 3401) / 7) + 1
      return [`运行画面第 ${line} 行：${chinese}。`, `Line ${line} of the output screen: ${english}.`]
    }
    case 37: {
      // The row of points starts at 3704: 3718 is 14 places on, which gives the overload torque of
      // point 5. 3701 to 3703 lie before that row and have to be answered by the tables that
      // describeParameter asks first.
      const [chinese, english] = CURVE[(number - 3704) % 3]!
      const point = Math.floor((number - 3704) / 3) + 1
      return [`负载曲线第 ${point} 点${chinese}。`, `Load curve point ${point}: ${english}.`]
    }
    default:
      return GROUP_HELP[group] ?? ['按 ACS510 参数表录入。', 'Recorded from the ACS510 parameter table.']
  }
}

/** What a parameter is for. */
export function describeParameter(row: DriveParameter): Pair {
  const { code, group } = row
  // Groups 40 and 41 share one list by place: 4010 and 4110 both give index 9. A place without an
  // entry gives undefined and falls through to describeByPlace.
  const inSet = group === 40 || group === 41 ? PID_HELP[Number(code) - 100 * group - 1] : undefined
  return PARAMETER_HELP[code] ?? PUMP_HELP[code] ?? inSet ?? describeByPlace(row)
}

// ---- The words below the keypad ------------------------------------------------------------------------------------

export interface Explanation {
  /**
   * The first string that explainScreen returns; the rest become the lines.
   */
  title: string
  /** Of the parameter that the screen shows; none on the others. */
  effect?: Effect
  lines: readonly string[]
}

/** Explains what the screen shows, for someone who sees it for the first time. */
export function explain(state: PanelState): Explanation {
  const english = isEnglish(state)
  const say = ([chinese, text]: Pair) => (english ? text : chinese)
  const row = parameterOf(state)
  // Worked out on every screen, but handed to the caller only for PARAMETERS and EDIT without a
  // fault on display.
  const effect = effectOf(row)
  const [title, ...lines] = explainScreen(state, row, effect, say)
  const isParameter = !showsFault(state) && (state.menu === 'PARAMETERS' || state.menu === 'EDIT')
  return { title: title!, effect: isParameter ? effect : undefined, lines }
}

const NAVIGATION: readonly Pair[] = [
  ['该画面属于助手型控制盘导航流程。', 'This screen is part of the assistant panel navigation.'],
  ['作用：导航/查看画面，不直接修改参数值。', 'Effect: navigation/help screen, no parameter value is being edited.'],
]

/**
 * Returns the title first and the lines after it, in the chosen language. Each branch has to
 * return at least one string, because explain takes the first as the title without checking.
 */
function explainScreen(state: PanelState, row: DriveParameter, effect: Effect, say: (pair: Pair) => string): string[] {
  const { faultCode, menu } = state
  const english = isEnglish(state)
  const one = (value: number) => value.toFixed(1)
  // Comes before the menus, so a displayed fault replaces the explanation of whatever screen was
  // open.
  if (showsFault(state)) {
    const real = REAL_CODES[faultCode]
    const other = real ? say([`（真机多显示 ${real}）`, ` (mostly ${real} on the real drive)`]) : ''
    const description = describeCode(faultCode, english) + other
    return [
      say([`${faultCode} 故障`, `${faultCode} FAULT`]),
      say([
        `当前故障：${description}。需解除故障源后再复位。`,
        `Active fault: ${description}. Remove the cause before reset.`,
      ]),
      say([
        '复位条件：外部故障、AI 丢失、缺相、过载或保护源必须恢复正常。',
        'Reset condition: external trip, AI loss, phase loss, overload or protection source must return normal.',
      ]),
      say(['作用：故障状态下禁止启动，复位后可重新运行。', 'Effect: start is inhibited while a fault is active.']),
    ]
  }
  if (menu === 'OUTPUT') {
    const { controlMode: place, effectiveDirection: direction } = state
    const [frequency, current, torque] = [state.outputFrequency, state.current, state.torque].map(one)
    const reference = one(state.referenceFrequency)
    return [
      say(['运行画面', 'OUTPUT SCREEN']),
      say([
        `输出频率：${frequency} Hz；电流：${current} A；转矩：${torque} %。`,
        `Output: ${frequency} Hz; Current: ${current} A; Torque: ${torque} %.`,
      ]),
      say([
        `控制模式：${place}；方向：${direction}；给定频率：${reference} Hz。`,
        `Mode: ${place}; Direction: ${direction}; Reference: ${reference} Hz.`,
      ]),
      say([
        '提示：进入参数页后，下方会显示当前参数的名称、取值含义、范围和仿真作用。',
        'Tip: parameter pages show value meaning, range, default and simulation effect here.',
      ]),
    ]
  }
  if (menu === 'GROUPS') {
    const group = groupOf(state)
    const name = groupName(group, english)
    // Position counted from 1. indexOf compares by identity, so groupOf has to return the very
    // object from GROUPS; a copy would show as place 0.
    const place = `${GROUPS.indexOf(group) + 1}/${GROUPS.length}`
    return [
      say([`参数组 ${group.code} ${name}`, `GROUP ${group.code} ${name}`]),
      say([`当前参数组：${name}；${place}。`, `Selected group: ${name}; ${place}.`]),
      say(GROUP_HELP[group.code]!),
      say([
        '建议学习顺序：99 启动数据 → 10 命令源 → 11 给定源 → 13 模拟量 → 20/22 限制与斜坡。',
        'Suggested learning order: Group 99 start-up data → 10 commands → 11 references → 13 analog input → 20/22 limits and ramps.',
      ]),
    ]
  }
  if (menu === 'PARAMETERS' || menu === 'EDIT') return explainParameter(state, row, effect, say)
  const changed = changedParameters(state.parameters).length
  const faults = state.faultHistory.length
  // The branches above have returned for the other menus, so these three remain. A new menu needs
  // a branch above or an entry here.
  const heads: Readonly<Record<'MAIN_MENU' | 'CHANGED' | 'FAULTS', readonly [Pair, Pair]>> = {
    MAIN_MENU: [
      ['主菜单', 'MAIN MENU'],
      ['使用 ▲/▼ 选择菜单项。', 'Use ▲/▼ to select a menu item.'],
    ],
    CHANGED: [
      ['已修改参数', 'CHANGED PAR'],
      [`已修改参数数量：${changed}。`, `Changed parameters: ${changed}.`],
    ],
    FAULTS: [
      ['故障记录器', 'FAULT LOGGER'],
      [`故障记录数量：${faults}。`, `Fault records: ${faults}.`],
    ],
  }
  return [...heads[menu], ...NAVIGATION].map(say)
}

function explainParameter(
  state: PanelState,
  stored: DriveParameter,
  effect: Effect,
  say: (pair: Pair) => string,
): string[] {
  const english = isEnglish(state)
  // Value, range and default come from the effective row, while the badge was worked out from the
  // stored one.
  const row = effectiveParameter(stored, state.parameters)
  const { code, min, max, unit, defaultValue, readOnly, stopOnly } = row
  // While editing, the explanation follows the draft, so the meaning of a choice can be read
  // before it is stored. Elsewhere a parameter without a stored value shows its default.
  const value = state.menu === 'EDIT' ? state.editDraftValue : (state.parameters[code] ?? defaultValue)
  const shown = valueText(row, value, english)
  const option = row.options?.find((each) => each.value === value)
  const meaning = option && say(describeOption(row, option))
  // Used only when the value matches an option; without a match there is no meaning to add, and
  // the plain value is shown instead.
  const meant = say([`当前值：${value} = ${shown}。${meaning}`, `Value: ${value} = ${shown}. ${meaning}`])
  // Both limits have to be finite numbers, otherwise the line refers to the options. The filter
  // drops an absent unit so that no blank trails the range.
  const range = [min, max].every(Number.isFinite)
    ? [say([`范围：${min}~${max}`, `Range: ${min}...${max}`]), unit].filter(Boolean).join(' ')
    : say(['范围：按参数选项', 'Range: by options'])
  const standard = valueText(row, defaultValue, english)
  // Read-only is tested first and wins when a row is marked stop-only as well.
  const rule: Pair = readOnly
    ? ['只读', 'Read-only']
    : stopOnly
      ? ['需停机修改', 'Stop to edit']
      : ['可修改', 'Editable']
  // The help loses its final full stop, Chinese or English, because the effect label follows in
  // the same sentence. This line has to stay last: the badge test reads the label from the end of
  // the lines.
  return [
    `${code} ${parameterName(row, english)}`,
    option ? meant : say([`当前值：${shown}`, `Value: ${shown}`]),
    [range, say([`默认：${standard}`, `Default: ${standard}`]), say(rule)].join('; '),
    `${say(['怎么理解', 'How to read it'])}：${say(describeParameter(row)).replace(/[。.]$/, '')}；${effectLabel(effect, english)}`,
  ]
}
