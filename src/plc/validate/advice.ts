// What the user reads in place of a check's message.
import { formatOperandAddress } from '#plc/address.ts'
import { plainFormat } from '#plc/display.ts'
import { toEngineProgram } from '#plc/engine-program.ts'
import type { Dialect, PlcProgramDocument } from '#plc/types.ts'
import { fill, MESSAGES } from './messages.ts'

/** Good addresses of each dialect. */
const EXAMPLES: Readonly<Record<Dialect, string>> = {
  fx: 'X0、M10、D100',
  siemens: 'I0.0、Q0.1、VW100',
  'inovance-h': 'X0、M10、D100',
}

/** The steps of a path in words; those that only matter to a program say nothing. */
const STEPS: Readonly<Record<string, string>> = {
  condition: '条件',
  extraCondition: '条件',
  outputBranches: '输出分支',
  actions: '输出指令',
  target: '目标地址',
  source: '源',
  left: '第一个数',
  right: '第二个数',
  value: '检测值',
  lower: '下限',
  upper: '上限',
  count: '点数',
  preset: '预设值',
  timer: '定时器',
  counter: '计数器',
  reset: '复位地址',
  bit: '位地址',
  start: '起始地址',
  input: '输入地址',
  output: '脉冲输出',
  freq: '频率',
  pulses: '脉冲数',
  first: '软元件1',
  second: '软元件2',
  current: '当前步',
  next: '下一步',
}

/** The first rung with an address or instruction that can't be converted. */
const unreadableRung = (document: PlcProgramDocument) =>
  document.rungs.find((rung) => {
    try {
      toEngineProgram({ ...document, rungs: [rung] })
      return false
    } catch {
      return true
    }
  })

export function friendlyValidationMessages(document: PlcProgramDocument, errors: readonly string[]): string[] {
  const names = new Map(document.rungs.map(({ id }, index) => [id, `第 ${index + 1} 个梯级`]))
  const { formatDeviceRef, formatTextWithSymbols } = plainFormat(document.dialect)
  /** X ends at 377, and I at 31.7. */
  const numberIn = (area = '', index = '') =>
    formatDeviceRef(formatOperandAddress(area, Number(index))).slice(area.length)

  const partsOf = (path = '') => /^(?:rung|network)\(([^)]*)\)(.*)$/s.exec(path) ?? ['', '', '']
  const rungOf = (path?: string) => names.get(partsOf(path)[1]!)
  /** "rung(r1).actions(a2).target" is the target of an output in the first rung. */
  function placeOf(path?: string): string {
    const steps = [...partsOf(path)[2]!.matchAll(/\.(\w+)(?:\([^)]*\))?/g)].flatMap(([, step]) => STEPS[step!] ?? [])
    return [rungOf(path) ?? '当前梯级', ...steps].join('的')
  }

  function advise(raw: string): string {
    const text = String(raw).replaceAll('\uFFFD', '').trim()
    if (!text) return '程序里有一处配置不完整，请检查后再调试。'
    for (const { read, advice } of Object.values(MESSAGES)) {
      const found = read(text)
      if (!found) continue
      const shown = Object.entries(found).map(([name, value]) => [name, formatTextWithSymbols(value)])
      const rung = found.detail === undefined ? undefined : unreadableRung(document)
      const told = fill(advice, {
        ...Object.fromEntries(shown),
        bound: numberIn(found.area, found.bound),
        rungName: found.rung ? placeOf(found.rung) : rung ? `${names.get(rung.id)}` : '',
        at: placeOf(found.path),
        otherAt: placeOf(found.other),
        examples: EXAMPLES[document.dialect],
      })
      // In a long program nobody finds "an address".
      const where = rungOf(found.path)
      return where && !told.includes(where) ? `${where}：${told}` : told
    }
    return `程序里有一处设置不正确：${text}`
  }
  return errors.map(advise)
}
