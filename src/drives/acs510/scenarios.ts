/** An exercise with the drive, as the terminal view tells it. */
export interface TrainingScenario {
  id: string
  title: string
  /**
   * Like the other texts, given in Chinese only, so the language choice of the keypad doesn't
   * reach it.
   */
  goal: string
  /**
   * Has to agree with the expected value of 9902 in the checklist: 6 for the PID exercise and 7
   * for the PFC one.
   */
  applicationMacro: number
  difficulty: 'basic' | 'advanced'
  requiredComponents: readonly string[]
  wiring: readonly WiringRow[]
  parameters: readonly ChecklistEntry[]
  /** What shows that all is right. */
  runtimeAcceptance: readonly string[]
  /** What the exercise leaves out. */
  boundaries: readonly string[]
}

interface WiringRow {
  /**
   * May join several terminals by slashes, such as +24V/DCOM/DI1, so it is a text to read and not
   * the key of a single terminal.
   */
  terminal: string
  target: string
  why: string
}

interface ChecklistEntry {
  /**
   * Four digits as text. It is also the key by which PFC_CHANGES finds the entry that it alters.
   */
  code: string
  name: string
  expected: number
  /**
   * Given for quantities such as gain, delays and frequencies. Selections and counts go without
   * it.
   */
  tolerance?: number
  why: string
}

/**
 * Base of both exercises: the PFC one copies these entries and lays its changes over them, so an
 * edit here reaches both. The settings fit the controller: 4010 = 1 takes the setpoint from AI1,
 * 4014 = 1 uses the first measured value alone, and 4016 = 2 reads that from AI2. Gain 2.5 and
 * integration time 3 equal the values that regulate falls back on.
 */
const Acs510PidScenarioChecklist: readonly ChecklistEntry[] = [
  { code: '9902', name: 'APPLIC MACRO', expected: 6, why: '选择 PID CTRL 宏，建立 EXT2/PID 的基础参数预设。' },
  { code: '1102', name: 'EXT1/EXT2 SEL', expected: 2, why: '用 DI2 切换到 EXT2，模拟现场手动/自动切换。' },
  { code: '1106', name: 'REF2 SELECT', expected: 19, why: 'EXT2 的频率给定来自 PID1 输出。' },
  { code: '4010', name: 'SET POINT SEL', expected: 1, why: '用 AI1 作为压力给定，便于电位器/模拟量源调节目标压力。' },
  { code: '4014', name: 'FBK SEL', expected: 1, why: '反馈值使用 ACT1。' },
  { code: '4016', name: 'ACT1 INPUT', expected: 2, why: 'ACT1 从 AI2 读取压力变送器反馈。' },
  {
    code: '4001',
    name: 'GAIN',
    expected: 2.5,
    tolerance: 0.1,
    why: '按手册默认比例增益开始教学，便于观察闭环变化。',
  },
  {
    code: '4002',
    name: 'INTEGRATION TIME',
    expected: 3,
    tolerance: 0.1,
    why: '按手册默认积分时间开始教学，避免过快振荡。',
  },
]

/** What the macro with further pumps sets otherwise. */
const PFC_CHANGES: Readonly<Record<string, Partial<ChecklistEntry>>> = {
  9902: { expected: 7, why: '选择 PFC CTRL 宏，预设 PID 和辅助电机投切。' },
  1102: { expected: 3, why: '按 PFC 宏的端子示例，用 DI3 切换到 EXT2。' },
}

const SUPPLY: WiringRow = { terminal: 'U1/V1/W1', target: '三相电源 L1/L2/L3', why: '按相序给主电路供电。' }
/**
 * Must match 4010 and 4016 in the checklist: the potentiometer sits on AI1 as setpoint and the
 * transmitter on AI2 as feedback. Swapping the terminals here without those two settings would
 * make the exercise control the wrong signal.
 */
const SIGNALS: readonly WiringRow[] = [
  { terminal: '+10V/AI1/AGND', target: '0–10V 给定电位器', why: 'AI1 是 PID 的目标压力；AI1 选择开关置于 U。' },
  {
    terminal: '+24V/GND/AI2/AGND',
    target: '压力变送器',
    why: 'AI2 是 PID 的实际压力；变送器输出 0–10V，AI2 选择开关须由 I 拨到 U。',
  },
]
/**
 * Each exercise spreads this list after its own motor. Only the PFC one adds a contactor for the
 * auxiliary pump.
 */
const COMPONENTS = [
  '0–10V 电位器或模拟量源',
  '0–10V 压力变送器',
  '启动/停止按钮或自锁开关',
  '手动/自动选择开关',
] as const

/**
 * The input roles hang together: DI2 selects EXT2 because 1102 is expected to be 2, which leaves
 * DI5 for the run permission and DI6 for the start under PID. The signals 0128, 0130 and 0132 in
 * the acceptance steps are setpoint, feedback and output of ProcessControl. That the output rises
 * when the pressure is too low holds as long as the control isn't inverted.
 */
