// What the checks say about a program, and what the user is told instead. Each message is written once: the checks fill
// in its places, and the advice is found by the same text.

type Places<Text extends string> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | Places<Rest> : never
/**
 * `Text` ties each message to its template. From a literal template the compiler derives the names
 * that `text` must be given, so a check that leaves out a place doesn't compile; a template
 * without places takes `{}`. `advice` is a plain string, so its places aren't checked.
 */
interface Message<Text extends string = string> {
  text: (values: Readonly<Record<Places<Text>, string | number>>) => string
  /** The values in a raw message of this kind. */
  read: (raw: string) => Readonly<Record<string, string>> | undefined
  /** What people are told, with the same places; `{rungName}` and `{at}` say where in words. */
  advice: string
}

/**
 * The capture group matters twice: `replace` hands the bare name to its callback, and `split`
 * keeps the names between the literal parts. Both are unaffected by the position that a global
 * pattern remembers; `test` or `exec` on this shared object would not be.
 */
const PLACE = /\{(\w+)\}/g
/**
 * Makes literal text match itself inside a pattern. Templates contain dots and square brackets:
 * unescaped, `1..8` would also match "1xx8", and the brackets around `{pins}` would start a
 * character class.
 */
const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')

/**
 * Puts the values in with a single pass, so braces inside a value aren't filled again. Because the
 * replacement is a function, a `$` in a value stays as it is. A name without a value comes out as
 * "undefined", and extra values are ignored.
 */
export const fill = (template: string, values: Readonly<Record<string, string | number>>) =>
  template.replace(PLACE, (_, name) => String(values[name]))

/**
 * Derives the writer and the reader from one template, so that they can't drift apart.
 * `{path}.preset 必须 >= 1` reads "rung(3).actions.preset 必须 >= 1" back as path "rung(3).actions".
 */
function message<const Text extends string>(template: Text, advice: string): Message<Text> {
  // Split at the places: every second part is a name. A name that comes again must stand for the same.
  const parts = template.split(PLACE)
  // `{path}.bits` splits into "", "path", ".bits". Adjacent places have an empty part between
  // them, so literals stay at even positions and names at odd ones.
  const source = parts.map((part, at) => {
    if (at % 2 === 0) return escaped(part)
    // A group name may be defined only once in this pattern, so a repeated place becomes a back
    // reference. In `beyondArea` the second `{area}` must equal the first: "超出 D 宽度范围（需要 D" fits,
    // while a different second area doesn't.
    return parts.indexOf(part) < at ? `\\k<${part}>` : `(?<${part}>.*)`
  })
  // The anchors demand that the whole message fits, not just a piece of it. The `s` flag lets a
  // place span line breaks, which the `{detail}` of a caught error may contain.
  const pattern = new RegExp(`^${source.join('')}$`, 's')
  return {
    text: (values) => fill(template, values),
    // More than one kind can fit the same text: a raw message ending in ".timer.area 必须是 T" fits
    // `timerArea` and also `areaRequired`, with "T" as its areas. The specific kind therefore has
    // to stand before the general one in `MESSAGES`.
    read(raw) {
      const match = pattern.exec(raw)
      // Without places there are no groups, and the spread gives `{}`. That still counts as a
      // match, so callers must compare with undefined rather than count the values. Values come
      // back as strings, numbers included.
      return match ? { ...match.groups } : undefined
    },
    advice,
  }
}

/**
 * Advice texts that stand apart from the table, several of them shared by kinds with the same
 * remedy: this one serves both a wrong dialect and a wrong version. They have no places, so
 * different raw messages lead to exactly the same sentence.
 */
