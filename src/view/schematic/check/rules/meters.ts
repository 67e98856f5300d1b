import type { PowerKind } from '#catalogue/symbols/record.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import { about, type Rule } from '#view/schematic/check/finding.ts'
import { nearest, type Reach } from '#view/schematic/check/supply.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { isCurrentTransformer, isEarthed, secondaryCircuit, throughSelectors } from './current-transformers.ts'

export const PHASES: readonly PowerKind[] = ['L', 'L1', 'L2', 'L3']

/** On the way in and on the way out of the meter. */
const WAYS = [
  {
    inlet: 0,
    outlet: 1,
    expected: PHASES,
    title: '1 端子不是相线',
    detail: '1 端子应接相线 L、L1、L2 或 L3 进线',
    suggestedAction: '将单相电能表 1 端子接到 L、L1、L2 或 L3，2 端子作为相线出线。',
    wire: '相线',
  },
  {
    inlet: 2,
    outlet: 3,
    expected: ['N'],
    title: '3 端子不是 N',
    detail: '3 端子应接中性线 N 进线',
    suggestedAction: '将单相电能表 3 端子接到 N，4 端子作为中性线出线。',
    wire: '中性线',
  },
] satisfies { expected: readonly PowerKind[]; [word: string]: unknown }[]

/** Terminal 1 takes the phase, terminal 3 the neutral. What counts is what comes from outside: the meter itself joins. */
export const checkSinglePhaseMeters: Rule = function* (context) {
  for (const symbol of context.symbols) {
    if (symbol.symbolType !== 'single_phase_meter') continue
    for (const { inlet, outlet, expected, title, detail, suggestedAction, wire } of WAYS) {
      const gets = (pin: number) =>
        nearest(context.reachablePowers(symbol, pin)).some(({ power }) => (expected as PowerKind[]).includes(power))
      if (!context.isWired(symbol, inlet) || gets(inlet)) continue
      const [entry, exit] = [inlet + 1, outlet + 1]
      const isReversed = context.reachablePowers(symbol, inlet).length === 0 && gets(outlet)
      yield about(symbol, '信号测量', {
        severity: 'warning',
        ...(isReversed
          ? {
              title: `${entry}、${exit} 端子进出线接反`,
              detail: `${wire}应从 ${entry} 端子进、从 ${exit} 端子出，现在电源接在 ${exit} 端子，电能表不能正确计量。`,
              suggestedAction: `将电源侧的${wire}接到 ${entry} 端子，负载侧的${wire}接到 ${exit} 端子。`,
            }
          : { title, detail: `${detail}，当前为 ${context.describeOutside(symbol, inlet)}。`, suggestedAction }),
      })
    }
  }
}

/** The voltage points of the three phases; the current points S1 and S2 stand before and after each. */
const VOLTAGE_POINTS = [1, 4, 7]
const NEUTRAL = 9

/** Each phase needs its voltage and the secondary of the current transformer that sits on that very phase. */
export const checkCtThreePhaseMeters: Rule = function* (context) {
  for (const symbol of context.symbols) {
    if (symbol.symbolType !== 'ct_three_phase_meter' || context.wiredPins(symbol).length === 0) continue
    const now = (pin: number) => context.describePinPower(symbol, pin)
    const report = (title: string, detail: string, suggestedAction: string) =>
      about(symbol, '信号测量', { severity: 'warning', title, detail, suggestedAction })
    const distinct = context.distinctPhases(symbol, VOLTAGE_POINTS)
    const phases = distinct ?? VOLTAGE_POINTS.map((pin) => onlyOne(context.nearestPhases(symbol, pin)))
    if (!distinct)
      yield report(
        '三相电压接线不完整',
        `点2、点5、点8 应分别接入 L1/L2/L3，顺序可以互换；当前为 ${VOLTAGE_POINTS.map((pin) => `点${pin + 1}=${now(pin)}`).join('，')}。`,
        '让点2、点5、点8 三个电压端子分别接到 L1、L2、L3。',
      )
    const neutral = [
      ...context.stablePowers(symbol, NEUTRAL),
      ...context.reachablePowers(symbol, NEUTRAL).map(({ power }) => power),
    ]
    if (!neutral.includes('N'))
      yield report(
        '点10不是 N',
        `点10 应接中性线 N 进线，点11 可作为 N 出线且可以不接；当前点10为 ${now(NEUTRAL)}。`,
        '将互感式三相电能表点10接到 N。',
      )
    for (const [group, phase] of phases.entries()) {
      const voltage = VOLTAGE_POINTS[group]!
      const [s1, s2] = [voltage - 1, voltage + 1]
      if (!phase || (isOnSecondary(context, symbol, s1, 2, phase) && isOnSecondary(context, symbol, s2, 3, phase)))
        continue
      const [v, p1, p2] = [voltage + 1, s1 + 1, s2 + 1]
      yield report(
        `${phase} 互感器二次侧不匹配`,
        `点${v} 当前为 ${phase}，因此点${p1} 应接该相电流互感器点3，点${p2} 应接该相电流互感器点4。当前点${p1}为 ${now(s1)}，点${p2}为 ${now(s2)}。`,
        `检查 ${phase} 对应电流互感器：点${p1} 接互感器点3，点${p2} 接互感器点4；点${p2} 可同时接 PE。`,
      )
    }
  }
}

/** Whether the meter's pin hangs on this end of the secondary of a current transformer of the phase. */
function isOnSecondary(context: CheckContext, meter: SchemaSymbol, pin: number, end: number, phase: PowerKind) {
  const circuit = secondaryCircuit(context, meter, pin, throughSelectors)
  const hasEarth = isEarthed(context, circuit)
  return context.symbols.some((symbol) => {
    if (!isCurrentTransformer(symbol)) return false
    const isJoined =
      circuit.has(symbol.pinList[end]!.id) ||
      (hasEarth && isEarthed(context, secondaryCircuit(context, symbol, end, throughSelectors)))
    if (!isJoined) return false
    const primary = nearest([0, 1].flatMap((side) => context.nearestPhases(symbol, side)))
    return primary.some(({ power }) => power === phase)
  })
}

const onlyOne = ([first, ...others]: readonly Reach[]): PowerKind | undefined =>
  others.every(({ power }) => power === first?.power) ? first?.power : undefined