const PID: TrainingScenario = {
  id: 'acs510-pid-constant-pressure',
  title: 'ABB ACS510 PID 恒压控制',
  goal: '用 PID 宏保持压力恒定：AI1 给定目标，AI2（选择开关置于 U）读取变送器。接通 DI5 允许运行、DI2 选择 PID，再用 DI6 启动。',
  applicationMacro: 6,
  difficulty: 'basic',
  requiredComponents: ['ACS510 变频器', '三相电源', '三相水泵电机', ...COMPONENTS],
  wiring: [
    SUPPLY,
    { terminal: 'U2/V2/W2', target: '三相电机 U/V/W', why: '变频器驱动水泵电机。' },
    ...SIGNALS,
    {
      terminal: '+24V/DCOM/DI1',
      target: '启动命令',
      why: 'DCOM 接 GND。DI1 手动启停；选择 PID 后改由 DI6 启停。两种方式都须接通 DI5（运行允许）。',
    },
    { terminal: '+24V/DCOM/DI2', target: 'EXT1/EXT2 切换', why: 'DI2 得电后进入 EXT2，由 PID 调节频率。' },
  ],
  parameters: Acs510PidScenarioChecklist,
  runtimeAcceptance: [
    '上电后控制盘点亮，没有 F0006 输入缺相故障。',
    '处于 REM 且 DI5 接通时，DI1 可以启动变频器；DI2 选择 EXT2，随后由 DI6 启停。',
    '转动 AI1 的给定电位器，0128 PID1 SETPNT 随之变化。',
    '改变变送器的压力，0130 PID1 FBK 随之变化。',
    '实际压力低于给定时，0132 PID1 OUTPUT 和输出频率上升；高于给定时下降。',
  ],
  boundaries: ['只使用 0–10V 信号，4–20mA 电流回路留待以后练习。', '不包括通讯给定和通讯反馈。'],
}

/**
 * Here DI2 gives the run permission, so the change to EXT2 moves to DI3 and 1102 is expected to be
 * 3. With 8117 = 1 only the first pair of pump thresholds counts. Together with the margin of 1 Hz
 * in switchPumps, 8109 = 50 and 8112 = 25 mean a start above 51 Hz and a stop below 24 Hz, each
 * after its delay.
 */
const PFC: TrainingScenario = {
  id: 'acs510-pfc-constant-pressure',
  title: 'ABB ACS510 PID/PFC 恒压供水',
  goal: '主泵由变频器调速，水量不足时继电器投入辅助泵。AI2 选择开关置于 U；接通 DI2 允许运行、DI3 选择 PID/PFC，再用 DI6 启动。',
  applicationMacro: 7,
  difficulty: 'advanced',
  requiredComponents: ['ACS510 变频器', '三相电源', '三相主泵电机', ...COMPONENTS, '辅助泵接触器'],
  wiring: [
    SUPPLY,
    { terminal: 'U2/V2/W2', target: '主泵电机 U/V/W', why: '变频器调节主泵的转速。' },
    ...SIGNALS,
    {
      terminal: '+24V/DCOM/DI1',
      target: '启动命令',
      why: 'DCOM 接 GND。DI1 手动启停；选择 PID/PFC 后改由 DI6 启停。两种方式都须接通 DI2（运行允许）。',
    },
    { terminal: '+24V/DCOM/DI3', target: 'EXT1/EXT2 切换', why: 'PFC 宏用 DI3 进入 EXT2。' },
    {
      terminal: 'RO2 或 RO3',
      target: '辅助泵接触器线圈的控制回路',
      why: '功能设为 PFC 的继电器投切辅助泵；PFC 宏使用 RO3，线圈接 RO3C 和 RO3B。',
    },
  ],
  parameters: [
    ...Acs510PidScenarioChecklist.map((entry) => ({ ...entry, ...PFC_CHANGES[entry.code] })),
    { code: '8123', name: 'PFC ENABLE', expected: 1, why: '允许投切辅助电机。' },
    { code: '8117', name: 'NR OF AUX MOT', expected: 1, why: '先从一台辅助泵开始。' },
    {
      code: '8109',
      name: 'START FREQ 1',
      expected: 50,
      tolerance: 0.1,
      why: '输出频率高于此值并经过延时后，第一台辅助泵启动。',
    },
    {
      code: '8112',
      name: 'LOW FREQ 1',
      expected: 25,
      tolerance: 0.1,
      why: '输出频率低于此值并经过延时后，第一台辅助泵停止。',
    },
    { code: '8115', name: 'AUX MOT START D', expected: 5, tolerance: 0.1, why: '手册默认的辅机启动延时。' },
    { code: '8116', name: 'AUX MOT STOP D', expected: 20, tolerance: 0.1, why: '手册默认的辅机停止延时。' },
  ],
  runtimeAcceptance: [
    'PID 输出调节主泵的频率。',
    '输出频率高于 8109 + 1 Hz 的时间超过 8115 后，PFC 继电器吸合。',
    '输出频率低于 8112 − 1 Hz 的时间超过 8116 后，PFC 继电器释放。',
    '端子视图把该继电器的用途显示为“PFC 电机投切”。',
  ],
  boundaries: [
    '不包括 8118 AUTOCHNG INTERV 自动轮换。',
    '不包括 8123 = 2 CYCLE SOFT START 循环软启动。',
    '不包括通讯控制。',
  ],
}

/**
 * Macro 15 shares the PFC exercise, whose own applicationMacro remains 7, so key and field can
 * differ. Other macros have no exercise and give undefined.
 */
const BY_MACRO: Readonly<Record<number, TrainingScenario>> = { 6: PID, 7: PFC, 15: PFC }

/** The exercise that goes with an application macro. */
export const scenarioOfMacro = (macro: number): TrainingScenario | undefined => BY_MACRO[macro]