const WRONG_FORMAT = '工程格式与当前方言不匹配，请重新选择方言或重新导入示例后再调试。'
const EMPTY_PROGRAM = '当前工程还是空的，请先新增一个梯级并放入指令后再调试。'
const WRONG_OUTPUT_AREA = '有一个输出地址不在当前指令允许的设备区，请切换到提示的设备区后再调试。'
const WRONG_TIMER_AREA = '定时器或计数器地址区填错了：定时器请用 T，计数器请用 C。'
const SMALL_PRESET = '定时器/计数器预设值必须大于等于 1，请调整后再调试。'
const WRONG_LENGTH = '有一个长度或位数参数超出范围，请按面板提示调整到合法区间。'
const UNKNOWN_PART = '存在暂不支持的指令或逻辑块，请替换为当前编辑器支持的元件后再调试。'

/**
 * For kinds whose advice opens with the same general sentence. `${advice}` is inserted at once,
 * but places such as `{at}` are only text here and stay open until the advice is filled. Passing
 * `Text` on keeps the names in `text` checked.
 */
const wrong = <const Text extends string>(template: Text, advice: string) =>
  message(template, `程序里有一处设置不正确：${advice}`)

/** In the order in which advice is looked up. `rung` is "rung(<id>)" or "network(<id>)", `path` begins with it. */
export const MESSAGES = {
  noActions: message(
    '{rung} actions 不能为空',
    '{rungName}还没有输出动作，请在线路右侧添加线圈、定时器、计数器或运算指令后再调试。',
  ),
  emptyCondition: message(
    '{rung}.condition.children 不能为空',
    '{rungName}的条件区是空的，请先添加至少一个触点条件后再调试。',
  ),
  noRungs: message('program.{list} 不能为空', EMPTY_PROGRAM),
  wrongDialect: message('program.dialect 必须是 {dialect}', WRONG_FORMAT),
  wrongVersion: message('program.version 必须是 {version}', WRONG_FORMAT),
  scanPeriod: message('program.scanDefaultMs 必须 >= 1', '扫描周期设置太小了，请把扫描周期设为 1ms 或更大。'),
  unreadable: message(
    '地址解析失败: {detail}',
    '{rungName}有地址填写不完整或格式不对，请检查元件地址（例如 {examples}）。{detail}',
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
    '有一个地址超出 {area} 区可用范围（最大 {bound}），请改小编号。',
  ),
  badIndex: message('{path}.index 必须是 >=0 的整数', '有一个地址编号格式不正确，请输入大于等于 0 的整数。'),
  repeatedId: message('id 重复: {id}', '程序里有重复元件，可能是复制后冲突。请删除重复元件或重新添加后再调试。'),
  unknownAction: message('{path} 包含未知 action', UNKNOWN_PART),
  unknownNode: message('{path} 包含未知 logic node', UNKNOWN_PART),
  notInovanceAction: message('{path}.type 不是汇川 H profile 当前支持的动作: {type}', UNKNOWN_PART),

  noId: wrong('{path}.id 不能为空', '{at}少了编号，请删除后重新添加。'),
  noChildren: wrong('{path}.children 不能为空', '{at}里有一条空支路，请放入触点或删除它。'),
  notWritableBit: wrong('{path} 必须是可写位设备 {areas}', '{at}只能用 {areas} 区的位地址。'),
  notInovanceArea: wrong('{path}.area 不是汇川 H 支持的设备区: {area}', '{at}用了 {area} 区，汇川 H 没有这个区。'),

  branchesNoList: wrong('{path}.outputBranches 必须是数组', '{at}的输出分支已损坏，请删除后重新添加。'),
  branchKind: wrong('{path}.kind 必须是 coil 或 pinInput', '{at}已损坏，请删除后重新添加。'),
  branchActionsNoList: wrong('{path}.actions 必须是数组', '{at}已损坏，请删除后重新添加。'),
  pinNoTarget: wrong(
    '{path}.target 不能为空（kind=pinInput 必须指定目标引脚）',
    '{at}没有接到引脚，请删除后重新添加。',
  ),
  pinNoAction: wrong('{path}.target.actionId 引用了不存在的动作 {id}', '{at}接到的指令已不存在，请删除这条分支。'),
  pinUnknown: wrong(
    '{path}.target.pin 不在白名单 [{pins}]（动作类型 {type}）',
    '{at}接到的引脚在这条指令上不存在（可用引脚：{pins}）。',
  ),
  pinWithActions: wrong(
    '{path}.actions 必须为空（kind=pinInput 由 target 引脚消费能流，不允许写线圈）',
    '{at}接在引脚上，不能再带线圈，请删除其中的输出指令。',
  ),
  pinTwice: wrong(
    '{path} 同一引脚 ({id}, {pin}) 已被另一条 pinInput 分支驱动',
    '{at}接到的引脚 {pin} 已有另一条分支。',
  ),

  deadEdge: wrong(
    '{path} 左母线上的边沿触点没有地址，永远不会接通',
    '{at}里有一个边沿触点没有地址，接在左母线上永远不会接通，请给它填上地址。',
  ),

  nibbleCount: wrong('{path}.nibbleCount 必须是 1..8 的整数', '{at}的位组长度只能是 K1 到 K8。'),
  notFinite: wrong('{path}.value 必须是有限数值', '{at}要填一个数。'),
  notNumericArea: wrong(
    '{path}.ref.area 必须是数值设备 {areas}，不能使用位区 {area}',
    '{at}需要存放数值的地址（例如 VW0），不能用 {area} 区的位地址。',
  ),
  noBitGroupTarget: wrong('{path}.target 在当前方言下不支持位组目标', '{at}不能写入位组，请改成字地址。'),
  areaRequired: wrong('{path}.area 必须是 {areas}', '{at}请用 {areas} 区的地址。'),
  areaSuggested: wrong('{path}.area 建议为 {areas}', '{at}请用 {areas} 区的地址。'),
  typedAreaSuggested: wrong('{path}.area 建议使用 {areas}', '{at}请用 {areas} 区的地址。'),
  noTimerValue: wrong(
    '{path}.ref.area {dataType} 不支持 T/C',
    '{at}不能用定时器或计数器的当前值：它只有 16 位，与所选的数据类型不符。',
  ),
  dataType: wrong('{path}.dataType 必须是 {types}', '{at}的数据类型不适合这条指令，请重新选择。'),
  beyondArea: wrong(
    '{path} 超出 {area} 宽度范围（需要 {area}{index}..{last}）',
    '{at}太靠近 {area} 区的末尾，放不下全部内容，请改小编号。',
  ),
  resultBits: wrong(
    '{path}.target 在 FX {mnemonic} 下会占用连续三位，地址越界（需要 {first}..{last}）',
    '{at}的 {mnemonic} 结果要占连续三位，{last} 已超出范围，请改小目标编号。',
  ),
  resultClash: wrong(
    '{path} 的 FX {mnemonic} 结果区 {span} 与 {other} 写入地址 {shared} 冲突；该连续结果区不能再作其他用途',
    '{at}的 {mnemonic} 结果占用 {span}，其中 {shared} 又被{otherAt}写入，请换一个地址。',
  ),

  timeBaseLow: wrong('{path}.timeBaseMs 必须 >= 1', '{at}的定时器时基不对，请重新输入定时器编号。'),
  noPresetMs: wrong('{path} 需要 presetMs', '{at}的定时器还没有设定时间。'),
  noPreset: wrong('{path} 需要 presetMs 或 preset', '{at}的定时器还没有设定时间。'),
  timerNumber: wrong('{path}.timer 仅支持 {bands}', '{at}的定时器编号不适合这种定时器，可用 {bands}。'),
  presetHigh: wrong('{path}.preset 必须 <= 32767', '{at}的预设值最大只能是 32767。'),
  presetMsHigh: wrong(
    '{path}.presetMs 超出上限 {max}ms（当前时基 {base}ms）',
    '{at}的定时时间太长：这个编号的定时器最多 {max}ms。',
  ),
  presetMsSteps: wrong('{path}.presetMs 必须是 {base}ms 的整数倍', '{at}的定时时间必须是 {base}ms 的整数倍。'),
  highSpeedCounter: wrong('{path}.counter 暂不支持高速计数器编号段', '{at}用了高速计数器的编号，请改用 C0 到 C234。'),
  preset16: wrong('{path}.preset 必须位于 16 位计数器范围内', '{at}的计数预设值必须在 1 到 32767 之间。'),
  preset32: wrong('{path}.preset 必须位于 32 位计数器范围内', '{at}的计数预设值太大或太小。'),
  presetUpDown: wrong('{path}.preset 必须位于 -32768 ~ 32767', '{at}的计数预设值必须在 -32768 到 32767 之间。'),

  moveCount: wrong('{path}.count 传送点数必须是 1..{max} 的整数', '{at}的传送点数必须在 1 到 {max} 之间。'),
  pulseChannel: wrong(
    '{path}.channel 通道 N 必须是 0/1/2（Q0.0/Q0.1/Q0.3）',
    '{at}的脉冲通道只能是 0、1 或 2（Q0.0、Q0.1、Q0.3）。',
  ),
  pulseOutput: wrong('{path}.output.index 只支持 Y0、Y1 或 Y2', '{at}的脉冲只能从 Y0、Y1 或 Y2 输出。'),
  shiftWords: wrong('{path}.shiftWords 移位字数必须是 1..块长度 的整数', '{at}每次移位的字数必须在 1 和块长度之间。'),
  shiftCount: wrong('{path}.shiftCount 必须是 >= 1 的整数', '{at}每次至少要移 1 位。'),
  shiftCountHigh: wrong('{path}.shiftCount 不能大于长度 {length}', '{at}每次移的位数不能超过长度 {length}。'),

  sameStep: wrong('{path}.current 与 next 不能相同', '{at}的当前步和下一步不能相同。'),
  priority: wrong('{path}.priority 必须是 >= 0 的整数', '{at}的优先级必须是 0 或更大的整数。'),
  noPriority: wrong(
    '{path} 所在的{group}需要显式 priority 来决定优先级',
    '{at}：{group}不止一条，请给每条设定优先级。',
  ),
  samePriority: wrong(
    '{path} 与 {other} 在{group}中 priority 重复: {priority}',
    '{at}与{otherAt}属于{group}，优先级不能同为 {priority}。',
  ),
  stepTwice: wrong(
    '{path} 与已有 step 迁移重复: {current} -> {next}',
    '{at}重复了从 {current} 到 {next} 的步进，请删除一条。',
  ),
  stepEndTwice: wrong('{path} 对 {step} 的 stepEnd 重复声明', '{at}重复结束了步 {step}，请只保留一条结束指令。'),
  severalInits: wrong(
    '{path} 触发了多个不同的 stepInit 目标，当前最小顺控语义仅支持唯一初始步',
    '{at}：程序里有几个不同的初始步，请只保留一个。',
  ),
  stepAfterEnd: wrong('顺控终止步 {step} 不能再配置 step 输出迁移', '步 {step} 已设为结束步，不能再转到下一步。'),
  stepUnreached: wrong('顺控图存在无入口或不可达步: {step}', '没有哪一步会转到步 {step}，请检查步进的顺序。'),
  stepIsland: wrong(
    '顺控图存在孤岛子图，初始步 {step} 无法到达: {steps}',
    '从初始步 {step} 走不到这些步：{steps}。请检查步进的顺序。',
  ),
  stepOpenEnd: wrong(
    '顺控图存在未声明终止的悬空步: {step}，如为合法结束请显式配置 stepEnd',
    '步 {step} 之后没有下一步：请接着添加步进，或用步进返回指令结束它。',
  ),
} as const
