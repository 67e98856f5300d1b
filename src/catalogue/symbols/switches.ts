/*
 * Describes hand-operated switches as plain symbol records: size, pins, pictures, state names, and
 * which pins conduct in which state. The pushed kinds are built by button and pairButton, while
 * most turned ones spread selector and spell out the rest. Conduction is written as contacts with
 * a device condition, as positions keyed by state name, or, for spdt_switch, as both. The number
 * pairs in either are indexes into the pins of the same record, so reordering pins rewires the
 * switch. The closing satisfies checks the entries against SymbolRecord and still keeps their keys
 * as literal types.
 */
import {
  CLOSED_OPEN,
  columns,
  frames,
  LEFT,
  OFF_ON,
  OPEN_CLOSED,
  type PinPair,
  polePins,
  poles,
  SWITCHED,
  type SymbolRecord,
  TOP,
} from './record.ts'

/**
 * What one call of button is told. The fields picked from SymbolRecord are optional overrides:
 * button spreads the row after its own defaults, so a value given here wins. limit_switch_no sets
 * deviceType to limit_switch, while button_no leaves it out and keeps switch. The fields stem, x
 * and labelX are taken out before that spread and don't land in the record under those names; a
 * new field that is only input for button has to be taken out there too.
 */
interface ButtonRow extends Pick<SymbolRecord, 'deviceType' | 'senses' | 'sound' | 'words' | 'picker'> {
  /**
   * Reaches the record unchanged through the row spread. The picker entry can carry a different
   * title: button_no is named 启动按钮 here and titled 按钮开关(常开) there, so changing one leaves the
   * other as it was.
   */
  name: string
  /**
   * Names the set of pictures, handed to frames with a count of 2 because a button has just two
   * states, open and closed. It need not be unique: button_no and switch both draw with switch-no.
   * Symbols with more states ask frames for more, as change_over_switch_b does with 4.
   */
  stem: string
  /**
   * Copied into the record, and button itself doesn't look at it: the states, words and contact
   * come out the same for both values. So button_no and switch_self_lock_no share their wiring and
   * differ in this field, their names, pictures and picker entry. pairButton does look at its own
   * hand, to call the pressed state 锁定 for toggle and 按下 for momentary.
   */
  hand: 'momentary' | 'toggle'
  /** Where its contact stands; right of the middle, clear of the drawn button, when absent. */
  x?: number
  /**
   * Puts the label at this x on the left side instead of at the shared LEFT. The test is against
   * undefined, so 0 counts as a position. Negative values are in use: limit_switch_no has -20 and
   * limit_switch_nc -10, while the stop switches, whose contact also stands at x 28, give none and
   * keep LEFT.
   */
  labelX?: number
}

/**
 * Wording by kind of contact and then by state name. The state names tell what the contact does,
 * not the hand, so the same key reads in opposite ways: closed means pressed for a normally open
 * button but released for a normally closed one. The keys have to stay closed and open, as in the
 * words that switch brings along. Rows with words of their own, such as float_switch_no with
 * SWITCHED, replace the whole pair of texts. pairButton doesn't use this table, since its states
 * are up and down.
 */
const PRESSED = {
  no: { closed: '按下·闭合', open: '释放·断开' },
  nc: { closed: '释放·闭合', open: '按下·断开' },
}

/** Without `words` of its own it is pressed, rather than turned, lifted or thrown. */
const button = (kind: 'no' | 'nc', { stem, x = 35, labelX, ...row }: ButtonRow): SymbolRecord => ({
  role: 'switch',
  width: 56,
  height: 56,
  ...columns([x], 56, `device.${kind}Closed`),
  label: labelX === undefined ? LEFT : { at: 'left', x: labelX },
  deviceType: 'switch',
  images: frames(stem, 2),
  states: kind === 'no' ? OPEN_CLOSED : CLOSED_OPEN,
  words: PRESSED[kind],
  ...row,
})

/** One button that moves two contacts side by side. */
const pairButton = (name: string, hand: 'momentary' | 'toggle', first: 'no' | 'nc', second: 'no' | 'nc') =>
  ({
    name,
    role: 'switch',
    width: 98,
    height: 56,
    pins: polePins([28, 70], 56),
    contacts: [
      { from: 0, to: 1, when: `device.${first}Closed` },
      { from: 2, to: 3, when: `device.${second}Closed` },
    ],
    label: LEFT,
    deviceType: 'switch',
    images: frames('complex-switch', 2),
    states: { up: 0, down: 1 },
    words: { up: '释放', down: hand === 'toggle' ? '锁定' : '按下' },
    hand,
  }) satisfies SymbolRecord

