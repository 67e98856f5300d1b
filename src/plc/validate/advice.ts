// What the user reads in place of a check's message.
import type { PlcProgramDocument } from '#plc/types.ts'
import { MESSAGES } from './messages.ts'

const PLACES: readonly [RegExp, string][] = [
  [/\.condition/g, '的条件'],
  [/\.actions(?:\([^)]*\))?/g, '的输出动作'],
  [/\.ref/g, '的地址'],
  [/\.target/g, '的目标地址'],
  [/\.start/g, '的起始地址'],
  [/\.length/g, '的长度'],
]

export function friendlyValidationMessages(
  document: Pick<PlcProgramDocument, 'rungs'>,
  errors: readonly string[],
): string[] {
  const names = new Map(document.rungs.map(({ id }, index) => [id, `第 ${index + 1} 个梯级`]))
  const nameRungs = (text: string) =>
    text.replace(/\b(?:rung|network)\(([^)]*)\)/g, (_, id: string) => names.get(id) ?? '当前梯级')

  function advise(raw: string): string {
    const text = String(raw).replaceAll('\uFFFD', '').trim()
    if (!text) return '程序里有一处配置不完整，请检查后再调试。'
    for (const { read, advice } of Object.values(MESSAGES)) {
      const found = advice && read(text)
      if (found) return advice({ ...found, rungName: nameRungs(found.rung ?? '') })
    }
    const readable = PLACES.reduce((result, [place, word]) => result.replace(place, word), nameRungs(text))
    return `程序里有一处设置不正确：${readable}`
  }
  return errors.map(advise)
}
