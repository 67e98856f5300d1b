// What the checks say about a program, and what the user is told instead. Each message is written once: the checks fill
// in its places, and the advice is found by the same text.

type Places<Text extends string> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | Places<Rest> : never
type Advice = (found: Readonly<Record<string, string>>) => string

interface Message<Text extends string = string> {
  text: (values: Readonly<Record<Places<Text>, string | number>>) => string
  /** The values in a raw message of this kind. */
  read: (raw: string) => Readonly<Record<string, string>> | undefined
  advice?: Advice
}

const PLACE = /\{(\w+)\}/g
const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')

function message<const Text extends string>(template: Text, advice?: string | Advice): Message<Text> {
  // Split at the places: every second part is a name. A name that comes again must stand for the same.
  const parts = template.split(PLACE)
  const source = parts.map((part, at) => {
    if (at % 2 === 0) return escaped(part)
    return parts.indexOf(part) < at ? `\\k<${part}>` : `(?<${part}>.*)`
  })
  const pattern = new RegExp(`^${source.join('')}$`, 's')
  return {
    text: (values) => template.replace(PLACE, (_, name) => String(values[name as Places<Text>])),
    read(raw) {
      const match = pattern.exec(raw)
      return match ? { ...match.groups } : undefined
    },
    advice: typeof advice === 'string' ? () => advice : advice,
  }
}

const WRONG_FORMAT = '工程格式与当前方言不匹配，请重新选择方言或重新导入示例后再调试。'
const EMPTY_PROGRAM = '当前工程还是空的，请先新增一个梯级并放入指令后再调试。'
const WRONG_OUTPUT_AREA = '有一个输出地址不在当前指令允许的设备区，请切换到提示的设备区后再调试。'
const WRONG_TIMER_AREA = '定时器或计数器地址区填错了：定时器请用 T，计数器请用 C。'
const SMALL_PRESET = '定时器/计数器预设值必须大于等于 1，请调整后再调试。'
const WRONG_LENGTH = '有一个长度或位数参数超出范围，请按面板提示调整到合法区间。'
const UNKNOWN_PART = '存在暂不支持的指令或逻辑块，请替换为当前编辑器支持的元件后再调试。'

