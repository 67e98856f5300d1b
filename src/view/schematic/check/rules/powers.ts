import type { PowerKind } from '#catalogue/symbols/record.ts'
import { about, type Rule } from '#view/schematic/check/finding.ts'
import { formatPowers } from '#view/schematic/check/supply.ts'
import { hasPowerConflict, isPhasePower } from '#view/schematic/model/powers.ts'

/** They burn out or stay dark, but nothing is shorted through them. */
const SIGNALS: ReadonlySet<string> = new Set(['lamp', 'lamp_red', 'lamp_green', 'alarm', 'bell', 'buzzer'])

/** What has met, the first of them for the title. */
function classifyPowerMix(kinds: readonly PowerKind[]): [name: string, title: string][] {
  const phases = kinds.filter(isPhasePower).length
  const has = (kind: PowerKind) => kinds.includes(kind)
  const mixes: [boolean, string, string][] = [
    [phases > 1, '多相混接', '相线短接'],
    [phases > 0 && has('N'), '相线与零线混接', '相线与零线短接'],
    [phases > 0 && has('PE'), '相线与 PE 混接', '相线与 PE 混接'],
    [has('N') && has('PE'), 'N 与 PE 混接', 'N 与 PE 混接'],
  ]
  const found = mixes.flatMap(([holds, name, title]): [string, string][] => (holds ? [[name, title]] : []))
  return found.length > 0 ? found : [['电源混接', '电源混接']]
}

/** Pins on which kinds meet that must never meet. */
export const checkPowerConflicts: Rule = function* (context) {
  for (const symbol of context.symbols) {
    if (SIGNALS.has(symbol.symbolType)) continue
    for (const pin of symbol.pinList.keys()) {
      const kinds = context.powers(symbol, pin)
      if (!hasPowerConflict(kinds) || context.allowsConflict(symbol, pin)) continue
      const mixes = classifyPowerMix(kinds)
      yield about(symbol, '电源冲突', {
        severity: 'error',
        title: `检测到${mixes[0]![1]}`,
        detail: `Pin ${pin + 1} 同时带有 ${formatPowers(kinds)}，判定为${mixes.map(([name]) => name).join('、')}，请检查相邻连线、连接点与触点状态。`,
      })
    }
  }
}