/**
 * Shared start of the multi-position SA switches. It is spread first, so whatever an entry writes
 * after it takes precedence. The const assertion keeps toggle, none and the rest as literal types;
 * widened to string they could fail the check against SymbolRecord. Entries add positions, which
 * map a state name to the pin pairs joined in it: three_pos_with_off_rotary_switch joins pins 0
 * and 1 in left, pins 0 and 2 in right, and nothing in middle, where the list is empty. The keys
 * of positions have to match those of states.
 */
const selector = {
  role: 'other',
  label: TOP,
  tag: 'SA',
  hand: 'toggle',
  sound: 'none',
} as const

/** Terminals in rows, the left one first. */
const rowPins = (rows: number, right: number) =>
  Array.from({ length: rows }, (_, row) => [
    { x: 0, y: 28 + 42 * row },
    { x: right, y: 28 + 42 * row },
  ]).flat()

/**
 * Both ways of cross_rotary_switch led straight through. The arguments of poles count ways, not
 * pins: rowPins(4, 112) lays out eight pins, and the highest way that change_over_switch_a names
 * is 3. The crossed position instead joins pin 0 with 3 and pin 2 with 1, so both positions depend
 * on the pin order that polePins gives for the columns 28 and 70.
 */
const STRAIGHT: PinPair[] = poles(0, 1)