/** In the order in which advice is looked up. `rung` is "rung(<id>)" or "network(<id>)", `path` begins with it. */
export const MESSAGES = {
  noActions: message(
    '{rung} actions 不能为空',
    ({ rungName }) => `${rungName}还没有输出动作，请在线路右侧添加线圈、定时器、计数器或运算指令后再调试。`,
  ),
  emptyCondition: message(
    '{rung}.condition.children 不能为空',
    ({ rungName }) => `${rungName}的条件区是空的，请先添加至少一个触点条件后再调试。`,
  ),
  noRungs: message('program.{list} 不能为空', EMPTY_PROGRAM),
  wrongDialect: message('program.dialect 必须是 {dialect}', WRONG_FORMAT),
  wrongVersion: message('program.version 必须是 {version}', WRONG_FORMAT),
  scanPeriod: message('program.scanDefaultMs 必须 >= 1', '扫描周期设置太小了，请把扫描周期设为 1ms 或更大。'),
  unreadable: message(
    '地址解析失败: {detail}',
    ({ detail }) => `有地址填写不完整或格式不对，请检查元件地址（例如 Q0.0、M10、D100）。${detail}`,
  ),

  notBit: message(
    '{path} 必须是位设备 {areas}',
    '有一个地址类型不对：这里需要填写位地址（如 X0、M10、Q0.0），不能填字地址。',
  ),
  coilArea: message('{path} 对 {op} 仅支持 {areas}', WRONG_OUTPUT_AREA),
  timerArea: message('{path}.timer.area 必须是 T', WRONG_TIMER_AREA),
  counterArea: message('{path}.counter.area 必须是 C', WRONG_TIMER_AREA),
  presetMsLow: message('{path}.presetMs 必须 >= 1', SMALL_PRESET),
  presetLow: message('{path}.preset 必须 >= 1', SMALL_PRESET),
  lengthRange: message('{path}.length 必须是 {range} 的整数', WRONG_LENGTH),
  blockLength: message('{path}.length 字块长度必须是 1..512 的整数', WRONG_LENGTH),
  bitsRange: message('{path}.bits 必须是 {range} 的整数', WRONG_LENGTH),
  divideByZero: message('{path}.right 不能为 0', '发现除数为 0：请把右操作数改成非 0 数值。'),
  aboveBound: message(
    '{path}.index 超出 {area} 区最大地址上界 {bound}（当前: {index}）',
    ({ area, bound }) => `有一个地址超出 ${area} 区可用范围（最大 ${bound}），请改小编号。`,
  ),
  badIndex: message('{path}.index 必须是 >=0 的整数', '有一个地址编号格式不正确，请输入大于等于 0 的整数。'),
  repeatedId: message('id 重复: {id}', '程序里有重复元件，可能是复制后冲突。请删除重复元件或重新添加后再调试。'),
  unknownAction: message('{path} 包含未知 action', UNKNOWN_PART),
  unknownNode: message('{path} 包含未知 logic node', UNKNOWN_PART),
  notInovanceAction: message('{path}.type 不是汇川 H profile 当前支持的动作: {type}', UNKNOWN_PART),

  // The rest is told in its own words, with the path made readable.
  noId: message('{path}.id 不能为空'),
  noChildren: message('{path}.children 不能为空'),
  notWritableBit: message('{path} 必须是可写位设备 {areas}'),
  notInovanceArea: message('{path}.area 不是汇川 H 支持的设备区: {area}'),

  branchesNoList: message('{path}.outputBranches 必须是数组'),
  branchKind: message('{path}.kind 必须是 coil 或 pinInput'),
  branchActionsNoList: message('{path}.actions 必须是数组'),
  pinNoTarget: message('{path}.target 不能为空（kind=pinInput 必须指定目标引脚）'),
  pinNoAction: message('{path}.target.actionId 引用了不存在的动作 {id}'),
  pinUnknown: message('{path}.target.pin 不在白名单 [{pins}]（动作类型 {type}）'),
  pinWithActions: message('{path}.actions 必须为空（kind=pinInput 由 target 引脚消费能流，不允许写线圈）'),
  pinTwice: message('{path} 同一引脚 ({id}, {pin}) 已被另一条 pinInput 分支驱动'),

  nibbleCount: message('{path}.nibbleCount 必须是 1..8 的整数'),
  notFinite: message('{path}.value 必须是有限数值'),
  notNumericArea: message('{path}.ref.area 必须是数值设备 {areas}，不能使用位区 {area}'),
  noBitGroupTarget: message('{path}.target 在当前方言下不支持位组目标'),
  areaRequired: message('{path}.area 必须是 {areas}'),
  areaSuggested: message('{path}.area 建议为 {areas}'),
  typedAreaSuggested: message('{path}.area 建议使用 {areas}'),
  noTimerValue: message('{path}.ref.area {dataType} 不支持 T/C'),
  dataType: message('{path}.dataType 必须是 {types}'),
  beyondArea: message('{path} 超出 {area} 宽度范围（需要 {area}{index}..{last}）'),
  resultBits: message('{path}.target 在 FX {mnemonic} 下会占用连续三位，地址越界（需要 {first}..{last}）'),
  resultClash: message(
    '{path} 的 FX {mnemonic} 结果区 {span} 与 {other} 写入地址 {shared} 冲突；该连续结果区不能再作其他用途',
  ),

  timeBaseLow: message('{path}.timeBaseMs 必须 >= 1'),
  noPresetMs: message('{path} 需要 presetMs'),
  noPreset: message('{path} 需要 presetMs 或 preset'),
  timerNumber: message('{path}.timer 仅支持 {bands}'),
  presetHigh: message('{path}.preset 必须 <= 32767'),
  presetMsHigh: message('{path}.presetMs 超出上限 {max}ms（当前时基 {base}ms）'),
  presetMsSteps: message('{path}.presetMs 必须是 {base}ms 的整数倍'),
  highSpeedCounter: message('{path}.counter 暂不支持高速计数器编号段'),
  preset16: message('{path}.preset 必须位于 16 位计数器范围内'),
  preset32: message('{path}.preset 必须位于 32 位计数器范围内'),
  presetUpDown: message('{path}.preset 必须位于 -32768 ~ 32767'),

  moveCount: message('{path}.count 传送点数必须是 1..{max} 的整数'),
  pulseChannel: message('{path}.channel 通道 N 必须是 0/1/2（Q0.0/Q0.1/Q0.3）'),
  pulseOutput: message('{path}.output.index 只支持 Y0、Y1 或 Y2'),
  shiftWords: message('{path}.shiftWords 移位字数必须是 1..块长度 的整数'),
  shiftCount: message('{path}.shiftCount 必须是 >= 1 的整数'),
  shiftCountHigh: message('{path}.shiftCount 不能大于长度 {length}'),

  sameStep: message('{path}.current 与 next 不能相同'),
  priority: message('{path}.priority 必须是 >= 0 的整数'),
  noPriority: message('{path} 所在的{group}需要显式 priority 来决定优先级'),
  samePriority: message('{path} 与 {other} 在{group}中 priority 重复: {priority}'),
  stepTwice: message('{path} 与已有 step 迁移重复: {current} -> {next}'),
  stepEndTwice: message('{path} 对 {step} 的 stepEnd 重复声明'),
  severalInits: message('{path} 触发了多个不同的 stepInit 目标，当前最小顺控语义仅支持唯一初始步'),
  stepAfterEnd: message('顺控终止步 {step} 不能再配置 step 输出迁移'),
  stepUnreached: message('顺控图存在无入口或不可达步: {step}'),
  stepIsland: message('顺控图存在孤岛子图，初始步 {step} 无法到达: {steps}'),
  stepOpenEnd: message('顺控图存在未声明终止的悬空步: {step}，如为合法结束请显式配置 stepEnd'),
} as const