/** In the order of the picker; those without a picker entry come from templates and stored scenes. */
export const SWITCHES = {
  button_no: button('no', {
    name: '启动按钮',
    stem: 'switch-no',
    hand: 'momentary',
    picker: { title: '按钮开关(常开)', desc: 'SB 常开按钮，自复位', prefix: 'SB' },
  }),
  button_nc: button('nc', {
    name: '停止按钮',
    stem: 'switch-nc',
    hand: 'momentary',
    picker: { title: '按钮开关(常闭)', desc: 'SB 常闭按钮，自复位', prefix: 'SB' },
  }),
  switch_self_lock_no: button('no', {
    name: '自锁开关(常开)',
    stem: 'switch-self-lock-no',
    hand: 'toggle',
    picker: { title: '按钮开关自锁(常开)', desc: 'SB 常开自锁按钮，点击切换状态', prefix: 'SB' },
  }),
  switch_self_lock_nc: button('nc', {
    name: '自锁开关(常闭)',
    stem: 'switch-self-lock-nc',
    hand: 'toggle',
    picker: { title: '按钮开关自锁(常闭)', desc: 'SB 常闭自锁按钮，点击切换状态', prefix: 'SB' },
  }),
  manual_button_no: button('no', {
    name: '手动按钮(常开)',
    stem: 'manual-switch-no',
    hand: 'momentary',
    picker: { desc: 'SB 常开手动按钮，自复位', prefix: 'SB' },
  }),
  manual_button_nc: button('nc', {
    name: '手动按钮(常闭)',
    stem: 'manual-switch-nc',
    hand: 'momentary',
    picker: { desc: 'SB 常闭手动按钮，自复位', prefix: 'SB' },
  }),
  manual_switch_self_lock_no: button('no', {
    name: '自锁按钮(常开)',
    stem: 'manual-switch-self-lock-no',
    hand: 'toggle',
    picker: { title: '手动按钮自锁(常开)', desc: 'SB 常开手动自锁按钮，点击切换状态', prefix: 'SB' },
  }),
  manual_switch_self_lock_nc: button('nc', {
    name: '自锁按钮(常闭)',
    stem: 'manual-switch-self-lock-nc',
    hand: 'toggle',
    picker: { title: '手动按钮自锁(常闭)', desc: 'SB 常闭手动自锁按钮，点击切换状态', prefix: 'SB' },
  }),
  reset_button: {
    ...pairButton('复位按钮', 'momentary', 'no', 'nc'),
    picker: { desc: 'SB 复位按钮，按下动作，松开恢复', prefix: 'SB' },
  },
  limit_switch_no: button('no', {
    name: '限位开关(常开)',
    stem: 'limit-switch-no',
    hand: 'momentary',
    x: 28,
    labelX: -20,
    deviceType: 'limit_switch',
    sound: 'none',
    picker: { desc: 'SQ 常开限位开关，按下动作，松开恢复', prefix: 'SQ', requiresTag: true },
  }),
  limit_switch_nc: button('nc', {
    name: '限位开关(常闭)',
    stem: 'limit-switch-nc',
    hand: 'momentary',
    x: 28,
    labelX: -10,
    deviceType: 'limit_switch',
    sound: 'none',
    picker: { desc: 'SQ 常闭限位开关，按下动作，松开恢复', prefix: 'SQ', requiresTag: true },
  }),
  float_switch_no: button('no', {
    name: '浮球开关(常开)',
    stem: 'float-switch-no',
    hand: 'toggle',
    senses: true,
    words: SWITCHED,
    picker: { desc: 'SL 常开浮球开关，点击切换状态', prefix: 'SL', requiresTag: true },
  }),
  float_switch_nc: button('nc', {
    name: '浮球开关(常闭)',
    stem: 'float-switch-nc',
    hand: 'toggle',
    senses: true,
    words: SWITCHED,
    picker: { desc: 'SL 常闭浮球开关，点击切换状态', prefix: 'SL', requiresTag: true },
  }),
  stop_switch_no: button('no', {
    name: '急停按钮(常开)',
    stem: 'stop-switch-no',
    hand: 'toggle',
    x: 28,
    deviceType: 'emergency_switch',
    sound: 'none',
    picker: { desc: 'SB 常开急停按钮，自锁', prefix: 'SB' },
  }),
  stop_switch_nc: button('nc', {
    name: '急停按钮(常闭)',
    stem: 'stop-switch-nc',
    hand: 'toggle',
    x: 28,
    deviceType: 'emergency_switch',
    sound: 'none',
    picker: { desc: 'SB 常闭急停按钮，自锁', prefix: 'SB' },
  }),
  rotary_switch_no: button('no', {
    name: '旋钮开关(常开)',
    stem: 'rotary-switch-no',
    hand: 'toggle',
    words: SWITCHED,
    sound: 'none',
    picker: { desc: 'SA 常开旋钮开关，点击切换状态，可联动通用触点', prefix: 'SA' },
  }),
  rotary_switch_nc: button('nc', {
    name: '旋钮开关(常闭)',
    stem: 'rotary-switch-nc',
    hand: 'toggle',
    words: SWITCHED,
    sound: 'none',
    picker: { desc: 'SA 常闭旋钮开关，点击切换状态，可联动通用触点', prefix: 'SA' },
  }),
  rotary_switch: {
    ...selector,
    name: '旋钮开关',
    width: 98,
    height: 56,
    pins: polePins([28, 70], 56),
    images: frames('rotary-switch', 2),
    states: OFF_ON,
    positions: { off: poles(0), on: poles(1) },
    turning: [],
    picker: { desc: 'SA 双路旋钮开关，一路常闭、二路常开，点击切换自身状态', prefix: 'SA' },
  },
  two_pos_rotary_switch: {
    ...selector,
    name: '二位旋钮开关',
    width: 84,
    height: 56,
    pins: [
      { x: 28, y: 0, mark: '1' },
      { x: 28, y: 56, mark: '2' },
      { x: 70, y: 56, mark: '3' },
    ],
    images: frames('two-pos-rotary-switch', 2),
    states: { left: 0, right: 1 },
    positions: { left: [[0, 1]], right: [[0, 2]] },
    turning: [],
    picker: { desc: 'SA 二位旋钮开关，点击切换点1-点2或点1-点3连接', prefix: 'SA' },
  },
  cross_rotary_switch: {
    ...selector,
    name: '交叉转换开关',
    width: 84,
    height: 56,
    pins: polePins([28, 70], 56),
    images: frames('cross-rotary-switch', 2),
    states: { cross: 0, straight: 1 },
    positions: {
      cross: [
        [0, 3],
        [2, 1],
      ],
      straight: STRAIGHT,
    },
    turning: [],
    picker: { desc: 'SA 交叉转换开关，点击切换交叉或直通连接', prefix: 'SA' },
  },
  three_pos_with_off_rotary_switch: {
    ...selector,
    name: '三位旋钮开关(带空档)',
    width: 112,
    height: 56,
    pins: [
      { x: 56, y: 0 },
      { x: 14, y: 56 },
      { x: 98, y: 56 },
    ],
    images: frames('three-pos-with-off-rotary-switch', 3),
    states: { left: 0, middle: 1, right: 2 },
    positions: { left: [[0, 1]], middle: [], right: [[0, 2]] },
    picker: { desc: 'SA 三位带空档旋钮开关，中位不导通', prefix: 'SA' },
  },
  three_pos_rotary_switch: {
    ...selector,
    name: '三位旋钮开关',
    width: 112,
    height: 56,
    pins: [
      { x: 56, y: 0 },
      { x: 14, y: 56 },
      { x: 56, y: 56 },
      { x: 98, y: 56 },
    ],
    images: frames('three-pos-rotary-switch', 3),
    states: { left: 0, middle: 1, right: 2 },
    positions: { left: [[0, 1]], middle: [[0, 2]], right: [[0, 3]] },
    picker: { desc: 'SA 三位旋钮开关，按左-中-右-中顺序切换', prefix: 'SA' },
  },
  change_over_switch_a: {
    ...selector,
    name: '万能转换开关A',
    width: 112,
    height: 168,
    pins: rowPins(4, 112),
    images: frames('change-over-switch-a', 3),
    states: { state0: 0, left: 1, right: 2 },
    words: { state0: '状态0', left: '状态左', right: '状态右' },
    positions: { state0: poles(0), left: poles(2, 3), right: poles(1, 2) },
    turning: [],
    spareWays: true,
    picker: { desc: 'SA 三态转换开关，点击按 0-左-0-右 循环切换', prefix: 'SA' },
  },
  change_over_switch_b: {
    ...selector,
    name: '万能转换开关B',
    width: 140,
    height: 252,
    pins: rowPins(6, 140),
    images: frames('change-over-switch-b', 4),
    states: { state0: 0, state1: 1, state2: 2, state3: 3 },
    words: { state0: '状态0', state1: '状态1', state2: '状态2', state3: '状态3' },
    positions: { state0: [], state1: poles(0, 3), state2: poles(2, 5), state3: poles(1, 4) },
    turning: [],
    spareWays: true,
    picker: { desc: 'SA 四态转换开关，点击按 0-1-2-3 循环切换', prefix: 'SA' },
  },
  /** Size, pins and positions follow from each symbol's `switchConfig`; these are the ones that a new symbol has. */
  configurable_change_over_switch: {
    ...selector,
    name: '可配置万能转换开关',
    width: 140,
    height: 266,
    pins: rowPins(6, 140),
    turning: [],
    spareWays: true,
    picker: {
      desc: 'SA 可配置档位、节数和每档导通关系的万能转换开关',
      prefix: 'SA',
      preview: 'change-over-switch-b-0',
    },
  },
  spst_switch: {
    name: '单刀单掷开关',
    role: 'other',
    width: 56,
    height: 56,
    pins: polePins([28], 56),
    label: { at: 'left', x: -12 },
    images: frames('spst', 2),
    states: OFF_ON,
    words: SWITCHED,
    positions: { off: [], on: poles(0) },
    hand: 'toggle',
    sound: 'lever',
    picker: { desc: '单刀单掷开关，点击切换断开或闭合' },
  },
  spdt_switch: {
    name: '单刀双掷开关',
    role: 'switch',
    width: 56,
    height: 56,
    pins: [
      { x: 28, y: 0, mark: '1' },
      { x: 14, y: 56, mark: '2' },
      { x: 42, y: 56, mark: '3' },
    ],
    label: { at: 'left', x: -22 },
    deviceType: 'spdt_switch',
    tag: 'SPDT',
    images: frames('spdt-switch', 2),
    states: { left: 0, right: 1 },
    words: { left: '1-2', right: '1-3' },
    contacts: [
      { from: 0, to: 1, when: 'device.ncClosed' },
      { from: 0, to: 2, when: 'device.noClosed' },
    ],
    positions: { left: [[0, 1]], right: [[0, 2]] },
    turning: [],
    spareWays: true,
    hand: 'toggle',
    sound: 'lever',
    picker: { desc: 'SPDT 单刀双掷开关，点击切换点1-点2或点1-点3连接', prefix: 'SPDT', requiresTag: true },
  },
  switch: button('no', {
    name: '保持开关',
    stem: 'switch-no',
    hand: 'toggle',
    sound: 'lever',
    words: { closed: '合闸', open: '分闸' },
  }),
  double_no_button: pairButton('双常开按钮', 'momentary', 'no', 'no'),
  double_nc_button: pairButton('双常闭按钮', 'momentary', 'nc', 'nc'),
  latching_button: pairButton('自锁按钮', 'toggle', 'no', 'nc'),
} satisfies Record<string, SymbolRecord>
